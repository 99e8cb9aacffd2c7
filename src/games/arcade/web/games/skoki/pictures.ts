/*
 * Assembles the ski-jump screens from the shared world drawing, a dark strip along the bottom and
 * a banner. Play and the duel both go through drawJump; every other mode shows a still of a jumper
 * on the inrun.
 */
import { skiDuelBanner } from '../../../common/duels/skoki.ts';
import { skokiBanner } from '../../../common/games/skoki.ts';
import { H, W } from '../../../common/kit/field.ts';
import { makeJumper, placeOnInrun } from '../../../common/ski/skoki/jumper.ts';
import { distancesText, type Series } from '../../../common/ski/skoki/series.ts';
import { BLUE, RED } from '../../../common/tournament/teams.ts';
import type { Pictures } from '../../kit/kit.ts';
import { write } from '../../kit/lettering.ts';
import { box, type Ctx } from '../../kit/paint.ts';
import { shadeHudLine } from '../side-view.ts';
import { drawWorld } from './world.ts';

function drawStill(ctx: Ctx) {
  // A new jumper on every call means the camera has no earlier position to glide from, so the
  // still does not drift. The phase is set before drawing because camera and posture both depend
  // on it.
  const jumper = makeJumper(BLUE, Math.random, 0);
  jumper.phase = 'inrun';
  placeOnInrun(jumper, 55);
  drawWorld(ctx, jumper);
  shadeHudLine(ctx);
}

function drawJump(ctx: Ctx, { jumper }: Series, banner: string) {
  drawWorld(ctx, jumper);
  shadeHudLine(ctx);
  // The text limit of 1000 leaves 14 units on each side of this box.
  box(ctx, 256, 18, 1028, 60, 14, '#0b0716e6');
  write(ctx, banner, W / 2 - 30, 48, { size: 40, color: jumper.color, max: 1000 });
}

export const skokiPictures: Pictures<Series> = {
  sky: ['#6eb7ef', '#1a2a44'],
  title: ({ two }) => ({
    name: 'Skocznia',
    color: BLUE,
    line: two ? 'Dwa skoki na zmianę. Pad 1 i pad 2.' : 'X z belki, X na krawędzi progu, balans w locie.',
  }),
  attract: drawStill,
  draw(ctx, series, { mode, two }) {
    if (mode === 'play') drawJump(ctx, series, skokiBanner(series, two));
    else drawStill(ctx);
  },
};

export function paintSkiDuel(ctx: Ctx, series: Series): void {
  const style = { size: 28 };
  drawJump(ctx, series, skiDuelBanner(series));
  // Drawn after drawJump so that both results lie on the bottom strip, at the middle of its 36
  // units.
  write(ctx, `Czerwoni  ${distancesText(series, 'red')}`, 40, H - 18, {
    ...style,
    color: RED,
    align: 'left',
  });
  write(ctx, `${distancesText(series, 'blue')}  Niebiescy`, W - 40, H - 18, {
    ...style,
    color: BLUE,
    align: 'right',
  });
}
