/*
 * Tests the photo booth from the upload script to the files on disk, using temporary folders and a
 * relay started for the tests that need one. Many checks restart the party or read meta.json
 * directly, because what matters is what survives on disk and not only what the status reports.
 * Background work such as feed downloads and deletions is polled for.
 */
import { execFile } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/folder.ts';
import { AS_GUEST, openParty, type Party, photo } from '../../../test/photos.ts';
import { DEVICE_TOKEN, startRelay } from '../../../test/relay.ts';
import type { Core } from '../../core/server/core.ts';
import { filesWritten } from '../../core/server/storage/json-file.ts';
import { type BoothSlide, RETENTION_MS } from '../common/booth.ts';
import { createFeedLink, normalizeFeedUrl } from './booth/feed-link.ts';
import { downloadJpeg } from './booth/jpeg.ts';
import { openBoothStore } from './booth/store.ts';

/**
 * One picture serves all the tests, both as a file on disk and as base64 in a request.
 */
const JPEG = await photo();
const base64 = JPEG.toString('base64');
/**
 * The second argument replaces the default image entirely: {} makes an item without picture data,
 * and an imageUrl makes one that has to be downloaded.
 */
const classic = (key: string, file: object = { base64 }) => ({
  kind: 'classic',
  key,
  file: { fileName: `${key}.jpg`, ...file },
});
const shown = async (party: Party, field: keyof BoothSlide) =>
  (await party.get('booth-live/status')).slides.map((slide: BoothSlide) => slide[field]);

test('skrypt fotobudki znajduje serwer i wysyła folder; filtry tylko ukrywają, restart niczego nie gubi', async () => {
  const party = await openParty();
  const folder = temporaryFolder();
  // Four files make three slides: raw and ai join into one pair, the print of the same shoot
  // stands alone, and IMG_7.JPG fits no booth pattern.
  const names = ['03_20-15-00_01_raw.jpg', '03_20-15-00_01_ai.jpg', '03_20-15-00_wydruk.jpg', 'IMG_7.JPG'];
  for (const name of names) writeFileSync(join(folder, name), JPEG);
  // env replaces the whole environment, so the script gets only TMPDIR, pointing at the party's
  // data folder.
  const push = () =>
    promisify(execFile)(process.execPath, ['tools/booth.js', folder], { env: { TMPDIR: party.dataDir } });
  await party.restart();
  await filesWritten();
  await push();
  await party.restart();
  await filesWritten();
  // After a restart the same folder brings nothing new, so the script must not report anything as
  // sent.
  expect((await push()).stdout).not.toContain('wysłane');
  // The print counts as ai-template because the pair's key, "03_20-15-00_01", starts with the
  // print's key and an underscore.
  expect(await shown(party, 'contentType')).toEqual(['ai-pair', 'classic-photo', 'ai-template']);

  await party.post('booth-live/settings', { contentFilters: { aiTemplate: false } });
  expect(await shown(party, 'contentType')).toEqual(['ai-pair', 'classic-photo']);
  // The total of 2 includes the print hidden by the filter above, which shows that filtering does
  // not delete.
  expect(await party.post('booth-live/remove', { pairKeys: ['03_20-15-00_01'] })).toMatchObject({
    removed: 1,
    total: 2,
  });
  // The images of the two remaining slides and meta.json.
  expect(readdirSync(join(party.dataDir, 'booth-live'))).toHaveLength(3);
  expect(await party.post('booth-live/clear', {}, AS_GUEST)).toMatchObject({ status: 403 });
});

test('zła pozycja nie psuje reszty, a z pół pary zostaje zdjęcie z aparatu', async () => {
  const party = await openParty();
  const half = { kind: 'ai-pair', key: 'p', raw: { base64 }, ai: { base64: 'AAAA' } };
  // Bad items are mixed with good ones, and the results must come back in the same order. The
  // repeated classic item is reported as a duplicate, while the repeated half pair gets an error
  // and no second slide.
  const items = [{}, { kind: 'inny', key: 'a' }, classic('b', {}), half, classic('c'), classic('c'), half];
  expect((await party.post('booth-live/push-items', { items })).results).toMatchObject([
    { error: 'Brak key' },
    { error: 'Nieznany format item' },
    { error: 'Brak danych obrazu' },
    { ok: true, fallback: 'raw-only' },
    { slide: { pairKey: 'c' } },
    { duplicate: true },
    { error: 'Nieprawidłowy bufor JPEG' },
  ]);
  // One camera image from the half pair, one classic image and meta.json; the rejected items leave
  // no files.
  expect(readdirSync(join(party.dataDir, 'booth-live'))).toHaveLength(3);
  expect(await party.post('booth-live/push', { fileName: 'a.jpg' })).toMatchObject({ status: 400 });
});

test('stary folder przechodzi do danych, zostaje 200 najnowszych, a po dobie nic', async () => {
  const dataDir = temporaryFolder();
  const oldFolder = join(dataDir, 'tramvela-booth-live');
  mkdirSync(oldFolder);
  // Exactly at the limit of 200, with only an id and a file name for each slide. One more push
  // must drop the oldest, so the list then starts at 1.jpg.
  const slides = Array.from({ length: 200 }, (_, number) => ({
    id: `a${number}`,
    fileName: `${number}.jpg`,
  }));
  for (const { id } of slides) writeFileSync(join(oldFolder, `${id}.jpg`), JPEG);
  writeFileSync(join(oldFolder, 'meta.json'), JSON.stringify({ slides }));
  const party = await openParty({ dataDir });
  await party.post('booth-live/push-items', { items: [classic('nowe')] });
  const names = await shown(party, 'fileName');
  expect([names.length, names[0], names.at(-1)]).toEqual([200, '1.jpg', 'nowe.jpg']);

  const meta = join(dataDir, 'booth-live', 'meta.json');
  const dayOld = { ...JSON.parse(readFileSync(meta, 'utf8')), eventStartedAt: Date.now() - RETENTION_MS };
  // The backdated start is written inside the restart callback, so the party reads it when it
  // opens again. An age of exactly RETENTION_MS already counts as expired.
  await party.restart(() => writeFileSync(meta, JSON.stringify(dayOld)));
  expect(await shown(party, 'id')).toEqual([]);
  await expect.poll(() => readdirSync(oldFolder)).toEqual([]);
});

test('przekaźnik: znacznik czeka na nieudane zdjęcie, a klucz feedu nie wychodzi', async () => {
  const relay = await startRelay();
  const party = await openParty();
  const now = Date.now();
  // The older item has no file at the relay yet, so its download fails while the newer one
  // succeeds.
  relay.boothItems.push(
    { ...classic('spoznione', { imageUrl: relay.file('spoznione') }), addedAt: now - 9000 },
    { ...classic('dobre', { imageUrl: relay.file('dobre', JPEG) }), addedAt: now - 5000 },
  );
  await party.post('booth-live/push-items', { feedUrl: `${relay.feedUrl}&since=5` });
  const started = await party.post('booth-live/start');
  expect(started.feedLinked).toBe(true);
  expect(JSON.stringify(started)).not.toContain('klucz');
  const mark = () =>
    JSON.parse(readFileSync(join(party.dataDir, 'booth-live', 'meta.json'), 'utf8')).ingestSinceAt;
  // The mark stays one millisecond before the failed item, so the next fetch includes it again.
  // Moving it to the newer picture would lose the late one.
  await expect.poll(mark).toBe(now - 9001);

  // Now the file exists, the late picture arrives and the mark moves on to the newest item. Slides
  // stand in order of arrival, so the older picture comes last.
  await party.restart(() => relay.file('spoznione', JPEG));
  await expect.poll(mark).toBe(now - 5000);
  expect(await shown(party, 'fileName')).toEqual(['dobre.jpg', 'spoznione.jpg']);
  expect(await party.post('booth-live/clear')).toMatchObject({
    wasActive: true,
    slidesRemoved: 2,
    feedLinked: true,
  });
  // Clearing keeps the feed linked but moves the mark forward, so the removed pictures are not
  // fetched again.
  expect(mark()).toBeGreaterThanOrEqual(now);
});

test('konto wydaje adres feedu; pobieranie znosi pięć przekierowań, nie sześć', async () => {
  const relay = await startRelay();
  const dataDir = temporaryFolder();
  const store = openBoothStore(dataDir, dataDir);
  // Only the two fields given here are filled in; the cast hides from the compiler that the rest
  // of Core is absent.
  const core = { env: { BOOTH_WORKER_URL: relay.url }, places: { dataDir } } as unknown as Core;
  const { signal } = new AbortController();
  await createFeedLink(core, store, () => DEVICE_TOKEN).linkAccountFeed(signal);
  expect(store.meta.feedUrl).toBe(relay.feedUrl);
  // The first address fails on its scheme and the second lacks a key; both come back as an empty
  // string.
  expect(['ftp://a/api/live/booth-feed?key=1', 'http://a/api/live/booth-feed'].map(normalizeFeedUrl)).toEqual(
    ['', ''],
  );

  relay.file('0', JPEG);
  // File n redirects to n - 1 and file 0 is the picture, so starting from 5 takes five redirects
  // and starting from 6 takes six.
  for (let hop = 1; hop <= 6; hop++) relay.file(`${hop}`, (_req, res) => res.redirect(`${hop - 1}`));
  expect(await downloadJpeg(relay.file('5'), signal)).toEqual(JPEG);
  await expect(downloadJpeg(relay.file('6'), signal)).rejects.toThrow('Za dużo przekierowań');
});
