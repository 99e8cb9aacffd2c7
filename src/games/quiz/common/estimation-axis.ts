import { clamp } from '../../../core/common/numbers.ts';
import { withComma } from '../../../core/common/polish.ts';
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

const bucketWidth = ({ min, max }: Range) => Math.max(1, 0.05 * (max - min));

/** Słupek zbiera odpowiedzi z 5 % skali, żeby podobne strzały stały razem. */
export function estimationBuckets(guesses: readonly EstimationBucket[], range: Range): EstimationBucket[] {
  const { min } = range;
  const width = bucketWidth(range);
  const counts = new Map<number, number>();
  for (const { value, count } of guesses) {
    const bucket = Math.round((value - min) / width);
    counts.set(bucket, (counts.get(bucket) ?? 0) + count);
  }
  return [...counts]
    .sort(([a], [b]) => a - b)
    .map(([bucket, count]) => ({ value: min + bucket * width, count }));
}

/** Przy mniejszej liczbie słupki byłyby szersze niż wyższe. */
const LEAST_BUCKETS = 5;

/** Kawałek osi, na którym coś stoi, i szerokość słupka w jego procentach. */
export function usedRange(values: readonly number[], range: Range): Range & { bar: number } {
  const width = bucketWidth(range);
  const [low, high] = [Math.min(...values), Math.max(...values)];
  const half = Math.max((high - low) / 2 + 0.7 * width, (LEAST_BUCKETS * width) / 2);
  const middle = (low + high) / 2;
  return { min: middle - half, max: middle + half, bar: (46 * width) / half };
}

/** W procentach; odpowiedź spoza skali staje przy jej końcu. */
export const placeOnAxis = (value: number, { min, max }: Range): number =>
  max > min ? clamp((100 * (value - min)) / (max - min), 0, 100) : 0;

/** Słupek zbiera wiele odpowiedzi, więc przy większych liczbach ułamek nic nie mówi. */
export const axisLabel = (value: number): string =>
  withComma(Math.abs(value) >= 10 ? Math.round(value) : Math.round(value * 10) / 10);

/** Słupki, których podpisy mieszczą się obok siebie, gdy każdy zajmuje `width` procent osi. Wyższe mają pierwszeństwo. */
export function labelled(
  buckets: readonly EstimationBucket[],
  range: Range,
  width: number,
): EstimationBucket[] {
  const kept: EstimationBucket[] = [];
  for (const bucket of [...buckets].sort((one, other) => other.count - one.count)) {
    const place = placeOnAxis(bucket.value, range);
    if (kept.every(({ value }) => Math.abs(placeOnAxis(value, range) - place) >= width)) kept.push(bucket);
  }
  return kept;
}

export const longestLabel = (buckets: readonly EstimationBucket[]): number =>
  Math.max(...buckets.map(({ value }) => axisLabel(value).length));
