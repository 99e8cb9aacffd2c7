/*
 * Plays one or two snakes on a grid in fixed steps, whatever the frame rate. advanceSnakes queues
 * turns from the pads, saves up time in unspent and spends it in whole steps. Each step plans the
 * moves of all living snakes before changing any, so deaths do not depend on their order in the
 * list. The previous body is kept in from, and visibleBody blends it with the new one for drawing.
 */
import { clamp } from '../../../../core/common/numbers.ts';
import { mix, type Point, times } from '../kit/field.ts';
import type { Stage } from '../kit/game.ts';
import { cellCentre, type GridPlace, OPPOSITE, sameCell, stepFrom } from '../kit/grid.ts';
import type { Direction, RetroPadState } from '../kit/pads.ts';

export const COLS = 28;
export const ROWS = 16;
export const STEP = 0.099;
export const APPLE_COLOR = '#1a2414';

export interface Snake {
  /** Głowa pierwsza. */
  body: Point[];
  /** Ciało sprzed kroku, do płynnego rysowania. */
  from: Point[];
  /**
   * Direction of the last step taken; queued replaces it only when the next step begins.
   */
  way: Direction;
  queued?: Direction;
  alive: boolean;
  score: number;
  color: string;
}

export interface SnakeBoard {
  /** W pojedynku ginący wąż nie dostaje jabłka; na automacie dostaje. */
  rules: 'duel' | 'arcade';
  snakes: Snake[];
  apple: Point;
  unspent: number;
}

function makeSnake(head: Point, way: Direction, color: string): Snake {
  // Cells are laid backwards from the head: (6, 4) facing right gives x = 6, 5, 4, 3.
  const body = times(4, (index) => stepFrom(head, way, -index));
  return { body, from: body, way, alive: true, score: 0, color };
}

export function newSnakeBoard(rules: SnakeBoard['rules'], two: boolean, stage: Stage): SnakeBoard {
  const snakes = [makeSnake({ x: 6, y: 4 }, 'right', '#4aa3ff')];
  if (two) snakes.push(makeSnake({ x: 21, y: 11 }, 'left', '#ff5a4a'));
  const board = { rules, snakes, apple: { x: 14, y: 8 }, unspent: 0 };
  placeFood(board, stage);
  return board;
}

export const headOf = ({ body }: Snake): Point => body[0] as Point;
export const isOnBoard = ({ x, y }: Point): boolean => x >= 0 && x < COLS && y >= 0 && y < ROWS;

function placeFood(board: SnakeBoard, { chance }: Stage) {
  // In arcade rules a dead second snake does not keep food off its cells, while the first snake
  // does even when dead.
  const inTheWay = board.snakes.filter(({ alive }, side) => alive || side === 0 || board.rules === 'duel');
  const taken = inTheWay.flatMap(({ body }) => body);
  // If 200 random picks all hit a body, the apple stays where it was.
  for (let tries = 0; tries < 200; tries++) {
    const cell = { x: 1 + Math.floor(chance() * (COLS - 2)), y: 1 + Math.floor(chance() * (ROWS - 2)) };
    if (taken.some((other) => sameCell(other, cell))) continue;
    board.apple = cell;
    return;
  }
}

function queueTurn(snake: Snake, pad: RetroPadState | undefined) {
  for (const way of ['up', 'down', 'left', 'right'] as const) {
    // Reversal is judged against way, not queued: going right, up and then left before a step
    // still leaves up queued. When several directions are held, the last allowed one in the list
    // wins.
    if (snake.alive && pad?.[way] && way !== OPPOSITE[snake.way]) snake.queued = way;
  }
}

function stepBoth(board: SnakeBoard, stage: Stage, place: GridPlace) {
  const { sfx, fx } = stage;
  const moves = board.snakes
    .filter(({ alive }) => alive)
    .map((snake) => {
      snake.way = snake.queued ?? snake.way;
      snake.queued = undefined;
      const next = stepFrom(headOf(snake), snake.way);
      return { snake, next, eats: sameCell(next, board.apple) };
    });
  // Ogon w tym samym kroku ucieka, chyba że wąż właśnie rośnie.
  const blocked = moves.flatMap(({ snake, eats }) => (eats ? snake.body : snake.body.slice(0, -1)));
  let appleTaken = false;

  for (const { snake, next, eats } of moves) {
    // Two heads entering the same cell kill both snakes.
    const headOn = moves.some((other) => other.snake !== snake && sameCell(other.next, next));
    const dies = headOn || !isOnBoard(next) || blocked.some((cell) => sameCell(cell, next));
    // A snake that runs into the wall keeps its head on the board: x = 28 becomes 27.
    const head = { x: clamp(next.x, 0, COLS - 1), y: clamp(next.y, 0, ROWS - 1) };
    // appleTaken lets only the first snake in the list score when both reach the apple in one
    // step.
    const scores: boolean = eats && !appleTaken && (!dies || board.rules === 'arcade');
    const keepsTail = dies ? !scores : scores;
    // The body is replaced by a new array, never edited, so from can keep the old one.
    snake.from = snake.body;
    snake.body = [head, ...(keepsTail ? snake.body : snake.body.slice(0, -1))];
    snake.alive = !dies;
    if (scores) snake.score++;
    appleTaken ||= scores;

    const spot = cellCentre(place, head);
    if (dies) {
      sfx.play('crash');
      fx.burst(spot, snake.color, 44, 520, 9);
      fx.shake(0.45);
    } else if (scores) {
      sfx.play('eat');
      fx.ring(spot, snake.color);
      fx.pop(spot, '+1');
    }
  }
  // Waits until both snakes have moved, so the new cell is checked against their new bodies.
  if (appleTaken) placeFood(board, stage);
}

/** `place` mówi, gdzie leży plansza, żeby iskry sypały się z właściwej kratki. */
export function advanceSnakes(
  board: SnakeBoard,
  dt: number,
  pads: readonly RetroPadState[],
  stage: Stage,
  place: GridPlace,
): void {
  for (const [side, snake] of board.snakes.entries()) queueTurn(snake, pads[side]);
  board.unspent += dt;
  // A long frame may take several steps: 0.25 seconds gives two and leaves 0.052 for later.
  for (; board.unspent >= STEP; board.unspent -= STEP) stepBoth(board, stage, place);
}

/** Człony w pół kroku między kratkami. */
export function visibleBody({ body, from, alive }: Snake, unspent: number): Point[] {
  if (!alive) return body;
  const part = clamp(unspent / STEP, 0, 1);
  return body.map((to, index) => {
    // After growth body is one longer than from. The extra segment starts at the old tail, which
    // is also its target, so it stands still.
    const start = from[Math.min(index, from.length - 1)] ?? to;
    return { x: mix(start.x, to.x, part), y: mix(start.y, to.y, part) };
  });
}
