/*
 * Turns a question record of unknown shape into the `Card` that an editor shows. `cardOf` picks
 * the card kind from the question type, then passes the record through small readers that turn
 * values into text, pad or filter lists and fill in defaults, so a damaged or half-empty record
 * still gives a full card. The source record stays on the card as `loaded`, and items, board rows
 * and photos each keep their own, so a kind's `write` can still reach fields that have no input.
 */
import { listOf, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import {
  type Card,
  type CardBoardRow,
  type CardItem,
  type CardKind,
  type CardMedia,
  type CardPhoto,
  EMPTY_BOARD_ROW,
  EMPTY_ITEM,
  WYBORCZY_MUSIC,
} from '../../../ui/common/question-cards.ts';
import type { ShipPlacement } from '../../../ui/common/ships-board.ts';
import { kindOf } from './question-kinds.ts';

/** Rodzaj bez własnej karty, na przykład z Party Quiz: sama treść, czas i dwa pola wyboru. */
const BARE: CardKind = {
  time: 30,
  rows: 0,
  boxes: true,
  // There is nothing on this card to mark an answer with, so `correct` goes back as it was loaded;
  // null or missing becomes -1, which `correctAnswers` reads as no right answer.
  write: ({ loaded }) => ({ correct: loaded.correct ?? -1 }),
};

/** Plansza z uszkodzonego pliku mogłaby mieć miliard pól. */
const BOARDS = /^([2-9]|1\d|2[0-6])$/;

const mediaOf = (path: string, small: unknown): CardMedia => ({ path, small: textOf(small), preview: path });

/** Plik, który pokazuje karta. Piosenka z okładką trzyma okładkę w `media`, a karta jest od piosenki. */
export function shownMedia({ media, image, audio }: UnknownRecord, kind: CardKind): string {
  const inOrder = kind.media === 'audio' ? [audio, media, image] : [media, image, audio];
  // The first candidate with non-empty text wins, so an empty `media` falls through to the next
  // field; three empty ones give ''.
  return inOrder.map(textOf).find((path) => path !== '') ?? '';
}

function answersOf(question: UnknownRecord, { rows, labels }: CardKind): string[] {
  const answers = listOf(question.answers).map(textOf);
  // The result has exactly `rows` entries. With two rows labelled 'Opcja A' and 'Opcja B', an
  // empty first answer becomes 'Opcja A', and a third answer is left out here but stays in
  // `loaded`.
  return Array.from({ length: rows }, (_, row) => answers[row] || labels?.[row] || '');
}

function marksOf({ correct, answers }: UnknownRecord, rows: number): number[] {
  // Odpowiedź, na którą karta nie ma wiersza, też może być tą dobrą.
  const count = Math.max(rows, listOf(answers).length);
  // Takes a single index or a list of them. With two rows and three stored answers `count` is 3,
  // so 2 is kept while 3, -1 and the string '1' are dropped.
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
  const own = kindOf(type)?.card;
  // An unknown type falls back to `BARE`, and so does a photo game when `photoGames` is false;
  // `type` on the card stays as given.
  const kind = own && (photoGames || !own.photoText) ? own : BARE;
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

function itemsOf(stored: unknown): CardItem[] {
  const items = listOf(stored).map((value) => {
    const loaded = readRecord(value) ?? { question: value };
    return { question: textOf(loaded.question), answer: textOf(loaded.answer), loaded };
  });
  // Both places hold the same `EMPTY_ITEM` object, so an edit has to replace the entry, not change
  // it in place.
  return items.length > 0 ? items : [EMPTY_ITEM, EMPTY_ITEM];
}

/** Sam tekst, jak w banku pytań albo od modelu, to odpowiedź za zero punktów. */
function boardRowsOf(stored: unknown): CardBoardRow[] {
  const rows = listOf(stored)
    .map((value) => readRecord(value) ?? { text: value })
    .filter(({ text, points }) => textOf(text) !== '' || points)
    .map((loaded) => ({ text: textOf(loaded.text), points: textOf(loaded.points) || '0', loaded }));
  // `fill` puts one shared object in six places, so here too a row must be replaced, not mutated.
  // This also applies when every stored row was filtered out as having neither text nor points.
  return rows.length > 0 ? rows : Array(6).fill(EMPTY_BOARD_ROW);
}

const photosOf = (photos: unknown, text: 'label' | 'desc'): CardPhoto[] =>
  listOf(photos).map((value, index) => {
    // A value that is no record still yields a photo, so positions and the `p0`, `p1` keys keep
    // matching the stored list.
    const loaded = readRecord(value) ?? {};
    return { key: `p${index}`, url: textOf(loaded.url), text: textOf(loaded[text]), loaded };
  });
