/** Dla tego, czego przeglądarka ma prawo odmówić: zablokowana pamięć, ramka bez okna, cudza strona. */
export function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
