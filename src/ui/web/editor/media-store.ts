export interface StoredMedia {
  path: string;
  /** Miniatura dla telefonów; pusta, gdy jej nie ma. */
  small: string;
}

/** Pole karty, do którego trafia obrazek. */
export type MediaPlace = 'media' | 'imageA' | 'imageB';

/**
 * Gdzie edytor trzyma pliki: na serwerze albo w pamięci strony.
 * Błąd niesie gotowe zdanie dla człowieka.
 */
export interface MediaStore {
  keepPicture(file: File, place: MediaPlace): Promise<StoredMedia>;
  keepAudio(file: File): Promise<StoredMedia>;
  /** Obrazek na ekran końcowy, bez miniatury. */
  keepThanks(file: File): Promise<StoredMedia>;
  /** Adres, pod którym ta strona może pokazać zapisaną ścieżkę. */
  previewAddress(path: string): string;
}
