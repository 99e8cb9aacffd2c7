/*
 * Drives a pulse from createPulse with one bass level every 20 ms, for two seconds of made-up
 * sound, and counts the frames whose scale passes 1.2 as beats.
 */
import { expect, test } from 'vitest';
import { createPulse } from './bass-pulse.ts';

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
