/*
 * Checks the star thresholds, the one-off ping summary and the tracker that smooths live readings.
 */
import { expect, test } from 'vitest';
import { createSignalTracker, starsFromMedian, summarizePing } from './wifi-quality.ts';

// The rows sit on the limits: 109 ms still earns five stars and 110 only four.
test.each([
  [109, 0, 5],
  [110, 0, 4],
  [200, 0, 3],
  [300, 0, 2],
  [450, 0, 1],
  [20, 0.3, 2],
  [20, 0.5, 1],
  [null, 0.5, 0],
  [null, 0.4, 1],
])('mediana %s ms i %s zgubionych to %s gwiazdek', (median, loss, stars) => {
  expect(starsFromMedian(median, loss)).toBe(stars);
});

test('podsumowanie liczy medianę, rozrzut i zgubione', () => {
  expect(summarizePing([], 1, 1)).toMatchObject({ stars: 0, title: 'Brak połączenia', medianMs: null });
  // NaN is dropped, leaving 3 answers of 4 attempts. A loss of 0.25 stays under 0.3, so the stars
  // remain at 5.
  expect(summarizePing([40, 20, 31, Number.NaN], 0, 4)).toEqual({
    ...summarizePing([20, 31, 40], 1, 4),
    level: 'ok',
    stars: 5,
    medianMs: 31,
    minMs: 20,
    maxMs: 40,
    jitterMs: 10,
    lost: 1,
    attempted: 4,
    samples: [20, 31, 40],
  });
});

test('gwiazdki idą za siecią po jednej, po dwóch zgodnych odczytach', () => {
  const tracker = createSignalTracker();
  const push = (ms: number | null) => tracker.push(ms).stars;
  expect(push(20)).toBe(5);
  const shown = Array.from({ length: 30 }, () => push(250));
  expect([...new Set(shown)]).toEqual([5, 4, 3]);

  // The smoothed time survives lost replies, so total loss ends at 1 star; after a reset there is
  // no time at all and the result is 0.
  expect(Array.from({ length: 30 }, () => push(null)).at(-1)).toBe(1);
  tracker.reset();
  expect(push(null)).toBe(0);
});

test('najwolniejsza z pięciu odpowiedzi nie psuje mediany, z czterech tak', () => {
  const tracker = createSignalTracker();
  for (const ms of [20, 30, 40]) tracker.push(ms);
  expect(tracker.push(1000).medianMs).toBe(35);
  // With five answers the 1000 is left out, and 20, 30, 40, 50 again give 35.
  expect(tracker.push(50).medianMs).toBe(35);
  expect(tracker.push(60).medianMs).toBe(40);
});
