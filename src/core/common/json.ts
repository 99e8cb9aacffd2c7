import { readRecord, type UnknownRecord } from './read.ts';

/** Notatnik z Windows zaczyna plik niewidocznym znakiem. */
export const withoutBom = (text: string): string => text.replace(/^\uFEFF/, '');

/** Treść pliku, który ktoś mógł poprawiać ręcznie. Silnik tłumaczy błąd po angielsku i cytuje kawałek pliku. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(withoutBom(text));
  } catch {
    throw new Error('Plik jest uszkodzony i nie da się go odczytać.');
  }
}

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
