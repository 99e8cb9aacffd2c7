/*
 * Connects the K120 jump to the kit: a bot jumps behind the title, `draw` shows the player's jump
 * and `overlay` picks the panels for the phase. The camera and the time of the last frame are
 * module state shared by `attract` and `draw`, so each frame continues from the one before.
 */
import { type Contest, JUMPS_EACH, playerOf } from '../../../common/games/skoki2.ts';
import { create, isDown, type Jump, start } from '../../../common/ski/skocznia/jump.ts';
import { bot, stepFrame } from '../../../common/ski/skocznia/physics.ts';
import { flags } from '../../kit/flags.ts';
import type { Pictures } from '../../kit/kit.ts';
import { drawGauges, drawMessage } from './gauges.ts';
import { drawSky } from './landscape.ts';
import { drawDemo } from './lesson.ts';
import { drawFinal, drawResult } from './results.ts';
import { type Camera, drawScene, follow } from './scene.ts';

let camera: Camera | undefined;
let followed: Jump | undefined;
let background: Jump | undefined;
let lastDrawn: number | undefined;

/**
 * Call it once per frame, since it also records the time. The first call gives 0, and a pause of
 * 120 ms counts as 50 ms, so neither the camera nor the bot leaps.
 */
function frameTime(now: number): number {
  const dt = Math.min(0.05, (now - (lastDrawn ?? now)) / 1000);
  lastDrawn = now;
  return dt;
}

/** Za szyldem skacze bot, raz za razem. */
function demoTick(dt: number): Jump {
  if (!background || isDown(background)) {
    background = create({ wind: 0.6 });
    start(background);
  }
  stepFrame(background, dt, bot(background, 0.9));
  return background;
}

export const skoki2Pictures: Pictures<Contest> = {
  sky: ['#070910', '#070910'],
  scenery: drawSky,
  title: ({ two }) => ({
    name: 'SKOCZNIA K120',
    color: '#3b82f6',
    line: `${two ? 'Dwóch graczy, ' : ''}${JUMPS_EACH} skoki · naciśnij X, żeby zacząć`,
  }),

  attract(ctx, now) {
    const dt = frameTime(now);
    const jump = demoTick(dt);
    camera = follow(camera, jump, dt);
    drawScene(ctx, camera, jump, playerOf(flags.two, 0), []);
  },

  draw(ctx, { jump, player, spray }, { two }, now) {
    // A different jump object means a new jump: without a previous camera `follow` cuts straight
    // to it instead of gliding over from the last landing. The comparison must come before
    // `followed` is updated.
    camera = follow(jump === followed ? camera : undefined, jump, frameTime(now));
    followed = jump;
    drawScene(ctx, camera, jump, playerOf(two, player), spray);
  },

  overlay(ctx, game, { two, mode }, now) {
    if (mode === 'over') return;
    if (game.phase === 'final') return drawFinal(ctx, game, two);
    drawGauges(ctx, game, two);
    // The demo is checked before the result, so a demo jump does not bring up the result card.
    if (game.demo) drawDemo(ctx, game.jump, game.demo, now);
    else if (game.phase === 'result') drawResult(ctx, game, two);
    else drawMessage(ctx, game.jump, now);
  },
};
