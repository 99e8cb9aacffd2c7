/*
 * Checks how letters are dealt to phones and how typed words are matched to them.
 */
import { expect, test } from 'vitest';
import { dealLetters, wordsForLetters } from './letters.ts';

test('w małej grupie litery zależą od telefonu, a po z idzie a', () => {
  // Kod litery „W” daje 21 modulo 22, „X” daje 0.
  expect(dealLetters(['Wa1', 'Xb2'], 2, Math.random)).toEqual({ Wa1: ['z', 'a'], Xb2: ['a', 'b'] });
});

// The 23 ids exceed the pool of 22, which switches to drawing: 0.5 * 22 = 11 picks 'l'.
test('w dużej grupie każda litera jest losowana', () => {
  const ids = Array.from({ length: 23 }, (_, number) => `W${number}`);
  expect(new Set(Object.values(dealLetters(ids, 1, () => 0.5)).flat())).toEqual(new Set(['l']));
});

// Blanks go before the list is cut to the letter count, so 'żaba' moves up to 'z' and 'ul' falls
// off.
test.each<[string | string[] | undefined, string[], string[] | null]>([
  [' Łódź ', ['l'], ['Łódź']],
  ['Łódź', ['k'], null],
  ['Kraków 2', ['k'], null],
  ['kot, żaba', ['k', 'z'], ['kot', 'żaba']],
  [
    ['kot', '', 'żaba', 'ul'],
    ['k', 'z'],
    ['kot', 'żaba'],
  ],
  ['kot', ['k', 'z'], null],
  [['kot'], ['k'], null],
  ['  ', ['k'], null],
  [undefined, ['k'], null],
])('słowo %j na litery %j', (text, letters, words) => {
  expect(wordsForLetters(text, letters)).toEqual(words);
});
