/** Każda gra toczy się na tym samym polu; strona dopasowuje je do ekranu. */
export const W = 1600;
export const H = 900;
export const TAU = 2 * Math.PI;

export interface Point {
  x: number;
  y: number;
}

export interface Moving extends Point {
  vx: number;
  vy: number;
}

export const mix = (from: number, to: number, part: number): number => from + (to - from) * part;
export const countDown = (seconds: number, dt: number): number => Math.max(0, seconds - dt);
export const distance = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);
export const bearing = (from: Point, to: Point): number => Math.atan2(to.y - from.y, to.x - from.x);
/** Różnica kątów krótszą drogą, od −π do π. */
export const turnBetween = (from: number, to: number): number =>
  Math.atan2(Math.sin(to - from), Math.cos(to - from));
export const times = <T>(count: number, make: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => make(index));

export const heading = (angle: number, speed: number): Pick<Moving, 'vx' | 'vy'> => ({
  vx: Math.cos(angle) * speed,
  vy: Math.sin(angle) * speed,
});

export const ahead = ({ x, y }: Point, angle: number, length: number): Point => ({
  x: x + Math.cos(angle) * length,
  y: y + Math.sin(angle) * length,
});

export function move(body: Moving, dt: number): void {
  body.x += body.vx * dt;
  body.y += body.vy * dt;
}

export const isOutside = ({ x, y }: Point, margin: number): boolean =>
  x < -margin || x > W + margin || y < -margin || y > H + margin;

/** Przy remisie pierwszy z listy. */
export function leastBy<T>(list: readonly T[], measure: (item: T) => number): T | undefined {
  let best: T | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const item of list) {
    const value = measure(item);
    if (value < least) [best, least] = [item, value];
  }
  return best;
}

export function remove<T>(list: T[], item: T): void {
  const index = list.indexOf(item);
  if (index >= 0) list.splice(index, 1);
}

/** Etap gry i sekundy, które w nim minęły. */
export interface Phased<Phase> {
  phase: Phase;
  time: number;
}

export function enter<Phase>(game: Phased<Phase>, phase: NoInfer<Phase>): void {
  game.phase = phase;
  game.time = 0;
}
