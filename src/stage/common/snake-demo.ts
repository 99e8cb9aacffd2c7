/*
 * Runs a small snake game as plain data that the caller advances. The caller passes elapsed time
 * to advance and key presses to press, and both change the given SnakeDemo in place. The mode
 * decides what counts: time makes moves only during play, and after the end the same counter
 * measures the wait before a restart. Drawing and timers are left to the caller.
 */
import { type Chance, pick } from '../../core/common/chance.ts';
import { OPPOSITE, sameCell, stepFrom } from '../../games/arcade/common/kit/grid.ts';
import type { Direction } from '../../games/arcade/common/kit/pads.ts';

export const COLS = 21;
export const ROWS = 12;
const RESTART_MS = 4000;

export interface Cell {
  x: number;
  y: number;
}

export interface SnakeDemo {
  mode: 'title' | 'play' | 'pause' | 'over';
  snake: Cell[];
  dir: Direction;
  queued?: Direction;
  food?: Cell;
  score: number;
  /** Czas zebrany na następny ruch, a po końcu gry ten, który od niego minął. */
  acc: number;
  /** Trzymana strzałka nie może zacząć nowej gry, zanim gracz zobaczy wynik. */
  waitRelease: boolean;
}

/**
 * Cells run row by row, so place 22 is x 1, y 1. The same list serves as the wall check: a head
 * that is not in it has left the board.
 */
const BOARD = Array.from({ length: COLS * ROWS }, (_, place) => ({
  x: place % COLS,
  y: Math.floor(place / COLS),
}));
const holds = (cells: readonly Cell[], cell: Cell) => cells.some((each) => sameCell(each, cell));
const placeFood = (snake: readonly Cell[], chance?: Chance): Cell | undefined =>
  pick(
    BOARD.filter((cell) => !holds(snake, cell)),
    chance,
  );

/**
 * The pace rises with every fourth point: 180 ms at score 0, 166 at 4, and from 32 on the floor of
 * 70.
 */
export const tickMs = (score: number): number => Math.max(70, 180 - 14 * Math.floor(score / 4));

export function newSnakeDemo(chance?: Chance): SnakeDemo {
  const snake = [4, 3, 2].map((x) => ({ x, y: ROWS / 2 }));
  const food = placeFood(snake, chance);
  return {
    mode: 'title',
    snake,
    dir: 'right',
    queued: undefined,
    food,
    score: 0,
    acc: 0,
    waitRelease: false,
  };
}

function step(game: SnakeDemo) {
  game.dir = game.queued ?? game.dir;
  game.queued = undefined;
  const head = stepFrom(game.snake[0] as Cell, game.dir);
  // The whole body counts here, including the tail cell, because the tail is dropped only after
  // this check.
  if (!holds(BOARD, head) || holds(game.snake, head)) {
    Object.assign(game, { mode: 'over', acc: 0, waitRelease: true });
    return;
  }
  // The head goes on before food is placed, so new food cannot land under it. Skipping the pop is
  // what makes the snake one cell longer.
  game.snake.unshift(head);
  if (game.food && sameCell(head, game.food)) {
    game.score++;
    game.food = placeFood(game.snake);
  } else game.snake.pop();
}

const canRestart = ({ mode, acc, waitRelease }: SnakeDemo) =>
  mode === 'title' || (mode === 'over' && acc >= RESTART_MS && !waitRelease);

function queueDir(game: SnakeDemo, turn: Direction) {
  // A turn is compared with the direction of the last completed step, not with the queued one, so
  // two quick presses cannot reverse the snake within one tick. The latest accepted turn wins.
  if (game.mode === 'play' && turn !== game.dir && turn !== OPPOSITE[game.dir]) game.queued = turn;
}

/** Strzałka skręca albo zaczyna grę; bez kierunku to sam start. */
export function press(game: SnakeDemo, direction?: Direction): void {
  // This is read before the mode changes, because the last line still needs to know whether this
  // press started the game.
  const starts = canRestart(game);
  // From the title the board already on view is kept; after a loss a new one is made. Play mode
  // has to be set before queueDir, which ignores turns in other modes.
  if (starts) Object.assign(game, game.mode === 'title' ? {} : newSnakeDemo(), { mode: 'play', acc: 0 });
  if (!direction) return;
  queueDir(game, direction);
  if (starts) step(game);
}

export function togglePause(game: SnakeDemo): void {
  if (game.mode !== 'play' && game.mode !== 'pause') return;
  game.mode = game.mode === 'play' ? 'pause' : 'play';
  // Dropping the collected time costs at most part of one tick, and it keeps the length of the
  // pause from becoming a burst of moves.
  game.acc = 0;
}

export function advance(game: SnakeDemo, elapsedMs: number, anythingHeld: boolean): void {
  if (!anythingHeld) game.waitRelease = false;
  game.acc += elapsedMs;
  // A long frame may cover several ticks. The tick length is read again each time round, since a
  // point scored on the way can shorten it, and the loop ends as soon as the mode leaves play.
  while (game.mode === 'play' && game.acc >= tickMs(game.score)) {
    game.acc -= tickMs(game.score);
    step(game);
  }
}
