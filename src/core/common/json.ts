import { readRecord, type UnknownRecord } from './read.ts';

/** Notatnik z Windows zaczyna plik niewidocznym znakiem. */
export const withoutBom = (text: string): string => text.replace(/^\uFEFF/, '');

/** Treść pliku, który ktoś mógł poprawiać ręcznie. Rzuca tak jak `JSON.parse`. */
export const parseJson = (text: string): unknown => JSON.parse(withoutBom(text));

/** `undefined`, gdy tekst nie jest obiektem JSON. */
export function parseRecord(text: string): UnknownRecord | undefined {
  try {
    return readRecord(JSON.parse(text));
  } catch {
    return undefined;
  }
}

/** Nazwa zestawu z nazwy jego pliku. */
export const withoutJson = (file: string): string => file.replace(/\.json$/i, '');
