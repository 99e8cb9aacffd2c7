/*
 * Pins down the translation between sliders, colours and the number string, and the limits used on
 * Windows.
 */
import { expect, test } from 'vitest';
import {
  buildHash,
  fluidIntToHex,
  paramsFromPreset,
  parseHashNumbers,
  resolveFluidDisplayState,
} from './fluid-tune.ts';

test.each([
  ['p=1,2', [1, 2]],
  ['#1,x', [1, Number.NaN]],
  ['abc#p=0.1,2', [0.1, 2]],
  ['', [Number.NaN]],
])('czyta ciąg „%s”', (text, numbers) => expect(parseHashNumbers(text)).toEqual(numbers));

test('suwaki i własne kolory trafiają na swoje miejsca w ciągu presetu', () => {
  // The sum 0.1 + 0.2 comes out as 0.3 because numbers are rounded to three places, and field 30
  // stops at 23.
  expect(buildHash({ fluidPreset: 'deep', speed: 0.1 + 0.2, field: 30 })).toBe(
    '#p=0.3,0.9,2,0.02,1,10,0,8,52,0,0,1,0,0,23,0,0,0,0,0,329485,725542,1715550,4878289',
  );
  const own = { useCustomColors: true, color1: '#fff', color2: '#000000', color3: '#102030', color4: 'zz' };
  // Short '#fff' is doubled to ffffff, while the unreadable 'zz' becomes 0, which is black.
  expect(parseHashNumbers(buildHash(own)).slice(20)).toEqual([16777215, 0, 1056816, 0]);
  expect(paramsFromPreset('ember')).toMatchObject({ field: 13, color1: '#0e0909', color4: '#d4824c' });
  // An unknown preset borrows the numbers of mist but keeps its own name.
  expect(paramsFromPreset('sunset')).toEqual({ ...paramsFromPreset('mist'), fluidPreset: 'sunset' });
  expect([fluidIntToHex(16777216), fluidIntToHex(-5)]).toEqual(['#ffffff', '#000000']);
});

test('ręczny ciąg wygrywa z suwakami, a na Windows oba mają sufit', () => {
  const manualHash = '#p=0.1,3,5,0,1,10,0,8,21,0,0,1,0,0,13';
  expect(resolveFluidDisplayState({ manualHash: manualHash.slice(1), zoom: 1 }).hash).toBe(manualHash);
  expect(resolveFluidDisplayState({ manualHash }, true)).toMatchObject({
    hash: '#p=0.1,1.25,2.5,0,1,10,0,8,21,0,0,1,0,0,6',
    zoom: 1.25,
    useManualHash: false,
  });
  // With no manual string the slider value itself is capped, from 13 to 6.
  expect(parseHashNumbers(resolveFluidDisplayState({ field: 13 }, true).hash)[14]).toBe(6);
});
