/*
 * Turns key presses in flight into a landing kind, tests the impact on touchdown and scores the
 * jump. The jumper object carries everything between the steps: gradeLandingKeys leaves landKind
 * and teleQ, touchDown turns them into landPen, and finish has the judges read it. The penalty
 * must therefore be set before finish is called.
 */
import { between } from '../../../../../core/common/chance.ts';
import { clamp } from '../../../../../core/common/numbers.ts';
import { times } from '../../kit/field.ts';
import { distPoints, halves, tenths } from '../slope.ts';
import { arcAt, hillSlope, hillY } from './hill.ts';
import type { Jumper, LandKind } from './jumper.ts';

/** Same nowe wciśnięcia. */
export interface Presses {
  fire?: boolean;
  left?: boolean;
  right?: boolean;
}

/**
 * Setting landing locks the choice, because gradeLandingKeys ignores later presses once it is
 * true.
 */
function prepare(jumper: Jumper, landKind: LandKind) {
  Object.assign(jumper, { landing: true, landKind, twoFoot: landKind === 'two' });
}

/** X to dwie nogi; telemark to ← i →, najlepiej 0,15 s po sobie. */
export function gradeLandingKeys(jumper: Jumper, { fire, left, right }: Presses): void {
  if (fire && !jumper.landing) prepare(jumper, 'two');
  const key = left ? 'L' : 'R';
  if (jumper.landing || !(left || right) || key === jumper.tmFirst) return;
  // Flight time between the two different arrows. Under 0.035 s counts as both at once, over 0.36
  // s as legs too wide; a gap of 0.25 s gives teleQ 1 - 0.10 / 0.16 = 0.375.
  const gap = jumper.air - jumper.tmA;
  if (!jumper.tmFirst) Object.assign(jumper, { tmFirst: key, tmA: jumper.air });
  else if (gap < 0.035) prepare(jumper, 'two');
  else if (gap > 0.36) prepare(jumper, 'wide');
  else {
    prepare(jumper, 'tele');
    jumper.teleQ = clamp(1 - Math.abs(gap - 0.15) / 0.16, 0.05, 1);
  }
}

/**
 * An average angle error up to 4 degrees costs nothing, and from 15 degrees the loss stays at 3.4.
 */
function judge({ takeoffQ, avgDev, landPen, chance }: Jumper): number[] {
  const penalty = (1 - takeoffQ) * 2.6 + clamp((avgDev - 4) / 11, 0, 1) * 3.4 + landPen;
  return times(5, () => clamp(halves(19 - penalty + (chance() + chance() - 1) * 0.9), 0, 20));
}

export function finish(jumper: Jumper, landKind: 'two' | 'tele' | 'fall' | 'dsq'): void {
  const dsq = landKind === 'dsq';
  const fell = landKind === 'fall';
  // Replaces the penalty from touchDown, and has to happen before judge reads landPen.
  if (fell) jumper.landPen = between(8.5, 10, jumper.chance);
  const dist = Math.min(165, halves(arcAt(jumper.x)));
  const marks = dsq ? times(5, () => 0) : judge(jumper);
  // The lowest and highest marks are dropped, so three count: 17, 17.5, 18, 18, 18.5 give 53.5.
  const style = marks.reduce((sum, mark) => sum + mark) - Math.min(...marks) - Math.max(...marks);
  const distPts = distPoints(dist);
  Object.assign(jumper, {
    phase: 'slide',
    y: hillY(jumper.x),
    landKind,
    dsq,
    fell,
    dist,
    distPts,
    marks,
    style,
  });
  jumper.pts = tenths(distPts + style);
}

export function touchDown(jumper: Jumper): void {
  const { landKind, teleQ } = jumper;
  const slope = Math.atan(hillSlope(jumper.x));
  // Speed perpendicular to the slope, so a steep hill that falls away along the flight path
  // softens the impact.
  jumper.vn = Math.abs(-jumper.vx * Math.sin(slope) + jumper.vy * Math.cos(slope));
  // A telemark with teleQ 0.5 holds up to 8.5 m/s and counts as hard above 6.8, which makes
  // landPen 0.8 + 1.2 = 2.
  const limit = landKind === 'tele' ? 6.4 + 4.2 * teleQ : 10.6;
  const hard = jumper.vn > 0.8 * limit;
  if (landKind === 'tele') jumper.landPen = (1 - teleQ) * 1.6 + (hard ? 1.2 : 0);
  else jumper.landPen = hard ? 3.2 : 2.2;
  // An unprepared or too wide landing falls at any speed.
  const stands = (landKind === 'tele' || landKind === 'two') && jumper.vn <= limit;
  finish(jumper, stands ? landKind : 'fall');
}
