import { expect, test } from 'vitest';
import { countCrash } from './running-browser.ts';

test('przeglądarka wraca po trzech awariach na minutę, po czwartej już nie', () => {
  const third = countCrash([0, 20_000], 40_000);
  expect(third).toEqual([0, 20_000, 40_000]);
  expect(countCrash(third ?? [], 59_000)).toBeNull();
  expect(countCrash(third ?? [], 61_000)).toEqual([20_000, 40_000, 61_000]);
});
