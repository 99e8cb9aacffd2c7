/*
 * Runs a light-cycle duel on a grid, played to three won rounds. A round counts down, races and
 * then shows its outcome before the next one starts. During the race, elapsed time turns into
 * whole cells, and each cell is one tick that applies queued turns, moves both bikes and detects
 * crashes. Trails are kept twice: as ordered points per bike and as a shared set of taken cells
 * for quick lookup. The computer opponent and the demo bot share the same way of choosing a
 * direction.
 */
import type { Chance } from '../../../../core/common/chance.ts';
import { enter, type Phased, type Point, W } from '../kit/field.ts';
import { endMatch, type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import {
  CLOCKWISE,
  cellCentre,
  type GridPlace,
  gridDistance,
  OPPOSITE,
  roomFrom,
  sameCell,
  stepFrom,
} from '../kit/grid.ts';
import { type Direction, firstHeld, hold, type RetroPadState } from '../kit/pads.ts';
import { type Pair, rivalOf, SIDES, type Side, SOLO_NAMES, STEERING_KEYS } from '../kit/sides.ts';

export const COLS = 64;
export const ROWS = 36;
export const WIN_AT = 3;
export const COLORS: Pair<string> = ['#22d3ee', '#fb7185'];
export const PLACE: GridPlace = { x: (W - COLS * 20.5) / 2, y: 112, cell: 20.5 };

export interface Bike {
  at: Point;
  way: Direction;
  queued?: Direction;
  alive: boolean;
  trail: Point[];
  /** Bot namyśla się raz na kratkę. */
  plan?: { at: Point; way: Direction };
}

export interface Motory extends Phased<'count' | 'race' | 'over'> {
  bikes: Pair<Bike>;
  taken: Set<number>;
  wins: Pair<number>;
  speed: number;
  /**
   * Part of a cell already covered, carried over between frames.
   */
  progress: number;
  /** Liczba z odliczania; 0 to start. */
  count?: number;
  winner?: Side;
}

export const namesOf = (two: boolean): Pair<string> => (two ? ['Niebieski', 'Czerwony'] : SOLO_NAMES);
const keyOf = ({ x, y }: Point) => y * COLS + x;
/**
 * Bounds come before the key, because x = 64 in row 0 would give the same key as x = 0 in row 1.
 */
const isFree = ({ taken }: Motory, cell: Point) =>
  cell.x >= 0 && cell.x < COLS && cell.y >= 0 && cell.y < ROWS && !taken.has(keyOf(cell));
const newBike = (at: Point, way: Direction): Bike => ({ at, way, alive: true, trail: [at] });

/**
 * Assigned over the old round, so count and winner must be listed as undefined to be cleared. The
 * wins pair is passed through to carry the match score.
 */
function newRound(wins: Pair<number>): Motory {
  const bikes: Pair<Bike> = [newBike({ x: 10, y: 18 }, 'right'), newBike({ x: 53, y: 18 }, 'left')];
  const taken = new Set(bikes.map(({ at }) => keyOf(at)));
  return {
    bikes,
    taken,
    wins,
    phase: 'count',
    time: 0,
    speed: 13,
    progress: 0,
    count: undefined,
    winner: undefined,
  };
}

function cpuPick(game: Motory, side: Side, chance: Chance): Direction {
  const { at, way: straight } = game.bikes[side];
  const foe = game.bikes[rivalOf(side)];
  let best = { way: straight, score: -1 };
  // Straight on, then the two side turns; reversing would run into the bike's own trail.
  for (const way of [straight, OPPOSITE[CLOCKWISE[straight]], CLOCKWISE[straight]]) {
    let open = 0;
    while (open < 12 && isFree(game, stepFrom(at, way, open + 1))) open++;
    const room = roomFrom(stepFrom(at, way), (cell) => isFree(game, cell), 220);
    const toward = -0.4 * gridDistance(stepFrom(at, way, 4), foe.at);
    // Room weighs most, at 3 points a unit, against at most 24 for the clear run ahead and 4 for
    // keeping straight. Nearness to the rival and chance mainly separate similar options.
    const score = 3 * room + 2 * open + toward + (way === straight ? 4 : 0) + 6 * chance();
    if (score > best.score) best = { way, score };
  }
  return best.way;
}

function steer(bike: Bike, pad: RetroPadState, { sfx }: RetroGameApi) {
  const way = firstHeld(pad);
  // Compared with the way actually travelled, not the queued one, so two quick turns within a cell
  // cannot add up to a reversal.
  if (!way || way === OPPOSITE[bike.way]) return;
  if (way !== bike.way && way !== bike.queued) sfx.play('move');
  bike.queued = way;
}

function tick(game: Motory, api: RetroGameApi) {
  const { bikes } = game;
  for (const bike of bikes) Object.assign(bike, { way: bike.queued ?? bike.way, queued: undefined });
  if (!api.two) bikes[1].way = cpuPick(game, 1, api.chance);
  // Both targets are worked out before either bike moves, so neither side gains from being handled
  // first.
  const next: Pair<Point> = [stepFrom(bikes[0].at, bikes[0].way), stepFrom(bikes[1].at, bikes[1].way)];
  for (const side of SIDES) {
    const bike = bikes[side];
    // Meeting in one cell stops both. Bikes facing each other in adjacent cells also both crash,
    // since each one's target is already taken by the other.
    bike.alive = !sameCell(...next) && isFree(game, next[side]);
    if (bike.alive) {
      bike.at = next[side];
      bike.trail.push(bike.at);
      game.taken.add(keyOf(bike.at));
      continue;
    }
    api.sfx.play('crash');
    api.fx.burst(cellCentre(PLACE, bike.at), COLORS[side], 40, 480, 8);
    api.fx.ring(cellCentre(PLACE, bike.at), '#ffffff', 600);
    api.fx.shake(0.5);
  }
  if (bikes.every(({ alive }) => alive)) return;
  enter(game, 'over');
  // When both crash there is no winner and nobody scores, but the round is still over.
  game.winner = SIDES.find((side) => bikes[side].alive);
  if (game.winner !== undefined) game.wins[game.winner]++;
  setScores(api, game.wins);
}

function countIn(game: Motory, { sfx }: RetroGameApi) {
  // Counts the marks still ahead: 3 until 0.7 s, 2 until 1.4 s, 1 until 2 s, then 0 for go. A
  // sound plays only when the number changes.
  const count = [0.7, 1.4, 2].filter((until) => game.time < until).length;
  if (count !== game.count) sfx.play(count ? 'count' : 'go');
  game.count = count;
  if (game.time > 2.2) enter(game, 'race');
}

export const motory: RetroGameOptions<Motory> = {
  id: 'motory',
  keys: { ...STEERING_KEYS, padYieldsTo: 'any' },
  reset(api) {
    api.versus = true;
    return newRound([0, 0]);
  },

  update(game, dt, { held }, api) {
    game.time += dt;
    api.sfx.loop('engine', 'triangle', game.phase === 'race' ? 0.14 : 0, 60 + 4 * game.speed);
    if (game.phase === 'count') return countIn(game, api);
    if (game.phase === 'over') {
      if (Math.max(...game.wins) < WIN_AT && game.time > 2.2) Object.assign(game, newRound(game.wins));
      else if (game.time > 2.4) endMatch(api, game.wins);
      return;
    }
    steer(game.bikes[0], held[0], api);
    if (api.two) steer(game.bikes[1], held[1], api);
    // From 13 cells a second the top speed of 22 is reached after about 26 s.
    game.speed = Math.min(22, game.speed + 0.35 * dt);
    game.progress += game.speed * dt;
    // A long frame may hold several ticks; the phase check stops them as soon as one ends the
    // round.
    for (; game.progress >= 1 && game.phase === 'race'; game.progress--) tick(game, api);
  },

  bot(game, _dt, { chance }) {
    if (game.phase !== 'race') return {};
    const [p1, p2] = SIDES.map((side) => {
      const bike = game.bikes[side];
      // The point is compared by reference, and each step stores a new one, so the bot chooses
      // again once per cell.
      if (bike.plan?.at !== bike.at) bike.plan = { at: bike.at, way: cpuPick(game, side, chance) };
      return hold(bike.plan.way === bike.way ? undefined : bike.plan.way);
    });
    return { p1, p2 };
  },

  idleHud: ({ two }) =>
    `Świetlne motory · ${two ? '2 graczy: dwa pady albo WASD i strzałki' : 'ty kontra komputer'} · do ${WIN_AT} wygranych rund`,
  hud({ wins }, { two }) {
    const [blue, red] = namesOf(two);
    return `${blue} ${wins[0]} : ${wins[1]} ${red} · nie wjeżdżaj w ściany ani w ślady`;
  },
};
