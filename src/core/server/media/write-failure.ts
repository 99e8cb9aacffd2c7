import { diskAdvice } from '../storage/json-file.ts';

/** Powód dla gospodarza; sam system mówi po angielsku i podaje ścieżki z dysku. */
export function writeFailure(error: NodeJS.ErrnoException, what: string): string {
  const other = error.path === undefined ? error.message : `Nie udało się zapisać ${what} (${error.code})`;
  return diskAdvice(error) ?? other;
}
