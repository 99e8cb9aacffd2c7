/*
 * Checks both word conditions together, as wordsForLetters does. 'École' fails on é, which is
 * outside the allowed letters, while Polish letters fold to plain ones.
 */
import { expect, test } from 'vitest';
import { TramvelaLetterWord } from './letter-word.ts';

const { startsWithLetter, onlyPlEnLetters } = TramvelaLetterWord;

test.each([
  ['Łódź', 'l', true],
  ['ŁÓDŹ', 'L', true],
  ['żaba', 'z', true],
  ["rock'n'roll", 'r', true],
  ['École', 'e', false],
  ['ala ma', 'a', false],
  ['Kraków2', 'k', false],
  ['Ко́т', 'k', false],
  ['-', 'a', false],
  ['kot', '', false],
  [undefined, 'a', false],
])('słowo %s na literę „%s”: %s', (word, letter, counts) => {
  expect(onlyPlEnLetters(word) && startsWithLetter(word, letter)).toBe(counts);
});
