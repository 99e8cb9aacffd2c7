/*
 * Draws the paddle game: the court, both paddles, the ball with its fading trail, and two large
 * scores beneath them. Positions come from the game as fractions of the screen. The attract screen
 * runs its own small rally computed purely from the clock.
 */
import { onField, PADDLE_X, type Paletki, TRAIL } from '../../common/games/paletki.ts';
import { H, W } from '../../common/kit/field.ts';
import { SIDES } from '../../common/kit/sides.ts';
import type { Pictures } from '../kit/kit.ts';
import { write } from '../kit/lettering.ts';
import { blend, box, circle, disc, faded, glow, line, pool, round, stroke } from '../kit/paint.ts';

const GREEN = '#3ddc84';
const PADDLE = { w: 24, h: 0.2 * H };

export const paletkiPictures: Pictures<Paletki> = {
  sky: ['#102018', '#07110c'],
  title: () => ({ name: 'Paletki', color: GREEN }),

  scenery(ctx) {
    pool(ctx, W / 2, H / 2, 900, GREEN, 0.22);
  },

  board(ctx) {
    round(ctx, 16, 18, W - 32, H - 58, 26);
    stroke(ctx, '#3ddc8466', 5);
    circle(ctx, W / 2, H / 2, 130);
    stroke(ctx, '#ffffff22', 5);
    // Set only after the frame and the circle are stroked, so those stay solid and the centre line
    // is dashed.
    ctx.setLineDash([14, 24]);
    line(ctx, [W / 2, 40, W / 2, H - 56], '#ffffff40', 6);
  },

  attract(ctx, now) {
    // The arcsine of a sine is a triangle wave from -1 to 1, so the ball crosses at constant speed
    // instead of slowing near the paddles.
    const swing = Math.asin(Math.sin(now / 500)) / (Math.PI / 2);
    const ball = { x: W / 2 + 520 * swing, y: 725 + 40 * Math.sin(now / 230) };
    for (const side of [-1, 1]) {
      // A paddle follows the ball only while it is on that paddle's half and otherwise waits at
      // 725.
      const y = swing * side > 0 ? ball.y : 725;
      glow(ctx, W / 2 + 560 * side, y, 70, GREEN, 130);
      box(ctx, W / 2 + 560 * side - 12, y - 65, 24, 130, 12, blend(ctx, y - 65, y + 65, '#d6ffe8', GREEN));
    }
    glow(ctx, ball.x, ball.y, 46, '#ffffff');
    disc(ctx, ball.x, ball.y, 14, '#fff');
  },

  draw(ctx, { paddles, ball, trail }, { score, theirs }) {
    write(ctx, String(score), W / 2 - 180, 150, { size: 190, color: '#d6ffe899' });
    write(ctx, String(theirs), W / 2 + 180, 150, { size: 190, color: '#d6ffe899' });
    for (const side of SIDES) {
      // PADDLE_X marks the inner edge: the left paddle ends there and the right one begins there.
      const x = PADDLE_X[side] * W - (side === 0 ? PADDLE.w : 0);
      const top = paddles[side] * H - PADDLE.h / 2;
      glow(ctx, x + PADDLE.w / 2, top + PADDLE.h / 2, 70, GREEN, 170);
      box(ctx, x, top, PADDLE.w, PADDLE.h, 12, blend(ctx, top, top + PADDLE.h, '#d6ffe8', GREEN));
    }
    for (const [index, { x, y }] of trail.map(onField).entries()) {
      // Later trail points are larger and more opaque; the point at index 0 has zero opacity.
      faded(ctx, (index / TRAIL) * 0.5, () => disc(ctx, x, y, 5 + (7 * index) / TRAIL, '#fff'));
    }
    const { x, y } = onField(ball);
    glow(ctx, x, y, 46, '#ffffff');
    disc(ctx, x, y, 14, '#fff');
  },
};
