/*
 * Plays whole tournaments of various sizes to the end and checks the round names, the number of
 * beaten photos and that the champion was never beaten.
 */
import { expect, test } from 'vitest';
import { advance, championOf, matchOf, newTournament, readHncPhotos, roundName } from './hnc.ts';

test.each([
  [0, ''],
  [1, ''],
  [3, 'PÓŁFINAŁ FINAŁ'],
  [6, 'ĆWIERĆFINAŁ PÓŁFINAŁ FINAŁ'],
  [9, 'ELIMINACJE ĆWIERĆFINAŁ PÓŁFINAŁ FINAŁ'],
  [16, 'ELIMINACJE ĆWIERĆFINAŁ PÓŁFINAŁ FINAŁ'],
])('turniej %i zdjęć dochodzi do mistrza', (count, names) => {
  // All entries share one object, so the beaten count comes out right only if readHncPhotos gives
  // each photo its own id.
  const tournament = newTournament(readHncPhotos(Array(count).fill({ url: 'a.jpg' }), 0), '');
  const rounds = new Set<string>();
  const beaten = new Set<string | undefined>();
  for (let match = matchOf(tournament); match?.photoB && !match.winner; match = matchOf(tournament)) {
    rounds.add(roundName(tournament.bracket.length - 1 - tournament.currentRound));
    // Without a winner, advance must refuse to move on.
    expect(advance(tournament)).toBe(false);
    // Photo B wins each match, so photo A is the one recorded as beaten; 6 photos give 5 beaten.
    match.winner = match.photoB;
    beaten.add(match.photoA?.id);
    advance(tournament);
  }
  expect([tournament.phase, [...rounds].join(' '), beaten.size]).toEqual([
    'champion',
    names,
    Math.max(0, count - 1),
  ]);
  // With no photos the champion's id is undefined, and the empty set doesn't contain it either.
  expect(beaten.has(championOf(tournament)?.id)).toBe(false);
});
