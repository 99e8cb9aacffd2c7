/** Liczby zapisane tak, jak się je czyta po polsku. */

/** Bez `digits` liczba ma tyle miejsc po przecinku, ile naprawdę ma. */
export const withComma = (value: number, digits?: number): string =>
  (digits === undefined ? String(value) : value.toFixed(digits)).replace('.', ',');

/** Formy dla 1, dla 2–4 (także 22–24) i dla reszty. */
export function plural(count: number, one: string, few: string, many: string): string {
  if (count === 1) return one;
  return new Intl.PluralRules('pl').select(count) === 'few' ? few : many;
}

export const counted = (count: number, one: string, few: string, many: string): string =>
  `${count} ${plural(count, one, few, many)}`;

/** Rzeczowniki, które liczy wiele stron. */
export const countedFiles = (count: number): string => counted(count, 'plik', 'pliki', 'plików');
export const countedPhotos = (count: number): string => counted(count, 'zdjęcie', 'zdjęcia', 'zdjęć');
export const countedPlayers = (count: number): string => counted(count, 'gracz', 'graczy', 'graczy');
export const countedQuestions = (count: number): string => counted(count, 'pytanie', 'pytania', 'pytań');
export const countedShips = (count: number): string => counted(count, 'statek', 'statki', 'statków');
export const countedVotes = (count: number): string => counted(count, 'głos', 'głosy', 'głosów');

/** „2:05” z całych sekund. */
export const minutesAndSeconds = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
