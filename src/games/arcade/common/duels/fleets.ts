/*
 * Produces fleets as plain cells, either placed at random or read from a saved layout, and picks a
 * board size that suits both teams. Both routes build a ship with hull and test it with isInside,
 * but random placement rejects a ship that sticks out, while a saved one is merely trimmed.
 */
import type { Chance } from '../../../../core/common/chance.ts';
import { readRecord } from '../../../../core/common/read.ts';
import { readBoardSize, type ShipsPack } from '../../../../ui/common/ships-board.ts';
import { type Point, times } from '../kit/field.ts';

export const SHIP_N = 10;
export const FLEET: readonly number[] = [4, 3, 3, 2, 2, 1, 1, 1];

export const cellKey = ({ x, y }: Point): string => `${x},${y}`;

const below = (limit: number, chance: Chance) => Math.floor(chance() * limit);
const hull = ({ x, y }: Point, size: number, vertical: boolean): Point[] =>
  times(size, (step) => (vertical ? { x, y: y + step } : { x: x + step, y }));
const isInside = ({ x, y }: Point, n: number) => x >= 0 && y >= 0 && x < n && y < n;

/**
 * With chance in [0, 1) this gives 4 to 8 ships of length 1 to 4, longest first, so the hard ones
 * are placed while there is room.
 */
export const randomFleetSpec = (chance: Chance): number[] =>
  times(4 + below(5, chance), () => 1 + below(4, chance)).sort((a, b) => b - a);

/** Statki mogą się stykać; ten, dla którego zabrakło miejsca, zostaje w porcie. */
export function randomPlaceShips(n: number, sizes: readonly number[], chance: Chance): Point[] {
  const taken = new Map<string, Point>();
  for (const size of sizes) {
    // The limit guarantees an end on a crowded board, where a free spot may not exist.
    for (let tries = 0; tries < 400; tries++) {
      const vertical = chance() < 0.5;
      const cells = hull({ x: below(n, chance), y: below(n, chance) }, size, vertical);
      if (!cells.every((cell) => isInside(cell, n) && !taken.has(cellKey(cell)))) continue;
      for (const cell of cells) taken.set(cellKey(cell), cell);
      break;
    }
  }
  return [...taken.values()];
}

/** Serwer nie zagląda do zapisanych statków, więc w układzie może leżeć cokolwiek. */
export function cellsFromQuizShips({ boardSize, ships }: ShipsPack): Set<string> {
  const n = readBoardSize(boardSize);
  const whole = (value: unknown) => Number.parseInt(String(value), 10);
  const cells = ships.flatMap((ship) => {
    const { x, y, row, col, size, vertical } = readRecord(ship) ?? {};
    // A saved single cell has x and y; anything else is read as a ship with row, col and size.
    if (typeof x === 'number' && typeof y === 'number') return { x, y };
    return hull({ x: whole(col), y: whole(row) }, Math.min(n, whole(size)), Boolean(vertical));
  });
  // NaN fails the comparisons in isInside, so unreadable positions drop out here, and the Set
  // merges overlapping cells.
  return new Set(cells.filter((cell) => isInside(cell, n)).map(cellKey));
}

/** Na mniejszej planszy w część floty nie dałoby się trafić. */
export function sharedBoardSize(...layouts: ShipsPack[]): number {
  const sizes = layouts
    .filter(({ ships }) => ships.length > 0)
    .map(({ boardSize }) => readBoardSize(boardSize));
  return sizes.length > 0 ? Math.max(...sizes) : 8;
}
