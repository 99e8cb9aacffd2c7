/** Najwięcej połączeń, jakie przeglądarka otwiera zwykłym pytaniom do jednego adresu. */
const CONNECTIONS = 6;
export const DROPPED_AFTER_MS = 2000;

/** Połączenia sprzed przerwy wiszą w przeglądarce, a nowa strona w ramce trafiałaby w nie po kolei. */
export function dropDeadConnections(): void {
  const call = new AbortController();
  for (let each = 0; each < CONNECTIONS; each++) {
    fetch('/api/ping', { cache: 'no-store', signal: call.signal }).catch(() => {});
  }
  setTimeout(() => call.abort(), DROPPED_AFTER_MS);
}
