/*
 * Checks that the aim sticks near a field's edge and that a shot goes to the field most touched
 * just before release.
 */
import { expect, test } from 'vitest';
import { cellFromPoint, pickFromCollection } from './pad-aim.ts';

const board = { left: 0, top: 0, width: 800, height: 800 };

// Fields are 100 px wide: x 320 lies 0.7 from the centre of column 2, under the 0.72 limit.
test.each([
  ['0,7 pola od środka trzyma cel', 320, 2],
  ['0,75 pola od środka go przenosi', 325, 3],
  ['palec za brzegiem celuje w skrajne pole', 2000, 7],
])('%s', (_, x, c) => {
  expect(cellFromPoint({ x, y: 50 }, board, 8, { r: 0, c: 2 })).toEqual({ r: 0, c });
});

test.each([
  ['większość przed ostatnim dotknięciem', [4, 4, 5, 4, 5], 1000, 4],
  ['remis wygrywa późniejsze', [1, 2, 1, 2], 1000, 2],
  ['palec leżał bez ruchu: zostaje pokazany cel', [1, 1, 1, 2], 1200, undefined],
])('strzał: %s', (_, rows, now, row) => {
  // Samples start at 950, so at 1200 all are older than 140 ms.
  const samples = rows.map((r, index) => ({ r, c: 0, time: 950 + index }));
  expect(pickFromCollection(samples, now)?.r).toBe(row);
});
