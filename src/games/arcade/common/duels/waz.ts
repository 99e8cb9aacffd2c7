/*
 * Turns the shared snake board into a duel. `advanceSnakes` applies the rules; the code here
 * passes the pads in and reads results out by team, with a snake's index standing for its side.
 * The bot weighs each open way one step ahead by the room behind it and the distance to the apple.
 */
import {
  advanceSnakes,
  headOf,
  isOnBoard,
  newSnakeBoard,
  type Snake,
  type SnakeBoard,
} from '../games/snakes.ts';
import { PLACE } from '../games/waz.ts';
import { leastBy, type Point, times } from '../kit/field.ts';
import { gridDistance, OPPOSITE, roomFrom, sameCell, stepFrom, WAYS } from '../kit/grid.ts';
import { type Direction, hold, RELEASED, type RetroPadState } from '../kit/pads.ts';
import { perTeam, type Teams } from '../tournament/teams.ts';
import type { Duel } from './duel.ts';

const ofSnakes = <T>({ snakes }: SnakeBoard, read: (snake: Snake) => T): Teams<T> =>
  perTeam((_, side) => read(snakes[side] as Snake));

function snakeBot(snake: Snake, { snakes, apple }: SnakeBoard): RetroPadState {
  if (!snake.alive) return RELEASED;
  const rivals = snakes.filter((other) => other !== snake && other.alive);
  // The snake's own tail is left out because it normally moves on in the same step. A rival's tail
  // counts, since it stays put when that rival eats.
  const taken = [...snake.body.slice(0, -1), ...rivals.flatMap(({ body }) => body)];
  const isFree = (cell: Point) => isOnBoard(cell) && !taken.some((other) => sameCell(other, cell));
  const next = (way: Direction) => stepFrom(headOf(snake), way);

  function worth(way: Direction) {
    const room = roomFrom(next(way), isFree, 60);
    // At length 8 a way needs 10 free cells; with 6 it scores 60 - 1000 = -940. That outweighs the
    // apple, yet among bad ways the roomiest still wins.
    const trap = room < snake.body.length + 2 ? room * 10 - 1000 : 0;
    return trap - 2 * gridDistance(next(way), apple) + (way === snake.way ? 0.6 : 0);
  }
  const open = WAYS.filter((way) => way !== OPPOSITE[snake.way] && isFree(next(way)));
  return hold(leastBy(open, (way) => -worth(way)));
}

export const snakeDuel: Duel<SnakeBoard> = {
  reset: (stage) => newSnakeBoard('duel', true, stage),

  pose({ snakes }) {
    for (const [side, snake] of snakes.entries()) {
      const head = side === 0 ? { x: 3, y: 5 } : { x: 24, y: 11 };
      snake.way = OPPOSITE[snake.way];
      // The negative step lays the body out behind the head, against the way it faces.
      snake.body = times(12, (index) => stepFrom(head, snake.way, -index));
      snake.from = snake.body;
    }
  },

  // The pads go in snake order, which has to match the side index `ofSnakes` reads by.
  update: (board, dt, { blue, red }, stage) => advanceSnakes(board, dt, [blue, red], stage, PLACE),
  // The survivor plays on alone; the duel ends when no snake is left alive.
  done: ({ snakes }) => !snakes.some(({ alive }) => alive),
  scores: (board) => ofSnakes(board, ({ score }) => score),
  alive: (board) => ofSnakes(board, ({ alive }) => alive),
  bot: (board) => ofSnakes(board, (snake) => snakeBot(snake, board)),
};
