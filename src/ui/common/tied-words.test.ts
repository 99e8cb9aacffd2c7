import { expect, test } from 'vitest';
import { tiedWords } from './tied-words.ts';

test.each([
  ['Gosia i Bartek', 'Gosia i~Bartek'],
  ['W kinie i w teatrze', 'W~kinie i~w~teatrze'],
  ['Ona ma kota', 'Ona ma kota'],
])('jednoliterowe słowo trzyma się następnego: %s', (text, tied) => {
  expect(tiedWords(text)).toBe(tied.replaceAll('~', '\u00a0'));
});
