/*
 * Checks how tile names become decades and how tiles become pairs and answer buttons. The helper
 * gives all tiles the same audio path, which names no decade, so the names alone decide the
 * result.
 */
import { expect, test } from 'vitest';
import { buildPairs, decadeLabel, optionsFor } from './pairs.ts';

const tiles = (...names: string[]) =>
  names.map((displayName, id) => ({ id: String(id), displayName, audio: '/uploads/x.mp3' }));
const paired = (...names: string[]) =>
  buildPairs(tiles(...names)).map(({ q, label }) => `${q.displayName}: ${label}`);

// The undefined rows cover years that are not a full decade, a third digit, and words that only
// resemble „lata”.
test.each([
  ['dekady_90.MP3', 'Lata 90'],
  ['dekada 00', 'Lata 2000'],
  ['Lata 80-te', 'Lata 80'],
  ['’80s', 'Lata 80'],
  ['Lata 20', 'Lata 2020'],
  ['1920', 'Lata 20'],
  ['To były lata 70, proszę państwa', 'Lata 70'],
  ['lata 85', undefined],
  ['lata 800', undefined],
  ['Zapłata 50', undefined],
  ['Sałata 20', undefined],
  ['Lato 1980', undefined],
])('kafelek „%s” to %s', (name, label) => {
  expect(decadeLabel(name)?.label).toBe(label);
});

test('kafelki na przemian i w blokach dają te same pary', () => {
  const pairs = ['A: Lata 90', 'B: Lata 70'];
  expect(paired('60', 'A', '90', 'B', '70', 'C')).toEqual(pairs);
  expect(paired('A', 'B', 'C', '90', '70')).toEqual(pairs);
  // No name here holds a decade, so neighbours are paired. The fifth tile has no partner, and the
  // empty answer takes its pair number, 2.
  expect(paired('A', 'Walc', 'B', '', 'C')).toEqual(['A: Walc', 'B: Odpowiedź 2']);
});

test('przyciski to dekady całej gry, po kolei i bez powtórzeń', () => {
  const pairs = buildPairs(tiles('A', '90', 'B', '70', 'C', '00', 'D', '70'));
  expect(optionsFor(pairs)).toEqual(['Lata 70', 'Lata 90', 'Lata 2000']);
});
