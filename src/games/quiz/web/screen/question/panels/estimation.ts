import { counted, withComma } from '../../../../../../core/common/polish.ts';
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
  const miss = ({ value }: EstimationBucket) => Math.abs(value - (correct ?? value));
  const nearest = correct === undefined ? undefined : Math.min(...buckets.map(miss));
  return html`
    ${correct === undefined ? html`<h2>Odpowiedzi graczy</h2>` : truth(correct, marked ? placeOnAxis(correct, range) : 50)}
    <div class="guesses ${nearest === undefined ? '' : 'judged'}">
      ${marked ? html`<i class="correct-marker" style="left: ${placeOnAxis(correct, range)}%"><b>✓</b></i>` : nothing}
      ${buckets.map((bucket) =>
        estimationBucketBar(bucket, {
          left: placeOnAxis(bucket.value, range),
          height: Math.max(20, (bucket.count / top) * 150),
          share: percent(bucket.count, total),
          named: named.includes(bucket),
          nearest: miss(bucket) === nearest,
        }),
      )}
      <span class="end figure">${withComma(min)}</span>
      <span class="end figure">${withComma(max)}</span>
    </div>`;
}

/** Tyle osi zajmuje jedna cyfra podpisu. */
const DIGIT_PERCENT = 1.5;

/** Liczba stoi nad swoim miejscem na osi. */
function truth(correct: number, place: number) {
  const text = withComma(correct);
  return html`
    <h2 class="truth" style="--place: ${place}%; --digits: ${text.length}">
      <small>Poprawna odpowiedź:</small> <b class="figure">${text}</b>
    </h2>`;
}

interface Bar {
  left: number;
  height: number;
  share: number;
  named: boolean;
  nearest: boolean;
}

function estimationBucketBar(
  { value, count }: EstimationBucket,
  { left, height, share, named, nearest }: Bar,
) {
  const label = axisLabel(value);
  return html`
    <div class="guess ${nearest ? 'nearest' : ''}" title="${label}: ${count} (${share}%)"
      style="left: ${left}%; --height: ${height}">
      ${named ? html`<span>${label}</span>` : nothing}
      ${nearest ? html`<b>${counted(count, 'osoba', 'osoby', 'osób')}</b>` : nothing}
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
