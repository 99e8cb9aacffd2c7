import { expect, test } from 'vitest';
import { pnmQuestions } from '../../../../test/pnm.ts';
import { moveBundles, validBets } from './bets.ts';
import { freshGame, newPlayer, ranking } from './game.ts';
import { cutDoors, makeOffer } from './offer.ts';
import { defaultFile, normQuestion, type PlayQuestion, playableSet, storedSet } from './set.ts';

const [sample] = pnmQuestions() as [PlayQuestion, ...PlayQuestion[]];

test.each([
  [[5, 5, 5, 5], 4, 'Jedna zapadnia musi zostać pusta'],
  [[21, 0, 0, 0], 4, 'Masz tylko 20 plików'],
  [[1, 0, 0], 4, 'Zła liczba zapadni'],
  ['1,0', 2, 'Zła liczba zapadni'],
  [[25, -5, 0], 3, 'Zła liczba plików'],
  [['dużo', 0], 2, 'Zła liczba plików'],
  [[2.7, 0, 0], 3, [2, 0, 0]],
])('rozkład %j na %i zapadniach', (bets, doors, outcome) => {
  expect(validBets(bets, doors, 20)).toEqual(outcome);
});

test('na ostatnią pustą zapadnię nie da się dołożyć, ale da się przenieść wszystko', () => {
  expect(moveBundles([1, 1, 1, 0], 20, 3, 'more')).toBeUndefined();
  expect(moveBundles([1, 1, 1, 0], 20, 3, 'all')).toEqual([0, 0, 0, 20]);
});

test.each([
  [' b ', 1],
  ['2', 2],
  [null, 0],
  [undefined, undefined],
  ['AB', undefined],
  [4, undefined],
])('dobra odpowiedź zapisana jako %j', (correct, index) => {
  expect(normQuestion({ ...sample, answers: [...sample.answers, 'Piąta'], correct })?.correct).toBe(index);
});

test('zepsute pytania odpadają, a za mały zestaw się nie wczytuje ani nie zapisuje', () => {
  const eight = [...pnmQuestions(4), null, { ...sample, answers: ['Jedna'] }];
  expect(playableSet(eight, 'moje.json')).toMatchObject({ title: 'moje', questions: { length: 8 } });
  expect(() => playableSet({ pytania: eight.slice(1) }, 'moje.json')).toThrow('w zestawie (7)');
  expect(() => storedSet({ questions: eight.slice(1) })).toThrow('poprawnych pytań (7)');
  const levels = [0, 'x', 12, 2.5, 1, 1, 1, 1].map((level) => ({ ...sample, level }));
  expect(storedSet({ questions: levels }).questions.map(({ level }) => level)).toEqual([
    1, 1, 8, 3, 1, 1, 1, 1,
  ]);
});

test('własne zestawy nie wypierają domyślnego', () => {
  const listing = ['a.json', 'demo.json', 'postaw-na-milion-100.json'].map((file) => ({ file, own: true }));
  expect(defaultFile(listing)).toBe('postaw-na-milion-100.json');
});

test('runda bierze pytania ze swojego poziomu, potem z sąsiednich; bez poziomów idzie po kolei', () => {
  const offered = (questions: unknown, round: number, used: number[]) => {
    const set = playableSet(questions, 'a.json');
    const offers = Array.from({ length: 200 }, () =>
      makeOffer(set, { round, used: new Set(used), categories: false }, Math.random),
    );
    return [...new Set(offers.flat().map(({ index }) => index))].sort();
  };
  expect(offered(pnmQuestions(12), 2, [])).toEqual([2, 3, 4, 5]);
  expect(offered(pnmQuestions(), 1, [0, 1])).toEqual([2, 3]);
  expect(
    offered(
      pnmQuestions().map((each) => ({ ...each, level: 0 })),
      2,
      [0],
    ),
  ).toEqual([1]);
});

test.each([
  [4, 4],
  [5, 3],
  [8, 2],
])('w rundzie %i zostają %i zapadnie, zawsze z dobrą i po kolei', (round, doors) => {
  for (let attempt = 0; attempt < 30; attempt++) {
    const { answers, correct } = cutDoors(sample, round, Math.random);
    expect([answers.length, answers[correct]]).toEqual([doors, 'Dobra']);
    expect(answers).toEqual(sample.answers.filter((answer) => answers.includes(answer)));
  }
});

test('ranking: pieniądze, potem kto grał dłużej, potem polski alfabet', () => {
  const game = freshGame('lobby', { seconds: 0, categories: true });
  const tables = [
    ['Dziki', 0, 1],
    ['Ćmy', 0, 1],
    ['Żubry', 0, 2],
    ['Łosie', 1, 2],
  ] as const;
  game.players = tables.map(([name, bundles, rounds]) => ({
    ...newPlayer({ id: name, name }),
    status: 'stopped',
    bundles,
    history: new Array(rounds).fill({ round: 1, kept: 0, lost: 0 }),
  }));
  expect(ranking(game).map(({ name }) => name)).toEqual(['Łosie', 'Żubry', 'Ćmy', 'Dziki']);
});
