import { expect, test } from 'vitest';
import { ownerOf } from './opening.ts';

const GREETING = 'data:text/html,<title>Tramvela Quiz</title>';

test.each([
  ['czeka na nie program', 'about:blank#okno-7', true, 'siódme'],
  ['spóźniło się, a na jego miejscu jest inne', 'about:blank#okno-6', true, 'nobody'],
  ['otworzyła je strona', 'http://127.0.0.1:3000/panel', true, 'page'],
  ['pierwsze okno przeglądarki', GREETING, false, 'pierwsze'],
])('nowe okno: %s', (_what, url, byPage, owner) => {
  const expected = new Map([
    ['about:blank#okno-7', 'siódme'],
    ['puste', 'pierwsze'],
  ]);
  expect(ownerOf(url, byPage, expected)).toBe(owner);
});

test('puste okno, na które nikt nie czeka, jest zbędne, a obce zostaje', () => {
  expect(ownerOf(GREETING, false, new Map())).toBe('nobody');
  expect(ownerOf('http://127.0.0.1:3000/', false, new Map())).toBe('page');
});
