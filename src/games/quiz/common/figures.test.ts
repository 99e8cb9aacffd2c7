/*
 * Checks that `topCount` returns the highest count when a word stands out, and undefined when
 * several words tie or none came up twice.
 */
import { expect, test } from 'vitest';
import { topCount } from './figures.ts';

test.each([
  ['najczęstsze słowo', [3, 3, 1], 3],
  ['jedno słowo od wszystkich', [4], 4],
  ['remis wszystkich', [2, 2, 2], undefined],
  ['każdy napisał co innego', [1, 1], undefined],
])('chmura słów wyróżnia: %s', (_, counts, gold) => {
  expect(topCount(counts.map((count) => ({ count })))).toBe(gold);
});
