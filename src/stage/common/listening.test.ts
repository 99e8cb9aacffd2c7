import { expect, test } from 'vitest';
import { createPulse } from './bass-pulse.ts';
import { createLevelMeter, fmtDb } from './sound-level.ts';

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

test.each<[string, (ms: number) => number, number]>([
  ['cisza', (ms) => (ms % 500 ? 0 : 15), 0],
  ['równy bas', () => 200, 0],
  ['stopa co pół sekundy', (ms) => (ms % 500 ? 20 : 200), 3],
  ['dwa uderzenia w 300 ms', (ms) => (ms === 500 || ms === 800 ? 200 : 20), 1],
])('logo pulsuje: %s', (_what, bassAt, beats) => {
  const pulse = createPulse();
  const scales = Array.from({ length: 100 }, (_, frame) => pulse(bassAt(frame * 20), frame * 20));
  expect(scales.filter((scale) => scale > 1.2)).toHaveLength(beats);
});
