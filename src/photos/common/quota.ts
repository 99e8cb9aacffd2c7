const IP_WINDOW_MS = 20 * 60 * 1000;
const IP_MAX_FILES_WINDOW = 20;

/** Ile plików jeden telefon może jeszcze wysłać; z własnym `most` liczy cokolwiek innego. */
export function createQuota() {
  const windows = new Map<string, { since: number; count: number }>();

  /** Liczy pliki z góry i zwraca funkcję, która oddaje nieudane; nic, gdy się nie mieszczą. */
  return function checkIpQuota(key: string, files: number, now: number, most = IP_MAX_FILES_WINDOW) {
    for (const [other, { since }] of windows) if (now - since > IP_WINDOW_MS) windows.delete(other);
    const used = windows.get(key) ?? { since: now, count: 0 };
    if (used.count + files > most) return undefined;
    used.count += files;
    windows.set(key, used);
    return (failed: number) => {
      used.count = Math.max(0, used.count - failed);
    };
  };
}
