import { clamp } from '../../../../core/common/numbers.ts';
import { withComma } from '../../../../core/common/polish.ts';
import { mix, type Point } from '../kit/field.ts';

/** Wspólne dla trzech skoczni. Metry i sekundy; zero leży na krawędzi progu, `y` rośnie w górę. */
export const G = 9.81;
export const DEG = Math.PI / 180;

export function smoothstep(part: number): number {
  const t = clamp(part, 0, 1);
  return t * t * (3 - 2 * t);
}

export const tenths = (value: number): number => Math.round(value * 10) / 10;
export const halves = (value: number): number => Math.round(value * 2) / 2;
export const oneDecimal = (value: number): string => withComma(value, 1);

export const kmh = (jumper?: { speed: number }): number => Math.round((jumper?.speed ?? 0) * 3.6);

export const windText = (wind: number): string =>
  wind >= 0 ? `pod narty +${oneDecimal(wind)} m/s` : `w plecy ${oneDecimal(wind)} m/s`;

/** 60 za punkt K i 1,8 za każdy metr. */
export const distPoints = (metres: number): number => tenths(Math.max(0, 60 + (metres - 120) * 1.8));

/** Prędkość z najazdu i odbicie prostopadłe do progu. */
export const offTheTable = (speed: number, push: number, angle: number): { vx: number; vy: number } => ({
  vx: speed * Math.cos(angle) + push * Math.sin(angle),
  vy: -speed * Math.sin(angle) + push * Math.cos(angle),
});

export interface InrunPoint extends Point {
  /** Metry od belki. */
  s: number;
  /** Nachylenie w radianach. */
  pitch: number;
}

export interface InrunPlan {
  step: number;
  /** Ile kroków ma prosta, łuk i próg. Długości sumowane z ułamków gubiłyby albo dodawały krok. */
  steps: readonly [straight: number, curve: number, table: number];
  curveLength: number;
  steep: number;
  table: number;
}

export function buildInrun({ step, steps, curveLength, steep, table }: InrunPlan): InrunPoint[] {
  const [straight, curve, onTable] = steps;
  let last = { s: 0, x: 0, y: 0, pitch: steep };
  const points = [last];
  for (let made = 0; made < straight + curve + onTable; made++) {
    const pitch = mix(steep, table, smoothstep(((made - straight) * step) / curveLength));
    last = {
      s: (made + 1) * step,
      x: last.x + step * Math.cos(pitch),
      y: last.y - step * Math.sin(pitch),
      pitch,
    };
    points.push(last);
  }
  return points.map((point) => ({ ...point, x: point.x - last.x, y: point.y - last.y }));
}

/** Próbki leżą w równych odstępach, więc sąsiadów daje samo dzielenie. */
export function neighbours<T>(samples: readonly T[], position: number): [before: T, after: T, part: number] {
  const index = clamp(Math.floor(position), 0, samples.length - 2);
  return [samples[index] as T, samples[index + 1] as T, position - index];
}

export function inrunPoint(inrun: readonly InrunPoint[], step: number, along: number): InrunPoint {
  const s = clamp(along, 0, (inrun.length - 1) * step);
  const [a, b, part] = neighbours(inrun, s / step);
  return { s, x: mix(a.x, b.x, part), y: mix(a.y, b.y, part), pitch: mix(a.pitch, b.pitch, part) };
}
