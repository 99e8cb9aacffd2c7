/*
 * Bundles the levelling script in memory with Vite and runs it as a module in a real browser,
 * where the test itself answers each request the page makes. One browser and one bundle serve the
 * whole run, while openTv opens a fresh context each time, so gains kept by one test don't reach
 * the next. The tests compare returned gains with the list of requested sounds, which shows
 * whether a value was measured or remembered. The volume cap is checked directly, without a page.
 */
import { spawnSync } from 'node:child_process';
import type { Browser } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from '../../../test/browser.ts';
import { clampDigitalOutputLinear } from '../../core/common/output-cap.ts';
import type {} from './audio-levels.ts';

const ORIGIN = 'http://telewizor.test';
let browser: Browser;
let script: string;

beforeAll(async () => {
  const [bundle] = (await build({
    configFile: false,
    logLevel: 'silent',
    build: { write: false, lib: { entry: 'src/ui/web/audio-levels.ts', formats: ['es'] } },
  })) as Rollup.RollupOutput[];
  script = bundle?.output[0].code ?? '';
  browser = await openBrowser();
});
afterAll(() => browser.close());

/** Strona telewizora; `fetched` zbiera dźwięki, o które poprosiła serwer. */
async function openTv(userAgent?: string) {
  // The ffmpeg sine source peaks at 1/8, so volume=4 gives a peak of 0.5 and an expected gain of
  // 0.8 / 0.5 = 1.6.
  const sounds: Record<string, string> = {
    '/pol.wav': 'sine=d=0.2,volume=4',
    '/cisza.wav': 'anullsrc=d=0.2',
  };
  const fetched: string[] = [];
  const page = await (await browser.newContext({ userAgent })).newPage();
  await page.route('**/*', (route) => {
    const { pathname } = new URL(route.request().url());
    if (pathname === '/') return route.fulfill({ contentType: 'text/html', body: '<title>TV</title>' });
    // Noted before the lookup, so a sound that ends in 404 is listed too; the page itself has
    // already returned above.
    fetched.push(pathname);
    const sound = sounds[pathname];
    if (!sound) return route.fulfill({ status: 404 });
    const { stdout } = spawnSync('ffmpeg', [
      '-loglevel',
      'error',
      '-f',
      'lavfi',
      '-i',
      sound,
      '-f',
      'wav',
      '-',
    ]);
    return route.fulfill({ contentType: 'audio/wav', body: stdout });
  });
  const load = async () => {
    await page.goto(ORIGIN);
    await page.addScriptTag({ type: 'module', content: script });
  };
  const gain = (url: string) =>
    page.evaluate((sound) => window.AudioNormalize?.getNormalizedGainForUrl(sound), url);
  await load();
  return { page, load, gain, fetched };
}

test('każdy dźwięk jest mierzony raz na przeglądarkę i gra z podobnym szczytem', async () => {
  const { page, load, gain, fetched } = await openTv();
  expect(await gain('/pol.wav')).toBeCloseTo(1.6, 1);
  expect(await gain('/cisza.wav')).toBe(1);
  // Loading again discards the script's variables, so the gains below must come from browser
  // storage: the list of requests stays the same.
  await load();
  expect(await gain(`${ORIGIN}/pol.wav`)).toBeCloseTo(1.6, 1);
  expect(await page.evaluate(() => window.AudioNormalize?.getCachedGain('/pol.wav'))).toBeCloseTo(1.6, 1);
  expect(fetched).toEqual(['/pol.wav', '/cisza.wav']);

  // Three ways to get 1: a levelled folder and a foreign host are answered without a request,
  // while the missing file is asked for and fails.
  expect(await gain('/uploads/sfx/morze.mp3')).toBe(1);
  expect(await gain('/nie-ma.wav')).toBe(1);
  expect(await gain('http://obcy.test/pol.wav')).toBe(1);
  expect(fetched).toEqual(['/pol.wav', '/cisza.wav', '/nie-ma.wav']);
});

test('okno programu nie dekoduje dźwięku', async () => {
  const { gain, fetched } = await openTv('Mozilla/5.0 Chrome/130 TramvelaDesktop/1.0.0 Safari/537');
  expect(await gain('/pol.wav')).toBe(1);
  expect(fetched).toEqual([]);
});

test.each([
  [1, 0.708],
  [0.5, 0.5],
  ['0.3', 0.3],
  [-1, 0],
  ['głośno', 0],
  [undefined, 0],
])('głośność %j gra jako %d', (volume, played) => {
  expect(clampDigitalOutputLinear(volume)).toBeCloseTo(played, 3);
});
