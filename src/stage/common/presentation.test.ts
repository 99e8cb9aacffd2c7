/*
 * Pins down the rules that the shared presentation modules keep: slide times, the place of a
 * running show, and what is left of a patch with bad fields. The calls are pure, with time passed
 * in as a number, so no clock or timer is needed. Expected values are mostly written as a default
 * state plus the fields that change.
 */
import { expect, test } from 'vitest';
import { DEFAULT_AURORA, DEFAULT_FLUID, mergeAurora, mergeFluid } from './backgrounds.ts';
import { NO_OVERLAY, NO_PHOTO, patchOverlay, patchPhoto } from './live-overlay.ts';
import { playbackAt } from './playback.ts';
import { getSlideDuration, type PresentationSlide } from './presentation.ts';
import { dedupePrezentacjeList, PREZ_EXCLUDE } from './presentation-names.ts';

// Image seconds are held between 1 and 120, and the string '10' counts as no duration. The shared
// 5 seconds replace an image's own 30 but leave the other types alone.
test.each<[object, number | undefined, number]>([
  [{ type: 'image', duration: 0.5 }, undefined, 1000],
  [{ type: 'image', duration: 300 }, undefined, 120_000],
  [{ type: 'image', duration: '10' }, undefined, 8000],
  [{ type: 'image', duration: 30 }, 5, 5000],
  [{ type: 'visualization', duration: 0 }, 5, 3_600_000],
  [{ type: 'logo-bouncer', duration: 500 }, 5, 500_000],
  [{ type: 'countdown' }, 5, 86_400_000],
  [{ type: 'text', duration: 2 }, 5, 8000],
])('czas slajdu %j', (slide, globalImageDurationSec, ms) =>
  expect(getSlideDuration({ globalImageDurationSec }, slide)).toBe(ms),
);

const photo: PresentationSlide = { type: 'image', duration: 2 };
// Each photo stands for 2000 ms, so at 4500 the third one has been up since 4000. After many loops
// the whole rounds of 6000 ms are dropped first, and the remaining 2500 ms lead to index 1. A film
// lasts forever here, so the place can't move past it.
test.each([
  ['w środku slajdu', [photo, photo, photo], true, 4500, { index: 2, since: 4000, playing: true }],
  ['po wielu pętlach', [photo, photo, photo], true, 6000e6 + 2500, { index: 1, playing: true }],
  ['koniec bez pętli', [photo, photo, photo], false, 60_000, { index: 2, playing: false }],
  ['film zostaje', [photo, { type: 'video' }, photo], true, 9e9, { index: 1, playing: true }],
])('miejsce pokazu: %s', (_what, slides, loop, now, place) =>
  expect(playbackAt({ index: 0, playing: true, loop, since: 0 }, { slides }, now)).toMatchObject(place),
);

// '0,5' is under a minute and falls back to 3, the value NO_OVERLAY already has, so only the type
// changes.
test.each([
  [
    { type: 'countdown', countdownMinutes: '1,5' },
    { type: 'countdown', countdownMinutes: 1.5 },
  ],
  [{ type: 'countdown', countdownMinutes: '0,5' }, { type: 'countdown' }],
  [{ type: 'text', countdownMinutes: 9, logoSize: '50', logoUrl: 'https://obcy/x.png' }, {}],
  [
    { backdropDim: 140, logoSize: 5, logoUrl: '/img/a.png' },
    { backdropDim: 100, logoSize: 10, logoUrl: '/img/a.png' },
  ],
])('nakładka %j', (patch, changed) =>
  expect(patchOverlay(NO_OVERLAY, patch)).toEqual({ ...NO_OVERLAY, ...changed }),
);

test('zdjęcie bez adresu nigdy nie jest widoczne', () =>
  expect(patchPhoto(NO_PHOTO, { url: '//obcy/a.jpg', rotation: -90, visible: true })).toEqual({
    ...NO_PHOTO,
    rotation: 270,
  }));

test('złe pole tła przepada, dobre obok wchodzą', () => {
  // Out of range differs from unreadable: 100 curtains become 48, while a tilt of 'x' leaves the
  // default.
  expect(
    mergeAurora(DEFAULT_AURORA, { curtains: 100, tilt: 'x', floor: '#abc', hueLow: '', themePreset: '' }),
  ).toEqual({
    ...DEFAULT_AURORA,
    curtains: 48,
    hueLow: 0,
  });
  expect(
    mergeFluid(DEFAULT_FLUID, { fluidPreset: 'sunset', field: 7.6, blur: null, useCustomColors: 'yes' }),
  ).toEqual({
    ...DEFAULT_FLUID,
    field: 8,
  });
  const manual = mergeFluid(DEFAULT_FLUID, { hash: '  #p=0.2,1  ' });
  // A pasted hash is trimmed, moved to manualHash and turns manual mode on; switching that mode
  // off drops even a hash sent along.
  expect(manual).toMatchObject({ useManualHash: true, manualHash: '#p=0.2,1', hash: '' });
  expect(mergeFluid(manual, { useManualHash: false, hash: '#p=1' })).toEqual(DEFAULT_FLUID);
});

test('lista woli zapis bez ogonków, a telefon chowa próbne prezentacje', () => {
  // Both spellings of the background share one key and the plain one wins although it comes later.
  // Between two plain spellings the first stays.
  expect(dedupePrezentacjeList(['Żubr', 'Delikatne_tło', 'zegar', 'Delikatne_tlo', 'Zegar'])).toEqual([
    'Delikatne_tlo',
    'zegar',
    'Żubr',
  ]);
  const names = ['Prezentacja', 'Prezentacja 1', 'Prezentacja 2', 'Demo wesela', 'mikser_nie_slychac'];
  expect(names.filter((name) => !PREZ_EXCLUDE.test(name))).toEqual(names.slice(0, 3));
});
