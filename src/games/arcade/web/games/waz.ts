import { PLACE, type Waz } from '../../common/games/waz.ts';
import { H, W } from '../../common/kit/field.ts';
import type { Pictures } from '../kit/kit.ts';
import { scoreLine, write } from '../kit/lettering.ts';
import { pool } from '../kit/paint.ts';
import { paintDeadSnakes, paintLawn, paintSnakes } from './snake-board.ts';

export const wazPictures: Pictures<Waz> = {
  sky: ['#102018', '#07110c'],
  title: () => ({ name: 'Wąż', color: '#3ddc84' }),

  scenery(ctx) {
    pool(ctx, W / 2, H / 2, 1000, '#3ddc84', 0.3);
    paintLawn(ctx, PLACE);
  },

  draw: (ctx, { board }) => paintSnakes(ctx, board, PLACE),

  overlay(ctx, { board }, { two, score, theirs }) {
    if (!two) return write(ctx, `Wynik ${score}`, W / 2, 88, { size: 76 });
    scoreLine(ctx, [String(score), String(theirs)], ['#4aa3ff', '#ff5a4a'], 88, 96);
    paintDeadSnakes(ctx, board, PLACE);
  },
};
