import { listOf, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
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
  /** Odpowiedzi, które karta wpisuje sama w puste pola. */
  labels?: readonly [string, string];
  photoText?: 'label' | 'desc';
}

const VOTE: CardKind = { time: 30, rows: 2, boxes: true, media: 'image', labels: ['Tak', 'Nie'] };
const WITH_PICTURE: CardKind = { time: 30, rows: 0, boxes: true, media: 'image' };

/** Rodzaj bez własnej karty, na przykład z Party Quiz: sama treść, czas i dwa pola wyboru. */
const BARE: CardKind = { time: 30, rows: 0, boxes: true };

const KINDS = new Map<string, CardKind>(
  Object.entries<CardKind>({
    QUIZ: { time: 30, rows: 4, boxes: true, media: 'image' },
    MUSIC: { time: 30, rows: 5, boxes: true, media: 'audio' },
    VOTE,
    VOTE_IMG: VOTE,
    HOT_OR_NOT: { time: 30, rows: 2, boxes: true, labels: ['Opcja A', 'Opcja B'] },
    ESTIMATION: WITH_PICTURE,
    OPEN: WITH_PICTURE,
    LETTER: { time: 45, rows: 0, boxes: false },
    SHIPS: { time: 0, rows: 0, boxes: false },
    WYBORCZY: { time: 15, rows: 0, boxes: false, photoText: 'label' },
    HNC: { time: 15, rows: 0, boxes: false, photoText: 'desc' },
  }),
);

const PHOTO_GAMES = ['WYBORCZY', 'HNC'];
export const isPhotoGame = (type: string): boolean => PHOTO_GAMES.includes(type);

/** Plansza z uszkodzonego pliku mogłaby mieć miliard pól. */
const BOARDS = /^([2-9]|1\d|2[0-6])$/;

export const WYBORCZY_MUSIC = '/uploads/sfx/tlowyborcze.mp3';

const mediaOf = (path: string, small: unknown): CardMedia => ({ path, small: textOf(small), preview: path });

/** Plik, który pokazuje karta. Piosenka z okładką trzyma okładkę w `media`, a karta jest od piosenki. */
export function shownMedia({ media, image, audio }: UnknownRecord, kind: CardKind): string {
  const inOrder = kind.media === 'audio' ? [audio, media, image] : [media, image, audio];
  return inOrder.map(textOf).find((path) => path !== '') ?? '';
}

function answersOf(question: UnknownRecord, { rows, labels }: CardKind): string[] {
  const answers = listOf(question.answers).map(textOf);
  return Array.from({ length: rows }, (_, row) => answers[row] || labels?.[row] || '');
}

function marksOf({ correct, answers }: UnknownRecord, rows: number): number[] {
  // Odpowiedź, na którą karta nie ma wiersza, też może być tą dobrą.
  const count = Math.max(rows, listOf(answers).length);
  return [correct]
    .flat()
    .filter((mark): mark is number => Number.isInteger(mark) && Number(mark) >= 0 && Number(mark) < count);
}

export interface CardOptions {
  key: string;
  /** Edytor bez serwera nie układa gier na zdjęcia. */
  photoGames?: boolean;
}

/** Karta pytania z pliku albo pusta. */
export function cardOf(
  type: string,
  { key, photoGames = true }: CardOptions,
  question: UnknownRecord = {},
): Card {
  const kind = (photoGames || !isPhotoGame(type) ? KINDS.get(type) : undefined) ?? BARE;
  const { correct, time, min, max, correctValue, boardSize, ships, bgMusic, photos } = question;
  return {
    key,
    type,
    kind,
    loaded: question,
    text: textOf(question.question),
    time: textOf(time || kind.time),
    speedrun: question.speedrun === true,
    elimination: question.elimination === true,
    answers: answersOf(question, kind),
    correct: marksOf(question, kind.rows),
    both: Array.isArray(correct) && correct.length === 2,
    media: mediaOf(shownMedia(question, kind), question.imageSmall),
    imageA: mediaOf(textOf(question.imageA), question.imageSmallA),
    imageB: mediaOf(textOf(question.imageB), question.imageSmallB),
    correctValue: textOf(correctValue ?? correct ?? 0),
    min: textOf(min ?? 0),
    max: textOf(max ?? 100),
    boardSize: BOARDS.test(String(boardSize)) ? Number(boardSize) : 8,
    ships: listOf(ships) as ShipPlacement[],
    bgMusic: textOf(bgMusic) || WYBORCZY_MUSIC,
    photos: kind.photoText ? photosOf(photos, kind.photoText) : [],
    points: textOf(type === 'SHIPS' ? question.pointsPerHit || 5 : question.points),
    items: type === 'FAST_LIST' ? itemsOf(question.fastListItems) : [],
    boardRows: type === 'FAMILIADA' ? boardRowsOf(question.answers) : [],
  };
}

export const EMPTY_ITEM: CardItem = { question: '', answer: '' };
export const EMPTY_BOARD_ROW: CardBoardRow = { text: '', points: '0' };

function itemsOf(stored: unknown): CardItem[] {
  const items = listOf(stored).map((value) => {
    const loaded = readRecord(value) ?? { question: value };
    return { question: textOf(loaded.question), answer: textOf(loaded.answer), loaded };
  });
  return items.length > 0 ? items : [EMPTY_ITEM, EMPTY_ITEM];
}

/** Sam tekst, jak w banku pytań albo od modelu, to odpowiedź za zero punktów. */
function boardRowsOf(stored: unknown): CardBoardRow[] {
  const rows = listOf(stored)
    .map((value) => readRecord(value) ?? { text: value })
    .filter(({ text, points }) => textOf(text) !== '' || points)
    .map((loaded) => ({ text: textOf(loaded.text), points: textOf(loaded.points) || '0', loaded }));
  return rows.length > 0 ? rows : Array(6).fill(EMPTY_BOARD_ROW);
}

const photosOf = (photos: unknown, text: 'label' | 'desc'): CardPhoto[] =>
  listOf(photos).map((value, index) => {
    const loaded = readRecord(value) ?? {};
    return { key: `p${index}`, url: textOf(loaded.url), text: textOf(loaded[text]), loaded };
  });

/** Rodzaje, które w Party Quizie mogą mieć własne punkty zamiast domyślnych. */
export const hasOwnPoints = (type: string): boolean =>
  ['QUIZ', 'MUSIC', 'OPEN', 'LETTER', 'ESTIMATION'].includes(type);
