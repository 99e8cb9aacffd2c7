/*
 * Checks the fleet totals and how a stored ship layout is read, including missing and older forms.
 */
import { expect, test } from 'vitest';
import { getShipsFleetSummary, normalizeShipsPack } from './ships-board.ts';

const ship = (row: number, size: number) => ({ row, col: 0, size, vertical: false });

test('flota liczy trafione maszty i zatopione statki', () => {
  // Three hits fill cells 1_0 to 1_2, so only the ship in row 1 sinks; the miss at 7_7 adds
  // nothing.
  const shots = { '1_0': { hit: true }, '1_1': { hit: true }, '1_2': { hit: true }, '7_7': { hit: false } };
  expect(getShipsFleetSummary([ship(0, 2), ship(1, 3), ship(2, 3)], shots)).toEqual({
    shipsCount: 3,
    totalMasts: 8,
    hitMasts: 3,
    sunkShips: 1,
    sizeLabel: '2x3 1x2',
  });
});

// A bare list counts only if its first entry has a row; board size 0 falls back to 8.
test.each([
  [undefined, 8, 0],
  [[{ size: 2 }], 8, 0],
  [[ship(0, 2)], 8, 1],
  [{ boardSize: '10', ships: [ship(0, 2)] }, 10, 1],
  [{ boardSize: 0, ships: [ship(0, 2)] }, 8, 1],
])('układ %j', (raw, boardSize, count) => {
  const pack = normalizeShipsPack(raw);
  expect([pack.boardSize, pack.ships.length]).toEqual([boardSize, count]);
});
