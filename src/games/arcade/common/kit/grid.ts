import type { Point } from './field.ts';
import type { Button, Direction } from './pads.ts';

const STEPS: Record<Direction, Point> = {
  left: { x: -1, y: 0 },
  right: { x: 1, y: 0 },
  up: { x: 0, y: -1 },
  down: { x: 0, y: 1 },
};

export const OPPOSITE: Record<Direction, Direction> = {
  left: 'right',
  right: 'left',
  up: 'down',
  down: 'up',
};
export const CLOCKWISE: Record<Direction, Direction> = {
  up: 'right',
  right: 'down',
  down: 'left',
  left: 'up',
};
/** W tej kolejności boty i pościg rozstrzygają remisy. */
export const WAYS: readonly Direction[] = ['right', 'left', 'down', 'up'];

export const stepFrom = ({ x, y }: Point, way: Direction, cells = 1): Point => ({
  x: x + STEPS[way].x * cells,
  y: y + STEPS[way].y * cells,
});

export const sameCell = (a: Point, b: Point): boolean => a.x === b.x && a.y === b.y;
export const gridDistance = (a: Point, b: Point): number => Math.abs(a.x - b.x) + Math.abs(a.y - b.y);

/** Ile wolnych pól da się osiągnąć; liczenie staje przy `enough`, bo botowi tyle wystarcza. */
export function roomFrom(start: Point, isFree: (cell: Point) => boolean, enough: number): number {
  if (!isFree(start)) return 0;
  const key = ({ x, y }: Point) => y * 1000 + x;
  const found = new Set([key(start)]);
  const queue = [start];
  for (const cell of queue) {
    if (found.size >= enough) break;
    for (const way of WAYS) {
      const next = stepFrom(cell, way);
      if (!isFree(next) || found.has(key(next))) continue;
      found.add(key(next));
      queue.push(next);
    }
  }
  return found.size;
}

/** Gdzie na polu gry leży plansza w kratkę. */
export interface GridPlace extends Point {
  cell: number;
}

export const cellCentre = (place: GridPlace, { x, y }: Point): Point => ({
  x: place.x + (x + 0.5) * place.cell,
  y: place.y + (y + 0.5) * place.cell,
});

/** Co bot naciska, żeby dojść kursorem do pola i je wybrać. */
export function keyTowards(cursor: Point, target: Point): Button {
  if (cursor.x !== target.x) return cursor.x < target.x ? 'right' : 'left';
  if (cursor.y !== target.y) return cursor.y < target.y ? 'down' : 'up';
  return 'fire';
}
