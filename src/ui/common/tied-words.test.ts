/*
 * Checks where tiedWords swaps a plain space for a no-break one.
 */
import { expect, test } from 'vitest';
import { tiedWords } from './tied-words.ts';

test.each([
  ['Gosia i Bartek', 'Gosia i~Bartek'],
  ['W kinie i w teatrze', 'W~kinie i~w~teatrze'],
  ['Ona ma kota', 'Ona ma kota'],
  ['Zeskanuj kod — zdjęcie się pojawi', 'Zeskanuj kod~— zdjęcie się pojawi'],
])('krótkie słowo trzyma się następnego, a myślnik poprzedniego: %s', (text, tied) => {
  // The tilde marks a no-break space in the table, where the real character would look like an
  // ordinary one.
  expect(tiedWords(text)).toBe(tied.replaceAll('~', '\u00a0'));
});
