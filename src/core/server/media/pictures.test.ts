/*
 * Sends generated images through createPictures and checks the size, format and orientation that
 * come back, then the order in which inTurn starts jobs. The order tests use jobs that note their
 * name on starting and stay unfinished until the test releases them, so the queue's choices show
 * without measuring time.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import sharp from 'sharp';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { promisedPng } from '../../../../test/png.ts';
import { createPictures } from './pictures.ts';

beforeEach(() => {
  for (const name of ['warn', 'error'] as const) vi.spyOn(console, name).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

/** `orientation` 6: aparat trzymany pionowo, obrazek zapisany na boku. */
const photo = (width: number, height: number, orientation = 1) =>
  sharp({ create: { width, height, channels: 3, background: '#c86428' } })
    .withMetadata({ orientation })
    .jpeg()
    .toBuffer();

test.each([
  { photo: 'szerokie zdjęcie', stored: [4000, 1000], turned: false, seen: [1920, 480] },
  { photo: 'małe zdjęcie', stored: [1000, 400], turned: false, seen: [1000, 400] },
  {
    photo: 'zdjęcie na boku, po wyprostowaniu szerokie',
    stored: [1000, 4000],
    turned: true,
    seen: [1920, 480],
  },
  {
    photo: 'zdjęcie na boku, po wyprostowaniu wąskie',
    stored: [4000, 1000],
    turned: true,
    seen: [1000, 4000],
  },
])('$photo mieści się na telewizorze', async ({ stored, turned, seen }) => {
  // Orientation 6 swaps the sides: 1000 × 4000 stands up as 4000 × 1000, and at 1920 wide it is
  // 1000 × 1920 / 4000 = 480 high. The last case becomes 1000 × 4000 and keeps its size, because
  // only the width is limited.
  const [width = 0, height = 0] = stored;
  const { bytes, format } = await createPictures().optimizeImageForScreen(
    await photo(width, height, turned ? 6 : 1),
  );
  const picture = await sharp(bytes).metadata();
  expect(format).toBe('webp');
  expect(picture).toMatchObject({ format: 'webp', width: seen[0], height: seen[1] });
  // The turn is already in the pixels; a tag left behind would make a viewer turn the picture
  // again.
  expect(picture.orientation).toBeUndefined();
});

test('plik, który nie jest obrazkiem, wraca nietknięty', async () => {
  const bytes = Buffer.from('to tylko nazywa się .jpg');
  expect(await createPictures().optimizeImageForScreen(bytes)).toEqual({ bytes, format: 'received' });
});

test('bez szybkiej biblioteki obrazek zmniejsza wolniejsza, jako JPEG', async () => {
  // A failed load leaves fast undefined, so Jimp does the work: 2400 × 1000 once upright, scaled
  // by 1920 / 2400 = 0.8.
  const pictures = createPictures(() => Promise.reject(new Error('nie ten procesor')));
  const { bytes, format } = await pictures.optimizeImageForScreen(await photo(1000, 2400, 6));
  expect(format).toBe('jpeg');
  expect(await sharp(bytes).metadata()).toMatchObject({ format: 'jpeg', width: 1920, height: 800 });
});

test('olbrzym czeka na olbrzyma, a zwykłe zdjęcie przechodzi obok', async () => {
  const { inTurn } = createPictures();
  const begun: string[] = [];
  const hold = new Map<string, () => void>();
  const work = (name: string) => () =>
    new Promise<void>((done) => {
      begun.push(name);
      hold.set(name, done);
    });
  const giant = promisedPng(12_000, 8);
  const first = inTurn(giant, work('olbrzym 1'));
  await expect.poll(() => begun).toEqual(['olbrzym 1']);
  // Waits in the one-place queue for giants, outside the shared one, so the second shared place
  // stays free for the small photo.
  const second = inTurn(giant, work('olbrzym 2'));
  const small = photo(60, 40).then((bytes) => inTurn(bytes, work('zdjęcie')));
  await expect.poll(() => begun).toEqual(['olbrzym 1', 'zdjęcie']);
  hold.get('olbrzym 1')?.();
  await expect.poll(() => begun).toEqual(['olbrzym 1', 'zdjęcie', 'olbrzym 2']);
  for (const done of hold.values()) done();
  await Promise.all([first, second, small]);
});

test('wielkie zdjęcia spod wielu adresów przepuszczają zwykłe, a adresy wchodzą na zmianę', async () => {
  // 10,000 × 1000 × 3 bytes is 30 million, below the giant threshold, so these jobs meet only in
  // the shared queue.
  const header = async () => ({ width: 10_000, height: 1000, channels: 3, depth: 'uchar' });
  const small = async () => ({ ...(await header()), height: 100 });
  const reader = (picture: unknown) => ({ metadata: picture === 'zwykłe' ? small : header });
  const { inTurn } = createPictures(async () => reader as never);
  const begun: string[] = [];
  const hold: (() => void)[] = [];
  const ask = (name: string, address: string, picture = 'wielkie') =>
    inTurn(
      picture,
      () => {
        begun.push(name);
        return new Promise<void>((done) => hold.push(done));
      },
      address,
    );
  // Ranks in millions: 1a, 2a and 3a get 30, 1b gets 60 because its address already asked for 30,
  // and gość gets 3. The first two take both places; the rest follow from the lowest rank.
  const asked = [ask('1a', '10.0.0.1'), ask('2a', '10.0.0.2'), ask('1b', '10.0.0.1'), ask('3a', '10.0.0.3')];
  asked.push(ask('gość', '10.0.0.4', 'zwykłe'));
  await nextTurn();
  // Releases jobs in the order they began; each freed place lets another start and add its own
  // release before the next pass.
  for (let turn = 0; turn < asked.length; turn++) {
    hold[turn]?.();
    await nextTurn();
  }
  await Promise.all(asked);
  expect(begun).toEqual(['1a', '2a', 'gość', '3a', '1b']);
});
