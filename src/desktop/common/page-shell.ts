/** To, co skrypt z `WindowOptions.preload` ma w zasięgu pod nazwą `shell`. */
export interface PageShell {
  /** Woła odpowiedź zgłoszoną przez `WebProfile.answer`. */
  call(name: string, ...values: unknown[]): Promise<unknown>;
  /** Pełna ścieżka pliku upuszczonego na stronę albo w niej wybranego; pusta, gdy jej nie ma. */
  pathForFile(file: unknown): Promise<string>;
}
