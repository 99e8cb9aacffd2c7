/*
 * Checks, with tables of cases, which display is picked as the projector and how a window
 * rectangle is fitted into a display.
 */
import { expect, test } from 'vitest';
import { clampRectToWorkArea, findBestProjectorDisplayIndex } from './placement.ts';

/**
 * The origin is off zero, so a calculation that forgot to add x or y would fail.
 */
const display = (id: string, width: number, height: number) => {
  const bounds = { x: 100, y: 20, width, height };
  return { id, bounds, workArea: bounds, primary: id === 'laptop' };
};
/**
 * The largest display of all, which proves that the primary one is left out before sizes are
 * compared.
 */
const laptop = display('laptop', 5120, 2880);
const [small, twin, large] = [display('a', 1920, 1080), display('b', 1920, 1080), display('c', 3840, 2160)];

test.each([
  ['sam laptop', [laptop], undefined, null],
  ['największy poza laptopem', [laptop, small, large], undefined, 2],
  ['z równych pierwszy', [laptop, small, twin], undefined, 1],
  ['właśnie podłączony', [laptop, small, large], small, 1],
  ['podłączony i już odłączony', [laptop, large], small, 1],
])('rzutnik: %s', (_what, displays, preferred, index) => {
  expect(findBestProjectorDisplayIndex(displays, preferred)).toBe(index);
});

// The empty rectangle takes the default 720×760 and is centred: x = 100 + (1440 − 720) / 2 = 460,
// y = 20 + (900 − 760) / 2 = 90. The last case grows to 400×420, so x stops at 100 + 1040 = 1140.
test.each([
  [{}, { x: 460, y: 90, width: 720, height: 760 }],
  [
    { x: -500, y: 4000, width: 3000, height: 3000 },
    { x: 100, y: 20, width: 1440, height: 900 },
  ],
  [
    { x: 5000, y: 50, width: 10, height: 10 },
    { x: 1140, y: 50, width: 400, height: 420 },
  ],
])('okno %o mieści się na ekranie', (rect, place) => {
  expect(clampRectToWorkArea(rect, display('a', 1440, 900))).toEqual(place);
});
