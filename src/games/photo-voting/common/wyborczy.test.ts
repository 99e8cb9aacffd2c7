/*
 * Checks that buildWyborczyState orders photos by average and then by number of ratings, while
 * getWyborczyTies and sharedPlace go by the average alone.
 */
import { expect, test } from 'vitest';
import { buildWyborczyState, getWyborczyTies, newSession, sharedPlace } from './wyborczy.ts';

test.each([
  [
    'przy równej średniej wygrywa więcej ocen, ale to remis',
    [[7, 8], [7, 8, 7, 8], []],
    [1, 0],
    [1, 0],
    [1, 1],
  ],
  ['czwarte miejsce nie remisuje z trzecim', [[5], [5], [9], [10]], [3, 2, 0, 1], [], [1, 2, 3, 3]],
  ['bez ocen nie ma rankingu', [[], []], [], [], []],
])('%s', (_, ratings, order, ties, places) => {
  // The position of a rating stands in for the voter, so each inner list becomes one photo's
  // votes.
  const votes = ratings.map((given) => new Map(given.map((rating, guest) => [`${guest}`, rating])));
  const { ranking } = buildWyborczyState({ ...newSession(ratings), votes });
  const shown = ranking.map(({ place }) => sharedPlace(ranking, place));
  expect([ranking.map(({ index }) => index), getWyborczyTies(ranking), shown]).toEqual([order, ties, places]);
});
