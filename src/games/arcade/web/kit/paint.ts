/*
 * Holds the drawing primitives the cabinet's pictures are built from. Some helpers just lay a
 * path, fill and stroke paint the current one, and box, disc, line and shape do both. The path
 * stays current afterwards, so a caller can stroke what it has just filled without laying it
 * again. Posed carries local coordinates and fading, and glow stamps cached pictures in place of
 * costly gradients.
 */
import { addRoundRect } from '../../../../ui/web/round-rect.ts';
import { H, type Point, TAU, W } from '../../common/kit/field.ts';

export type Ctx = CanvasRenderingContext2D;
type Fill = string | CanvasGradient;

export const PAPER = '#fff7e8';
export const GOLD = '#ffc53d';
export const MUTED = '#b9addb';
export const ALARM = '#f87171';
export const INK = '#0b0716';

/**
 * Spreads the colours evenly: three land at 0, 0.5 and 1. It needs at least two, since one would
 * divide 0 by 0.
 */
export function blend(ctx: Ctx, top: number, bottom: number, ...colors: string[]): CanvasGradient {
  const gradient = ctx.createLinearGradient(0, top, 0, bottom);
  for (const [index, color] of colors.entries()) gradient.addColorStop(index / (colors.length - 1), color);
  return gradient;
}

/**
 * Does not touch the current path, so it can come between laying a shape and stroking it.
 */
export function rect(ctx: Ctx, x: number, y: number, w: number, h: number, fill: Fill): void {
  ctx.fillStyle = fill;
  ctx.fillRect(x, y, w, h);
}

export const bg = (ctx: Ctx, w: number, h: number, top: string, bottom: string): void =>
  rect(ctx, 0, 0, w, h, blend(ctx, 0, h, top, bottom));

/** Sama ścieżka; wypełnia ją albo obrysowuje wołający. */
export function round(ctx: Ctx, x: number, y: number, w: number, h: number, r: number): void {
  ctx.beginPath();
  addRoundRect(ctx, x, y, w, h, r);
}

export function vignette(ctx: Ctx, w: number, h: number): void {
  // Clear within 0.45 of the height, then darkening right out to the corners: on 1600 by 900 from
  // 405 to about 918.
  const shade = ctx.createRadialGradient(w / 2, h / 2, 0.45 * h, w / 2, h / 2, Math.hypot(w, h) / 2);
  shade.addColorStop(0, '#0000');
  shade.addColorStop(1, '#0007');
  rect(ctx, 0, 0, w, h, shade);
}

export function fill(ctx: Ctx, style: Fill): void {
  ctx.fillStyle = style;
  ctx.fill();
}

export function stroke(ctx: Ctx, style: Fill, width: number): void {
  ctx.strokeStyle = style;
  ctx.lineWidth = width;
  // Set on each call, since write and other strokes share this context and may leave different
  // joins.
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  ctx.stroke();
}

export function box(ctx: Ctx, x: number, y: number, w: number, h: number, r: number, style: Fill): void {
  round(ctx, x, y, w, h, r);
  fill(ctx, style);
}

export function circle(ctx: Ctx, x: number, y: number, rx: number, ry = rx): void {
  ctx.beginPath();
  ctx.ellipse(x, y, rx, ry, 0, 0, TAU);
}

export function disc(ctx: Ctx, x: number, y: number, radius: number, style: Fill): void {
  circle(ctx, x, y, radius);
  fill(ctx, style);
}

/** Łamana przez punkty podane parami: x, y, x, y… */
export function path(ctx: Ctx, points: readonly number[]): void {
  ctx.beginPath();
  // On an empty path the first lineTo merely sets the starting point, so no moveTo is needed.
  for (let at = 0; at < points.length; at += 2) ctx.lineTo(points[at] as number, points[at + 1] as number);
}

export function line(ctx: Ctx, points: readonly number[], style: Fill, width: number): void {
  path(ctx, points);
  stroke(ctx, style, width);
}

export function shape(ctx: Ctx, points: readonly number[], style: Fill): void {
  path(ctx, points);
  // Filling would close the outline by itself, but a stroke that follows needs this for the last
  // edge.
  ctx.closePath();
  fill(ctx, style);
}

export interface Pose extends Point {
  angle?: number;
  scale?: number;
  alpha?: number;
}

/** Rysuje we własnym układzie, z zerem w podanym punkcie. */
export function posed(ctx: Ctx, { x, y, angle = 0, scale = 1, alpha = 1 }: Pose, paint: () => void): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(angle);
  ctx.scale(scale, scale);
  // Multiplied, not assigned, so nested fades combine: 0.5 inside 0.8 gives 0.4.
  ctx.globalAlpha *= alpha;
  paint();
  ctx.restore();
}

export const faded = (ctx: Ctx, alpha: number, paint: () => void): void =>
  posed(ctx, { x: 0, y: 0, alpha }, paint);

/** Obrazek malowany raz. */
export function sprite(
  width: number,
  height: number,
  paint: (ctx: Ctx) => void,
  alpha = true,
): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  paint(canvas.getContext('2d', { alpha }) as Ctx);
  return canvas;
}

/** Plama światła w barwie `#rrggbb`; duże należą do tła, które maluje się raz. */
export function pool(ctx: Ctx, x: number, y: number, radius: number, color: string, alpha = 1): void {
  const light = ctx.createRadialGradient(x, y, 0, x, y, radius);
  // Opacity is glued on as two hex digits, so the colour must be in the full six-digit form. The
  // last stop keeps the hue at zero opacity, for a clean fade.
  light.addColorStop(0, `${color}cc`);
  light.addColorStop(0.45, `${color}44`);
  light.addColorStop(1, `${color}00`);
  faded(ctx, alpha, () => rect(ctx, x - radius, y - radius, 2 * radius, 2 * radius, light));
}

/**
 * One picture per colour, kept for the life of the page, so colours should come from a small fixed
 * set.
 */
const glows = new Map<string, HTMLCanvasElement>();

/** Poświata z gotowego obrazka: `shadowBlur` na każdym przedmiocie zabrałby telewizorowi płynność. */
export function glow(ctx: Ctx, x: number, y: number, rx: number, color: string, ry = rx): void {
  // Painted at 96 by 96 and stretched on drawing, which is how one picture serves any size and,
  // with ry, ovals too.
  const picture = glows.get(color) ?? sprite(96, 96, (own) => pool(own, 48, 48, 48, color));
  glows.set(color, picture);
  // Na rozmytej plamie wygładzania nie widać, a procesor płaci za nie podwójnie.
  ctx.imageSmoothingEnabled = false;
  ctx.drawImage(picture, x - rx, y - ry, 2 * rx, 2 * ry);
  // Switched back on for other images, such as bricks, which are scaled as well.
  ctx.imageSmoothingEnabled = true;
}

/**
 * Inner lines only: a 400-wide area with gap 40 gets nine. The half-unit shift centres a line on
 * the cell boundary.
 */
export function gridLines(ctx: Ctx, gap: number, color: string, [x, y, w, h] = [0, 0, W, H]): void {
  for (let left = gap; left < w; left += gap) rect(ctx, x + left - 0.5, y, 1, h, color);
  for (let top = gap; top < h; top += gap) rect(ctx, x, y + top - 0.5, w, 1, color);
}

export function heart(ctx: Ctx, x: number, y: number, size: number, color: string): void {
  // The outline is about 20 units across, so size 36 scales it by 1.8.
  posed(ctx, { x, y, scale: size / 20 }, () => {
    ctx.beginPath();
    ctx.moveTo(0, 9);
    ctx.bezierCurveTo(-17, -2, -7, -15, 0, -5);
    ctx.bezierCurveTo(7, -15, 17, -2, 0, 9);
    fill(ctx, color);
  });
}

/** Co drugi odcinek czasu; `now` i `period` w milisekundach. */
export const blinks = (now: number, period: number): boolean => Math.floor(now / period) % 2 === 1;
