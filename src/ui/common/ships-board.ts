/** Plansza statków. Strony ją układają, serwer z niej gra, więc oceniają ją tak samo. */

export interface ShipPlacement {
  row: number;
  col: number;
  size: number;
  vertical: boolean;
  /** Tylko w statku zasłoniętym (`veiledFleet`): jego trafione pola. */
  hits?: readonly string[];
}

export interface ShipsPack {
  boardSize: number;
  ships: readonly ShipPlacement[];
}

export const BOARD_SIZES = [6, 8, 10] as const;
export const SHIP_SIZES = [2, 3, 4, 5] as const;

/** Pola statku jako „wiersz_kolumna”, tak jak zapisuje się strzały. */
export function shipCells({ row, col, size, vertical, hits }: ShipPlacement): string[] {
  const cell = (step: number) => (vertical ? `${row + step}_${col}` : `${row}_${col + step}`);
  return Array.from({ length: size }, (_, step) => (hits ? (hits[step] ?? '') : cell(step)));
}

/** Statek ma od 2 do 5 pól i cały leży na planszy. */
export function isValidShip(ship: unknown, boardSize: number): ship is ShipPlacement {
  if (typeof ship !== 'object' || ship === null) return false;
  const { row, col, size, vertical } = ship as Partial<ShipPlacement>;
  if (![row, col, size].every(Number.isInteger)) return false;
  const [down, right, length] = [row, col, size] as [number, number, number];
  const end = (vertical ? down : right) + length;
  const across = vertical ? right : down;
  return length >= 2 && length <= 5 && down >= 0 && right >= 0 && end <= boardSize && across < boardSize;
}

export function canPlaceShip({ boardSize, ships }: ShipsPack, ship: ShipPlacement): boolean {
  const taken = new Set(ships.filter((placed) => isValidShip(placed, boardSize)).flatMap(shipCells));
  return isValidShip(ship, boardSize) && !shipCells(ship).some((cell) => taken.has(cell));
}

export const LETTERS = 'ABCDEFGHIJ';

export interface Cell {
  row: number;
  col: number;
}

/** Pole z kluczem jest ostrzelane; każda gra dopisuje do `hit` swoje. */
export type ShipsShotMap<Shot = unknown> = Record<string, { hit: boolean } & Shot>;

export const cellKey = (row: number, col: number): string => `${row}_${col}`;
export const cellName = (row: number, col: number): string => `${LETTERS[col] ?? ''}${row + 1}`;

/** Wiersz i kolumna stają się kluczem, który dostaje każda strona: przechodzi tylko pole planszy. */
export function readCell(row: unknown, col: unknown, boardSize: number): Cell | undefined {
  const inside = (line: unknown): line is number =>
    typeof line === 'number' && Number.isInteger(line) && line >= 0 && line < boardSize;
  return inside(row) && inside(col) ? { row, col } : undefined;
}

const LARGEST_BOARD = 26;

/** Bok planszy z pliku. Literówka „100” zawiesiłaby rysowaniem każdy telefon. */
export function readBoardSize(value: unknown): number {
  const size = Math.trunc(Number(value));
  return size > 0 ? Math.min(size, LARGEST_BOARD) : 8;
}

export const keptShips = (ships: unknown, boardSize: number): ShipPlacement[] =>
  Array.isArray(ships) ? ships.filter((ship) => isValidShip(ship, boardSize)) : [];

export const shipAt = (ships: readonly ShipPlacement[], key: string): ShipPlacement | undefined =>
  ships.find((ship) => shipCells(ship).includes(key));

export const isSunk = (ship: ShipPlacement, shots: ShipsShotMap): boolean =>
  shipCells(ship).every((key) => shots[key]?.hit);

/** Flota taka, jaką zna sala: o statku, który jeszcze pływa, wiadomo tylko, jak jest długi i gdzie dostał. */
export const veiledFleet = (ships: readonly ShipPlacement[], shots: ShipsShotMap): ShipPlacement[] =>
  ships.map((ship) => {
    if (isSunk(ship, shots)) return ship;
    const hits = shipCells(ship).filter((key) => shots[key]?.hit);
    return { row: -1, col: -1, size: ship.size, vertical: false, hits };
  });

export const largestFirst = (ships: readonly ShipPlacement[]): ShipPlacement[] =>
  [...ships].sort((a, b) => b.size - a.size);

/** Ile jest statków każdej długości, od najdłuższych. */
export function countBySize(ships: readonly ShipPlacement[]): { size: number; count: number }[] {
  const sizes = new Set(largestFirst(ships).map(({ size }) => size));
  return [...sizes].map((size) => ({ size, count: ships.filter((ship) => ship.size === size).length }));
}

export interface FleetSummary {
  shipsCount: number;
  totalMasts: number;
  hitMasts: number;
  sunkShips: number;
  sizeLabel: string;
}

export function getShipsFleetSummary(ships: readonly ShipPlacement[], shots: ShipsShotMap): FleetSummary {
  const masts = ships.flatMap(shipCells);
  return {
    shipsCount: ships.length,
    totalMasts: masts.length,
    hitMasts: masts.filter((key) => shots[key]?.hit).length,
    sunkShips: ships.filter((ship) => isSunk(ship, shots)).length,
    sizeLabel: countBySize(ships)
      .map(({ size, count }) => `${count}x${size}`)
      .join(' '),
  };
}

/** Układ z pliku albo z panelu; starsze pliki mają samą listę statków. Statków nie sprawdza. */
export function normalizeShipsPack(raw: unknown): ShipsPack {
  const { boardSize, ships } = (raw ?? {}) as { boardSize?: unknown; ships?: unknown };
  if (Array.isArray(ships)) return { boardSize: Number.parseInt(String(boardSize), 10) || 8, ships };
  const isBareList = Array.isArray(raw) && raw[0]?.row !== undefined;
  return { boardSize: 8, ships: isBareList ? raw : [] };
}
