import './estimation.css';
import { html, nothing } from 'lit';
import type { QuizQuestion } from '../../../../common/quiz-file.ts';
import type { EstimationBucket } from '../../../../common/state.ts';
import { type Moment, percent } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';
import { phonePrompt } from './prompt.ts';

export const estimation: AnswerPanel = {
  fits: ({ question }) => question?.type === 'ESTIMATION',
  layout: ({ results }) => (results ? 'estimation-chart' : 'grid-message'),
  view: (moment) =>
    moment.results ? chart(moment) : phonePrompt('📐', 'Gracze wpisują liczbę na telefonach'),
};

const number = (value: unknown): number | undefined =>
  value == null || value === '' || Number.isNaN(Number(value)) ? undefined : Number(value);

const range = (question: QuizQuestion | undefined) => ({
  min: number(question?.min) ?? 0,
  max: number(question?.max) ?? 100,
});

/** Słupek zbiera odpowiedzi z 5 % skali, żeby podobne strzały stały razem. */
export function estimationBuckets(answers: EstimationBucket[], min: number, max: number): EstimationBucket[] {
  const width = Math.max(1, (max - min) * 0.05);
  const counts = new Map<number, number>();
  for (const { value, count } of answers) {
    const bucket = Math.floor((value - min) / width + 0.5);
    counts.set(bucket, (counts.get(bucket) ?? 0) + count);
  }
  return [...counts]
    .sort(([a], [b]) => a - b)
    .map(([bucket, count]) => ({ value: min + bucket * width, count }));
}

/** Miejsce na osi w procentach; odpowiedź spoza skali staje przy jej końcu. */
const placeOnAxis = (value: number, min: number, max: number) =>
  max > min ? Math.min(100, Math.max(0, ((value - min) / (max - min)) * 100)) : 0;

function chart({ state, question }: Moment) {
  const answers = state.estimationStats ?? [];
  if (!answers.length) return html`<p>Brak odpowiedzi</p>`;
  const { min, max } = range(question);
  const correct = state.showCorrect
    ? number(state.estimationCorrectValue ?? question?.correctValue)
    : undefined;
  const buckets = estimationBuckets(answers, min, max);
  const top = Math.max(1, ...buckets.map(({ count }) => count));
  const total = buckets.reduce((sum, { count }) => sum + count, 0);
  const marked = correct !== undefined && correct >= min && correct <= max;
  return html`
    <h2>${correct === undefined ? 'Odpowiedzi graczy' : html`Poprawna odpowiedź: <b>${correct}</b>`}</h2>
    <span class="end figure">${min}</span>
    <div class="guesses ${buckets.some((bucket) => bucketLabel(bucket).length > WIDEST_LABEL) ? 'long-labels' : ''}">
      ${marked ? html`<i class="correct-marker" style="left: ${placeOnAxis(correct, min, max)}%"><b>✓</b></i>` : nothing}
      ${buckets.map((bucket) => estimationBucketBar(bucket, placeOnAxis(bucket.value, min, max), top, total))}
    </div>
    <span class="end figure">${max}</span>`;
}

/** Dłuższe liczby weszłyby na sąsiednie słupki. */
const WIDEST_LABEL = 4;
const bucketLabel = ({ value }: EstimationBucket) => String(Math.floor(value * 10 + 0.5) / 10);

function estimationBucketBar(bucket: EstimationBucket, left: number, top: number, total: number) {
  const { count } = bucket;
  const label = bucketLabel(bucket);
  return html`
    <div class="guess" title="${label}: ${count} (${percent(count, total)}%)"
      style="left: ${left}%; --height: ${Math.max(20, (count / top) * 150)}">
      <span>${label}</span>
      <b class="figure">${count}</b>
    </div>`;
}

/** W Party Quiz odpowiada jeden gracz, a jego liczbę wpisuje prowadzący. */
export const partyEstimation: AnswerPanel = {
  fits: ({ party, question }) => party && question?.type === 'ESTIMATION',
  layout: () => 'grid-message',
  view({ state, question }) {
    const answer = state.partyEstimationAnswer;
    const correct = state.showCorrect ? number(question?.correctValue) : undefined;
    return html`
      ${
        typeof answer === 'number'
          ? html`<p>Odpowiedź gracza</p><strong class="figure">${answer}</strong>`
          : html`<p>📐 Podaj wartość</p><p class="muted">Czekamy na odpowiedź gracza…</p>`
      }
      ${
        correct === undefined
          ? nothing
          : html`<p>Prawidłowa odpowiedź</p><strong class="figure ok">${correct}</strong>`
      }
      ${
        correct === undefined || typeof answer !== 'number'
          ? nothing
          : html`<p>Różnica: <b>${difference(answer, correct)}</b></p>`
      }`;
  },
};

function difference(answer: number, correct: number): string {
  const apart = Math.abs(answer - correct);
  return Number.isInteger(apart) ? String(apart) : apart.toFixed(2);
}
