/*
 * Supplies the pictures for the falling-blocks game: a title card, a backdrop, a row of bobbing
 * pieces for the attract screen, and the wells with their scores during play.
 */
import { COLS, PIECES, type Well } from '../../common/games/wells.ts';
import { H, W } from '../../common/kit/field.ts';
import type { Pictures } from '../kit/kit.ts';
import { counter } from '../kit/lettering.ts';
import { GOLD, gridLines, pool } from '../kit/paint.ts';
import { brickOf, paintWell } from './well.ts';

const VIOLET = '#b06bff';

export const klockiPictures: Pictures<Well[]> = {
  sky: ['#1b1440', '#090814'],
  title: ({ two }) => ({ name: two ? 'Klocki · 2 graczy' : 'Klocki', color: VIOLET }),

  scenery(ctx) {
    pool(ctx, W / 2, H / 3, 900, VIOLET, 0.4);
    gridLines(ctx, 100, '#b06bff14');
  },

  attract(ctx, now) {
    for (const [index, { b, c }] of PIECES.entries()) {
      // Adding index to the angle shifts the phase, so the pieces bob one after another.
      const top = 670 + 14 * Math.sin(now / 400 + index);
      for (const { x, y } of b) ctx.drawImage(brickOf(c), 210 + 180 * index + 40 * x, top + 40 * y, 40, 40);
    }
  },

  draw(ctx, wells) {
    for (const [side, well] of wells.entries()) {
      const { x, cell } = well.place;
      paintWell(ctx, well, '#080618d1', well.alive ? VIOLET : '#3b2e66');
      // Scores stand on the outer sides: left of the first well, and past the right edge of the
      // other, which is COLS cells wide.
      counter(ctx, `Gracz ${side + 1}`, well.score, side === 0 ? x - 160 : x + COLS * cell + 160, 370, GOLD);
    }
  },
};
