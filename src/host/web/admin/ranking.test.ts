/*
 * Feeds successive states to updateRanking and reads each row as a name with its climb. A result
 * is the baseline for the next call, so the tests hand the returned ranking on themselves. The
 * second test covers team mode, where team rows replace the players but the player baseline must
 * survive.
 */
import { expect, test } from 'vitest';
import { noRanking, updateRanking } from './ranking.ts';

const players = (...scores: [string, number][]) => ({
  leaderboard: scores.map(([nick, score]) => ({ nick, score, correctCount: 0, totalQuestions: 3 })),
});
const shown = ({ rows }: typeof noRanking) => rows?.map(({ name, climb }) => `${name} ${climb}`);

test('strzałki porównują ranking z poprzednim i zostają, gdy ten sam przychodzi jeszcze raz', () => {
  const first = updateRanking(noRanking, players(['Kot', 300], ['Lis', 300], ['Sowa', 200]));
  expect(shown(first)).toEqual(['Kot 0', 'Lis 0', 'Sowa 0']);
  // Sowa goes from row 2 to row 0, a climb of 2; Kot and Lis drop one row each; Nowy has no
  // earlier row and gets 0.
  const next = players(['Sowa', 400], ['Kot', 300], ['Lis', 300], ['Nowy', 100]);
  const second = updateRanking(first, next);
  expect(shown(second)).toEqual(['Sowa 2', 'Kot -1', 'Lis -1', 'Nowy 0']);
  const again = updateRanking(second, next);
  expect(shown(again)).toEqual(shown(second));
  // Compared with the second ranking, Lis moves from row 2 to 1 and Kot from 1 to 2.
  const third = updateRanking(again, players(['Sowa', 500], ['Lis', 400], ['Kot', 300], ['Nowy', 100]));
  expect(shown(third)).toEqual(['Sowa 0', 'Lis 1', 'Kot -1', 'Nowy 0']);
});

test('drużyny stoją od najlepszej, remis zostawia A pierwszą, a miejsca graczy czekają na koniec meczu', () => {
  const before = updateRanking(noRanking, players(['Kot', 300], ['Lis', 200]));
  const match = (a: number, b: number) =>
    updateRanking(before, {
      ...players(['Lis', 900], ['Kot', 300]),
      teamBattleMode: true,
      teams: { A: { name: 'Panna', score: a }, B: { name: '', score: b } },
    });
  expect(shown(match(500, 700))).toEqual(['Drużyna B 0', 'Panna 0']);
  expect(shown(match(500, 500))).toEqual(['Panna 0', 'Drużyna B 0']);
  // Demands the very same Map object, although the message carried a changed leaderboard.
  expect(match(1, 2).adminLbPrev).toBe(before.adminLbPrev);
});
