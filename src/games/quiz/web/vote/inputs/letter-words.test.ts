/*
 * Runs `letterWordsProblem` on words and their letters: an empty message means acceptance, Ł
 * passes for L, case does not matter, and a forbidden character hides any wrong first letter.
 */
import { expect, test } from 'vitest';
import { letterWordsProblem } from './letter-words.ts';

test.each([
  [['Łódź'], ['l'], /^$/],
  [['K'], ['k'], /^$/],
  [['kot pies'], ['k'], /^Dozwolone są tylko litery/],
  [['pies'], ['k'], /^Wyraz musi zaczynać się na literę K /],
  [['Ala', 'Ola'], ['a', 'b'], /^Drugi wyraz musi zaczynać się na literę B\.$/],
  [['Ela', 'Ola'], ['a', 'b'], /^Pierwszy wyraz .* literę A\. Drugi wyraz .* literę B\.$/],
  [['A1', 'Ola'], ['a', 'b'], /^Dozwolone/],
])('słowa %j na litery %j', (words, letters, problem) => {
  expect(letterWordsProblem(words, letters)).toMatch(problem);
});
