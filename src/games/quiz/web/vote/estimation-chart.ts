/*
 * Draws the players' estimates as a bar chart along the question's range. Guesses are first merged
 * into buckets, then each bucket gets a horizontal place in percent and a height relative to the
 * fullest one. The correct value appears only when the state shows it and it is a finite number,
 * and its line is drawn only when it lies inside the range.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { QuizQuestion } from '../../common/quiz-file.ts';
import type { EstimationBucket } from '../../common/state.ts';
import { estimationRange, type Range } from './estimation.ts';
import type { QuizState } from './phone.ts';

const BAR_PX = 150;
const LABEL_PERCENT = 14;

/** Odpowiedzi zebrane w słupki po pięć procent zakresu, ale nie węższe niż jeden. */
export function estimationBuckets(
  guesses: readonly EstimationBucket[],
  { min, max }: Range,
): EstimationBucket[] {
  // A range of 0 to 100 gives a width of 5, while 0 to 10 would give 0.5 and is raised to 1.
  const width = Math.max(1, 0.05 * (max - min));
  const counts = new Map<number, number>();
  for (const { value, count } of guesses) {
    // Buckets are centred on multiples of the width from `min`: with 0 to 100, a guess of 52 gives
    // 10.4, so bucket 10, drawn at 50.
    const bucket = Math.round((value - min) / width);
    counts.set(bucket, (counts.get(bucket) ?? 0) + count);
  }
  return Array.from(counts, ([bucket, count]) => ({ value: min + bucket * width, count })).sort(
    (a, b) => a.value - b.value,
  );
}

const short = (value: number) => String(Math.round(value * 10) / 10);

export function estimationChart(question: QuizQuestion, state: QuizState): TemplateResult {
  const guesses = state.estimationStats ?? [];
  if (guesses.length === 0) return html`<div class="state"><h2>Brak odpowiedzi</h2></div>`;
  const range = estimationRange(question);
  const { min, max } = range;
  // Guesses outside the range stick to the nearer edge, and a range without span puts everything
  // at 0 instead of dividing by zero.
  const place = (value: number) =>
    max > min ? Math.min(100, Math.max(0, (100 * (value - min)) / (max - min))) : 0;
  const correct = state.estimationCorrectValue ?? question.correctValue;
  const shown = state.showCorrect && typeof correct === 'number' && Number.isFinite(correct);
  const buckets = estimationBuckets(guesses, range);
  // The early return for no guesses keeps this list filled; `Math.max` of nothing would be
  // -Infinity.
  const top = Math.max(...buckets.map(({ count }) => count));
  const all = buckets.reduce((sum, { count }) => sum + count, 0);
  // Podpisy bliskich słupków mieszczą się tylko pionowo.
  const crowded = buckets.some(({ value }, at) => {
    // The first bar has no neighbour on its left, so it cannot be crowded by itself.
    const before = buckets[at - 1];
    return before !== undefined && place(value) - place(before.value) < LABEL_PERCENT;
  });
  return html`
    <section class="card chart ${crowded ? 'crowded' : ''}">
      <h2>${shown ? html`Poprawna odpowiedź: <b class="kicker">${correct}</b>` : 'Odpowiedzi graczy'}</h2>
      <div class="bars">
        ${shown && correct >= min && correct <= max ? html`<u style="left: ${place(correct)}%"></u>` : nothing}
        ${buckets.map(
          ({ value, count }) => html`
            <div style="left: ${place(value)}%" title="${short(value)}: ${count} (${Math.round((100 * count) / all)}%)">
              <b>${short(value)}</b><i style="height: ${Math.max(20, (BAR_PX * count) / top)}px"></i><small>${count}</small>
            </div>`,
        )}
      </div>
      <p class="ends muted"><span>${min}</span><span>${max}</span></p>
    </section>`;
}
