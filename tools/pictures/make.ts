/** Rysuje obrazki quizu i ikony programu; z nazwami jako argumentami rysuje tylko te. */
import { mkdirSync, readFileSync } from 'node:fs';
import sharp from 'sharp';
import { eventLogo } from './event-logo.ts';
import { scenes } from './scenes.ts';

/**
 * Only the output goes to PICTURES_DIR; `public/favicon.svg` and the logo are still read relative
 * to the working directory, so start this from the project root.
 */
const folder = process.env.PICTURES_DIR ?? 'public';
const wanted = process.argv.slice(2);
mkdirSync(`${folder}/uploads`, { recursive: true });
mkdirSync(`${folder}/img`, { recursive: true });

for (const [name, svg] of Object.entries(scenes)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  // The SVG is rasterized once and both WebP files come from that PNG. A 1600×900 scene gives a
  // 480×270 thumbnail.
  const drawn = await sharp(Buffer.from(svg)).png().toBuffer();
  await sharp(drawn).webp({ quality: 84, effort: 6 }).toFile(`${folder}/uploads/${name}.webp`);
  await sharp(drawn)
    .resize({ width: 480 })
    .webp({ quality: 78, effort: 6 })
    .toFile(`${folder}/uploads/${name}-thumb.webp`);
}

const DEMO_PHOTOS = ['taniec', 'podziekowanie', 'kot-i-tort', 'prezenty'];

if (wanted.length === 0 || wanted.includes('guest-photos')) {
  mkdirSync(`${folder}/img/guest-photos-demo`, { recursive: true });
  // `place` counts from 0, so `quiz-taniec` becomes `wesele-1.jpg`. Reordering the list renumbers
  // the photos.
  for (const [place, name] of DEMO_PHOTOS.entries()) {
    await sharp(Buffer.from(scenes[`quiz-${name}`] as string))
      .jpeg({ quality: 88, mozjpeg: true })
      .toFile(`${folder}/img/guest-photos-demo/wesele-${place + 1}.jpg`);
  }
}

if (wanted.length === 0 || wanted.includes('icon')) {
  const icon = readFileSync('public/favicon.svg');
  for (const size of [192, 512]) {
    // SVG renders at 72 dpi by default, so a drawing 64 units wide needs 72 × 192 / 64 = 216 dpi
    // to come out 192 pixels wide. Rendering at the target size keeps edges sharp, where enlarging
    // a small raster would blur them.
    await sharp(icon, { density: (72 * size) / 64 })
      .resize(size, size)
      .png({ compressionLevel: 9, palette: true })
      .toFile(`${folder}/img/icon-${size}.png`);
  }
}

if (wanted.length === 0 || wanted.includes('event-logo')) {
  mkdirSync(`${folder}/img/prezentacje`, { recursive: true });
  await sharp(Buffer.from(eventLogo))
    .png({ compressionLevel: 9 })
    .toFile(`${folder}/img/prezentacje/event-logo.png`);
  await sharp('public/img/logo_tramvela.png')
    .resize({ width: 320 })
    .toFile(`${folder}/img/logo_tramvela_mini.png`);
}
