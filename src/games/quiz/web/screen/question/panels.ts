import type { TemplateResult } from 'lit';
import { shipsPanel } from '../../../../ships/web/quiz/tv-board.ts';
import type { Tv } from '../scene.ts';
import type { Moment } from './moment.ts';
import { choiceCards } from './panels/choices.ts';
import { estimation, partyEstimation } from './panels/estimation.ts';
import { hotOrNot } from './panels/hot-or-not.ts';
import { playoffVote } from './panels/playoff.ts';
import { drawnLetter, words } from './panels/words.ts';

/** Odpowiedzi pod pytaniem. Pokój z własnym rodzajem pytań dokłada tu swój. */
export interface AnswerPanel {
  /** Raz, przy wczytaniu strony: własne zdarzenia. */
  start?(tv: Tv): void;
  fits(moment: Moment): boolean;
  /** Klasy siatki; karty odpowiedzi mają `answers` i to, co z niej wynika w `tv.css`. */
  layout(moment: Moment): string;
  /** Zajmuje mało miejsca, więc pytanie bez obrazu staje na środku, dużym pismem. */
  low?(moment: Moment): boolean;
  view(moment: Moment): TemplateResult;
}

/** Pierwszy pasujący wygrywa. */
export const panels: readonly AnswerPanel[] = [
  playoffVote,
  shipsPanel,
  hotOrNot,
  partyEstimation,
  estimation,
  drawnLetter,
  words,
  choiceCards,
];
