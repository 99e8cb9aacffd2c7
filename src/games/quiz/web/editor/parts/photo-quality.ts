export interface PhotoQuality {
  level: 'bad' | 'weak';
  text: string;
}

/** Czy zdjęcie wystarczy na telewizor. Wyborczy patrzy na krótszy bok, mistrzostwa na oba. */
export function photoQuality(game: string, width: number, height: number): PhotoQuality | undefined {
  if (width <= 0 || height <= 0) return undefined;
  if (game === 'WYBORCZY') {
    const shorter = Math.min(width, height);
    if (shorter < 400) return { level: 'bad', text: '🔴 BARDZO ZŁA jakość' };
    return shorter < 800 ? { level: 'weak', text: '🟠 Kiepska jakość' } : undefined;
  }
  if (width < 400 || height < 300) return { level: 'bad', text: '⚠ Bardzo słaba' };
  return width < 800 || height < 600 ? { level: 'weak', text: '⚠ Słaba' } : undefined;
}

/** Nazwa pliku leżącego prosto w bibliotece; tylko taki wolno usunąć razem z wierszem. */
export const uploadedName = (address: string): string | undefined =>
  /(?:^|\/)uploads\/([^/]+)$/.exec(address)?.[1];
