/** Logi z poziomem `debug`, który w gotowym programie milczy. */

const { TRAMVELA_DEBUG, DEBUG, NODE_ENV } = process.env;
/**
 * Worked out once, at load, so later changes to the environment have no effect. The match is
 * exact: DEBUG=* does not turn it on.
 */
const debugOn = TRAMVELA_DEBUG === '1' || DEBUG === '1' || NODE_ENV === 'development';

export function debug(...values: unknown[]): void {
  if (debugOn) console.log(...values);
}
export const info = (...values: unknown[]): void => console.log(...values);
export const warn = (...values: unknown[]): void => console.warn(...values);
export const error = (...values: unknown[]): void => console.error(...values);
