import { COLS, type Well } from '../../common/games/wells.ts';
import { H, W } from '../../common/kit/field.ts';
import type { Pictures } from '../kit/kit.ts';
import { counter } from '../kit/lettering.ts';
import { GOLD, gridLines, pool } from '../kit/paint.ts';
import { paintWell } from './well.ts';

const VIOLET = '#b06bff';

export const klockiPictures: Pictures<Well[]> = {
  sky: ['#1b1440', '#090814'],
  title: ({ two }) => ({ name: two ? 'Klocki · 2 graczy' : 'Klocki', color: VIOLET }),

  scenery(ctx) {
    pool(ctx, W / 2, H / 3, 900, VIOLET, 0.4);
    gridLines(ctx, 100, '#b06bff14');
  },

  draw(ctx, wells) {
    for (const [side, well] of wells.entries()) {
      const { x, cell } = well.place;
      paintWell(ctx, well, '#080618d1', well.alive ? VIOLET : '#3b2e66');
      counter(ctx, `Gracz ${side + 1}`, well.score, side === 0 ? x - 160 : x + COLS * cell + 160, 370, GOLD);
    }
  },
};
