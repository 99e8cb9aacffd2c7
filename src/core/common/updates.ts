/**
 * Result of an update check, in which only `available` is required.
 */
export interface UpdateCheckResult {
  available: boolean;
  version?: string;
  changelog?: string;
  message?: string;
  error?: string;
}
