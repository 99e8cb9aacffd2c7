/*
 * Chooses how the phone draws a question from its type: one function while answers are collected,
 * one for the results, and sometimes a prompt for a question without text. Types that behave alike
 * share one object. Callers go through `phoneKind`, which answers with plain choice buttons for a
 * type it does not find.
 */
import { html, nothing } from 'lit';
import type { QuestionType } from '../../common/question-kinds.ts';
import type { QuizQuestion } from '../../common/quiz-file.ts';
import { choiceButtons } from './inputs/choice.ts';
import { estimationInput } from './inputs/estimation.ts';
import { picturePair } from './inputs/picture-pair.ts';
import { letterInput, openInput } from './inputs/typed-words.ts';
import { answerTexts, type Phone, type QuizState } from './phone.ts';
import { battleBar } from './views/battle-bar.ts';
import { estimationChart } from './views/estimation-chart.ts';
import { wordCloud } from './views/word-cloud.ts';

type Drawing = (question: QuizQuestion, state: QuizState, me: Phone) => unknown;

/** Jeden rodzaj pytania na telefonie gościa. */
interface PhoneKind {
  input: Drawing;
  results: Drawing;
  /** W miejscu pytania bez treści. */
  prompt?: string;
}

const choice: PhoneKind = { input: choiceButtons, results: choiceButtons };

const duel: PhoneKind = {
  input: choiceButtons,
  // The bar is added under the buttons only when at least one answer has text; a duel with no
  // answer texts shows the buttons alone.
  results: (question, state, me) => html`
    ${choiceButtons(question, state, me)}
    ${answerTexts(question).some(Boolean) ? battleBar(state.stats) : nothing}`,
};

/** Telefon nie pobiera opisów rodzajów, więc ma własny spis. Gra z własnym ekranem stoi też w `views.ts`. */
const KINDS: Readonly<Record<QuestionType, PhoneKind>> = {
  QUIZ: choice,
  MUSIC: choice,
  VOTE: duel,
  VOTE_IMG: duel,
  HOT_OR_NOT: {
    input: picturePair,
    // Here the bar depends on `showStats` in the state, not on the answer texts.
    results: (question, state, me) => html`
      ${picturePair(question, state, me)}
      ${state.showStats ? battleBar(state.stats) : nothing}`,
  },
  ESTIMATION: { input: estimationInput, results: estimationChart, prompt: 'Wpisz liczbę...' },
  OPEN: { input: openInput, results: wordCloud, prompt: 'Wpisz odpowiedź...' },
  LETTER: { input: letterInput, results: wordCloud, prompt: 'Wpisz wyraz zaczynający się na literę...' },
  SHIPS: choice,
  WYBORCZY: choice,
  HNC: choice,
};
/**
 * Keyed by plain string, so any `type` can be looked up; a miss gives undefined and lets the `??`
 * below apply.
 */
const byType = new Map<string, PhoneKind>(Object.entries(KINDS));

export const phoneKind = ({ type }: QuizQuestion): PhoneKind => byType.get(type) ?? choice;
