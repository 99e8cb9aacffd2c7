/**
 * Types memory.js for TypeScript importers: environment variable names mapped to string values.
 */
export const THRIFTY_MEMORY: Record<string, string>;
