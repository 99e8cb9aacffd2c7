/*
 * Checks that clean turns a number, digit string or letter into an answer index.
 */
import { expect, test } from 'vitest';
import { clean } from './level-set.ts';

// A letter is trimmed and upper-cased first, so ' b ' gives 1; 7 matches no index and falls back
// to 0.
test.each([
  [2, 2],
  ['3', 3],
  ['C', 2],
  [' b ', 1],
  [7, 0],
])('dobra odpowiedź zapisana w pliku jako %j', (correct, index) => {
  expect(clean({ correct }, 12, () => 'id').correct).toBe(index);
});
