import { html, nothing, type TemplateResult } from 'lit';
import {
  axisLabel,
  estimationBuckets,
  estimationRange,
  placeOnAxis,
} from '../../../common/estimation-axis.ts';
import { percent } from '../../../common/figures.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import type { QuizState } from '../phone.ts';

const BAR_PX = 150;
const LABEL_PERCENT = 14;

export function estimationChart(question: QuizQuestion, state: QuizState): TemplateResult {
  const guesses = state.estimationStats ?? [];
  if (guesses.length === 0) return html`<div class="state"><h2>Brak odpowiedzi</h2></div>`;
  const range = estimationRange(question);
  const { min, max } = range;
  const place = (value: number) => placeOnAxis(value, range);
  const correct = state.estimationCorrectValue ?? question.correctValue;
  const shown = state.showCorrect && typeof correct === 'number' && Number.isFinite(correct);
  const buckets = estimationBuckets(guesses, range);
  const top = Math.max(...buckets.map(({ count }) => count));
  const all = buckets.reduce((sum, { count }) => sum + count, 0);
  // Podpisy bliskich słupków mieszczą się tylko pionowo.
  const crowded = buckets.some(({ value }, at) => {
    const before = buckets[at - 1];
    return before !== undefined && place(value) - place(before.value) < LABEL_PERCENT;
  });
  return html`
    <section class="card chart ${crowded ? 'crowded' : ''}">
      <h2>${shown ? html`Poprawna odpowiedź: <b class="ok">${correct}</b>` : 'Odpowiedzi graczy'}</h2>
      <div class="bars">
        ${shown && correct >= min && correct <= max ? html`<u style="left: ${place(correct)}%"></u>` : nothing}
        ${buckets.map(
          ({ value, count }) => html`
            <div style="left: ${place(value)}%" title="${axisLabel(value)}: ${count} (${percent(count, all)}%)">
              <b>${axisLabel(value)}</b><i style="height: ${Math.max(20, (BAR_PX * count) / top)}px"></i><small>${count}</small>
            </div>`,
        )}
      </div>
      <p class="ends muted"><span>${min}</span><span>${max}</span></p>
    </section>`;
}
