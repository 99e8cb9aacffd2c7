/*
 * Checks the spin plan and the field filter: where the wheel stops, how a swipe becomes turns and
 * time, and which fields survive.
 */
import { expect, test } from 'vitest';
import { between } from '../../../core/common/chance.ts';
import { TAU } from '../../../ui/common/kolo-field.ts';
import { filledFields, planSpin } from './wheel.ts';

test('w tysiącu kręceń strzałka staje w środku ogłoszonego pola', () => {
  let rotation = 0;
  for (let spin = 0; spin < 1000; spin++) {
    const count = [1, 2, 5, 12, 21, 24, 60][spin % 7] as number;
    const velocity = between(0.35, 9) * (spin % 3 ? 1 : -1);
    const { index, target } = planSpin(rotation, count, velocity);
    // Tak, jak rysuje płótno: gdzie po obrocie leży środek pola i jak daleko mu do góry koła.
    const middle = ((index + 0.5) * TAU) / count + target;
    // planSpin lands between 0.22 and 0.78 of a field, at most 0.28 from its middle; the rest is
    // rounding room.
    expect(Math.acos(Math.cos(middle)) / (TAU / count)).toBeLessThanOrEqual(0.2801);
    expect(((target - rotation) / TAU) * Math.sign(velocity)).toBeGreaterThan(3.1);
    rotation = target;
  }
});

test.each([
  [undefined, 5.52, 4440],
  [0, 5.52, 4440],
  ['szybko', 5.52, 4440],
  [-2, -7.44, 5520],
  [1e9, 12, 8400],
])('ruch %s to %s obrotu w %s ms', (velocity, turns, duration) => {
  // With 1000 fields one field is 0.001 of a turn, so the random landing place cannot upset two
  // decimals. Velocity -2 gives 1.2 * (3 + 3.2) = 7.44 turns backwards.
  const plan = planSpin(0, 1000, velocity);
  expect(plan.target / TAU).toBeCloseTo(turns, 2);
  expect(plan.duration).toBeCloseTo(duration);
});

test('puste pola odpadają, zanim zadziała limit', () => {
  const full = Array.from({ length: 30 }, (_, n) => ({ n, text: ' x ', own: true }));
  expect(filledFields([null, 7, { n: ' ', text: 'a' }, { n: '1' }, ...full])).toEqual(full.slice(0, 24));
});
