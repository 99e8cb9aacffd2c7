/** Plansza statków. Strony ją układają, serwer z niej gra, więc oceniają ją tak samo. */

export interface ShipPlacement {
  row: number;
  col: number;
  size: number;
  vertical: boolean;
}

export interface ShipsPack {
  boardSize: number;
  ships: readonly ShipPlacement[];
}

export const BOARD_SIZES = [6, 8, 10] as const;
export const SHIP_SIZES = [2, 3, 4, 5] as const;

/** Pola statku jako „wiersz_kolumna”, tak jak zapisuje się strzały. */
export const shipCells = ({ row, col, size, vertical }: ShipPlacement): string[] =>
  Array.from({ length: size }, (_, step) => (vertical ? `${row + step}_${col}` : `${row}_${col + step}`));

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
