/*
 * Connects the snake game to the cabinet's screens, leaving the lawn and the snakes to the shared
 * board painter. The attract scene draws its own snake as a single thick line waving with the
 * clock. Lawn and snakes must get the same PLACE to line up.
 */
import { PLACE, type Waz } from '../../common/games/waz.ts';
import { H, times, W } from '../../common/kit/field.ts';
import type { Pictures } from '../kit/kit.ts';
import { scoreLine, write } from '../kit/lettering.ts';
import { disc, line, pool, stroke } from '../kit/paint.ts';
import { paintDeadSnakes, paintLawn, paintSnakes } from './snake-board.ts';

export const wazPictures: Pictures<Waz> = {
  sky: ['#102018', '#07110c'],
  title: () => ({ name: 'Wąż', color: '#3ddc84' }),

  scenery(ctx) {
    pool(ctx, W / 2, H / 2, 1000, '#3ddc84', 0.3);
  },
  board: (ctx) => paintLawn(ctx, PLACE),

  attract(ctx, now) {
    // Sixty joints 13 apart, head first, so body[1] is the head's height and the eye follows the
    // wave.
    const body = times(60, (joint) => {
      const x = 1180 - 13 * joint;
      return [x, 700 + 34 * Math.sin(x / 70 + now / 250)];
    }).flat();
    line(ctx, body, '#111111', 40);
    stroke(ctx, '#4aa3ff', 32);
    disc(ctx, 1180, body[1] ?? 0, 22, '#fff');
    stroke(ctx, '#111111', 4);
    for (const aside of [-8, 8]) disc(ctx, 1186, (body[1] ?? 0) + aside, 4, '#111111');
  },

  draw: (ctx, { board }) => paintSnakes(ctx, board, PLACE),

  overlay(ctx, { board }, { two, score, theirs }) {
    // A lone player gets just the score; the dead-snake layer belongs to two-player games.
    if (!two) return write(ctx, `Wynik ${score}`, W / 2, 88, { size: 76 });
    scoreLine(ctx, [String(score), String(theirs)], ['#4aa3ff', '#ff5a4a'], 88, 96);
    paintDeadSnakes(ctx, board, PLACE);
  },
};
