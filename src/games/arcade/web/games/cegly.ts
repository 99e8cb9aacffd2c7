/*
 * Paints the brick game from its boards, which it only reads. A board's `left` and `width` give
 * the strip of screen it fills, and `onField` turns board coordinates into screen ones, so the
 * same code serves one board or two. Bricks and the score line are drawn for every board; the
 * paddle, balls and drops give way to an end banner once its lives run out. The title screen
 * reuses the brick painter with a wall of its own.
 */
import { type Board, type Brick, buildLevel, onField, paddleWidth } from '../../common/games/cegly.ts';
import { H, W } from '../../common/kit/field.ts';
import { TEAM_COLORS, TEAM_NAMES } from '../../common/kit/sides.ts';
import type { Pictures } from '../kit/kit.ts';
import { write } from '../kit/lettering.ts';
import {
  ALARM,
  blend,
  box,
  type Ctx,
  disc,
  faded,
  glow,
  heart,
  INK,
  PAPER,
  pool,
  rect,
} from '../kit/paint.ts';

/**
 * Top and bottom gradient colours of the paddle, indexed by the board's side.
 */
const PADDLE = [
  ['#e0f2fe', '#0284c7'],
  ['#fee2e2', '#dc2626'],
] as const;
const DROPS = { W: { color: '#22d3ee', sign: '↔' }, M: { color: '#f472b6', sign: '×3' } };

/**
 * Built once at load, without row 0, since the wall on the title screen does not change between
 * frames.
 */
const TITLE_WALL = buildLevel(2).filter(({ row }) => row > 0);

/**
 * Asks for no more of the board than its frame, so the title screen can pass a plain object. A
 * brick's `w` is a fraction of the board's width, but `h` is a fraction of the whole field's
 * height.
 */
function paintBrick(ctx: Ctx, board: Pick<Board, 'left' | 'width'>, brick: Brick) {
  const { x, y } = onField(board, brick);
  const [w, h] = [brick.w * board.width, brick.h * H];
  // A brick that needs more than one further hit is grey; its own colour appears when `hp` gets
  // down to 1.
  box(ctx, x, y, w, h, 7, brick.hp > 1 ? blend(ctx, y, y + h, '#f8fafc', '#7c8aa0') : brick.color);
  rect(ctx, x + 7, y + 4, w - 14, 4, '#ffffff66');
  rect(ctx, x + 4, y + h - 7, w - 8, 5, '#00000022');
}

function paintPlay(ctx: Ctx, board: Board) {
  const { x, y } = onField(board, { x: board.paddle, y: 0.875 });
  const width = paddleWidth(board) * board.width;
  glow(ctx, x, y + 10, 0.85 * width, TEAM_COLORS[board.side], 50);
  // `board.paddle` is the centre of the paddle, hence the half width taken off for the left edge.
  box(ctx, x - width / 2, y, width, 22, 11, blend(ctx, y, y + 22, ...PADDLE[board.side]));
  for (const ball of board.balls.map((each) => onField(board, each))) {
    glow(ctx, ball.x, ball.y, 36, '#ffffff');
    disc(ctx, ball.x, ball.y, 11, '#fff');
  }
  for (const drop of board.drops) {
    const spot = onField(board, drop);
    box(ctx, spot.x - 34, spot.y - 18, 68, 36, 18, DROPS[drop.kind].color);
    write(ctx, DROPS[drop.kind].sign, spot.x, spot.y, { size: 30, color: INK });
  }
  if (board.serving) write(ctx, 'X — wypuść piłkę', board.left + board.width / 2, 0.76 * H, { size: 40 });
}

function paintTopLine(ctx: Ctx, { left, width, side, score, level, lives }: Board, two: boolean) {
  const [from, to, y] = [left + 0.05 * width, left + 0.95 * width, 70];
  const color = two ? TEAM_COLORS[side] : PAPER;
  write(ctx, `${two ? TEAM_NAMES[side] : 'Punkty'} ${score}`, from, y, { size: 50, color, align: 'left' });
  // Right-aligned to leave room for the hearts: three of them sit at `to - 20`, `to - 64` and `to
  // - 108`, all to the right of this label's end.
  if (two) write(ctx, `Poz. ${level + 1}`, to - 150, y, { size: 36, color: ALARM, align: 'right' });
  else write(ctx, `Poziom ${level + 1}`, W / 2, y, { size: 44 });
  for (let life = 0; life < lives; life++) heart(ctx, to - 20 - 44 * life, y, 42, ALARM);
}

export const ceglyPictures: Pictures<Board[]> = {
  sky: ['#1c1434', '#090814'],
  title: ({ two }) => ({
    name: 'CEGŁY',
    color: '#fb923c',
    line: `${two ? 'Niebiescy kontra czerwoni' : 'Rozbij mur piłką'} · naciśnij X`,
  }),

  scenery(ctx) {
    pool(ctx, 320, 0, 800, '#683ab0', 0.6);
    pool(ctx, 1400, 0, 700, '#ff8c3c', 0.25);
  },

  attract(ctx) {
    // The wall is moved down by 0.53 of the field's height to its place on the title screen.
    for (const brick of TITLE_WALL)
      paintBrick(ctx, { left: 150, width: W - 300 }, { ...brick, y: brick.y + 0.53 });
  },

  draw(ctx, boards, { two }) {
    if (two) rect(ctx, W / 2 - 3, 0, 6, H - 40, blend(ctx, 0, H, ...TEAM_COLORS));
    for (const board of boards) {
      const { left, width } = board;
      for (const brick of board.bricks) paintBrick(ctx, board, brick);
      paintTopLine(ctx, board, two);
      if (board.lives > 0) {
        paintPlay(ctx, board);
        // The red tint fades with `flash`: a value of 0.5 gives an opacity of 0.3. It sits inside
        // the check for lives, so a board showing the end banner is not tinted.
        if (board.flash > 0) faded(ctx, 0.6 * board.flash, () => rect(ctx, left, 0, width, H, '#ef4444'));
      } else {
        rect(ctx, left, 400, width, 160, '#0b0716dd');
        write(ctx, 'KONIEC', left + width / 2, 480, { size: 110, color: ALARM });
      }
    }
  },
};
