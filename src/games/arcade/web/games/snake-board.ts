/*
 * Paints a snake board at any position and cell size, with all measures as fractions of a cell.
 * The lawn goes first, then snakes and apple, then the captions, each over the previous one.
 */
import {
  APPLE_COLOR,
  COLS,
  ROWS,
  type Snake,
  type SnakeBoard,
  visibleBody,
} from '../../common/games/snakes.ts';
import { CLOCKWISE, cellCentre, type GridPlace, stepFrom } from '../../common/kit/grid.ts';
import { write } from '../kit/lettering.ts';
import { box, type Ctx, circle, disc, fill, INK, line, rect, stroke } from '../kit/paint.ts';

const DEAD = '#111111';

export function paintLawn(ctx: Ctx, { x, y, cell }: GridPlace): void {
  box(ctx, x - 14, y - 14, COLS * cell + 28, ROWS * cell + 28, 18, '#080c0aeb');
  stroke(ctx, '#c5d4a855', 3);
  rect(ctx, x, y, COLS * cell, ROWS * cell, '#c5d4a8');
  for (let row = 0; row < ROWS; row++) {
    // Starting at row % 2 shifts every other row by one cell, which gives the chequered pattern.
    for (let column = row % 2; column < COLS; column += 2)
      rect(ctx, x + column * cell, y + row * cell, cell, cell, '#bccc9c');
  }
}

function paintSnake(ctx: Ctx, snake: Snake, unspent: number, place: GridPlace) {
  const { cell } = place;
  const joints = visibleBody(snake, unspent).map((joint) => cellCentre(place, joint));
  const [head] = joints;
  // With no visible joints there is no head to place, so nothing is drawn.
  if (!head) return;
  line(
    ctx,
    joints.flatMap(({ x, y }) => [x, y]),
    DEAD,
    0.92 * cell,
  );
  // Strokes the same path again, narrower, leaving a dark border of 0.08 cell on each side. A dead
  // snake stays wholly dark.
  if (snake.alive) stroke(ctx, snake.color, 0.76 * cell);
  disc(ctx, head.x, head.y, 0.5 * cell, snake.alive ? '#fff' : DEAD);
  stroke(ctx, DEAD, 0.08 * cell);
  for (const aside of [-0.2, 0.2]) {
    // Eyes sit ahead of the head's centre and to both sides of its direction; with a cell of 40
    // that is 5.6 forward and 8 sideways.
    const eye = stepFrom(stepFrom(head, snake.way, 0.14 * cell), CLOCKWISE[snake.way], aside * cell);
    disc(ctx, eye.x, eye.y, 0.1 * cell, snake.alive ? INK : snake.color);
  }
}

/** Węże i jabłko na trawniku z `paintLawn`. */
export function paintSnakes(ctx: Ctx, { snakes, apple, unspent }: SnakeBoard, place: GridPlace): void {
  const { cell } = place;
  // Żywy może pełznąć po martwym, więc leży na wierzchu.
  for (const alive of [false, true]) {
    for (const snake of snakes) if (snake.alive === alive) paintSnake(ctx, snake, unspent, place);
  }
  const { x, y } = cellCentre(place, apple);
  disc(ctx, x, y + 0.04 * cell, 0.4 * cell, APPLE_COLOR);
  disc(ctx, x - 0.14 * cell, y - 0.08 * cell, 0.09 * cell, '#c5d4a8');
  circle(ctx, x + 0.18 * cell, y - 0.42 * cell, 0.2 * cell, 0.1 * cell);
  fill(ctx, '#2f7d32');
}

/** Napis nad połową planszy każdego martwego węża. */
export function paintDeadSnakes(ctx: Ctx, { snakes }: SnakeBoard, { x, y, cell }: GridPlace): void {
  for (const [side, { alive, color }] of snakes.entries()) {
    // Index 0 centres the caption at a quarter of the width and index 1 at three quarters, so this
    // fits two snakes.
    if (!alive)
      write(ctx, 'GAME OVER', x + COLS * cell * (0.25 + side / 2), y - 42, {
        size: 0.95 * cell,
        color,
        outlined: true,
      });
  }
}
