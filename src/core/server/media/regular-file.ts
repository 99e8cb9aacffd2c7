import { stat } from 'node:fs/promises';

/** Ta sama ścieżka, jeśli leży pod nią zwykły plik. Niemożliwa nazwa to dla szukającego także brak pliku. */
export async function regularFile(path: string): Promise<string | undefined> {
  const found = await stat(path).catch(() => undefined);
  return found?.isFile() ? path : undefined;
}
