/*
 * Feeds generated sine waves to the level meter and compares the decibels, with and without a
 * floor.
 */
import { expect, test } from 'vitest';
import { createLevelMeter, fmtDb } from './sound-level.ts';

// Two seconds are 16 time constants, so the reading has settled. Full amplitude has mean square
// 0.5, about -3 dB, hence 97 at 1000 Hz.
test.each([
  [1000, 1, '97,0 dB'],
  [100, 1, '77,9 dB'],
  [2000, 1, '98,2 dB'],
  [10_000, 1, '93,3 dB'],
  [1000, 0, '-20,0 dB'],
])('sinus %i Hz o amplitudzie %i to %s', (hz, peak, shown) => {
  const samples = Array.from(
    { length: 96_000 },
    (_, at) => peak * Math.sin((2 * Math.PI * hz * at) / 48_000),
  );
  expect(fmtDb(createLevelMeter(48_000)(samples))).toBe(shown);
});

// Silence would read far below 30, so the floor decides the last row.
test.each([
  [1000, 1, 97],
  [100, 1, 77.9],
  [1000, 0, 30],
])('sinus %i Hz o amplitudzie %i ma %f dB(A) na mierniku z progiem', (hertz, amplitude, level) => {
  const second = Float32Array.from(
    { length: 48_000 },
    (_, at) => amplitude * Math.sin((2 * Math.PI * hertz * at) / 48_000),
  );
  expect(createLevelMeter(48_000, 30)(second)).toBeCloseTo(level, 0);
});
