import { countedVotes } from '../../../../../../core/common/polish.ts';
import { tiedWords } from '../../../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../../../ui/web/icons/with-icons.ts';
import { percent } from '../../../../common/figures.ts';
import './choices.css';
import { html, nothing } from 'lit';
import { ANSWER_LETTERS, type AnswerStats } from '../../../../common/state.ts';
import { heroSource } from '../hero.ts';
import { correctPlaces, duelFate, isVote, type Moment } from '../moment.ts';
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

/** Nad dłuższymi odpowiedziami pytanie nie miałoby miejsca na duże pismo. */
const SHORT_ENOUGH = 110;

export const choiceCards: AnswerPanel = {
  layout(moment) {
    const { question } = moment;
    if (isVote(question)) return `answers grid-vote-text ${heroSource(moment) ? 'has-image' : ''}`;
    if (shownChoices(moment).length === 4) return 'answers grid-4';
    return inRows(moment) ? 'answers grid-5-rows' : 'answers grid-5';
  },
  low: (moment) => !inRows(moment) && shownChoices(moment).every(({ text }) => text.length <= SHORT_ENOUGH),
  view(moment) {
    const choices = shownChoices(moment);
    const room = heroSource(moment) || choices.length > 4 ? LOW_ROOM : ROOM;
    const size = textSize(choices, inRows(moment) ? FULL_ROW : HALF_ROW, room);
    return html`${choices.map((choice, card) => choiceCard(moment, choice, card, size))}`;
  },
};

/** Ile znaków pisma o wielkości 1rem mieści rząd karty. */
const HALF_ROW = 32;
const FULL_ROW = 80;
/** W rem: pismo jednego rzędu, pismo kilku, najmniejsze i wysokość wszystkich rzędów razem. */
const LARGEST = 2.1;
const LARGEST_WRAPPED = 1.55;
const SMALLEST = 0.87;
const ROOM = 4.7;
const LOW_ROOM = 3.6;

/** Jedno pismo dla całego pytania; dobiera je najdłuższa odpowiedź. */
function textSize(choices: readonly Choice[], across: number, room: number): number {
  for (let size = LARGEST; size > SMALLEST; size -= 0.05) {
    const rows = Math.max(...choices.map(({ text }) => rowsOf(text, across / size)));
    if (rows * size <= (rows > 1 ? Math.min(room, rows * LARGEST_WRAPPED) : LARGEST)) return size;
  }
  return SMALLEST;
}

/** Rzędy tekstu, który łamie się na spacjach. */
function rowsOf(text: string, perRow: number): number {
  let rows = 1;
  let taken = 0;
  for (const word of tiedWords(text).split(' ')) {
    if (taken > 0 && taken + word.length > perRow) {
      rows++;
      taken = 0;
    }
    taken += word.length + 1;
  }
  return rows;
}

function choiceCard(moment: Moment, { place, text }: Choice, card: number, size: number) {
  const { state, question, party, results } = moment;
  const right = !!state.showCorrect && correctPlaces(question).includes(place);
  const picked = party && state.partyQuizSelected === place;
  // W Party Quiz przy dobrej odpowiedzi liczy się tylko wybór gracza.
  const counts = results && !(party && state.showCorrect);
  const total = ANSWER_LETTERS.reduce((sum, _letter, slot) => sum + votesFor(state.stats, slot), 0);
  const votes = votesFor(state.stats, place);
  const share = percent(votes, total);
  const fate = counts && isVote(question) ? duelFate(votes, total - votes) : '';
  const result = isVote(question)
    ? html`${share}% <small>${countedVotes(votes)}</small>`
    : html`${votes} <small>(${share}%)</small>`;
  return html`
    <div class="answer ${right ? 'right' : ''} ${picked ? 'picked' : ''} ${fate}" data-answer=${ANSWER_LETTERS[card]}
      style="--share: ${counts && total ? votes / total : 0}; --size: ${size}rem">
      <b>${ANSWER_LETTERS[card]}</b>
      <span>${tiedWords(text)}</span>
      <output class="figure">${counts ? result : nothing}</output>
      ${picked ? html`<em class="badge">${withIcons('👤 GRACZ')}</em>` : nothing}
    </div>`;
}
