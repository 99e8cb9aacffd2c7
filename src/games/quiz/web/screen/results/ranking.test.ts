/*
 * Checks which rows move between two rankings, in what order and when, and the climb reported for
 * a nick.
 */
import { expect, test } from 'vitest';
import { climb, movesEnd, placesOf, rowMoves } from './ranking.ts';

/**
 * One letter is one player, and its position in the string is the place; the equal scores play no
 * part.
 */
const places = (nicks: string) =>
  placesOf([...nicks].map((nick) => ({ nick, score: 0, correctCount: 0, totalQuestions: 0 })));

// In the third case five rows move, so the last starts at 4000 and the arrows wait until 4000 +
// 900 + 350 = 5250.
test.each([
  // przed, teraz, kto rusza w jakiej kolejności i skąd, kiedy pojawiają się strzałki
  ['ABCD', 'ABCD', [], 1250],
  ['ABCD', 'BACD', ['B+1', 'A-1'], 2250],
  ['ABCDEFG', 'ABGCDEF', ['G+4', 'C-1', 'D-1', 'E-1', 'F-1'], 5250],
  ['ABC', 'NAB', ['A-1', 'B-1'], 2250],
])('ranking %s → %s', (before, now, moving, arrowsAt) => {
  const moves = rowMoves(places(before), places(now));
  expect(moves.map(({ nick, from }) => `${nick}${from > 0 ? '+' : ''}${from}`)).toEqual(moving);
  expect(moves.map(({ startsAt }) => startsAt)).toEqual(moving.map((_, turn) => turn * 1000));
  expect(movesEnd(moves)).toBe(arrowsAt);
});

test('nowy na liście nie ma strzałki, a kto stoi w miejscu, ma kreskę', () => {
  expect(climb('N', places('ABC'), places('ANB'))).toBeUndefined();
  expect(climb('A', places('ABC'), places('ANB'))).toBe(0);
  expect(climb('A', null, places('ANB'))).toBeUndefined();
});
