import { memory } from './memory.ts';

/** To, czego gość jeszcze nie wysłał, czeka na niego, gdy prowadzący pokaże na chwilę co innego. */
export function keepUnsent<T>(key: string, unsent: () => T | undefined): T | undefined {
  const kept = memory.readJson(key) as T | undefined;
  memory.remove(key);
  addEventListener('pagehide', () => {
    const now = unsent();
    if (now !== undefined) memory.writeJson(key, now);
  });
  return kept;
}
