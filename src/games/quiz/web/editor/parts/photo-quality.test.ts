import { expect, test } from 'vitest';
import { captionOf } from '../../../../../core/common/upload-names.ts';
import { photoQuality, uploadedName } from './photo-quality.ts';

test.each([
  [1000, 700, '🟠 Kiepska jakość', undefined],
  [600, 900, '🟠 Kiepska jakość', '⚠ Słaba'],
  [350, 1200, '🔴 BARDZO ZŁA jakość', '⚠ Bardzo słaba'],
  [1200, 900, undefined, undefined],
])('zdjęcie %i×%i', (width, height, wyborczy, hnc) => {
  expect(photoQuality('WYBORCZY', width, height)?.text).toBe(wyborczy);
  expect(photoQuality('HNC', width, height)?.text).toBe(hnc);
});

test.each([
  ['Łukasz na rowerze.jpg', 'Łukasz na rowerze'],
  [`1718000000000-${'a'.repeat(30)}.webp`, `${'a'.repeat(22)}…`],
  ['2024-wesele_1.webp', '2024-wesele 1'],
])('podpis z %s', (fileName, expected) => {
  expect(captionOf(fileName, 24)).toBe(expected);
});

test.each([
  ['/uploads/a.webp', 'a.webp'],
  ['http://192.168.0.5:3000/uploads/a.webp', 'a.webp'],
  ['/uploads/sfx/a.mp3', undefined],
  ['/inne/a.webp', undefined],
])('z %s usuwa się %s', (address, name) => {
  expect(uploadedName(address)).toBe(name);
});
