import { withComma } from '../../../../../../core/common/polish.ts';
import { readNumber } from '../../../../../../core/common/read.ts';
import { withIcons } from '../../../../../../ui/web/icons/with-icons.ts';
import {
  axisLabel,
  estimationBuckets,
  estimationRange,
  labelled,
  longestLabel,
  placeOnAxis,
} from '../../../../common/estimation-axis.ts';
import { percent } from '../../../../common/figures.ts';
import './estimation.css';
import { html, nothing } from 'lit';
import type { EstimationBucket } from '../../../../common/state.ts';
import type { Moment } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';
import { phonePrompt } from './prompt.ts';

export const estimation: AnswerPanel = {
  layout: ({ results }) => (results ? 'estimation-chart' : 'grid-message'),
  view: (moment) =>
    moment.results ? chart(moment) : phonePrompt('📐', 'Gracze wpisują liczbę na telefonach'),
};

function chart({ state, question }: Moment) {
  const answers = state.estimationStats ?? [];
  if (!answers.length) return html`<p>Brak odpowiedzi</p>`;
  const range = estimationRange(question);
  const { min, max } = range;
  const correct = state.showCorrect
    ? readNumber(state.estimationCorrectValue ?? question?.correctValue)
    : undefined;
  const buckets = estimationBuckets(answers, range);
  const top = Math.max(1, ...buckets.map(({ count }) => count));
  const total = buckets.reduce((sum, { count }) => sum + count, 0);
  const named = labelled(buckets, range, longestLabel(buckets) * DIGIT_PERCENT);
  const marked = correct !== undefined && correct >= min && correct <= max;
  return html`
    <h2>${correct === undefined ? 'Odpowiedzi graczy' : html`Poprawna odpowiedź: <b>${withComma(correct)}</b>`}</h2>
    <span class="end figure">${withComma(min)}</span>
    <div class="guesses">
      ${marked ? html`<i class="correct-marker" style="left: ${placeOnAxis(correct, range)}%"><b>✓</b></i>` : nothing}
      ${buckets.map((bucket) => estimationBucketBar(bucket, placeOnAxis(bucket.value, range), top, total, named.includes(bucket)))}
    </div>
    <span class="end figure">${withComma(max)}</span>`;
}

/** Tyle osi zajmuje jedna cyfra podpisu. */
const DIGIT_PERCENT = 1.2;

function estimationBucketBar(
  bucket: EstimationBucket,
  left: number,
  top: number,
  total: number,
  named: boolean,
) {
  const { count } = bucket;
  const label = axisLabel(bucket.value);
  return html`
    <div class="guess" title="${label}: ${count} (${percent(count, total)}%)"
      style="left: ${left}%; --height: ${Math.max(20, (count / top) * 150)}">
      ${named ? html`<span>${label}</span>` : nothing}
      <b class="figure">${count}</b>
    </div>`;
}

/** W Party Quiz odpowiada jeden gracz, a jego liczbę wpisuje prowadzący. */
export const partyEstimation: AnswerPanel = {
  fits: ({ party }) => party,
  layout: () => 'party-guess',
  low: () => true,
  view({ state, question }) {
    const answer = state.partyEstimationAnswer;
    const correct = state.showCorrect ? readNumber(question?.correctValue) : undefined;
    const answered = typeof answer === 'number';
    return html`
      ${answered ? valueCard('Odpowiedź gracza', answer) : awaitedValue}
      ${correct === undefined ? nothing : valueCard('Prawidłowa odpowiedź', correct, 'ok')}
      ${correct === undefined || !answered ? nothing : html`<p>Różnica: <b>${difference(answer, correct)}</b></p>`}`;
  },
};

const awaitedValue = html`
  <div><h2>${withIcons('📐 Podaj wartość')}</h2><p class="muted">Czekamy na odpowiedź gracza…</p></div>`;

const valueCard = (label: string, value: number, look = '') =>
  html`<div class=${look}><p>${label}</p><strong class="figure">${withComma(value)}</strong></div>`;

function difference(answer: number, correct: number): string {
  const apart = Math.abs(answer - correct);
  return Number.isInteger(apart) ? String(apart) : withComma(apart, 2);
}
