/*
 * Pins how lens labels become display names and how a camera list is narrowed to one side.
 */
import { expect, test } from 'vitest';
import { cameraLensLabel, lensesFor } from './camera-lenses.ts';

// Back Dual Wide Camera fits both the system pattern and the plain wide one, so its row passes
// only while the system pattern comes first.
test.each([
  ['Back Ultra Wide Camera', 'Ultraszeroki'],
  ['camera 0.5x', 'Ultraszeroki'],
  ['Back Telephoto Camera', 'Tele'],
  ['Back Dual Wide Camera', 'Tylna (system)'],
  ['Wide lens, rear', 'Szeroki'],
  ['camera2 0, facing back', 'camera2 0, facing back'],
  ['', 'Kamera 3'],
])('obiektyw „%s” to %s', (label, name) => expect(cameraLensLabel(label, 3)).toBe(name));

test('lista ma kamery wybranej strony, a bez nazw wszystkie', () => {
  const [back, front, unnamed] = [{ label: 'Back Camera' }, { label: 'Kamera przednia' }, { label: '' }];
  expect(lensesFor('user', [back, front, unnamed])).toEqual([front]);
  expect(lensesFor('environment', [back, front, unnamed])).toEqual([back, unnamed]);
  expect(lensesFor('user', [unnamed, unnamed])).toHaveLength(2);
});
