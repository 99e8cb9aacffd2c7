/*
 * Checks the rules of several board games in two ways. Snakes, wells and the noughts-and-crosses
 * computer are called directly on hand-made positions; the other games run whole inside
 * `arcadeOf`, driven by key taps or held pads and simulated time. Seeded chance and silent sound
 * keep the direct checks repeatable.
 */
import { expect, test } from 'vitest';
import { arcadeOf, padHolding, seeded } from '../../../../../test/arcade.ts';
import { Effects } from '../kit/effects.ts';
import { times } from '../kit/field.ts';
import { type Direction, hold } from '../kit/pads.ts';
import { SILENCE } from '../kit/sounds.ts';
import { cpuMove, kolko } from './kolko.ts';
import { labirynt } from './labirynt.ts';
import { motory } from './motory.ts';
import { sekwencja } from './sekwencja.ts';
import { advanceSnakes, newSnakeBoard, type Snake, STEP } from './snakes.ts';
import { COLS, dropOnce, newWell, PIECES, type Piece, steerPiece } from './wells.ts';

const stage = { chance: seeded(1), sfx: SILENCE, fx: new Effects() };
const place = { x: 0, y: 0, cell: 1 };
const row = (y: number, ...columns: number[]) => columns.map((x) => ({ x, y }));
/**
 * Replaces only the fields given for each snake, then advances one step with no pads, so the
 * snakes keep their way. Each result is alive, score, body length.
 */
const snakesAfterStep = (rules: 'duel' | 'arcade', apple: [number, number], ...bodies: Partial<Snake>[]) => {
  const board = newSnakeBoard(rules, true, stage);
  board.apple = { x: apple[0], y: apple[1] };
  for (const [side, snake] of board.snakes.entries()) Object.assign(snake, bodies[side]);
  advanceSnakes(board, STEP, [], stage, place);
  return board.snakes.map(({ alive, score, body }) => [alive, score, body.length]);
};

test.each([
  [
    'duel',
    [
      [false, 0, 4],
      [false, 0, 4],
    ],
  ],
  [
    'arcade',
    [
      [false, 1, 3],
      [false, 0, 4],
    ],
  ],
] as const)('węże zderzają się na jabłku (%s)', (rules, expected) => {
  // The heads at x 5 and x 7 both enter x 6, where the apple lies. In the duel both die with no
  // point and both bodies grow to 4; in the arcade rules the first snake scores and stays at 3.
  expect(snakesAfterStep(rules, [6, 5], { body: row(5, 5, 4, 3) }, { body: row(5, 7, 8, 9) })).toEqual(
    expected,
  );
});

test.each([
  ['ucieka', [20, 1], true],
  ['zostaje, bo rywal je', [9, 5], false],
] as const)('wąż wchodzi na ogon, który %s', (_name, [x, y], survives) => {
  // Blue's head goes from x 5 to x 6, the rival's tail. With the apple far away the tail leaves in
  // that same step; with it at x 9 the rival eats, the tail stays and blue dies.
  const [blue] = snakesAfterStep(
    'duel',
    [x, y],
    { body: row(5, 5, 4, 3) },
    { body: row(5, 8, 7, 6), way: 'right' },
  );
  expect(blue?.[0]).toBe(survives);
});

test('klocki: obrót odbija się od ściany, a cztery rzędy dają cztery punkty', () => {
  const well = newWell(place, stage);
  const { c } = PIECES[1] as Piece;
  const upright = (x: number, top: number) => ({ c, b: times(4, (index) => ({ x, y: top + index })) });
  well.piece = upright(0, 4);
  steerPiece(well, 0.01, hold('fire'), stage);
  // Fire is still held from the frame before, so this must not turn the piece again; a second turn
  // would stand it upright and the four columns would not match.
  steerPiece(well, 0.01, hold('fire'), stage);
  expect(well.piece.b.map(({ x }) => x).sort()).toEqual([0, 1, 2, 3]);

  // The four rows lack only column 8, so the upright piece dropped there completes all of them at
  // once and leaves the grid empty.
  for (const y of [12, 13, 14, 15]) well.grid[y] = times(COLS, (x) => (x === 8 ? undefined : c));
  well.piece = upright(8, 0);
  while (dropOnce(well, stage));
  expect([well.score, well.alive, well.grid.flat().filter(Boolean)]).toEqual([4, true, []]);
});

test('kółko: komputer, gdy nie gra na oślep, blokuje linię i widelec', () => {
  const _ = undefined;
  // The opponent holds cells 0 and 1, so only cell 2 stops the line.
  expect(cpuMove([0, 0, _, _, 1, _, _, _, _], () => 0.5)).toBe(2);
  // With opposite corners taken around the computer's centre, answering in a corner would allow a
  // fork; any edge cell avoids it.
  expect([1, 3, 5, 7]).toContain(cpuMove([0, _, _, _, 1, _, _, _, 0], () => 0.99));
});

test('kółko: jedna klawiatura na zmianę, każdy ze swoim kursorem, następną grę zaczyna rywal', () => {
  const { state, tap, run, api, heard } = arcadeOf(kolko, { two: true, first: 1 });
  // Pierwsze „x” zaczyna grę i od razu stawia kółko na środku.
  const keys = ['x', 'x', 'ArrowLeft', 'x', 'ArrowUp', 'x', 'ArrowLeft', 'x', 'ArrowUp', 'x'];
  // Side 1 takes the centre and side 0 is refused there, hence the wall sound. Then come 3 for
  // side 0, 1 for side 1, 5 for side 0 and 7 for side 1; the last two moves wrap round the board
  // edge.
  for (const key of keys) tap(key);
  expect(heard).toContain('wall');
  expect([state().over?.line, api.score, api.theirs]).toEqual([[1, 4, 7], 0, 1]);
  run(2.1);
  expect([state().turn, state().over]).toEqual([0, undefined]);
});

test('motory: czołowe zderzenie to remis, a zawrócić się nie da', () => {
  const { state, until, controls } = arcadeOf(motory, { two: true, tour: true });
  controls.pads = [padHolding('left'), padHolding('right')];
  until(() => state().phase === 'over');
  // The bikes end on neighbouring cells, 31 and 32, and neither gets a win.
  expect([state().wins, state().bikes.map(({ at }) => at.x)]).toEqual([
    [0, 0],
    [31, 32],
  ]);
});

test('labirynt: za ścianą pościg nie dosięga; duża kropka zamienia go w zdobycz', () => {
  const { state, run, api } = arcadeOf(labirynt, { tour: true });
  expect(state().dots).toHaveLength(91);
  run(60);
  // Without any input the player stops at a wall after 70 points and is still alive there a minute
  // later.
  expect([state().player.at, api.score, api.mode]).toEqual([{ x: 8, y: 1 }, 70, 'play']);
  const ambush = (power: number) => {
    state().power = power;
    for (const chaser of state().chasers) Object.assign(chaser, { at: { x: 8, y: 1 }, wait: 9 });
    run(0.2);
    return [api.score, api.mode];
  };
  // The powered case has to come first because the other ends the game. It adds 200 to the 70;
  // without power the score stays and the game is over.
  expect(ambush(6)).toEqual([270, 'play']);
  expect(ambush(0)).toEqual([270, 'over']);
});

test.each([
  [20, 18],
  [6, 4],
])('sekwencja: kto powtórzył %i strzałek, ma tyle w najdłuższym ciągu', (longest, points) => {
  const { state, until, controls, run, api } = arcadeOf(sekwencja, { tour: true });
  const press = (arrow: Direction) => {
    // Each arrow is held and then released, so the same arrow twice in a row counts as two
    // presses.
    for (const pads of [[padHolding(arrow)], []]) {
      controls.pads = pads;
      run(0.05);
    }
  };
  // For 6, the loop stops once the sequence has 7 arrows and gives no more input, so the longest
  // stays at 6. It also stops if the final phase comes first.
  while (state().seq.length <= longest && state().phase !== 'final') {
    until(() => state().phase === 'input');
    for (const arrow of state().seq) press(arrow);
    until(() => state().phase !== 'judge');
  }
  until(() => api.mode === 'over', 120);
  expect([state().longest, api.score]).toEqual([longest, points]);
});
