/*
 * Checks the path of a presentation through the editor: slide to form and back, then file to draft
 * and back. The first table overlays typed text on the opened form, as an editing host would.
 */
import { expect, test } from 'vitest';
import {
  appliedFields,
  buildPresentationConfig,
  draftOf,
  EMPTY_DRAFT,
  formOf,
  syncLogoBouncerSlides,
} from './draft.ts';

test.each([
  [{ type: 'image' }, { duration: '0' }, { duration: 8 }],
  [{ type: 'image' }, { duration: '500', groupId: ' ' }, { duration: 120, groupId: undefined }],
  [{ type: 'countdown' }, { minutes: '0' }, { minutes: 3 }],
  [{ type: 'visualization', preset: 'fluid' }, {}, { preset: 'fluid-bg', vizOverlayClockSeconds: true }],
  [
    { type: 'visualization', vizOverlayLogo: true },
    { vizOverlayLogoBouncer: true },
    { vizOverlayLogo: false },
  ],
])('„Zastosuj” dla %j po zmianie %j', (slide, typed, written) =>
  expect(appliedFields({ ...formOf(slide, ''), ...typed })).toMatchObject(written),
);

test('zapis zostawia nastrojone tło, a nowe logo dostają tylko slajdy bez własnego', () => {
  // The first slide has a stock logo and the second the logo saved in the file, so both follow the
  // new one. The third matches neither and stays.
  const slides = ['/img/logo_tramvela_mini.png', '/uploads/stare.png', '/uploads/własne.png'].map((src) => ({
    type: 'logo-bouncer',
    src,
  }));
  const kept = { vizSettings: { milkdrop: { presetName: 'a' } }, napis2: { visible: true } };
  const draft = draftOf(
    { ...kept, slides, logo: '/uploads/stare.png', backgroundMusic: '/a.mp3' },
    'x',
    EMPTY_DRAFT,
  );
  // stored still holds the old logo here, which is how the second slide is recognised.
  Object.assign(draft, { logo: '/uploads/nowe.png', music: '', imageSeconds: '300' });
  syncLogoBouncerSlides(draft);
  expect(buildPresentationConfig(draft, 'x')).toMatchObject({
    ...kept,
    slides: [{ src: '/uploads/nowe.png' }, { src: '/uploads/nowe.png' }, { src: '/uploads/własne.png' }],
    backgroundMusic: undefined,
    globalImageDurationSec: 120,
  });
});
