import { readNumber } from '../../../core/common/read.ts';
import type { QuizQuestion } from './quiz-file.ts';
import type { EstimationBucket } from './state.ts';

/** Oś szacowania: ta sama na telewizorze i na telefonach. */
export interface Range {
  min: number;
  max: number;
}

export const estimationRange = (question: QuizQuestion | undefined): Range => ({
  min: readNumber(question?.min) ?? 0,
  max: readNumber(question?.max) ?? 100,
});

/** Słupek zbiera odpowiedzi z 5 % skali, żeby podobne strzały stały razem. */
export function estimationBuckets(
  guesses: readonly EstimationBucket[],
  { min, max }: Range,
): EstimationBucket[] {
  const width = Math.max(1, 0.05 * (max - min));
  const counts = new Map<number, number>();
  for (const { value, count } of guesses) {
    const bucket = Math.round((value - min) / width);
    counts.set(bucket, (counts.get(bucket) ?? 0) + count);
  }
  return [...counts]
    .sort(([a], [b]) => a - b)
    .map(([bucket, count]) => ({ value: min + bucket * width, count }));
}

/** W procentach; odpowiedź spoza skali staje przy jej końcu. */
export const placeOnAxis = (value: number, { min, max }: Range): number =>
  max > min ? Math.min(100, Math.max(0, (100 * (value - min)) / (max - min))) : 0;

export const axisLabel = (value: number): string => String(Math.round(value * 10) / 10);
