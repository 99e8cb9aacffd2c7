import { tiedWords } from '../../../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../../../ui/web/icons/with-icons.ts';
import { percent } from '../../../../common/figures.ts';
import './choices.css';
import { html, nothing } from 'lit';
import { ANSWER_LETTERS, type AnswerStats } from '../../../../common/state.ts';
import { heroSource } from '../hero.ts';
import { correctPlaces, isVote, type Moment } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';

interface Choice {
  /** Miejsce na liście pytania: po nim liczą się głosy i poprawność. */
  place: number;
  text: string;
}

/** Puste odpowiedzi nie mają kart, więc litery na ekranie idą po kolei, a głosy według listy pytania. */
function shownChoices({ question }: Moment): Choice[] {
  const filled = (question?.answers ?? [])
    .map((text, place) => ({ place, text: String(text ?? '').trim() }))
    .filter(({ text }) => text);
  return filled.slice(0, isVote(question) ? 2 : ANSWER_LETTERS.length);
}

const votesFor = (stats: AnswerStats | undefined, place: number) =>
  Number(stats?.[ANSWER_LETTERS[place] as keyof AnswerStats]) || 0;

const inRows = (moment: Moment) => moment.question?.type === 'MUSIC' && shownChoices(moment).length === 5;

/** Tyle znaków mieści się w dwóch rzędach karty. */
const TWO_ROWS = 60;

export const choiceCards: AnswerPanel = {
  layout(moment) {
    const { question } = moment;
    if (isVote(question)) return `answers grid-vote-text ${heroSource(moment) ? 'has-image' : ''}`;
    if (shownChoices(moment).length === 4) return 'answers grid-4';
    return inRows(moment) ? 'answers grid-5-rows' : 'answers grid-5';
  },
  low: (moment) => !inRows(moment) && shownChoices(moment).every(({ text }) => text.length <= TWO_ROWS),
  view(moment) {
    const choices = shownChoices(moment);
    const across = inRows(moment) ? FULL_ROW : HALF_ROW;
    const size = (choice: Choice) => textSize(choice, across);
    // Obok długiej odpowiedzi krótka też nie krzyczy.
    const limit = Math.min(LARGEST, 1.25 * Math.min(...choices.map(size)));
    return html`${choices.map((choice, card) => choiceCard(moment, choice, card, Math.min(size(choice), limit)))}`;
  },
};

/** Ile znaków pisma o wielkości 1rem mieści rząd karty. */
const HALF_ROW = 29;
const FULL_ROW = 76;
const LARGEST = 2.1;

/** W rem: jeden rząd, dopóki da się go czytać, potem coraz więcej coraz mniejszych. */
function textSize({ text: { length } }: Choice, across: number): number {
  const wrapped = Math.min(1.55, 1.85 * Math.sqrt(across / length));
  return Math.max(0.87, across / length, wrapped);
}

function choiceCard(moment: Moment, { place, text }: Choice, card: number, size: number) {
  const { state, question, party, results } = moment;
  const right = !!state.showCorrect && correctPlaces(question).includes(place);
  const picked = party && state.partyQuizSelected === place;
  // W Party Quiz przy dobrej odpowiedzi liczy się tylko wybór gracza.
  const counts = results && !(party && state.showCorrect);
  const total = ANSWER_LETTERS.reduce((sum, _letter, slot) => sum + votesFor(state.stats, slot), 0);
  const votes = votesFor(state.stats, place);
  return html`
    <div class="answer ${right ? 'right' : ''} ${picked ? 'picked' : ''}" data-answer=${ANSWER_LETTERS[card]}
      style="--share: ${counts && total ? votes / total : 0}; --size: ${size}rem">
      <b>${ANSWER_LETTERS[card]}</b>
      <span>${tiedWords(text)}</span>
      <output class="figure">${counts ? html`${votes} <small>(${percent(votes, total)}%)</small>` : nothing}</output>
      ${picked ? html`<em class="badge">${withIcons('👤 GRACZ')}</em>` : nothing}
    </div>`;
}
