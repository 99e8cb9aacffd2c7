/*
 * Checks that equal scores share a place and that a tie takes the three podium steps whole or not
 * at all.
 */
import { expect, test } from 'vitest';
import { onPodium, sharedPlaces } from './places.ts';

// The last column counts steps, shared and others: for 9, 4, 4, 4, 4 five places are at most 2, so
// the four go to shared.
test.each([
  ['remis na szczycie', [9, 9, 4, 2], [1, 1, 3, 4], [3, 0, 1]],
  ['czterech równych za zwycięzcą ma wspólny stopień', [9, 4, 4, 4, 4], [1, 2, 2, 2, 2], [1, 4, 0]],
  ['czterech równych na szczycie', [5, 5, 5, 5, 1, 1], [1, 1, 1, 1, 5, 5], [0, 4, 2]],
  ['nikogo', [], [], [0, 0, 0]],
])('Równe wyniki dzielą miejsce: %s', (_name, scores, places, sizes) => {
  const own = (score: number) => score;
  expect(sharedPlaces(scores, own)).toEqual(places);
  const { steps, shared, others } = onPodium(scores, own);
  expect([steps.length, shared.length, others.length]).toEqual(sizes);
});
