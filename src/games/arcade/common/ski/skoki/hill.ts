/*
 * Describes the hill as a sampled inrun up to x = 0 and a closed formula beyond it, and converts a
 * landing position to metres and points. hillY joins both parts into one height function of x.
 */
import { mix } from '../../kit/field.ts';
import { buildInrun, DEG, type InrunPoint, inrunPoint, neighbours } from '../slope.ts';

export const LAND_ANG = 34.2 * DEG;
export const TABLE_ANG = 10.5 * DEG;
const INRUN_ANG = 35.2 * DEG;
const STEP = 0.45;
export const TABLE_START = 94.95;
export const INRUN_LEN = 101.7;
const OUTRUN_X = 138 * Math.cos(LAND_ANG);
const FALL = Math.tan(LAND_ANG);

export const INRUN = buildInrun({
  step: STEP,
  steps: [183, 28, 15],
  curveLength: 12.5,
  steep: INRUN_ANG,
  table: TABLE_ANG,
});

export const inrunAt = (s: number): InrunPoint => inrunPoint(INRUN, STEP, s);

function inrunAtX(x: number): number {
  const [a, b] = neighbours(INRUN, INRUN.filter((point) => point.x < x).length - 1);
  return mix(a.y, b.y, (x - a.x) / (b.x - a.x));
}

export function hillY(x: number): number {
  if (x <= 0) return inrunAtX(x);
  if (x < OUTRUN_X) return -FALL * x - 1.15 * (1 - Math.exp(-x / 7.5));
  // The 1.15 drop near the edge has fully faded in by OUTRUN_X, about 114, so the two formulas
  // meet without a visible step.
  return -FALL * OUTRUN_X - 1.15 - FALL * 16 * (1 - Math.exp(-(x - OUTRUN_X) / 52));
}

/** Po prostej od progu, nie po śniegu. */
export const metersOf = (x: number): number => Math.max(0, x / Math.cos(LAND_ANG));
/**
 * 90 m gives 1 point and 120 m gives 10; short jumps stop at 0.
 */
export const pointsOf = (metres: number): number => Math.max(0, Math.round(1 + ((metres - 90) * 9) / 30));
