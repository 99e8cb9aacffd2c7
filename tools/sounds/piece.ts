import type { Band } from './band.ts';

export interface Piece {
  /** Ścieżka pod `public/uploads/`, bez końcówki. */
  file: string;
  play: () => Band;
  loop?: boolean;
  /** Głośność w LUFS; efekty ok. −15, tło ciszej. */
  loudness: number;
  /** Czas pogłosu w sekundach. */
  hall?: number;
  kilobits?: number;
}
