/*
 * Runs a maze chase in which the player eats dots while two chasers close in. Everyone moves cell
 * by cell on timers, and from keeps the previous cell beside the current one. Each update lets the
 * chasers step when their wait runs out; the player's step follows on its own interval and then
 * handles eating and collisions, in that order. A big dot gives six seconds of power, during which
 * chasers flee and can be caught.
 */
import { countDown, H, leastBy, type Point, remove, W } from '../kit/field.ts';
import type { RetroGameApi, RetroGameOptions } from '../kit/game.ts';
import { cellCentre, type GridPlace, gridDistance, sameCell, stepFrom, WAYS } from '../kit/grid.ts';
import { type Direction, firstHeld } from '../kit/pads.ts';

const MAP = [
  '###################',
  '#........#........#',
  '#.###.##.#.##.###.#',
  '#o# #.#.....#.# #o#',
  '#.###.#.###.#.###.#',
  '#.....#..#..#.....#',
  '#####.##.#.##.#####',
  '#.....#.....#.....#',
  '#.###.#######.###.#',
  '#.................#',
  '###################',
];

export const PLACE: GridPlace = { x: (W - 19 * 68) / 2, y: (H - 11 * 68) / 2 + 32, cell: 68 };
export const PLAYER_STEP = 0.16;
/**
 * A chaser takes more than three times as long per cell as the player.
 */
export const CHASER_STEP = 0.52;
const DEN = { x: 17, y: 1 };

export interface Walker {
  at: Point;
  from: Point;
}

export interface Labirynt {
  dots: (Point & { big: boolean })[];
  player: Walker & { way: Direction; since: number };
  chasers: (Walker & { color: string; wait: number })[];
  power: number;
}

export const cellsMarked = (marks: string): (Point & { big: boolean })[] =>
  MAP.flatMap((row, y) =>
    [...row].flatMap((mark, x) => (marks.includes(mark) ? { x, y, big: mark === 'o' } : [])),
  );

/**
 * Anything outside the map reads as a wall, so callers need no bounds check.
 */
export const tileFree = ({ x, y }: Point): boolean => (MAP[y]?.[x] ?? '#') !== '#';
const standing = (at: Point): Walker => ({ at, from: at });

/**
 * Serves both as the reset and as the next board after the last dot; the score is kept outside
 * this state.
 */
const refill = (): Labirynt => ({
  dots: cellsMarked('.o'),
  player: { ...standing({ x: 1, y: 1 }), way: 'right', since: 0 },
  chasers: [
    { ...standing(DEN), color: '#ff5d73', wait: 0 },
    { ...standing({ x: 17, y: 9 }), color: '#49d6ff', wait: 0.12 },
  ],
  power: 0,
});

function chase({ chasers, player, power }: Labirynt, dt: number) {
  for (const chaser of chasers) {
    chaser.wait -= dt;
    if (chaser.wait > 0) continue;
    const open = WAYS.map((way) => stepFrom(chaser.at, way)).filter(tileFree);
    // Greedy choice among neighbouring cells, with no path search. Under power the distance is
    // negated, so the smallest value is the farthest cell: 5 and 7 become −5 and −7, and 7 wins.
    const at = leastBy(open, (cell) => gridDistance(cell, player.at) * (power > 0 ? -1 : 1)) ?? chaser.at;
    Object.assign(chaser, { from: chaser.at, at, wait: CHASER_STEP });
  }
}

function eat(game: Labirynt, api: RetroGameApi) {
  const dot = game.dots.find((cell) => sameCell(cell, game.player.at));
  if (!dot) return;
  remove(game.dots, dot);
  api.add(dot.big ? 50 : 10);
  api.sfx.play(dot.big ? 'powerup' : 'tick');
  if (dot.big) {
    game.power = 6;
    api.fx.ring(cellCentre(PLACE, dot), '#9dfff1', 1200, 0.5);
  }
  if (game.dots.length) return;
  api.add(200);
  api.sfx.play('line');
  api.fx.banner('+200', 1.2);
  // Replaces game.player too, so a reference taken earlier is stale; meetChasers reads the game
  // afresh afterwards.
  Object.assign(game, refill());
}

function meetChasers({ chasers, player, power }: Labirynt, api: RetroGameApi) {
  const spot = cellCentre(PLACE, player.at);
  for (const chaser of chasers.filter(({ at }) => sameCell(at, player.at))) {
    api.fx.burst(spot, power > 0 ? chaser.color : '#ffe14a', 36, 480, 8);
    api.fx.shake(0.3);
    if (power === 0) {
      api.sfx.play('lose');
      return api.end();
    }
    api.add(100);
    api.sfx.play('pickup');
    api.fx.pop(spot, '+100');
    // Only the position is reset; colour and the remaining wait stay as they were.
    Object.assign(chaser, standing(DEN));
  }
}

export const labirynt: RetroGameOptions<Labirynt> = {
  id: 'labirynt',
  reset: refill,

  update(game, dt, { held }, api) {
    const { player } = game;
    player.way = firstHeld(held[0]) ?? player.way;
    game.power = countDown(game.power, dt);
    player.since += dt;
    chase(game, dt);
    if (player.since < PLAYER_STEP) return;
    const next = stepFrom(player.at, player.way);
    // A step into a wall keeps the player in place but still restarts the timer and runs the
    // checks below, so someone standing still can be caught.
    Object.assign(player, { since: 0, from: player.at, at: tileFree(next) ? next : player.at });
    eat(game, api);
    meetChasers(game, api);
  },

  idleHud: ({ padLabel }) => `Labirynt · strzałki · ${padLabel || 'pad'}`,
  hud: (_, { score, padLabel }) => `Wynik ${score} · ${padLabel || 'pad'}`,
};
