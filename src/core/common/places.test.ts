import { expect, test } from 'vitest';
import { onPodium, sharedPlaces } from './places.ts';

test.each([
  ['remis na szczycie', [9, 9, 4], [1, 1, 3], 3],
  ['czterech równych za zwycięzcą nie wchodzi na podium', [9, 4, 4, 4, 4], [1, 2, 2, 2, 2], 1],
  ['czterech równych na szczycie', [5, 5, 5, 5], [1, 1, 1, 1], 0],
  ['nikogo', [], [], 0],
])('Równe wyniki dzielą miejsce: %s', (_name, scores, places, onSteps) => {
  const own = (score: number) => score;
  expect(sharedPlaces(scores, own)).toEqual(places);
  const { steps, others } = onPodium(scores, own);
  expect([steps.length, others.length]).toEqual([onSteps, scores.length - onSteps]);
});
