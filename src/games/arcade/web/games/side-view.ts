import { H, type Point, W } from '../../common/kit/field.ts';
import { type Ctx, posed, rect } from '../kit/paint.ts';

/** Skocznia widziana z boku: metry świata na jednostki pola. */
export interface SideView {
  /** Jednostki pola na metr. */
  scale: number;
  sx(x: number): number;
  sy(y: number): number;
  /** Łamana w postaci, jakiej chcą `line` i `shape`. */
  flat(points: readonly Point[]): number[];
}

/** Punkt `eye` świata wypada w punkcie `at` pola. */
export function sideView(eye: Point, scale: number, at: Point): SideView {
  const sx = (x: number) => at.x + (x - eye.x) * scale;
  const sy = (y: number) => at.y - (y - eye.y) * scale;
  return { scale, sx, sy, flat: (points) => points.flatMap(({ x, y }) => [sx(x), sy(y)]) };
}

/** Rysuje wokół punktu świata, z osią `y` w górę; `size` to metry na jednostkę rysunku. */
export function standing(
  ctx: Ctx,
  view: SideView,
  spot: Point,
  tilt: number,
  size: number,
  paint: () => void,
): void {
  posed(ctx, { x: view.sx(spot.x), y: view.sy(spot.y), angle: -tilt, scale: view.scale * size }, () => {
    ctx.scale(1, -1);
    paint();
  });
}

/** Jasna linijka pod obrazem zginęłaby na śniegu. */
export const shadeHudLine = (ctx: Ctx): void => rect(ctx, 0, H - 36, W, 36, '#0b0716d9');
