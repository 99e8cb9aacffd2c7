/*
 * Draws the bar chart of the players' numeric guesses on a phone, with bars placed along an axis
 * by value. The guesses from the state are grouped into buckets, and these give the tallest count,
 * the total behind the percentages and the two lists of captions that get drawn. Once the correct
 * value may be shown, it changes the heading and adds a marker on the same axis.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { withComma } from '../../../../../core/common/polish.ts';
import {
  axisLabel,
  estimationBuckets,
  estimationRange,
  labelled,
  longestLabel,
  placeOnAxis,
} from '../../../common/estimation-axis.ts';
import { percent } from '../../../common/figures.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import type { QuizState } from '../phone.ts';

/**
 * The tallest bar gets this height and the others scale against it, but not below 20px: with a top
 * count of 10, a count of 5 is 75px high, while a count of 1 would be 15px and is raised to 20px.
 */
const BAR_PX = 150;
/** Tyle osi zajmuje jedna cyfra podpisu. */
const DIGIT_PERCENT = 3.5;

export function estimationChart(question: QuizQuestion, state: QuizState): TemplateResult {
  const guesses = state.estimationStats ?? [];
  // Without guesses there would be no tallest count to divide the bar heights by, so the chart
  // stops here.
  if (guesses.length === 0) return html`<div class="state"><h2>Brak odpowiedzi</h2></div>`;
  const range = estimationRange(question);
  const { min, max } = range;
  const place = (value: number) => placeOnAxis(value, range);
  const correct = state.estimationCorrectValue ?? question.correctValue;
  // Checking for a finite number rather than truthiness lets 0 be a correct answer.
  const shown = state.showCorrect && typeof correct === 'number' && Number.isFinite(correct);
  const buckets = estimationBuckets(guesses, range);
  const top = Math.max(...buckets.map(({ count }) => count));
  const all = buckets.reduce((sum, { count }) => sum + count, 0);
  const named = labelled(buckets, range, longestLabel(buckets) * DIGIT_PERCENT);
  // Counts are spaced by the widest of them: a top of 12 has two digits, so 7 percent of the axis.
  const counted = labelled(buckets, range, `${top}`.length * DIGIT_PERCENT);
  return html`
    <section class="card chart">
      <h2>${shown ? html`Poprawna odpowiedź: <b class="ok">${withComma(correct)}</b>` : 'Odpowiedzi graczy'}</h2>
      <div class="bars">
        ${shown && correct >= min && correct <= max ? html`<u style="left: ${place(correct)}%"></u>` : nothing}
        ${buckets.map((bucket) => {
          const { value, count } = bucket;
          return html`
            <div style="left: ${place(value)}%" title="${axisLabel(value)}: ${count} (${percent(count, all)}%)">
              ${counted.includes(bucket) ? html`<small>${count}</small>` : nothing}<i style="height: ${Math.max(20, (BAR_PX * count) / top)}px"></i>${named.includes(bucket) ? html`<b>${axisLabel(value)}</b>` : nothing}
            </div>`;
        })}
      </div>
      <p class="ends muted"><span>${withComma(min)}</span><span>${withComma(max)}</span></p>
    </section>`;
}
