/*
 * Checks the photo rules that need no server: display settings, film detection, the per-phone
 * quota and the list of chosen files. The cases sit on the boundaries, where a changed comparison
 * or default would show first.
 */
import { expect, test } from 'vitest';
import { videoExtension } from './media-kind.ts';
import { acceptFiles } from './pick-list.ts';
import { createQuota } from './quota.ts';
import { DEFAULT_DISPLAY, normalizeBoothSettings, normalizeDisplaySettings } from './settings.ts';

// A missing field keeps the current 10, while nonsense falls back to the default 5. "12 s" is read
// as 12, 45 is cut to 30, a pause of 0 is allowed, and an unknown transition becomes "fade".
test.each([
  [{}, { slideSec: 10 }],
  [{ slideSec: 'abc' }, { slideSec: 5 }],
  [
    { slideSec: '12 s', betweenSec: 45 },
    { slideSec: 12, betweenSec: 30 },
  ],
  [
    { betweenSec: 0, transition: 'zoom' },
    { betweenSec: 0, transition: 'fade' },
  ],
])('ustawienia galerii %j', (input, expected) => {
  expect(normalizeDisplaySettings(input, { ...DEFAULT_DISPLAY, slideSec: 10 })).toMatchObject(expected);
});

// Only a literal false turns a filter off, so the 0 for aiResult leaves it on. aiPhoto stays off
// because it was off in current.
test('filtr fotobudki gaśnie tylko od fałszu, a niepodany zostaje', () => {
  const current = normalizeBoothSettings({ classicSec: 0, contentFilters: { aiPhoto: false } });
  expect(
    normalizeBoothSettings({ contentFilters: { aiResult: 0, aiTemplate: false } }, current),
  ).toMatchObject({
    classicSec: 1,
    contentFilters: { aiPhoto: false, aiResult: true, aiTemplate: false, classicPhoto: true },
  });
});

// The heads are 12 characters long because shorter ones are not examined. In the third row the
// content outweighs both the .jpg name and the declared image type.
test.each([
  ['....ftypheic', 'a.heic', '', undefined],
  ['....ftypqt  ', 'a', '', '.mov'],
  ['....ftypisom', 'a.jpg', 'image/jpeg', '.mp4'],
  ['............', 'a.M4V', '', '.mp4'],
  ['............', 'a', 'video/webm', '.webm'],
])('plik %s o nazwie %s', (head, name, type, extension) => {
  expect(videoExtension(Buffer.from(head), name, type)).toBe(extension);
});

// 15 + 6 would be 21, so it is refused and not counted. With one returned, 14 + 6 is exactly 20.
// The window still holds at 1,200,000 ms and ends one millisecond later.
test('limit telefonu: odmowa nic nie liczy, nieudane wracają, okno mija', () => {
  const quota = createQuota();
  const giveBack = quota('a', 15, 0);
  expect(quota('a', 6, 1)).toBeUndefined();
  giveBack?.(1);
  expect(quota('a', 6, 2)).toBeDefined();
  expect(quota('a', 1, 1_200_000)).toBeUndefined();
  expect(quota('a', 20, 1_200_001)).toBeDefined();
});

test('lista do wysłania pomija dokumenty i za duże filmy, a mieści 40', () => {
  const picture = { type: 'image/png', size: 1 };
  const mixed = acceptFiles([{ type: 'text/plain', size: 1 }, { type: 'video/mp4', size: 2e8 }, picture], 0);
  expect(mixed).toEqual({ taken: [picture], warning: 'Film za duży (max 100 MB) — pominięty.' });
  expect(acceptFiles([picture, picture], 39)).toEqual({
    taken: [picture],
    warning: expect.stringContaining('pokażę 40'),
  });
});
