/*
 * Checks the rules of the game without a server: comparing and labelling answers, keypad input,
 * merging of the question queue, cleaning of the bank, and taking seats or teams. The game
 * functions change the state object in place, so the steps inside a test build on each other.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { forBoth, isMatch, label, normalise } from './answers.ts';
import { ask, freshState, joinTeam, pendingQuestions, reveal, select, takeRole } from './game.ts';
import { pressKey } from './keypad.ts';
import {
  cleanQuestion,
  cleanQuestions,
  defaultOrder,
  questionsToSave,
  type ZgodnoscQuestion,
} from './questions.ts';

const question = (fields: object) =>
  cleanQuestion({ id: 'a', q: 'Pytanie?', ...fields }, 0) as ZgodnoscQuestion;
/**
 * A difference equal to tol still matches: 170 and 172 agree, 170 and 172,5 don't.
 */
const HEIGHT = { type: 'liczba', unit: 'cm', tol: 2 };
/**
 * Options are numbered from 0, so 2 means Rybka and 3 is out of range.
 */
const CHOICE = { type: 'wybor', opts: 'Pies; Kot, Rybka' };

// A row holds the question fields, both raw answers, whether they match, and the two labels. me
// and partner are relative to the one answering, so groom 'me' and bride 'partner' both point at
// the groom and agree.
test.each([
  [{}, 'me', 'partner', true, 'JA', 'ON'],
  [{}, 'me', 'me', false, 'JA', 'JA'],
  [{}, 'groom', undefined, false, null, null],
  [HEIGHT, '170 cm', '172', true, '170 cm', '172 cm'],
  [HEIGHT, '170', '172,5', false, '170 cm', '172,5 cm'],
  [{ type: 'liczba' }, '1,5', 1.5, true, '1,5', '1,5'],
  [{ type: 'liczba' }, '1,5.2', '', false, null, null],
  [CHOICE, 2, '2', true, 'Rybka', 'Rybka'],
  [CHOICE, null, 3, false, null, null],
])('%o: %s i %s', (fields, groom, bride, match, ...labels) => {
  const asked = question(fields);
  const answers = forBoth((role) => normalise(asked, role, { groom, bride }[role]));
  expect(isMatch(asked, answers)).toBe(match);
  expect(Object.values(forBoth((role) => label(asked, role, answers[role])))).toEqual(labels);
});

// In the last case the 8 is refused at seven characters, so ⌫ removes the 7.
test.each([
  ['05', '5'],
  ['0,5', '0,5'],
  [',1,,2', '1,2'],
  ['12345678⌫', '123456'],
])('klawisze %s dają %s', (keys, typed) => {
  expect([...keys].reduce(pressKey, '')).toBe(typed);
});

test('kolejka zmieniona na dwóch panelach naraz ma obie zmiany', () => {
  const game = freshState(['a', 'b', 'c']);
  const seen = game.order;
  select(game, ['b', 'c'], seen);
  select(game, ['a', 'b', 'c', 'd'], seen);
  // All three lists are judged against the same seen. The first call removed a, and its presence
  // in the later lists is no change; d stays although this list lacks it, because seen lacked it
  // too.
  select(game, ['c', 'a', 'b'], seen);
  expect(game.order).toEqual(['c', 'b', 'd']);
});

test('zapisywany bank traci to, czego nie da się zadać, a numery pytań stają się różne', () => {
  // Three of the six survive. The null, the blank text and the choice question left with one
  // option are dropped.
  const saved = questionsToSave([
    null,
    { id: 'a', q: ' ' },
    { id: 'a', q: 'Jedna?', type: 'wybor', opts: ['tak', ' '] },
    { id: 'a', question: ' Kto \n to? ', type: 'inny', unit: 'cm' },
    { id: 'a', q: 'Ile?', type: 'liczba', tol: 5000 },
    { id: 'a', q: 'Ile?', type: 'liczba', tol: -1 },
  ]);
  // A kto question carries no unit, even when the record had one.
  expect(saved[0]).toEqual({ id: 'a', type: 'kto', q: 'Kto to?', cat: 'Własne', def: false });
  expect(saved.slice(1)).toMatchObject([
    { id: 'ax', tol: 1000 },
    { id: 'axx', tol: 0 },
  ]);
});

test('wbudowany bank wczytuje się cały i przeplata rodzaje pytań', () => {
  const bank = cleanQuestions(JSON.parse(readFileSync('public/zgodnosc/pytania.json', 'utf8')).questions);
  expect(new Set(bank.map(({ id }) => id)).size).toBe(84);
  // The first letters of the ids show the kinds: two k, then one other, until the five others run
  // out and the last two k close the queue.
  expect(
    defaultOrder(bank)
      .map((id) => id[0])
      .join(''),
  ).toBe('kklkklkklkkwkkwkk');
});

test('pominięte pytanie wraca, a zadane zostaje na początku kolejki', () => {
  const [a, b, c] = ['a', 'b', 'c'].map((id) => question({ id })) as [
    ZgodnoscQuestion,
    ZgodnoscQuestion,
    ZgodnoscQuestion,
  ];
  // 'usunięte' is queued but not in the bank, so it doesn't show up among the pending questions.
  const game = freshState(['a', 'b', 'usunięte', 'c']);
  ask(game, a);
  // Asking b while a is unrevealed skips a, which therefore stays pending.
  ask(game, b);
  reveal(game);
  expect(pendingQuestions(game, [a, b, c])).toEqual([a, c]);
  // b is already done and keeps the first place wherever the new list puts it; the second c is
  // ignored.
  select(game, ['c', 'b', 'c', 'a']);
  expect(game.order).toEqual(['b', 'c', 'a']);
});

test('tablet dosiada się do drużyny po nazwie, a jako Para z niej wychodzi', () => {
  const game = freshState([]);
  joinTeam(game, 'x', 'Ciocie');
  joinTeam(game, 'y', 'Wujkowie');
  // The name matches despite case and outer spaces. y moves over, and Wujkowie disappears with its
  // last tablet.
  joinTeam(game, 'y', ' CIOCIE ');
  expect(game.teams).toMatchObject([{ name: 'Ciocie', tokens: ['x', 'y'] }]);
  takeRole(game, 'groom', 'y');
  // Taking the second role gives up the first, so one tablet never holds both.
  takeRole(game, 'bride', 'y');
  expect(joinTeam(game, 'y', 'Inna')).toMatch('tabletem Pary');
  expect(game).toMatchObject({ players: { groom: null, bride: { token: 'y' } }, teams: [{ tokens: ['x'] }] });
});
