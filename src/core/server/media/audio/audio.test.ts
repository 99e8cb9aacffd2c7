/*
 * Exercises the audio services over real HTTP, with real ffmpeg and a browser, on tones generated
 * into a temporary data folder. One server and one `audio` object serve the file, so the tests
 * share uploads, queues and normalised copies; each test therefore makes files under its own
 * names. Tests that expect failures silence `console.warn`, and two of them also empty `PATH` and
 * must restore it before the next test runs.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import express from 'express';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openBrowser } from '../../../../../test/browser.ts';
import { PATIENCE } from '../../../../../test/patience.ts';
import { musicGamePlayUrl } from '../../../common/play-address.ts';
import { settlePlaces } from '../../storage/places.ts';
import { createAudio } from './audio.ts';
import { isKolvatorPathAllowed } from './audio-places.ts';
import { audioStreamRoutes } from './audio-routes.ts';
import { createFfmpeg } from './ffmpeg.ts';
import { gainFromVolumedetectStderr, loudnessRoutes } from './loudness.ts';
import { createNormalisationQueue, normalisingShift } from './normalisation-queue.ts';

const root = mkdtempSync(join(tmpdir(), 'tramvela-test-'));
const uploads = join(root, 'uploads');
/**
 * The data folder is the temporary root, so anything written to `uploads` is found by bare name
 * through `createAudioPlaces`.
 */
const core = { places: settlePlaces({ TRAMVELA_DATA_DIR: root }), onClose: () => {} };
const audio = createAudio(core);
let server: Server;
let address: string;

/** Ton o podanym szczycie w dB, w formacie według rozszerzenia. */
function tone(name: string, peakDb: number, seconds = 3): string {
  const path = join(uploads, name);
  // Decibels become an amplitude: -6 gives 10^(-6/20), about 0.5 of full scale, and 0 would give
  // exactly 1.
  const source = `aevalsrc=${10 ** (peakDb / 20)}*sin(2*PI*440*t):d=${seconds}:s=48000`;
  const made = spawnSync('ffmpeg', ['-loglevel', 'error', '-y', '-f', 'lavfi', '-i', source, path]);
  if (made.status !== 0) throw new Error(String(made.stderr));
  return path;
}

beforeAll(async () => {
  mkdirSync(uploads);
  // Every request counts as the host's, so the list of saved paths is not consulted in these
  // tests.
  const app = express().use(express.json(), audioStreamRoutes(audio.places, { reqIsOperator: () => true }));
  app.use(loudnessRoutes(audio.loudness), audio.normalisation.routes, audio.conversion);
  // Exists for the loudness test, which expects a redirected address to be left unmeasured.
  app.get('/przeniesione.wav', (_req, res) => res.redirect('/uploads/cicho.wav'));
  app.use('/uploads', express.static(uploads));
  // Gives the browser test a page on the same origin, so its player can use a relative address.
  app.get('/', (_req, res) => void res.send('<title>odtwarzacz</title>'));
  // Port 0 lets the system pick a free one; the address can be read only after `listening`.
  server = app.listen(0);
  await new Promise((ready) => server.once('listening', ready));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});

afterAll(() => {
  server.close();
  rmSync(root, { recursive: true, force: true });
});

// The cases cover an empty track, a web address left alone, Ogg sent through the streaming route
// in either letter case, a Windows path, and a bare name. In the last one `%` and `#` are encoded,
// since otherwise they would change the meaning of the address.
test.each([
  ['', ''],
  ['https://radio.pl/x.ogg', 'https://radio.pl/x.ogg'],
  ['Intro.OGG', '/api/audio/stream?path=Intro.OGG'],
  ['uploads/a b.mp3', '/uploads/a b.mp3'],
  ['/Uploads/x.mp3', '/Uploads/x.mp3'],
  ['C:\\Muzyka\\x.mp3', '/api/kolvator/stream?path=C%3A%5CMuzyka%5Cx.mp3'],
  ['x.mp3', '/uploads/x.mp3'],
  ['/uploads/100% #1.mp3', '/uploads/100%25 %231.mp3'],
])('utwór %j gra z adresu %j', (track, url) => {
  expect(musicGamePlayUrl(track)).toBe(url);
});

test('muzyka gospodarza to jego folder, nie sąsiad o podobnej nazwie', () => {
  const mac = { platform: 'darwin' as const, home: '/Users/anna', env: {} };
  // The second path shares only a prefix with the home folder, and the third resolves to
  // `/Users/x.mp3`; comparing the beginning of the text would let both through.
  const allowed = ['/Users/anna/x.mp3', '/Users/anna2/x.mp3', '/Users/anna/../x.mp3', '/Volumes/USB/x.mp3'];
  expect(allowed.map((path) => isKolvatorPathAllowed(path, mac))).toEqual([true, false, false, true]);
});

test('próbka VirtualDJ gra od początku muzyki, z przewijaniem', async () => {
  // Exactly 1000 bytes with the `OggS` mark, so the expected range numbers are easy to check by
  // hand.
  const music = Buffer.from(`OggS${'0123456789'.repeat(100)}`).subarray(0, 1000);
  writeFileSync(join(uploads, 'a.vdjsample'), Buffer.concat([Buffer.alloc(300, 'x'), music]));
  // Without the mark there is nothing to search for, and playback starts after the usual 128
  // bytes; `subarray(4)` cuts the mark off, hence `all.slice(4)` below.
  writeFileSync(join(uploads, 'bez-ogg.ogg'), Buffer.concat([Buffer.alloc(128, 'x'), music.subarray(4)]));
  const play = async (path: string, range?: string) => {
    const headers = range ? { Range: range } : undefined;
    const reply = await fetch(`${address}/api/audio/stream?path=${path}`, { headers });
    return [reply.status, reply.headers.get('Content-Range'), await reply.text()];
  };
  const all = music.toString();
  expect(await play('a.vdjsample')).toEqual([200, null, all]);
  // The folders in the path are ignored: only `a.vdjsample` is looked up, so it plays from
  // uploads.
  expect(await play('../../etc/a.vdjsample', 'bytes=0-99')).toEqual([
    206,
    'bytes 0-99/1000',
    all.slice(0, 100),
  ]);
  expect(await play('a.vdjsample', 'bytes=-100')).toEqual([206, 'bytes 900-999/1000', all.slice(900)]);
  expect(await play('a.vdjsample', 'bytes=-9999')).toEqual([206, 'bytes 0-999/1000', all]);
  expect(await play('a.vdjsample', 'bytes=5000-')).toEqual([200, null, all]);
  expect(await play('bez-ogg.ogg')).toEqual([200, null, all.slice(4)]);
});

test('czego nie da się zagrać, tego serwer nie wysyła', async () => {
  // Exactly as long as the skipped header, so no byte of music is left; the limit itself is
  // already too short.
  writeFileSync(join(uploads, 'krotki.ogg'), Buffer.alloc(128));
  writeFileSync(join(uploads, 'tajne.json'), Buffer.alloc(500));
  // `tajne.json` does exist in uploads but has no sound extension, so it gets the same answer as a
  // missing file. `%2500.ogg` arrives as `%00.ogg` and decodes once more to a name with a null
  // character, which must end as 404 and not as a server error.
  for (const [path, status, error] of [
    ['krotki.ogg', 400, 'Plik za krótki'],
    ['nie-ma.ogg', 404, 'Plik nie istnieje'],
    ['tajne.json', 404, 'Plik nie istnieje'],
    ['/etc/passwd', 404, 'Plik nie istnieje'],
    ['%2500.ogg', 404, 'Plik nie istnieje'],
  ]) {
    const reply = await fetch(`${address}/api/audio/stream?path=${path}`);
    expect([path, reply.status, await reply.json()]).toEqual([path, status, { error }]);
    const check = await fetch(`${address}/api/audio/check?path=${path}`);
    expect([check.status, await check.json()]).toEqual([200, { ok: false, error }]);
  }
});

test('piosenka przewija się w przeglądarce', async () => {
  // Two minutes, so that the jump to second 100 lands inside the song.
  const song = readFileSync(tone('piosenka.ogg', -6, 120));
  writeFileSync(join(uploads, 'piosenka.vdjsample'), Buffer.concat([Buffer.alloc(200, 'x'), song]));
  const browser = await openBrowser();
  try {
    const page = await browser.newPage();
    await page.goto(address);
    // The position is set only once metadata is loaded, and the promise settles on `onseeked`; a
    // player error rejects it, so the test fails with the browser's own message.
    const position = await page.evaluate(`new Promise((done, failed) => {
      const player = new Audio('/api/audio/stream?path=piosenka.vdjsample');
      player.onerror = () => failed(player.error.message);
      player.onseeked = () => done(player.currentTime);
      player.onloadedmetadata = () => { player.currentTime = 100; };
    })`);
    expect(position).toBe(100);
  } finally {
    await browser.close();
  }
});

// The gain brings the peak to -3 dB: from -6 it is 10^(3/20), about 1.41, and from 0 it is 0.708.
// A peak of -20 would need about 7.08 but is capped at 2.5, and a report without a measurement
// leaves the sound unchanged.
test.each([
  ['max_volume: -6.0 dB', 1.41],
  ['max_volume: 0.0 dB', 0.708],
  ['max_volume: 1.5 dB', 0.596],
  ['max_volume: -20.0 dB', 2.5],
  ['coś innego', 1],
])('pomiar „%s” daje mnożnik %d', (report, gain) => {
  expect(gainFromVolumedetectStderr(report)).toBeCloseTo(gain, 2);
});

test('głośność mierzy się w pliku, w próbce VirtualDJ i pod adresem; niepowodzenie daje 1', async () => {
  const { analyzeLoudnessForFilePath, analyzeLoudnessForUrl } = audio.loudness;
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A peak of -9 dB lies 6 dB under the -3 dB target, so the expected gain is 10^(6/20), about 2.
  const quiet = tone('cicho.wav', -9);
  const sample = join(uploads, 'cicho.vdjsample');
  writeFileSync(sample, Buffer.concat([Buffer.alloc(200, 'x'), readFileSync(tone('cicho.ogg', -9))]));

  // The same file is asked for twice at once, next to a sample with 200 foreign bytes in front;
  // none of the three may disturb another.
  const together = await Promise.all([quiet, sample, quiet].map(analyzeLoudnessForFilePath));
  // Precision 0 allows a difference under 0.5, because Ogg is lossy and its peak may move; the WAV
  // below is held to 0.05.
  for (const gain of together) expect(gain).toBeCloseTo(2, 0);
  expect(await analyzeLoudnessForUrl(`${address}/uploads/cicho.wav`)).toBeCloseTo(2, 1);
  expect(await analyzeLoudnessForUrl(`${address}/przeniesione.wav`)).toBe(1);
  expect(await analyzeLoudnessForFilePath(join(uploads, 'nie-ma.ogg'))).toBe(1);
  // Measuring must leave no temporary files behind, even after the failures above.
  expect(readdirSync(tmpdir()).filter((name) => name.startsWith('tramvela-loudness-'))).toEqual([]);

  const reply = await fetch(`${address}/api/audio/analyze-loudness`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: '{"url":"ftp://x/a.mp3"}',
  });
  expect([reply.status, await reply.json()]).toEqual([400, { error: 'Brak lub nieprawidłowy URL', gain: 1 }]);

  // Forgets the warnings from the failures above, so that the count below covers only the two
  // measurements without ffmpeg.
  warn.mockClear();
  vi.stubEnv('PATH', '');
  expect(await Promise.all([quiet, sample].map(analyzeLoudnessForFilePath))).toEqual([1, 1]);
  expect(warn).toHaveBeenCalledTimes(1);
  vi.unstubAllEnvs();
  warn.mockRestore();
});

// The shift is -14 minus the loudness, held between -9 and 9: -20 gives 6, -30 would give 16 and
// stops at 9, and -3 would give -11 and stops at -9.
test.each([
  ['-20.0', 6],
  ['-30.0', 9],
  ['-3.0', -9],
])('utwór o głośności %s LUFS przesuwa się o %d dB', (loudness, shift) => {
  expect(normalisingShift(`  Integrated loudness:\r\n    I:  ${loudness} LUFS\r\n`)).toBe(shift);
});

test('utwory dostają w tle po jednej kopii o wspólnej głośności', async () => {
  const { musicGameNormalizedUrl, musicNormStatus } = audio.normalisation;
  tone('glosno.wav', -1);
  const disk = tone('z-dysku.ogg', -15);
  // `glosno.wav` appears under two spellings; the web address and the empty entries have nothing
  // to normalise.
  const games = [
    { tracks: [{ audio: '/uploads/glosno.wav' }, { audio: 'https://radio.pl/x.mp3' }] },
    { tracks: [{ audio: 'glosno.wav' }, { audio: disk }, { audio: '' }, {}] },
  ];
  // `total` counts the two spellings and the disk file as three tracks, but `pending` counts files
  // to process, so it is 2.
  expect(await musicNormStatus(games)).toMatchObject({
    total: 3,
    ready: 0,
    pending: 2,
    ffmpegMissing: false,
  });
  await vi.waitFor(async () => expect((await musicNormStatus(games)).ready).toBe(3), PATIENCE);
  // Three ready tracks share two copies: both spellings lead to the same one.
  expect(readdirSync(join(root, 'audio-normalized'))).toHaveLength(2);

  const loudness = async (track: string) => {
    const reply = await fetch(address + (await musicGameNormalizedUrl(track)));
    const copy = join(root, 'kopia.mp3');
    writeFileSync(copy, Buffer.from(await reply.arrayBuffer()));
    const args = ['-nostats', '-i', copy, '-af', 'ebur128', '-f', 'null', '-'];
    // Undoes the subtraction inside `normalisingShift`: a shift of 0.3 means a loudness of -14.3.
    // This holds only while the shift stays within its limit of 9.
    return -14 - normalisingShift(String(spawnSync('ffmpeg', args).stderr));
  };
  expect(await loudness('glosno.wav')).toBeCloseTo(-14, 0);
  expect(await loudness(disk)).toBeCloseTo(-14, 0);

  const status = async (file: string) => (await fetch(`${address}/api/music-norm/${file}`)).status;
  // Capital letters do not fit the form of a copy's name and are refused with 400; the lowercase
  // name fits, but no such copy exists.
  expect(await status(`${'A'.repeat(20)}.mp3`)).toBe(400);
  expect(await status(`${'a'.repeat(20)}.mp3`)).toBe(404);
});

test('uszkodzone nagranie ma nazwę i nie wstrzymuje końca wyrównywania', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  tone('dobry.wav', -6);
  writeFileSync(join(uploads, 'zepsuty.mp3'), Buffer.alloc(50_000, 'x'));
  const games = [{ tracks: [{ audio: 'dobry.wav' }, { audio: 'zepsuty.mp3' }] }];
  // The damaged track stays in `total` but leaves `pending`, so whoever waits for `pending: 0` is
  // not held up by it.
  const done = { total: 2, ready: 1, pending: 0, damaged: ['zepsuty.mp3'] };
  const status = () => audio.normalisation.musicNormStatus(games);
  await vi.waitFor(async () => expect(await status()).toMatchObject(done), PATIENCE);
  // Asked once more, because a damaged file must not return to the queue at the next status
  // request.
  expect(await status()).toMatchObject(done);
  warn.mockRestore();
});

test('nagranie, którego telewizor nie zagra, wraca jako MP3, a uszkodzone odpada', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  async function convert(bytes: Uint8Array<ArrayBuffer>) {
    const body = new FormData();
    // The upload is named just `x`, so the format has to be recognised from the content, not from
    // an extension.
    body.append('file', new Blob([bytes]), 'x');
    const reply = await fetch(`${address}/api/audio/as-mp3`, { method: 'POST', body });
    return [reply.status, reply.headers.get('Content-Type')];
  }
  expect(await convert(new Uint8Array(readFileSync(tone('x.wma', -6))))).toEqual([200, 'audio/mpeg']);
  expect((await convert(new Uint8Array(50_000)))[0]).toBe(415);
  warn.mockRestore();

  // Gospodarz zamknął edytor w połowie długiego filmu: następne nagranie nie czeka na jego koniec.
  const cancelled = AbortSignal.timeout(50);
  // `sleep` stands in for a long conversion. A null status means that the process was ended by a
  // signal and did not finish by itself.
  expect((await createFfmpeg(core).run('sleep', ['600'], { cancelled })).status).toBeNull();
});

test('bez ffmpeg gra utwór źródłowy, a konsola mówi o tym raz', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  tone('x.wav', -6);
  vi.stubEnv('PATH', '');
  // A fresh queue with its own ffmpeg, created after `PATH` was emptied, so nothing is carried
  // over from the shared `audio`.
  const queue = createNormalisationQueue(core, audio.places, createFfmpeg(core), []);
  const status = await queue.musicNormStatus([{ tracks: [{ audio: 'x.wav' }] }]);
  // `pending` is 0 although nothing is ready: without ffmpeg no copy will come, so there is
  // nothing to wait for.
  expect(status).toMatchObject({ total: 1, ready: 0, pending: 0, ffmpegMissing: true });
  expect(await queue.musicGameNormalizedUrl('x.wav')).toBeUndefined();
  // Both the status and the address request needed ffmpeg, yet only one warning may appear.
  expect(warn).toHaveBeenCalledTimes(1);
  vi.unstubAllEnvs();
  warn.mockRestore();
});
