import type { TemplateResult } from 'lit';
import { shipsPanel } from '../../../../ships/web/quiz/tv-board.ts';
import type { QuestionType } from '../../../common/question-kinds.ts';
import type { Tv } from '../scene.ts';
import type { Moment } from './moment.ts';
import { choiceCards } from './panels/choices.ts';
import { estimation, partyEstimation } from './panels/estimation.ts';
import { hotOrNot } from './panels/hot-or-not.ts';
import { playoffVote } from './panels/playoff.ts';
import { drawnLetter, words } from './panels/words.ts';

/** Odpowiedzi pod pytaniem. */
export interface AnswerPanel {
  /** Raz, przy wczytaniu strony: własne zdarzenia. */
  start?(tv: Tv): void;
  /** Bez tego pasuje zawsze. */
  fits?(moment: Moment): boolean;
  /** Klasy siatki; karty odpowiedzi mają `answers` i to, co z niej wynika w `tv.css`. */
  layout(moment: Moment): string;
  /** Zajmuje mało miejsca, więc pytanie bez obrazu staje na środku, dużym pismem. */
  low?(moment: Moment): boolean;
  view(moment: Moment): TemplateResult;
}

/** Pierwszy pasujący wygrywa, a po nich karty odpowiedzi. Pusta lista: ten rodzaj ma własną scenę w `scenes.ts`. */
const PANELS: Readonly<Record<QuestionType, readonly AnswerPanel[]>> = {
  QUIZ: [choiceCards],
  MUSIC: [choiceCards],
  VOTE: [choiceCards],
  VOTE_IMG: [choiceCards],
  HOT_OR_NOT: [hotOrNot],
  ESTIMATION: [partyEstimation, estimation],
  OPEN: [words],
  LETTER: [drawnLetter, words],
  SHIPS: [shipsPanel],
  WYBORCZY: [],
  HNC: [],
};
const byType = new Map<string | undefined, readonly AnswerPanel[]>(Object.entries(PANELS));

export function startPanels(tv: Tv): void {
  for (const panel of new Set(Object.values(PANELS).flat())) panel.start?.(tv);
}

export function panelFor(moment: Moment): AnswerPanel {
  const own = byType.get(moment.question?.type) ?? [];
  return [playoffVote, ...own].find(({ fits }) => fits?.(moment) ?? true) ?? choiceCards;
}
