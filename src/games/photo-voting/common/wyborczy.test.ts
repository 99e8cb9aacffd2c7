import { expect, test } from 'vitest';
import { buildWyborczyState, getWyborczyTies, newSession } from './wyborczy.ts';

test.each([
  ['przy równej średniej wygrywa więcej ocen, ale to remis', [[7, 8], [7, 8, 7, 8], []], [1, 0], [1, 0]],
  ['czwarte miejsce nie remisuje z trzecim', [[5], [5], [9], [10]], [3, 2, 0, 1], []],
  ['bez ocen nie ma rankingu', [[], []], [], []],
])('%s', (_, ratings, order, ties) => {
  const votes = ratings.map((given) => new Map(given.map((rating, guest) => [`${guest}`, rating])));
  const { ranking } = buildWyborczyState({ ...newSession(ratings), votes });
  expect([ranking.map(({ index }) => index), getWyborczyTies(ranking)]).toEqual([order, ties]);
});
