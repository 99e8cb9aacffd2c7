/*
 * Plays the tournament duels without a canvas, stepping their rules at a fixed 1/60 s with seeded
 * chance and silent sound, so runs are repeatable. One table-driven test lets bots finish rounds
 * of five duels; the others pin down exact timings, the round clock, the pads and the reading of
 * ship layouts. The helper table holds the state that a duel mutates in place, which is why tests
 * can run, inspect and run again.
 */
import { describe, expect, test } from 'vitest';
import { seeded } from '../../../../../test/arcade.ts';
import type { ShipsPack } from '../../../../ui/common/ships-board.ts';
import { Effects } from '../kit/effects.ts';
import { type Button, hold, RELEASED } from '../kit/pads.ts';
import { SILENCE } from '../kit/sounds.ts';
import { clockFace, isTimeUp, runClock } from '../tournament/round-clock.ts';
import { roundMeta } from '../tournament/rounds.ts';
import { splitPads, virtualPad } from '../tournament/teams.ts';
import type { Duel } from './duel.ts';
import { cellsFromQuizShips, sharedBoardSize } from './fleets.ts';
import { blocksDuel } from './klocki.ts';
import { paddleDuel } from './paletki.ts';
import { skiDuel } from './skoki.ts';
import { shipsBanner, shipsDuel } from './statki.ts';
import { snakeDuel } from './waz.ts';

const DT = 1 / 60;
const IDLE = { blue: RELEASED, red: RELEASED };

function table<State>(duel: Duel<State>, seed = 1) {
  const stage = { chance: seeded(seed), sfx: SILENCE, fx: new Effects() };
  const state = duel.reset(stage);
  // Holds the given buttons for the whole span. A step is taken while the time is below the limit,
  // so run(DT) is exactly one update and run(0.46) is 28.
  function run(seconds: number, blue?: Button, red?: Button) {
    for (let time = 0; time < seconds; time += DT)
      duel.update(state, DT, { blue: hold(blue), red: hold(red) }, stage);
  }
  return { stage, state, run };
}

test.each<[string, Duel<unknown>, number]>([
  ['waz', snakeDuel, 20],
  ['klocki', blocksDuel, 100],
  ['statki', shipsDuel({ boardSize: 8, auto: true }), 10],
  ['paletki', paddleDuel, 5],
  ['skoki', skiDuel({ auto: true }), 200],
])('%s: boty dogrywają rundę i zdobywają punkty', (id, duel, least) => {
  const round = roundMeta(id);
  // Summed over five seeds and both teams, because a single round may well end with few points.
  let points = 0;
  for (let seed = 1; seed <= 5; seed++) {
    const { stage, state } = table(duel, seed);
    const clock = { playT: 0, soloT: 0 };
    while (!duel.done(state) && !isTimeUp(clock, round)) {
      // A duel without a bot is fed released pads, so it still moves forward in time.
      duel.update(state, DT, duel.bot?.(state, DT, stage) ?? IDLE, stage);
      runClock(clock, DT, round, duel.alive?.(state));
    }
    const { blue, red } = duel.scores(state);
    points += blue + red;
    // These two must finish by their own rules; the others may also be ended by the clock.
    if (id === 'statki' || id === 'skoki') expect(duel.done(state)).toBe(true);
  }
  expect(points).toBeGreaterThanOrEqual(least);
});

test('kto został sam, ma dogrywkę, ale nie dłuższą niż runda', () => {
  const round = roundMeta('waz');
  const alone = { blue: true, red: false };
  expect(clockFace({ playT: 0, soloT: 0 }, round)).toEqual({ text: '· 2:00', hurry: false });
  // 120 - 90.8 leaves 29.2 s, shown rounded up as 30.
  expect(clockFace({ playT: 90.8, soloT: 0 }, round)).toEqual({ text: '· 0:30', hurry: true });
  // The lone survivor gets 15 s, but no more than the round has left: a crash at 70 s leaves the
  // full 15, one at 110 s only 10. The face counts down from 15 in both cases, so one second
  // before the end it shows 1 in the first and 6 in the second.
  for (const [crashAt, left] of [
    [70, 15],
    [110, 10],
  ] as const) {
    const clock = { playT: crashAt, soloT: 0 };
    runClock(clock, left - 1, round, alone);
    expect([clockFace(clock, round).text, isTimeUp(clock, round)]).toEqual([
      `· ostatnie ${16 - left} s`,
      false,
    ]);
    runClock(clock, 1, round, alone);
    expect(isTimeUp(clock, round)).toBe(true);
  }
});

test('pad, który został, jest niebieskich; klawisze dochodzą do padów', () => {
  // 0.55 to the side doesn't yet press right, while -0.56 already counts as up, so the threshold
  // lies between them. Blue's left and red's fire have to come from the keyboard.
  const stick = { ...virtualPad('', hold('fire')), axes: [0.55, -0.56] };
  expect(splitPads([null, stick], new Set(['x', 'a']))).toEqual({
    blue: { ...RELEASED, fire: true, up: true, left: true },
    red: hold('fire'),
  });
});

test('klocki: wspólne spadanie nie dokłada się do przyspieszonego, a porzucone studnie kończą grę', () => {
  const { state, run } = table(blocksDuel);
  // 28 steps are about 0.467 s. Blue holds down and falls a row per 0.055 s, which makes 8; red
  // gets one row from the shared interval of about 0.419 s. A top of 9 for blue would mean that
  // both were added.
  run(0.46, 'down');
  const tops = [state.wells.blue, state.wells.red].map(({ piece }) => Math.min(...piece.b.map(({ y }) => y)));
  expect(tops).toEqual([8, 1]);
  run(60);
  expect(blocksDuel.done(state)).toBe(true);
});

test('paletki: środek paletki odbija lekko w dół, skraj przepuszcza, trzeci punkt kończy mecz', () => {
  const { state, run } = table(paddleDuel);
  // Object.assign changes the existing state, which run still holds, and serve: 0 puts the ball in
  // play at once.
  const aim = (y: number) => Object.assign(state, { serve: 0, ball: { x: 0.1, y, vx: -0.42, vy: 0 } });
  aim(0.5);
  run(0.1);
  expect([state.ball.vx.toFixed(2), state.ball.vy]).toEqual(['0.46', 0.12]);
  for (let point = 1; point <= 3; point++) {
    aim(0.62);
    run(0.4);
    expect(state.points).toEqual({ blue: 0, red: point });
  }
  // The third point doesn't end the match immediately; done turns true only after some more time
  // has passed.
  expect(paddleDuel.done(state)).toBe(false);
  run(1.4);
  expect(paddleDuel.done(state)).toBe(true);
});

describe('statki', () => {
  const pack = (boardSize: number, ...ships: unknown[]) => ({ boardSize, ships }) as ShipsPack;
  const pair = { row: 4, col: 4, size: 2, vertical: true };

  test('tury na zmianę, pole drugi raz nic nie kosztuje, zatopiona flota kończy grę', () => {
    const duel = shipsDuel({ boardSize: 8, blue: pack(8, pair), red: pack(8, { x: 0, y: 0 }), first: 'red' });
    const { state, run } = table(duel);
    // Both teams press fire, but the turn is red's, so only red's shot counts.
    run(DT, 'fire', 'fire');
    expect(shipsBanner(state)).toBe('CZERWONI TRAFILI!');
    run(1.2);
    run(DT, 'fire');
    expect(shipsBanner(state)).toBe('NIEBIESCY — PUDŁO');
    run(1.2);
    // Red fires again at the cell it has already hit: the banner still shows red shooting, so the
    // turn isn't lost. Moving one row down and firing then sinks the second cell of the pair.
    run(DT, undefined, 'fire');
    expect(shipsBanner(state)).toBe('STRZELAJĄ CZERWONI  ·  tura 2/10');
    run(0.5, undefined, 'down');
    run(1.3, undefined, 'fire');
    expect([shipsBanner(state), duel.scores(state)]).toEqual(['KONIEC TUR', { blue: 0, red: 2 }]);
  });

  test('plansza mieści większą z flot, a pusty układ dostaje losową', () => {
    const [blue, red] = [pack(6), pack(10, pair)];
    // An empty layout has no say in the size, so the empty board of 10 gives way to 6, and with no
    // ships at all the size is 8.
    expect([
      sharedBoardSize(blue, red),
      sharedBoardSize(pack(10), pack(6, pair)),
      sharedBoardSize(blue),
    ]).toEqual([10, 6, 8]);
    // 17 is the number of cells in FLEET: 4 + 3 + 3 + 2 + 2 + 1 + 1 + 1.
    expect(table(shipsDuel({ boardSize: 10, blue, red })).state.blue.ships.size).toBe(17);
  });

  test('zepsuty plik nie zawiesza telewizora', () => {
    // Just the last ship yields cells: its size is cut to 6, it runs right from column 4, and
    // columns 6 to 9 fall off the board.
    const broken = pack(6, null, 'x', { row: 'a', col: 1, size: 2 }, { row: '5', col: 4, size: 1e9 });
    expect([...cellsFromQuizShips(broken)]).toEqual(['4,5', '5,5']);
  });
});
