/**
 * Strażnik konsoli; wczytywany jako pierwszy. Gdy ktoś zamknie terminal, z którego ruszył program,
 * każdy zapis do konsoli kończy się błędem, a ten nie może zakończyć imprezy.
 */

declare global {
  /** Jeden na proces: powłoka i serwer w tym samym procesie mają wspólnego. */
  var __tramvelaSafeStdio: { broken: boolean } | undefined;
}

const BROKEN_CONSOLE: unknown[] = [
  'EIO',
  'EPIPE',
  'ECONNRESET',
  'ENOTCONN',
  'EBADF',
  'ERR_STREAM_DESTROYED',
  'ERR_STREAM_WRITE_AFTER_END',
];

export function isBrokenStdioError(error: unknown): boolean {
  const { code, errno } = (error ?? {}) as { code?: unknown; errno?: unknown };
  return BROKEN_CONSOLE.includes(code) || BROKEN_CONSOLE.includes(errno);
}

function guardConsole(): void {
  const guard = { broken: false };
  globalThis.__tramvelaSafeStdio = guard;

  const swallow = (error: unknown) => {
    if (isBrokenStdioError(error)) guard.broken = true;
  };
  for (const stream of [process.stdout, process.stderr]) stream?.on?.('error', swallow);

  for (const name of ['log', 'info', 'warn', 'error', 'debug', 'trace'] as const) {
    const write = console[name];
    if (typeof write !== 'function') continue;
    console[name] = (...values: unknown[]) => {
      if (guard.broken) return;
      try {
        return write.apply(console, values);
      } catch (error) {
        swallow(error);
      }
    };
  }
}

if (!globalThis.__tramvelaSafeStdio) guardConsole();
