import { expect, test } from 'vitest';
import { arcadeOf, padHolding } from '../../../../../test/arcade.ts';
import { createPace } from '../nes-pace.ts';
import type { RetroGameOptions } from './game.ts';
import { BUTTONS, hold, type RetroPadState } from './pads.ts';
import { SHOOTER_KEYS, type Sides, sides } from './sides.ts';

/** Gra, która tylko zapisuje, co dostała. */
const witness: RetroGameOptions<{ dt: number; sides: Sides }[]> = {
  id: 'swiadek',
  keys: SHOOTER_KEYS,
  reset: () => [],
  update: (steps, dt, given) => void steps.push({ dt, sides: given }),
  bot: () => ({ p2: { up: true }, caption: 'podpis' }),
  idleHud: () => 'czekam',
  hud: (_, { padLabel }) => padLabel,
};

const pressed = (pad: RetroPadState) => BUTTONS.filter((button) => pad[button]).join();

test('po końcu gry nowa rusza dopiero po 4 s i po puszczeniu wszystkiego', () => {
  const { cabinet, api, controls, state, run, tap, kept, heard } = arcadeOf(witness);
  expect(cabinet.hud).toBe('czekam');
  tap('x');
  expect(state()[0]?.sides.rising[0].fire).toBe(true);

  controls.raw.add('Shift');
  api.add(12);
  api.end();
  api.end();
  run(5);
  tap('x');
  expect([api.mode, cabinet.showsCard, cabinet.hud]).toEqual(['over', true, '']);
  controls.raw.clear();
  run(0.1);
  tap('x');
  expect([api.mode, api.score]).toEqual(['play', 0]);

  api.end();
  run(3.8);
  tap('x');
  expect(api.mode).toBe('over');
  expect(kept).toEqual([12]);
  expect(heard.slice(0, 3)).toEqual(['start', 'cisza', 'gameover']);
});

test('„Enter”, który zaczął grę, nie strzela czerwonymi; remis liczy się do rekordu', () => {
  const { api, controls, state, run, kept, heard } = arcadeOf(witness, { two: true });
  controls.raw.add('Enter');
  run(0.1);
  expect(state().map((step) => step.sides.held[1].fire)).toEqual(Array(6).fill(false));
  Object.assign(api, { versus: true, score: 3, theirs: 3 }).end();
  expect([kept, heard.at(-1)]).toEqual([[3], 'draw']);
});

test('runda turnieju rusza sama, słucha tylko padów i melduje koniec raz', () => {
  const { cabinet, api, controls, state, run, tap, reports } = arcadeOf(witness, { two: true, tour: true });
  controls.raw.add('a');
  controls.pads = [padHolding('up'), padHolding('fire')];
  run(1);
  expect(state()[0]?.dt).toBe(0);
  expect(state().at(-1)?.sides.held.map(pressed)).toEqual(['up', 'fire']);
  expect(cabinet.hud).toBe('Pad');

  // Pad wyjęty w trakcie gry niczego nie trzyma.
  controls.pads = [];
  run(0.02);
  expect(state().at(-1)?.sides.held.map(pressed)).toEqual(['', '']);

  Object.assign(api, { score: 3, theirs: Number.NaN }).end();
  run(10);
  tap('x');
  expect(reports.map(({ type }) => type)).toEqual([...Array(4).fill('retro-score'), 'retro-game-over']);
  expect(reports.at(-1)).toMatchObject({ id: 'swiadek', score: 3, theirs: 0 });
  expect([api.mode, cabinet.showsCard]).toEqual(['over', false]);
});

test('pokaz gra botem w kółko i nie zapisuje rekordu', () => {
  const { api, run, reports, kept } = arcadeOf(witness, { two: true, demo: true });
  run(0.4);
  expect(reports).toEqual([
    { type: 'retro-demo', id: 'swiadek', p1: hold(), p2: hold('up'), caption: 'podpis' },
  ]);
  api.add(5);
  api.end();
  run(1.5);
  expect(api.mode).toBe('over');
  run(0.2);
  expect([api.mode, kept]).toEqual(['play', []]);
});

test.each([
  ['wspólna klawiatura', ['a', 'ArrowUp', 'Enter'], [], ['left', 'up,fire']],
  ['jedyny pad jest niebieskich', ['Enter'], [hold('down')], ['down', 'fire']],
  ['strzałka odbiera im pad', ['ArrowLeft'], [hold('down')], ['', 'left']],
  [
    'przy dwóch padach cała klawiatura jest niebieskich',
    ['ArrowLeft'],
    [hold('down'), hold('up')],
    ['left,down', 'up'],
  ],
])('strony: %s', (_name, keys, pads, expected) => {
  expect(sides(new Set(keys), pads, SHOOTER_KEYS).map(pressed)).toEqual(expected);
});

test.each([30, 60, 120, 144])('konsola NES robi 60 klatek na sekundę przy %i Hz', (hz) => {
  const framesDue = createPace();
  framesDue(0);
  const due = Array.from({ length: 10 * hz }, (_, frame) =>
    framesDue(((frame + 1) * 1000) / hz + (frame % 2) - 0.5),
  );
  expect(due.reduce((sum, count) => sum + count)).toBe(600);
  if (hz === 60) expect(new Set(due)).toEqual(new Set([1]));
});
