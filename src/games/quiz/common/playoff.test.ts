/*
 * Plays out votes over a word from an open question and checks the author's score afterwards.
 */
import { expect, test } from 'vitest';
import { newGame, newPlayer } from './game.ts';
import { endPlayoff, startPlayoff, votePlayoff } from './playoff.ts';

/**
 * Each vote comes from a new id, because a repeated id is refused.
 */
function playoffAbout(word: string, yes: number, no: number) {
  const game = newGame(0);
  game.state.activeQuestion = { id: 'q', type: 'OPEN', question: '' };
  const ala = newPlayer('ala', 'Ala');
  Object.assign(ala, { score: 60, correctAnswersCount: 1 });
  ala.answers.set('q', 'Tort');
  game.players.set('ala', ala);
  startPlayoff(game, word);
  for (let vote = 0; vote < yes + no; vote++) votePlayoff(game, `g${vote}`, vote < yes ? 0 : 1);
  return { game, ala };
}

// 51 of 100 reaches the 0.51 threshold, 50 of 99 does not. A loss takes 60 of the 100 at stake, as
// the score cannot go below zero.
test.each([
  ['tort', 0, 0, 60],
  ['tort', 1, 1, 0],
  ['tort', 51, 49, 60],
  ['tort', 50, 49, 0],
  ['torty', 0, 5, 60],
])('słowo „%s”, na TAK %i, na NIE %i: autorce zostaje %i', (word, yes, no, left) => {
  const { game, ala } = playoffAbout(word, yes, no);
  endPlayoff(game);
  expect(ala.score).toBe(left);
  expect(game.state.playoff).toBeNull();
});

// The first vote from g9 counts, which blocks its later 1.
test('w dogrywce liczy się jeden głos z telefonu i tylko TAK albo NIE', () => {
  const { game } = playoffAbout('tort', 1, 0);
  for (const index of [0, 2, '1', null, undefined]) votePlayoff(game, 'g9', index);
  votePlayoff(game, 'g9', 1);
  expect(game.state.playoff?.stats).toEqual({ A: 2, B: 0 });
});
