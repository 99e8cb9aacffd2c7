import type { UnknownRecord } from '../../../../core/common/read.ts';
import type { CardKind } from '../../../../ui/common/question-cards.ts';
import type { Rule } from '../quiz-check.ts';

/** Wszystko, czym rodzaj pytania różni się od innych, poza widokami. */
export interface Kind {
  /** Na znaczku w panelu i w legendach. */
  name: string;
  /** Kolor znaczka; bez niego panel nie ma znaczka. */
  colour?: string;
  legend?: string;
  /** Napisy „Edytora quizu” tam, gdzie brzmią inaczej niż w panelu. */
  editor?: { button?: string; name?: string; legend?: string };

  /**
   * Czego chce od gości: `choice` wyboru, w którym są złe odpowiedzi, `poll` głosu, `words` słów, `number` liczby.
   * `game` ma własną grę i sama zbiera odpowiedzi.
   */
  asksFor: 'choice' | 'poll' | 'words' | 'number' | 'game';
  clock: KindClock;
  /** Karta w edytorach i to, co z niej trafia do pliku. */
  card: CardKind;
  /** Uwagi przed zapisem. */
  check: Rule;
  studio: StudioKind;
}

export interface KindClock {
  /** Sekundy, gdy plik ich nie podaje. */
  seconds: number;
  /** Czas rusza z otwarciem pytania; inaczej zaczyna go dopiero prowadzący. */
  startsAtOnce: boolean;
  /** Koniec czasu zamyka pytanie. */
  endsByTimer: boolean;
}

/** „Studio pytań”. */
export interface StudioKind {
  /** Na liście rodzajów. */
  label: string;
  /** To samo w Party Quizie, o ile ten rodzaj tam jest. */
  partyLabel?: string;
  /** Pola nowego pytania. Za każdym razem nowe, bo karty zmieniają je w miejscu. */
  blank(points: number): UnknownRecord;
  check: Rule;
}
