import { describe, expect, test } from 'vitest';
import { arcadeOf, padHolding, seeded } from '../../../../../test/arcade.ts';
import { skokiBanner, skoki as skokiPage } from '../games/skoki.ts';
import { createSkoki2, finalTitle } from '../games/skoki2.ts';
import { BUTTONS } from '../kit/pads.ts';
import * as k120 from './skocznia/hill.ts';
import { touchdown } from './skocznia/judges.ts';
import { create, isDown, type Jump, start } from './skocznia/jump.ts';
import { bot, type JumpInput, step, stepFrame } from './skocznia/physics.ts';
import * as simple from './skoki/hill.ts';
import * as skoki from './skoki/jumper.ts';
import { autoPilot, update } from './skoki2/engine.ts';
import * as second from './skoki2/hill.ts';
import { type Jumper, make } from './skoki2/jumper.ts';
import type { Presses } from './skoki2/landing.ts';

const DT = 1 / 60;

test.each([
  [k120.INRUN, 381, -80.8, 47.98],
  [simple.INRUN, 227, -85.38, 53.61],
  [second.INRUN, 242, -81.52, 49.69],
])('najazd %#: liczba punktów i miejsce belki', (inrun, points, x, y) => {
  expect(inrun).toHaveLength(points);
  expect(inrun[0]).toMatchObject({ x: expect.closeTo(x, 1), y: expect.closeTo(y, 1) });
});

test('punkty K i HS leżą na swoich miejscach', () => {
  expect([k120.HILL.length, k120.K_X, k120.HS_X]).toEqual([1441, 107.75, 121.5]);
  expect(k120.hillAt(175)).toEqual({ y: expect.closeTo(-59.17), th: 0, arc: expect.closeTo(187.69) });
  expect(simple.hillY(99.25)).toBeCloseTo(-68.6, 1);
  expect([second.HILL.length, second.xAtArc(120), second.xAtArc(134)]).toEqual([1041, 104.25, 116]);
});

describe('Skocznia K120', () => {
  function jumpWith(steer: (jump: Jump) => JumpInput, seed = 1) {
    const jump = create({ wind: 0, seed });
    start(jump);
    while (!isDown(jump)) stepFrame(jump, DT, steer(jump));
    return jump;
  }

  test('bot leci telemarkiem ponad 130 m, a skoczek bez sterowania spada tuż za progiem', () => {
    for (let seed = 1; seed <= 10; seed++) {
      const { distance, landing, phase } = jumpWith((jump) => bot(jump, 0.97), seed);
      expect([landing, phase]).toEqual(['telemark', 'landed']);
      expect(Math.abs(distance - 132)).toBeLessThanOrEqual(2.5);
    }
    expect(jumpWith(() => ({}))).toMatchObject({ distance: expect.closeTo(16, -0.5), landing: 'two' });
  });

  test.each([
    [[-1.2], 1],
    [[-10, -1.2], 0],
    [[-20, -1.2], 1],
    [[2.45], 0.35],
    [[7.5], 0],
  ])('wciśnięcia %j m od krawędzi dają wybicie %f', (presses, quality) => {
    const jump = create({ wind: 0, seed: 1 });
    const left = [...presses];
    start(jump);
    while (jump.flightT < 0.5) {
      const fireRise = jump.s - k120.INRUN_LEN + jump.flightT * jump.v >= (left[0] ?? 99);
      if (fireRise) left.shift();
      step(jump, 0.001, { fireRise });
    }
    expect(jump.takeQ).toBeCloseTo(quality, 1);
  });

  test.each([
    [120, 0, 2, 'telemark', '', 60],
    [86.5, 0, 6, 'two', '', 0],
    [120, 33, 2, 'telemark', 'Za wysoko uniesione narty', 60],
    [120, -13, 0.1, 'two', 'Za mocno w przód', 60],
    [140.5, 0, null, 'two', 'Za daleko bez telemarku', 96.9],
    [140.5, 0, 2, 'telemark', '', 96.9],
    [145.5, 0, 2, 'telemark', 'Za daleko — płaski teren', 105.9],
  ])(
    'lądowanie na %f m, narty %i°, telemark z %s m',
    (metres, tilt, teleArmH, landing, fellReason, distPoints) => {
      const x = k120.xAtArc(metres) + 0.25;
      const jump = {
        ...create({ chance: () => 0.5 }),
        x,
        beta: tilt - k120.hillAt(x).th,
        teleArmH,
        takeQ: 1,
        alphaN: 1,
      };
      touchdown(jump);
      const note = 20 - (landing === 'two' ? 2.5 : 0) - (fellReason ? 9 : 0);
      expect(jump).toMatchObject({
        landing,
        fellReason,
        distPoints,
        style: { low: 0, high: 1, sum: 3 * note },
      });
    },
  );
});

describe('konkurs na K120', () => {
  test('w turnieju każda drużyna skacze tylko swoim padem, a wynik to suma dwóch skoków', () => {
    const game = createSkoki2();
    const { api, controls, reports, run, until, state } = arcadeOf(game, { two: true, tour: true, first: 1 });
    run(1);
    controls.pads = [padHolding('fire'), padHolding()];
    run(1);
    expect([state().phase, state().order]).toEqual(['ready', [1, 0, 1, 0]]);
    until(() => {
      const move = game.bot?.(state(), DT, api);
      controls.pads = [move?.p1, move?.p2].map((pad) => padHolding(...BUTTONS.filter((key) => pad?.[key])));
      return api.mode === 'over';
    }, 150);
    const { results } = state();
    const [score, theirs] = results.map(([a, b]) => expect.closeTo((a?.points ?? 0) + (b?.points ?? 0)));
    expect(reports.at(-1)).toEqual({ type: 'retro-game-over', id: 'skoki2', score, theirs });
    expect(results.flat().map(({ distance }) => distance > 115)).toEqual([true, true, true, true]);
    expect(finalTitle({ ...state(), results: [results[0], results[0]] }, true)).toBe('Remis');
  });

  test('pokaz powtarza pierwszy skok bez końca', () => {
    const { until, state } = arcadeOf(createSkoki2(), { demo: true });
    for (let shown = 0; shown < 3; shown++) {
      until(() => state().jump.landing === 'telemark');
      until(() => state().phase === 'ready');
      expect(state().turn).toBe(0);
    }
  });
});

describe('prostsza skocznia', () => {
  function jumpIn(wind: number, steer = skoki.autoInput) {
    const jumper = skoki.makeJumper('', () => 0, wind);
    skoki.update(jumper, DT, {}, true);
    while (jumper.phase !== 'land') skoki.update(jumper, DT, steer(jumper));
    return jumper;
  }

  test.each([
    [0, 128.4],
    [-2.6, 106],
    [3.8, 156],
  ])('przy wietrze %f automat leci około %f m', (wind, metres) => {
    const { dist, pts, landKind } = jumpIn(wind);
    expect(Math.abs(dist - metres)).toBeLessThan(1.7);
    expect([landKind, pts]).toEqual(['tele', simple.pointsOf(dist) + 2]);
  });

  test('bez X przed lądowaniem jest upadek i 45% punktów', () => {
    const { crash, dist, pts } = jumpIn(0, (jumper) =>
      jumper.phase === 'flight' ? {} : skoki.autoInput(jumper),
    );
    expect([crash, pts]).toEqual([true, Math.round(0.45 * simple.pointsOf(dist))]);
    expect(pts).toBeGreaterThan(0);
  });

  test('kto nie ruszy z belki, ma dyskwalifikację, a konkurs idzie dalej', () => {
    const { cabinet, controls, run, state } = arcadeOf(skokiPage, { two: true, tour: true });
    run(15.1);
    expect(skokiBanner(state(), true)).toBe('0,0 m  ·  +0 pkt · DSQ');
    controls.pads = [padHolding(), padHolding('fire')];
    run(2.5);
    expect(skokiBanner(state(), true)).toMatch(/^Gracz 2 · skok 1\/2 · \d+ km\/h/);
    run(50);
    expect(cabinet.api.mode).toBe('over');
  });
});

describe('skocznia z telemarkiem na dwa klawisze', () => {
  function jumpIn(wind: number, land?: (jumper: Jumper) => Presses) {
    const jumper = make('', seeded(3), wind);
    update(jumper, DT, {}, { fire: true });
    while (jumper.phase !== 'judges') {
      const { inp, ev } = autoPilot(jumper);
      update(jumper, DT, inp, land && jumper.phase === 'flight' ? land(jumper) : ev);
    }
    return jumper;
  }

  test.each([
    [0, 113],
    [1.5, 120.5],
    [4.2, 139],
  ])('przy wietrze %f pilot leci około %f m', (wind, metres) => {
    const { dist, landKind, style } = jumpIn(wind);
    expect(Math.abs(dist - metres)).toBeLessThanOrEqual(2);
    expect([landKind, style > 50]).toEqual(['tele', true]);
  });

  test.each([
    [0.01, 'two'],
    [0.4, 'fall'],
    [99, 'fall'],
  ])('drugi klawisz po %f s: %s', (gap, landKind) => {
    const keys = ({ air, tmA, tmFirst }: Jumper) => ({
      left: air > 3 && !tmFirst,
      right: !!tmFirst && air - tmA > gap,
    });
    expect(jumpIn(1.5, keys).landKind).toBe(landKind);
  });

  test('w złym wietrze pilot czeka do dyskwalifikacji', () => {
    const jumper = make('', seeded(3), -1);
    for (let time = 0; time < 16.5; time += DT) update(jumper, DT, {}, autoPilot(jumper).ev);
    expect(jumper).toMatchObject({ phase: 'judges', dsq: true, marks: [0, 0, 0, 0, 0], pts: 0, dist: 0 });
  });
});
