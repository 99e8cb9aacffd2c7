/*
 * Checks the ranking and the podium on games built by hand. Players are placed straight into the
 * maps of the game, with scores set directly, so no question has to be played. The cases cover
 * ties, repeated nicks, players who left, the row limits, team mode and the count of right
 * answers.
 */
import { expect, test } from 'vitest';
import { newGame, newPlayer, type QuizGame } from './game.ts';
import { calculateLeaderboard, podiumWinners } from './results.ts';

const someone = (socketId: string, nick: string, score: number) =>
  Object.assign(newPlayer(socketId, nick), { score });
const rows = (game: QuizGame) => calculateLeaderboard(game).map(({ nick, score }) => `${nick} ${score}`);

test('ranking: remis według kolejności dołączania, a nick ma jeden wiersz', () => {
  const game = newGame(0);
  const { players, pendingDisconnects, disconnectedPlayersWithScore } = game;
  // The same object could not stand for both Alas: this one is on connection 1, which is in
  // `players`, while the later one has connection 0, which is not.
  const ala = someone('1', 'Ala', 200);
  players
    .set('1', ala)
    .set('2', someone('2', 'Bartek', 500))
    .set('3', someone('3', 'Celina', 200));
  const darek = someone('4', 'Darek', 200);
  pendingDisconnects.set('4', { player: darek, disconnectTime: 0 });
  // Darek jest w obu spisach, a dawna Ala miała więcej, ale gra ta, która jest na sali.
  disconnectedPlayersWithScore.set('Darek', darek).set('Ala', someone('0', 'Ala', 900));
  disconnectedPlayersWithScore.set('constructor', someone('5', 'constructor', 300));
  // Ala shows 200 and not 900, since presence beats score for the same nick. The three players
  // with 200 stay in joining order, and Darek appears once.
  expect(rows(game)).toEqual(['Bartek 500', 'constructor 300', 'Ala 200', 'Celina 200', 'Darek 200']);
  expect(podiumWinners(game)).toHaveLength(3);
});

test('w rankingu jest najwyżej dziesięć osób, a na podium bez gości nikt', () => {
  const game = newGame(0);
  expect(podiumWinners(game)).toEqual([]);
  // Eleven players, one more than the ranking shows, all with 0 points: a zero score does not
  // exclude anybody.
  for (let number = 1; number <= 11; number++) {
    game.players.set(`${number}`, someone(`${number}`, `Gość ${number}`, 0));
  }
  expect(rows(game)).toHaveLength(10);
});

test('drużyny: przy remisie pierwsza jest A, a bezimienna dostaje nazwę', () => {
  const game = newGame(0);
  // No scores are set, so both teams have 0 and the sort leaves A first.
  game.state.teamBattleMode = true;
  game.state.teams.B.name = 'Tort';
  expect(podiumWinners(game)).toEqual([
    { name: 'Team A', score: 0 },
    { name: 'Tort', score: 0 },
  ]);
});

test('ułamek w rankingu liczy po obu stronach te same pytania, bez głosów w sondach', () => {
  const game = newGame(0);
  game.state.questions = [
    { id: 'trafione', type: 'QUIZ', question: '', correct: [0, 2] },
    { id: 'chybione', type: 'MUSIC', question: '', correct: 1 },
    { id: 'sonda', type: 'VOTE', question: '', correct: -1 },
  ];
  // `correctAnswersCount` is set by hand to 2, as if the poll vote had counted; the ranking passes
  // it on unchanged.
  const ala = Object.assign(newPlayer('1', 'Ala'), { correctAnswersCount: 2 });
  // Answer 2 is among the correct `[0, 2]`, answer 0 misses the correct 1, and the poll is left
  // out, which gives 1 of 2.
  ala.answers.set('trafione', 2).set('chybione', 0).set('sonda', 0);
  game.players.set('1', ala);
  expect(calculateLeaderboard(game)).toMatchObject([{ correctCount: 2, rightOfTotal: 1, totalQuestions: 2 }]);
});
