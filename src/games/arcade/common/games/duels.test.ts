/*
 * Checks the rules of several arcade duels: when a shootout is settled, how a shot is judged, how
 * held directions behave when roles swap, who takes a quick-draw round and how a final score
 * reads. Pure functions are called with literal values, while the game tests build a whole game
 * through arcadeOf, set pads or raw keys and step it until a phase is reached.
 */
import { expect, test } from 'vitest';
import { arcadeOf, padHolding } from '../../../../../test/arcade.ts';
import { decided, judge, karne, keeperHand } from './karne.ts';
import { verdict } from './match-texts.ts';
import { paletki } from './paletki.ts';
import { pojedynek } from './pojedynek.ts';

// Each digit is one kick, 1 for a goal. At 3 : 0 with red having three kicks left, 3 > 0 + 3
// fails; one more red miss leaves two, and 3 > 2 settles it.
test.each([
  ['111', '00', false],
  ['111', '000', true],
  ['11111', '11111', false],
  ['111110', '11111', false],
  ['111110', '111111', true],
  ['1111111111', '1111111111', true],
])('karne %s do %s: koniec %s', (blue, red, expected) => {
  const kicks = (marks: string) => [...marks].map((mark) => mark === '1');
  expect(decided([kicks(blue), kicks(red)])).toBe(expected);
});

test.each([
  [1.1, 1.1, undefined, 'wide'],
  [0.95, 0.2, undefined, 'post'],
  [0, 1, undefined, 'over'],
  [0.1, 0.22, undefined, 'save'],
  [0.74, 0.74, 1, 'save'],
  [0.74, 0.22, -1, 'goal'],
])('karne: strzał w (%f, %f), bramkarz %s → %s', (x, y, way, outcome) => {
  // A time of 1 is past the full dive, so a keeper going right has its hand at (0.8, 0.57), near
  // enough to stop (0.74, 0.74).
  expect(judge({ x, y }, keeperHand({ committed: true, way, time: 1 }))).toBe(outcome);
});

test('karne: kierunek trzymany przy zmianie ról nie rzuca nowym bramkarzem', () => {
  const { state, controls, until, run } = arcadeOf(karne, { two: true, tour: true, first: 0 });
  controls.pads = [padHolding('left'), padHolding()];
  until(() => state().kick.shooter === 1 && state().kick.phase === 'aim');
  run(0.5);
  expect(state().kick.keeper.committed).toBe(false);
  // Right was not held a frame earlier, so it counts as a fresh press and commits the keeper.
  controls.pads = [padHolding('right'), padHolding()];
  run(0.1);
  expect(state().kick.keeper.way).toBe(1);
});

test.each([
  ['wait', [' '], 'false', [0, 1]],
  ['wait', [' ', 'Enter'], 'both', [0, 0]],
  ['fire', ['x'], 'shot', [0, 1]],
  ['fire', ['q', 'p'], 'tie', [0, 0]],
  ['ready', [' '], 'sleep', [0, 0]],
])('pojedynek: w fazie %s klawisze %j dają %s', (phase, keys, reason, hits) => {
  const { state, controls, until, tap } = arcadeOf(pojedynek, { two: true });
  // Z jednym padem „x” czerwonych nie może strzelać także za niebieskich.
  controls.pads = [padHolding()];
  tap('Enter');
  until(() => state().duel.phase === phase);
  for (const key of keys) controls.raw.add(key);
  until(() => state().duel.phase === 'result');
  expect([state().duel.reason, state().hits]).toEqual([reason, hits]);
});

test.each([
  [[5, 3], false, 'WYGRYWASZ 5 : 3'],
  [[3, 5], false, 'KOMPUTER WYGRYWA 5 : 3'],
  [[3, 5], true, 'CZERWONI WYGRYWAJĄ 5 : 3'],
  [[4, 4], true, 'REMIS 4 : 4'],
] as const)('werdykt %j', ([blue, red], two, text) => {
  expect(verdict([blue, red], two)).toBe(text);
});

test('paletki: drugi pad zajmuje miejsce komputera, a 7 punktów kończy grę', () => {
  const { state, controls, until, api, heard } = arcadeOf(paletki, { tour: true });
  controls.pads = [padHolding('fire'), padHolding('up')];
  until(() => api.mode === 'over', 300);
  expect([state().paddles[1], api.score, heard.at(-1)]).toEqual([0.08, 7, 'win']);
});
