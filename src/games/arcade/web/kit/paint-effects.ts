/*
 * Draws the short-lived effects over the game: sparks, rings, debris, rising texts, a white flash
 * and the banner. Fading comes from the remaining life, and ageing happens elsewhere.
 */
import { type Effects, POP_SECONDS } from '../../common/kit/effects.ts';
import { H, W } from '../../common/kit/field.ts';
import { shout, write } from './lettering.ts';
import { type Ctx, circle, faded, line, PAPER, posed, rect, shape, stroke } from './paint.ts';

export function paintEffects(ctx: Ctx, fx: Effects): void {
  ctx.save();
  for (const { x, y, size, color, life } of fx.sparks) {
    // Opaque until 0.4 of life is left, then fades out evenly.
    ctx.globalAlpha = Math.min(1, 2.5 * life);
    rect(ctx, x - size / 2, y - size / 2, size, size, color);
  }
  for (const { x, y, radius, color, life } of fx.rings) {
    ctx.globalAlpha = Math.min(1, 4 * life);
    circle(ctx, x, y, radius);
    stroke(ctx, color, 5);
  }
  // Posed multiplies the current alpha, so the last ring's fade would otherwise carry over to the
  // debris.
  ctx.globalAlpha = 1;
  for (const piece of fx.debris) {
    const { size, color, fill } = piece;
    posed(ctx, { ...piece, alpha: Math.min(1, piece.life) }, () => {
      // Debris without a fill is a bare stick; the rest are jagged chips.
      if (!fill) return line(ctx, [-size / 2, 0, size / 2, 0], color, 4);
      shape(
        ctx,
        [-size, -0.4 * size, 0.3 * size, -0.8 * size, size, 0.3 * size, -0.3 * size, 0.7 * size],
        fill,
      );
      stroke(ctx, color, 1);
    });
  }
  for (const { x, y, text, color, life } of fx.pops) {
    ctx.globalAlpha = Math.min(1, (2 * life) / POP_SECONDS);
    write(ctx, text, x, y, { size: 36, color, outlined: true });
  }
  ctx.restore();
  // After restore, so the flash fades from full alpha.
  if (fx.flashing > 0) faded(ctx, 0.55 * fx.flashing, () => rect(ctx, 0, 0, W, H, '#fff'));
}

export function paintBanner(ctx: Ctx, { bannerText, bannerLeft }: Effects): void {
  if (bannerLeft > 0) faded(ctx, Math.min(1, 2 * bannerLeft), () => shout(ctx, bannerText, 340, 88, PAPER));
}
