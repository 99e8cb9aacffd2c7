/** Ten sam klucz mają nazwy, które człowiek przeczyta tak samo. */
export const foldPrezentacjaName = (name: string): string =>
  name
    .normalize('NFD')
    .replace(/[\u0300-\u036f_\s]/g, '')
    .replace(/[łŁ]/g, 'l')
    .toLowerCase();

const isPlain = (name: string) => /^[ -~]*$/.test(name);

export function dedupePrezentacjeList(names: readonly string[]): string[] {
  const kept = new Map<string, string>();
  for (const name of names) {
    const key = foldPrezentacjaName(name);
    const earlier = kept.get(key);
    if (earlier === undefined || (isPlain(name) && !isPlain(earlier))) kept.set(key, name);
  }
  return [...kept.values()].sort((a, b) => a.localeCompare(b, 'pl'));
}

/** Nazwa tak, jak porównuje ją panel. */
export const nameKey = (name: string): string =>
  name
    .replace(/[\s_]+/g, ' ')
    .trim()
    .toLowerCase();

export const prezGpuLabel = (name: string): string =>
  /^delikatne t[lł]o( 2)?$/.test(nameKey(name)) ? `${name} (wymaga mocniejszego GPU)` : name;

/** Próbne prezentacje, których telefon nie pokazuje. Nie ma tu „Prezentacji 1”: tę nazwę podpowiada edytor. */
export const PREZ_EXCLUDE = /demo|slychac.*mikser|mikser.*slychac/i;

/** Nazwa na liście teł za quizem. */
export const bgGpuLabel = (name: string): string =>
  name.replaceAll('_', ' ') + (/delikatne t[lł]o/.test(nameKey(name)) ? ' (mocniejsza karta)' : '');
