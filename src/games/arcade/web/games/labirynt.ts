/*
 * Draws the maze game: walls, dots, the player and the chasers. Walkers live on whole cells, and
 * spotOf turns their step timers into a position between the cell they left and the one they
 * entered, so they glide. Both figures are painted around zero and placed by posed, which lets the
 * attract screen show the same ones enlarged.
 */
import { clamp } from '../../../../core/common/numbers.ts';
import {
  CHASER_STEP,
  cellsMarked,
  type Labirynt,
  PLACE,
  PLAYER_STEP,
  type Walker,
} from '../../common/games/labirynt.ts';
import { H, mix, W } from '../../common/kit/field.ts';
import { cellCentre } from '../../common/kit/grid.ts';
import type { Pictures } from '../kit/kit.ts';
import { write } from '../kit/lettering.ts';
import { blend, box, type Ctx, disc, glow, INK, line, pool, posed } from '../kit/paint.ts';

const { cell } = PLACE;
const YELLOW = '#ffe14a';
const AQUA = '#9dfff1';

function spotOf({ from, at }: Walker, progress: number) {
  // The clamp keeps a walker whose timer has run past its step on the target cell instead of
  // sliding beyond it.
  const part = clamp(progress, 0, 1);
  return cellCentre(PLACE, { x: mix(from.x, at.x, part), y: mix(from.y, at.y, part) });
}

function paintChaser(ctx: Ctx, color: string, scared: boolean) {
  glow(ctx, 0, 0, cell, color);
  box(ctx, -28, -28, 56, 56, 14, color);
  for (const side of [-1, 1]) {
    disc(ctx, 11 * side, -4, 9, '#fff');
    disc(ctx, 11 * side, -3, scared ? 2.5 : 4.5, INK);
    // Swapping the heights tilts the brows: the inner ends are low for an angry look and high for
    // a frightened one.
    line(ctx, [20 * side, scared ? -13 : -19, 4 * side, scared ? -19 : -11], INK, 4);
  }
  line(ctx, [-12, 17, -4, 13, 4, 17, 12, 13], INK, 3);
}

function paintPlayer(ctx: Ctx) {
  glow(ctx, 0, 0, cell, YELLOW);
  disc(ctx, 0, 0, 0.38 * cell, YELLOW);
  disc(ctx, -9, -6, 4, INK);
  disc(ctx, 9, -6, 4, INK);
  line(ctx, [-10, 8, -4, 13, 4, 13, 10, 8], INK, 3.5);
}

export const labiryntPictures: Pictures<Labirynt> = {
  sky: ['#061226', '#031018'],
  title: () => ({ name: 'Labirynt', color: '#49d6ff' }),

  scenery(ctx) {
    pool(ctx, W / 2, H / 2, 950, '#1d4e89', 0.4);
  },

  board(ctx) {
    for (const wall of cellsMarked('#')) {
      const [x, y] = [PLACE.x + wall.x * cell + 2, PLACE.y + wall.y * cell + 2];
      // The gradient spans this wall's own height, so it is built anew for each block.
      box(ctx, x, y, cell - 4, cell - 4, 9, blend(ctx, y, y + cell, '#2563ab', '#1d4e89', '#173f70'));
      box(ctx, x + 8, y + 6, cell - 20, 6, 3, '#ffffff1c');
    }
  },

  attract(ctx, now) {
    // The run goes from -100 to W + 600. The extra distance lets the last chaser, 350 px behind,
    // leave the screen before the parade restarts.
    const head = ((now / 6) % (W + 700)) - 100;
    // Only dots ahead of the player are drawn, so it seems to eat them.
    for (let x = 100; x < W; x += 100) if (x > head) disc(ctx, x, 725, 11, '#f7e7a1');
    posed(ctx, { x: head, y: 725, scale: 1.6 }, () => paintPlayer(ctx));
    for (const [index, color] of ['#ff5d73', '#49d6ff'].entries()) {
      posed(ctx, { x: head - 220 - 130 * index, y: 725, scale: 1.6 }, () => paintChaser(ctx, color, false));
    }
  },

  draw(ctx, { dots, player, chasers, power }, { score }, now) {
    for (const dot of dots) {
      const { x, y } = cellCentre(PLACE, dot);
      if (dot.big) glow(ctx, x, y, 52 + 10 * Math.sin(now / 180), AQUA);
      disc(ctx, x, y, (dot.big ? 0.28 : 0.12) * cell, dot.big ? AQUA : '#f7e7a1');
    }
    // The player's timer measures time since the step: 0 is the old cell, PLAYER_STEP the new one.
    posed(ctx, spotOf(player, player.since / PLAYER_STEP), () => paintPlayer(ctx));
    for (const chaser of chasers) {
      const color = power > 0 ? '#9ecbff' : chaser.color;
      // A chaser's wait is the time left, hence the subtraction: a full CHASER_STEP places it on
      // the old cell, 0 on the new one.
      posed(ctx, spotOf(chaser, 1 - chaser.wait / CHASER_STEP), () => paintChaser(ctx, color, power > 0));
    }
    write(ctx, `Wynik ${score}`, W / 2, 66, { size: 56 });
    // The bar is 70 px long per unit of power left and vanishes at zero.
    if (power > 0) box(ctx, W / 2 + 220, 58, 70 * power, 16, 8, AQUA);
  },
};
