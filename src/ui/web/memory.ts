/** Pamięć urządzenia. Bywa zablokowana; strona działa wtedy bez niej. */
function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}

export const memory = {
  read: (key: string): string => attempt(() => localStorage.getItem(key)) ?? '',
  write: (key: string, value: string) => attempt(() => localStorage.setItem(key, value)),
  remove: (key: string) => attempt(() => localStorage.removeItem(key)),
};
