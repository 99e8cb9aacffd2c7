/** Odczyt wartości, które przyszły z sieci albo z pliku. `undefined` znaczy: nie nadaje się. */

/** Liczba albo tekst z liczbą; `Number` przyjąłby też null, "", true i []. */
export function readNumber(value: unknown): number | undefined {
  if (typeof value === 'string' && value.trim() === '') return undefined;
  if (typeof value !== 'number' && typeof value !== 'string') return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}

export function readInteger(value: unknown): number | undefined {
  const number = readNumber(value);
  return number !== undefined && Number.isInteger(number) ? number : undefined;
}

export const readFlag = (value: unknown): boolean | undefined =>
  typeof value === 'boolean' ? value : undefined;

/** Tekst ucięty do `max` znaków, bo każdy stan gry powtarza go wszystkim. */
export function readText(value: unknown, max = 500): string | undefined {
  return typeof value === 'string' ? value.slice(0, max) : undefined;
}

export type UnknownRecord = { readonly [key: string]: unknown };

export function readRecord(value: unknown): UnknownRecord | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as UnknownRecord)
    : undefined;
}

export const readList = (value: unknown): readonly unknown[] | undefined =>
  Array.isArray(value) ? value : undefined;

export const listOf = (value: unknown): readonly unknown[] => readList(value) ?? [];

export const recordsOf = (list: unknown): UnknownRecord[] =>
  listOf(list).filter((entry): entry is UnknownRecord => readRecord(entry) !== undefined);

/** Tekst z samych cyfr ktoś mógł wpisać do pliku jako liczbę. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
