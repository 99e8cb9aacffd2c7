import type { UnknownRecord } from '../../core/common/read.ts';
import type { ShipPlacement } from './ships-board.ts';

/** Plik przy karcie: adres i jego miniatura dla telefonów. */
export interface CardMedia {
  path: string;
  small: string;
  /** Co teraz pokazuje podgląd; nie nadąża za pisaniem, bo pół adresu to nie obrazek. */
  preview: string;
  busy?: boolean;
}

export interface CardPhoto {
  key: string;
  url: string;
  text: string;
  /** Wpis z pliku, z polami, których wiersz nie pokazuje. */
  loaded?: UnknownRecord;
}

/** Pozycja szybkiej listy. */
export interface CardItem {
  question: string;
  answer: string;
  loaded?: UnknownRecord;
}

/** Odpowiedź z tablicy Familiady. */
export interface CardBoardRow {
  text: string;
  points: string;
  loaded?: UnknownRecord;
}

/** Karta pytania w edytorze: pola dokładnie tak, jak je wpisano, zanim staną się pytaniem w pliku. */
export interface Card {
  readonly key: string;
  readonly type: string;
  readonly kind: CardKind;
  /** Pytanie z pliku: czego karta nie pokazuje, wraca do pliku nietknięte. */
  readonly loaded: UnknownRecord;
  text: string;
  time: string;
  speedrun: boolean;
  elimination: boolean;
  answers: readonly string[];
  /** Zaznaczone odpowiedzi. */
  correct: readonly number[];
  /** „Oba (A i B)”. */
  both: boolean;
  media: CardMedia;
  imageA: CardMedia;
  imageB: CardMedia;
  correctValue: string;
  min: string;
  max: string;
  boardSize: number;
  ships: readonly ShipPlacement[];
  bgMusic: string;
  photos: readonly CardPhoto[];
  /** Party Quiz: punkty za pytanie, a w statkach za trafienie. */
  points: string;
  items: readonly CardItem[];
  boardRows: readonly CardBoardRow[];
  /** Wgrywanie zdjęć w toku: „⏳ …”. */
  progress?: string;
  /** Statek, który ktoś właśnie ustawia na planszy. */
  aim?: ShipAim;
}

export interface ShipAim {
  size: number;
  vertical: boolean;
  status?: string;
  /** Pole pod kursorem. */
  over?: { row: number; col: number };
}

export interface CardKind {
  /** Sekundy, gdy nikt nie wpisze innych. */
  time: number;
  /** Ile odpowiedzi ma karta. */
  rows: number;
  /** Speedrun i eliminacja. */
  boxes: boolean;
  media?: 'image' | 'audio';
  /** Napis nad polem pliku. */
  mediaLabel?: string;
  /** Odpowiedzi, które karta wpisuje sama w puste pola. */
  labels?: readonly [string, string];
  photoText?: 'label' | 'desc';
  /** W Party Quizie pytanie może mieć własne punkty zamiast domyślnych. */
  ownPoints?: boolean;
  /** Pola, które ma w pliku tylko ten rodzaj. */
  write(card: Card): UnknownRecord;
}

export const EMPTY_ITEM: CardItem = { question: '', answer: '' };
export const EMPTY_BOARD_ROW: CardBoardRow = { text: '', points: '0' };

export const WYBORCZY_MUSIC = '/uploads/sfx/tlowyborcze.mp3';
