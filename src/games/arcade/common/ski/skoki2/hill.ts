/*
 * Samples the inrun and the landing hill once at load, then answers height, slope and arc length
 * from those tables. HILL comes from stepping fallAt forward by HDX, so hillY, hillSlope and arcAt
 * find their two samples by division alone. That works only while HDX is both the build spacing
 * and the divisor in around.
 */
import { mix, type Point } from '../../kit/field.ts';
import { buildInrun, DEG, type InrunPoint, inrunPoint, neighbours, smoothstep } from '../slope.ts';

export const K = 120;
export const HS = 134;
export const TABLE_ANG = 11 * DEG;
const INRUN_ANG = 35 * DEG;
export const TABLE_START = 88.4;
export const INRUN_LEN = 96.4;
const TABLE_DROP = 2.4;
const STEP = 0.4;
const HDX = 0.25;
const HILL_END = 260;

/**
 * The step counts must agree with the constants above: 186 + 35 steps of 0.4 m end at TABLE_START
 * 88.4, and 20 more reach INRUN_LEN 96.4.
 */
export const INRUN = buildInrun({
  step: STEP,
  steps: [186, 35, 20],
  curveLength: 14,
  steep: INRUN_ANG,
  table: TABLE_ANG,
});

export const inrunAt = (s: number): InrunPoint => inrunPoint(INRUN, STEP, s);

/**
 * Drop per metre of x: 0.3 at the edge, steepening towards 0.67, then easing between x = 118 and
 * 156 to 0.02.
 */
function fallAt(x: number): number {
  if (x < 118) return 0.3 + 0.37 * (1 - Math.exp(-x / 30));
  const u = Math.min(1, (x - 118) / 38);
  return 0.67 * (1 - smoothstep(u)) + 0.02 * u;
}

function buildHill(): (Point & { arc: number })[] {
  let last = { x: 0, y: -TABLE_DROP, arc: 0 };
  const points = [last];
  while (last.x < HILL_END) {
    const drop = fallAt(last.x) * HDX;
    last = { x: last.x + HDX, y: last.y - drop, arc: last.arc + Math.hypot(HDX, drop) };
    points.push(last);
  }
  return points;
}

export const HILL = buildHill();

const around = (x: number) => neighbours(HILL, Math.max(0, x) / HDX);

export function hillY(x: number): number {
  const [a, b, part] = around(x);
  return mix(a.y, b.y, part);
}

export function hillSlope(x: number): number {
  const [a, b] = around(x);
  return (b.y - a.y) / HDX;
}

export function arcAt(x: number): number {
  const [a, b, part] = around(x);
  return mix(a.arc, b.arc, part);
}

/**
 * The x > 0 test skips the first sample, so 0 metres gives 0.25; a length past the last sample
 * gives HILL_END.
 */
export const xAtArc = (metres: number): number =>
  HILL.find(({ x, arc }) => x > 0 && arc >= metres)?.x ?? HILL_END;
export const heightAbove = ({ x, y }: Point): number => y - hillY(x);
