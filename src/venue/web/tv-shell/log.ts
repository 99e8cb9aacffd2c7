/** Dziennik telewizora: po imprezie mówi, co i kiedy było na ekranie. */
export const log = (...what: unknown[]): void =>
  console.log('[TRAMVELA-SCREEN]', new Date().toISOString(), ...what);

export const logError = (...what: unknown[]): void =>
  console.error('[TRAMVELA-SCREEN-ERR]', new Date().toISOString(), ...what);

export function logPageErrors(): void {
  addEventListener('error', ({ message, filename, lineno }) => logError(message, `${filename}:${lineno}`));
  addEventListener('unhandledrejection', ({ reason }) => logError('obietnica', String(reason)));
}
