/*
 * Turns a guest's picture into a JPEG for the screen and a small thumbnail. `makeGuestJpeg` uses
 * sharp when it is available and the slower `shrinkSlowly` otherwise. Both ways lower the quality
 * step by step towards the same target size, but only the sharp one then goes on to smaller
 * dimensions. An error on either way is logged and becomes `undefined`, so the caller has just one
 * case to handle.
 */
import { openPicture, type Pictures, type Sharp } from '../../../core/server/media/pictures.ts';
import { shrinkSlowly } from '../../../core/server/media/slow-pictures.ts';

const MAX_EDGE = 3840;
const TARGET_JPEG_BYTES = 750 * 1024;
const MIN_JPEG_QUALITY = 52;
const QUALITIES = [82, 74, 66, 58, MIN_JPEG_QUALITY];
const SMALLER_EDGES = [3264, 2774, 2358, 2004, 1703, 1448];
const THUMB_EDGE = 480;
const THUMB_QUALITY = 72;

/** Dokładne kodowanie jest wiele razy wolniejsze od szybkiego, więc szybkie odsiewa kroki bez szans. */
const CAREFUL_GAIN = 0.65;
const QUICK = { quantisationTable: 3, optimiseCoding: false };

export interface GuestJpeg {
  jpeg: Uint8Array;
  thumb?: Uint8Array;
}

/** Najpierw spada jakość, potem rozmiar, aż plik się zmieści. Zdjęcie rozpakowuje się tylko raz. */
async function optimizeGuestJpeg(sharp: Sharp, bytes: Uint8Array): Promise<Uint8Array> {
  const box = (edge: number) =>
    ({ width: edge, height: edge, fit: 'inside', withoutEnlargement: true }) as const;
  // JPEG has no transparency, so clear areas are filled with white. The raw pixels are kept, and
  // each step below starts from them, not from an already compressed result.
  const { data, info } = await openPicture(sharp, bytes)
    .resize(box(MAX_EDGE))
    .flatten({ background: '#fff' })
    .raw()
    .toBuffer({ resolveWithObject: true });
  const raw = { width: info.width, height: info.height, channels: info.channels };
  // Edges not smaller than the picture are left out, since nothing is enlarged and they would
  // repeat the same encoding. A picture 2500 pixels long gets five quality steps, then 2358, 2004,
  // 1703 and 1448 at quality 52.
  const steps = [
    ...QUALITIES.map((quality) => ({ edge: MAX_EDGE, quality })),
    ...SMALLER_EDGES.filter((edge) => edge < Math.max(raw.width, raw.height)).map((edge) => ({
      edge,
      quality: MIN_JPEG_QUALITY,
    })),
  ];

  for (const [place, { edge, quality }] of steps.entries()) {
    const encode = (options: object) =>
      sharp(data, { raw })
        .resize(box(edge))
        .jpeg({ quality, ...options })
        .toBuffer();
    const isLast = place === steps.length - 1;
    // The target is 768,000 bytes. A quick result of 1,200,000 predicts 780,000, so the step is
    // skipped; 1,100,000 predicts 715,000, so the careful encoding is worth its time.
    if (!isLast && (await encode(QUICK)).length * CAREFUL_GAIN > TARGET_JPEG_BYTES) continue;
    const jpeg = await encode({ mozjpeg: true });
    // The last step is accepted whatever its size, so the result may exceed the target.
    if (isLast || jpeg.length <= TARGET_JPEG_BYTES) return jpeg;
  }
  // Not reached as long as `QUALITIES` has entries, because the last step returns.
  throw new Error('Brak kroków kodowania');
}

async function withSharp(sharp: Sharp, bytes: Uint8Array): Promise<GuestJpeg> {
  const jpeg = await optimizeGuestJpeg(sharp, bytes);
  const thumb = sharp(jpeg)
    .resize(THUMB_EDGE, THUMB_EDGE, { fit: 'inside' })
    .jpeg({ quality: THUMB_QUALITY });
  // Bez miniatury jej adres poda całe zdjęcie.
  return { jpeg, thumb: await thumb.toBuffer().catch(() => undefined) };
}

async function withoutSharp(bytes: Uint8Array): Promise<GuestJpeg> {
  let jpeg = bytes;
  // Each attempt starts from the received bytes, so losses do not add up. If even the lowest
  // quality is too big, that last result is kept.
  for (const quality of QUALITIES) {
    const picture = await shrinkSlowly(bytes, MAX_EDGE, quality, MAX_EDGE);
    if (picture.format === 'received') throw new Error('To nie jest obrazek');
    jpeg = picture.bytes;
    if (jpeg.length <= TARGET_JPEG_BYTES) break;
  }
  return { jpeg, thumb: (await shrinkSlowly(jpeg, THUMB_EDGE, THUMB_QUALITY, THUMB_EDGE)).bytes };
}

/** Nic, gdy to nie jest zdjęcie, które umiemy odczytać. */
export async function makeGuestJpeg(pictures: Pictures, bytes: Uint8Array): Promise<GuestJpeg | undefined> {
  const sharp = await pictures.fast;
  return (sharp ? withSharp(sharp, bytes) : withoutSharp(bytes)).catch((error: Error) => {
    console.warn('[guest-photos] nieczytelne zdjęcie:', error.message);
    return undefined;
  });
}
