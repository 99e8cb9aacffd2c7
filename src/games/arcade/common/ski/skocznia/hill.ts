/*
 * Samples the inrun and the landing slope once at load, in steps of HDX, and answers position,
 * angle and snow-distance queries by reading between samples. slopeAt gives the landing angle,
 * buildHill adds it up into height and arc length starting TABLE_H below the edge, and hillAt
 * interpolates the result. K_X and HS_X search the finished table, so HILL must be built before
 * them.
 */
import { clamp } from '../../../../../core/common/numbers.ts';
import { mix, type Point } from '../../kit/field.ts';
import { buildInrun, DEG, inrunPoint, neighbours, smoothstep } from '../slope.ts';

export const K = 120;
export const HS = 134;
/** O tyle niżej od progu zaczyna się zeskok. */
export const TABLE_H = 3;
export const TABLE_ANGLE = 10.5 * DEG;
export const INRUN_LEN = 95;
const HDX = 0.25;
const HILL_END = 360;

export const INRUN = buildInrun({
  step: HDX,
  steps: [272, 80, 28],
  curveLength: 20,
  steep: 35 * DEG,
  table: TABLE_ANGLE,
});

/** `a` to nachylenie w stopniach. */
export function inrunAt(s: number): Point & { a: number } {
  const { x, y, pitch } = inrunPoint(INRUN, HDX, s);
  return { x, y, a: pitch / DEG };
}

export interface HillPoint extends Point {
  /** Nachylenie w stopniach. */
  th: number;
  /** Metry mierzone po śniegu. */
  arc: number;
}

/**
 * The branches meet at 37° at x = 40. The second falls to 0° at x = 175, where u stops at 1 and
 * the ground stays flat.
 */
function slopeAt(x: number): number {
  if (x < 40) return 37 * smoothstep(x / 40);
  const u = Math.min(1, (x - 40) / 135);
  return 37 * (1 - u) * (1 - 0.35 * smoothstep(u));
}

function buildHill(): HillPoint[] {
  let last = { x: 0, y: -TABLE_H, th: 0, arc: 0 };
  const points = [last];
  // 0.25 adds up without rounding error, so sample i lies at exactly x = i / 4 and hillAt can
  // index by x / HDX.
  for (let x = HDX; x <= HILL_END; x += HDX) {
    const th = slopeAt(x);
    const drop = Math.tan(((th + last.th) / 2) * DEG) * HDX;
    last = { x, y: last.y - drop, th, arc: last.arc + Math.hypot(HDX, drop) };
    points.push(last);
  }
  return points;
}

export const HILL = buildHill();

export function hillAt(x: number): Omit<HillPoint, 'x'> {
  const [a, b, part] = neighbours(HILL, clamp(x, 0, HILL_END) / HDX);
  return { y: mix(a.y, b.y, part), th: mix(a.th, b.th, part), arc: mix(a.arc, b.arc, part) };
}

export const xAtArc = (metres: number): number => HILL.filter(({ arc }) => arc < metres).pop()?.x ?? 0;

export const K_X = xAtArc(K);
export const HS_X = xAtArc(HS);

export const heightAbove = ({ x, y }: Point): number => y - hillAt(x).y;
