import { memory } from './memory.ts';

/** To, czego ktoś jeszcze nie wysłał, czeka na niego, gdy strona ustąpi na chwilę innej. */
export function keepUnsent<T>(key: string, unsent: () => T | undefined): T | undefined {
  const kept = memory.readJson(key) as T | undefined;
  memory.remove(key);
  addEventListener('pagehide', () => {
    const now = unsent();
    if (now === undefined) memory.remove(key);
    else memory.writeJson(key, now);
  });
  return kept;
}
