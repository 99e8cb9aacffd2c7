/*
 * Pins the scoring rules to exact numbers. Pure functions get tables of inputs, while the rest run
 * on a small game with players s1, s2 and so on. Those functions change the game in place, so the
 * order of steps matters, above all where a payout runs twice.
 */
import { expect, test } from 'vitest';
import { newGame, newPlayer, type QuizGame } from './game.ts';
import {
  applyEstimationScoring,
  applySpeedrunScoring,
  calcTimeBonus,
  calculatePoints,
  checkEliminationNoAnswer,
  estimationPoints,
  getTeamBalanceMultiplier,
} from './points.ts';
import type { QuizQuestion } from './quiz-file.ts';

const timed = { disableTimePoints: false };
const ask = (fields: Partial<QuizQuestion>): QuizQuestion => ({
  id: 'q',
  type: 'QUIZ',
  question: '',
  ...fields,
});

/**
 * Players enter the map in number order, and scores reads them in that order.
 */
function gameWith(count: number): QuizGame {
  const game = newGame(0);
  for (let number = 1; number <= count; number++) {
    game.players.set(`s${number}`, newPlayer(`s${number}`, `Gość ${number}`));
  }
  return game;
}
const scores = ({ players }: QuizGame) => [...players.values()].map(({ score }) => score);

// With 50 s and 21 used, 29 / 50 * 100 falls just under 58 in binary, so the floor is 57. A
// missing or zero time scores like 30 s.
test.each([
  [30, 0, 100],
  [30, 10, 66],
  [30, 15, 50],
  [30, 29, 3],
  [30, 31, 0],
  [undefined, 15, 50],
  [0, 15, 50],
  [50, 21, 57],
])('premia za czas: %s s na odpowiedź, po %s s', (time, after, bonus) => {
  expect(calcTimeBonus(ask({ time }), after, timed)).toBe(bonus);
});

// The 150 is 100 for a right answer plus a bonus of 50 for 15 s left of 30. A speedrun answer gets
// 0 here but is still reported as right.
test.each<[string, Partial<QuizQuestion>, number, number, boolean]>([
  ['sonda nagradza każdy głos', { type: 'VOTE', correct: -1 }, 1, 100, true],
  ['głosowanie z dobrą odpowiedzią', { type: 'VOTE_IMG', correct: 0 }, 1, 0, false],
  ['druga z kilku dobrych', { correct: [0, 2] }, 2, 150, true],
  ['zła z kilku dobrych', { correct: [0, 2] }, 1, 0, false],
  ['quiz bez dobrej odpowiedzi', { correct: -1 }, 0, 0, false],
  ['speedrun płaci dopiero na końcu', { correct: 1, speedrun: true }, 1, 0, true],
])('%s', (_, fields, index, points, isCorrect) => {
  expect(calculatePoints(ask(fields), index, 15, timed)).toEqual({ points, isCorrect });
});

test('bez punktów za czas dobra odpowiedź jest warta sto', () => {
  expect(calculatePoints(ask({ correct: 0 }), 0, 3, { disableTimePoints: true }).points).toBe(100);
});

// Points drop by twice the relative error: 1100 against 1000 is off by 0.1, which leaves 80. The
// scale is at least 1, so a target of 0 does not divide by zero.
test.each([
  [1000, 1000, 100],
  [1100, 1000, 80],
  [1250, 1000, 50],
  [1500, 1000, 0],
  [9000, 1000, 0],
  [200.5, 200, 100],
  [0.25, 0, 50],
  [1, 0, 0],
  [10.025, 10, 99],
])('oszacowanie %s przy dobrej wartości %s', (value, correctValue, points) => {
  expect(estimationPoints(value, correctValue)).toBe(points);
});

// The smaller team gets larger / smaller, so 3 against 2 gives 1.5. With an empty team both stay
// at 1.
test.each([
  [3, 2, 1, 1.5],
  [1, 4, 4, 1],
  [10, 11, 1.1, 1],
  [2, 2, 1, 1],
  [5, 0, 1, 1],
])('drużyny %s na %s mnożą punkty przez %s i %s', (sizeA, sizeB, factorA, factorB) => {
  const game = gameWith(sizeA + sizeB);
  game.state.teamBattleMode = true;
  for (const [place, player] of [...game.players.values()].entries()) player.team = place < sizeA ? 'A' : 'B';
  expect([getTeamBalanceMultiplier(game, 'A'), getTeamBalanceMultiplier(game, 'B')]).toEqual([
    factorA,
    factorB,
  ]);
});

test('mnożnik drużyny liczy też tych, których telefony dopiero wracają', () => {
  const game = gameWith(8);
  game.state.teamBattleMode = true;
  // Entries are copied first because the loop deletes from the map. Three of four A players end up
  // pending; counting just the seated one would give a factor of 4.
  for (const [place, [id, player]] of [...game.players].entries()) {
    player.team = place % 2 ? 'A' : 'B';
    if (place < 3 || player.team === 'B') continue;
    game.players.delete(id);
    game.pendingDisconnects.set(id, { player, disconnectTime: 0 });
  }
  expect(getTeamBalanceMultiplier(game, 'A')).toBe(1);
});

test('speedrun: miejsca według sekund i kolejności, a miejsce tego, kto wyszedł na dobre, przepada', () => {
  const game = gameWith(13);
  // Ostatni był najszybszy; pierwszy wyszedł przed rozliczeniem.
  game.state.speedrunQueue = [...game.players.keys()].map((socketId, place) => ({
    socketId,
    responseTime: place === 12 ? 0 : 3,
  }));
  // s1 still uses up second place and its 900 points, so s2 starts at 800.
  game.players.delete('s1');
  // The reference is kept because s13 leaves the map that scores reads, yet is still paid while
  // pending.
  const away = game.players.get('s13');
  if (away) game.pendingDisconnects.set('s13', { player: away, disconnectTime: 0 });
  game.players.delete('s13');
  applySpeedrunScoring(game);
  expect(away?.score).toBe(1000);
  expect(scores(game)).toEqual([800, 700, 600, 500, 400, 300, 200, 100, 50, 50, 50]);
  expect(applySpeedrunScoring(game)).toBeNull();
  // Odpowiedź w drodze, gdy kończył się czas, nie wyprzedza nikogo.
  game.state.speedrunQueue = [{ socketId: 's2', responseTime: 30 }];
  // Thirteen places are already taken, so this late answer earns 50 and s2 goes from 800 to 850.
  applySpeedrunScoring(game);
  expect(scores(game)[0]).toBe(850);
});

test('oszacowanie płaci raz, także gdy to samo pytanie otwarto drugi raz', () => {
  const game = gameWith(2);
  game.state.activeQuestion = ask({ type: 'ESTIMATION', correctValue: 10 });
  game.players.get('s1')?.answers.set('q', 10);
  applyEstimationScoring(game);
  game.players.get('s2')?.answers.set('q', 10);
  applyEstimationScoring(game);
  // Drugi gracz odpowiedział, gdy dobra wartość była już na ekranie.
  expect(scores(game)).toEqual([100, 0]);
  // Clearing the flag allows a second payout, but s1 is already settled for this question, so just
  // s2 is paid.
  game.estimationScored = false;
  applyEstimationScoring(game);
  expect(scores(game)).toEqual([100, 100]);
});

test('eliminacja: kto nie zdążył, odpada z zerem, ale dopiero po czasie', () => {
  const game = gameWith(2);
  game.state.activeQuestion = ask({ elimination: true });
  for (const player of game.players.values()) player.score = 300;
  game.players.get('s1')?.answers.set('q', 0);
  game.state.timeLeft = 30;
  expect(checkEliminationNoAnswer(game)).toEqual([]);
  game.state.timeLeft = 0;
  expect(checkEliminationNoAnswer(game).map(({ nick }) => nick)).toEqual(['Gość 2']);
  // Gość 2 is already eliminated, so a repeated call returns nobody.
  expect(checkEliminationNoAnswer(game)).toEqual([]);
  expect(scores(game)).toEqual([300, 0]);
});
