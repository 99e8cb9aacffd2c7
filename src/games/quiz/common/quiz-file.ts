import type { ShipPlacement } from '../../../ui/common/ships-board.ts';
import type { QuestionType } from './question-kinds.ts';

export type { ShipPlacement };

/** Plik quizu: `quizzes/<nazwa>.json`. Edytory go piszą, silnik czyta, pakiety przenoszą. */

export interface QuizFile {
  /** `true`: liczy się tylko poprawność, bez premii za czas i bez zegara. */
  disableTimePoints: boolean;
  questions: QuizQuestion[];
  thanksScreen: QuizThanksScreen | null;
}

export interface QuizThanksScreen {
  text: string | null;
  image: string | null;
}

export interface QuizQuestion {
  id: string;
  /** Party Quiz dopisuje własne rodzaje; nieznany rodzaj gra się jak QUIZ. */
  type: QuestionType | (string & {});
  question: string;
  time?: number;
  speedrun?: boolean;
  elimination?: boolean;
  answers?: string[];
  /** Numer dobrej odpowiedzi, kilka numerów albo -1: nie ma dobrej. */
  correct?: number | number[] | null;
  /** Dopisuje ją „Studio pytań” dla prowadzącego. */
  answer?: string;

  media?: string;
  mediaSmall?: string;
  image?: string;
  imageSmall?: string;
  audio?: string;
  /** Obrazki przy odpowiedziach A i B. */
  answerImages?: string[];

  imageA?: string;
  imageB?: string;
  imageSmallA?: string;
  imageSmallB?: string;

  correctValue?: number;
  min?: number;
  max?: number;

  boardSize?: number;
  ships?: ShipPlacement[];

  bgMusic?: string;
  photos?: QuizPhoto[];
}

/** Podpis stoi w `label` (głosowanie na zdjęcia) albo w `desc` (mistrzostwa). */
export interface QuizPhoto {
  url: string;
  label?: string;
  desc?: string;
}
