/*
 * Paints the penalty shoot-out in two layers. `draw` lays out the scene from the crowd forward to
 * the shooter, and `overlay` puts the scoreboards on top in every phase and adds roles, power
 * meter, verdict or result shout as the phase requires. Everything comes from the game and its
 * current kick. A kick names only the shooter; the keeper's side is derived with `rivalOf`, both
 * for the role lines and for the colour of the result.
 */
import { AIM_LIMIT, goalsOf, type Karne, type Kick, REG } from '../../../common/games/karne.ts';
import { deed, sideName } from '../../../common/games/match-texts.ts';
import { W } from '../../../common/kit/field.ts';
import { rivalOf, SIDES, type Side, TEAM_COLORS } from '../../../common/kit/sides.ts';
import type { Pictures } from '../../kit/kit.ts';
import { shout, write } from '../../kit/lettering.ts';
import { box, type Ctx, circle, fill, GOLD, MUTED, PAPER, rect, stroke } from '../../kit/paint.ts';
import { paintVerdict } from '../verdict.ts';
import { paintBall, paintKeeper, paintShooter } from './players.ts';
import { paintCrowd, paintGoal, paintStadium } from './stadium.ts';

const DARK = '#0b0716e6';
const METER = { x: 1060, bottom: 830, w: 60, h: 240 };
/**
 * Keep the order from tallest to shortest: each bar starts at the bottom and covers the one
 * before. What stays visible is red above 0.88, green from 0.55 to 0.88 and yellow below.
 */
const ZONES = [
  [1, '#ef4444'],
  [0.88, '#22c55e'],
  [0.55, '#facc15'],
] as const;
const SHOUTS = { goal: 'GOL!', save: 'OBRONA!', post: 'SŁUPEK!', wide: 'OBOK!', over: 'NAD POPRZECZKĄ!' };

function paintMeter(ctx: Ctx, { power, phase, time }: Kick) {
  const { x, bottom, w, h } = METER;
  box(ctx, x - 26, bottom - h - 64, w + 52, h + 84, 18, DARK);
  for (const [top, color] of ZONES) rect(ctx, x, bottom - top * h, w, top * h, color);
  // The pointer is 12 high and centred on the power: 0.7 puts it 168 above the bottom.
  box(ctx, x - 14, bottom - power * h - 6, w + 28, 12, 6, '#fff');
  stroke(ctx, DARK, 3);
  write(ctx, 'SIŁA', x + w / 2, bottom - h - 32, { size: 36 });
  const left = AIM_LIMIT - time;
  // The countdown appears for the last three seconds; rounding up makes 2.4 s left read as 3.
  if (phase === 'aim' && left <= 3)
    write(ctx, String(Math.ceil(left)), x + 190, bottom - h / 2, { size: 170, color: GOLD, outlined: true });
}

function paintScoreboard(ctx: Ctx, { kicks, kick }: Karne, side: Side, two: boolean) {
  const width = 380;
  // The two boards mirror each other, each 70 from its own edge of the field.
  const middle = side === 0 ? 70 + width / 2 : W - 70 - width / 2;
  box(ctx, middle - width / 2, 48, width, 132, 20, DARK);
  stroke(ctx, TEAM_COLORS[side], 4);
  write(ctx, `${sideName(side, two).toUpperCase()}  ${goalsOf(kicks)[side]}`, middle, 90, {
    size: 52,
    color: TEAM_COLORS[side],
  });
  // There are at least `REG` slots, and one more for each extra round, so both rows stay the same
  // length.
  const count = Math.max(REG, kick.number);
  // Slots move closer together to stay inside the board: six still fit at 56 apart, seven shrink
  // to 50. The circles scale with the gap.
  const gap = Math.min(56, (width - 30) / count);
  for (let index = 0; index < count; index++) {
    // `undefined` is a kick not yet taken and gets an empty ring, while `false` is a miss and is
    // filled red, so a plain truth test would mix them up.
    const scored = kicks[side][index];
    // This only sets the path; the stroke or fill that follows makes it visible.
    circle(ctx, middle + (index - (count - 1) / 2) * gap, 146, 0.34 * gap);
    if (scored === undefined) stroke(ctx, MUTED, 3);
    else fill(ctx, scored ? '#22c55e' : '#ef4444');
  }
}

function paintRoles(ctx: Ctx, { shooter, number }: Kick, two: boolean) {
  const keeper = rivalOf(shooter);
  box(ctx, W / 2 - 300, 36, 600, 176, 20, DARK);
  shout(ctx, number > REG ? 'SERIA DODATKOWA' : `STRZAŁ ${number}/${REG}`, 70, 40, PAPER);
  shout(ctx, deed(['STRZELAJĄ', 'STRZELASZ', 'STRZELA'], shooter, two), 126, 56, TEAM_COLORS[shooter]);
  shout(ctx, deed(['BRONIĄ', 'BRONISZ', 'BRONI'], keeper, two), 180, 40, TEAM_COLORS[keeper]);
}

export const karnePictures: Pictures<Karne> = {
  sky: ['#120d22', '#07110c'],
  title: () => ({ name: 'Rzuty karne', color: '#22c55e' }),
  scenery: paintStadium,
  attract: (ctx, now) => paintCrowd(ctx, false, now),

  draw(ctx, { kick }, _api, now) {
    paintCrowd(ctx, kick.phase === 'result' && kick.outcome === 'goal', now);
    paintGoal(ctx, kick);
    paintKeeper(ctx, kick, now);
    paintBall(ctx, kick);
    paintShooter(ctx, kick);
  },

  overlay(ctx, game, { two }) {
    const { kick } = game;
    const { phase, outcome, shooter, time } = kick;
    for (const side of SIDES) paintScoreboard(ctx, game, side, two);
    if (phase === 'intro' || phase === 'aim') paintRoles(ctx, kick, two);
    if (phase === 'aim' || phase === 'windup') paintMeter(ctx, kick);
    if (phase === 'final') paintVerdict(ctx, goalsOf(game.kicks), two, time);
    // The shout needs an outcome, which also serves as the key into `SHOUTS`.
    if (phase !== 'result' || !outcome) return;
    // Anything but a goal is credited to the keeper's side, but the team colour is used only for a
    // goal or a save; hitting the post or missing the goal is shouted in gold.
    const credited = outcome === 'goal' ? shooter : rivalOf(shooter);
    shout(
      ctx,
      SHOUTS[outcome],
      620,
      150,
      outcome === 'goal' || outcome === 'save' ? TEAM_COLORS[credited] : GOLD,
      time,
    );
  },
};
