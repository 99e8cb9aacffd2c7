import type { Browser, Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { startTestServer, type TestServer } from '../../../test/server.ts';
import type { ScreenMode } from '../../core/common/views.ts';
import { tvPages } from '../common/tv-pages.ts';

let server: TestServer;
let browser: Browser;

beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
});
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

const openTv = (address = '/screen-controller.html') => visit(browser, 'tv', server.url + address);
const quiz = (tv: Page) => tv.frameLocator('#iframe-quiz.ready').locator('#scene > *').first();

/** Ten sam komputer, ten sam port i folder danych: tak wygląda program uruchomiony od nowa. */
async function restart(whileDown: () => Promise<unknown>) {
  const { port, dataDir } = server;
  await server.close({ keepData: true });
  await whileDown();
  server = await startTestServer({ port, dataDir });
}

/** Co zostaje po sprzątaniu w pamięci strony. */
async function memoryOf(tv: Page) {
  const devtools = await tv.context().newCDPSession(tv);
  await devtools.send('Performance.enable');
  for (let round = 0; round < 3; round++) await devtools.send('HeapProfiler.collectGarbage');
  const { metrics } = await devtools.send('Performance.getMetrics');
  await devtools.detach();
  const count = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
  return {
    kept: ['Documents', 'Frames', 'Nodes', 'JSEventListeners'].map(count),
    heapMb: count('JSHeapUsedSize') / 1e6,
  };
}

test('po stu przełączeniach pamięć jest taka jak po dziesięciu, a widok wraca od razu', async () => {
  const tv = await openTv();
  const host = await server.host();
  const times: number[] = [];
  let asked = 0;
  tv.on('console', (line) => {
    const [, at = '', what] = line.text().split(' ');
    if (what === 'widok') asked = Date.parse(at);
    if (what === 'wczytana') times.push(Date.parse(at) - asked);
  });
  // Prezentacja kończy grę, więc quiz wczytuje się po niej od nowa.
  const route: ScreenMode[] = [
    'camera',
    'desktop-share',
    'stream',
    ...tvPages.map(({ mode }) => mode),
    'prezentacja',
    'quiz',
  ];

  async function switchTv(rounds: number) {
    for (const mode of Array.from({ length: rounds }, () => route).flat()) {
      host.emit('screen_switch', { mode });
      await tv.waitForFunction((wanted) => {
        const view = document.getElementById(`view-${wanted}`);
        const frame = view?.querySelector('iframe');
        const shown = document.querySelector('.view:not([hidden])');
        return shown === view && (!frame || frame.classList.contains('ready'));
      }, mode);
    }
    return memoryOf(tv);
  }

  const early = await switchTv(2);
  const late = await switchTv(17);
  for (const [kind, count] of late.kept.entries()) expect(count).toBeLessThanOrEqual(early.kept[kind] ?? 0);
  // Sam dziennik rośnie; jedna zapomniana strona quizu waży więcej.
  expect(late.heapMb - early.heapMb).toBeLessThan(1);
  times.sort((a, b) => a - b);
  expect(times[times.length >> 1]).toBeLessThan(300);
}, 90_000);

test('serwer uruchamia się pod telewizorem, a sala widzi tylko lampki', async () => {
  const tv = await openTv();
  const host = await server.host();
  host.emit('screen_switch', { mode: 'quiz' });
  await quiz(tv).waitFor();

  const devtools = await tv.context().newCDPSession(tv);
  const seen: Buffer[] = [];
  devtools.on('Page.screencastFrame', ({ data, sessionId }) => {
    seen.push(Buffer.from(data, 'base64'));
    devtools.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
  });
  await devtools.send('Page.startScreencast', { format: 'jpeg', maxWidth: 480, maxHeight: 270 });
  await restart(async () => {
    await tv.getByText('Łączę z programem na laptopie…').waitFor();
    await tv.waitForFunction(
      () => document.querySelector('iframe')?.contentWindow?.location.href === 'about:blank',
    );
  });
  await tv.waitForFunction(() => !document.body.classList.contains('lost'));
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  await quiz(tv).waitFor();
  await devtools.send('Page.stopScreencast');

  expect(seen.length).toBeGreaterThan(2);
  for (const picture of seen) {
    const { channels } = await sharp(picture).greyscale().stats();
    expect(channels[0]?.mean).toBeLessThan(80);
  }
});

test('strona, która nie doszła, utknęła albo jest błędem serwera, wczytuje się sama', async () => {
  // Adres spoza tego komputera: bez HTTPS nie ma tam blokady ekranu ani pamięci stron.
  const tv = await visit(browser, 'tv', `${server.guestUrl}/favicon.svg`);
  const troubles = ['abort', 'hang', 'error'];
  let scriptLost = false;
  await tv.route('**/assets/screen-controller-*.js', (route) => {
    if (scriptLost) return route.continue();
    scriptLost = true;
    return route.abort();
  });
  await tv.route('**/Screen.html*', (route) => {
    const trouble = troubles.shift();
    if (trouble === 'hang') return;
    if (trouble === 'abort') return route.abort();
    return trouble ? route.fulfill({ status: 503, body: 'Service Unavailable' }) : route.continue();
  });
  await tv.goto(`${server.guestUrl}/screen-controller.html`);
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  await tv.locator('#view-quiz').waitFor();
  expect(await tv.locator('#iframe-quiz').evaluate((frame) => getComputedStyle(frame).opacity)).toBe('0');
  await quiz(tv).waitFor({ timeout: 25_000 });
  expect(troubles).toEqual([]);

  troubles.push('abort');
  await tv
    .locator('#iframe-quiz')
    .evaluate((frame: HTMLIFrameElement) => frame.contentWindow?.location.reload());
  await tv.locator('#iframe-quiz:not(.ready)').waitFor();
  await quiz(tv).waitFor();
}, 60_000);

test('bez laptopa quiz otwiera się z pamięci, a telewizor tę pamięć usuwa', async () => {
  const page = await openTv('/Screen.html');
  await page.evaluate(() => navigator.serviceWorker.ready);
  await page.waitForFunction(() => caches.match('/vote.html'));
  await restart(async () => {
    await page.goto(`${server.url}/Screen.html`);
    await page.locator('#scene > *').first().waitFor();
    await page.goto(`${server.url}/editor.html?quiz=wesele`);
    expect(await page.title()).toBe(
      await page.evaluate(async () => {
        const copy = await (await caches.match('/vote.html'))?.text();
        return new DOMParser().parseFromString(copy ?? '', 'text/html').title;
      }),
    );
  });

  await page.goto(`${server.url}/screen-controller.html`);
  await expect
    .poll(() =>
      page.evaluate(async () => [
        (await navigator.serviceWorker.getRegistrations()).length,
        (await caches.keys()).length,
      ]),
    )
    .toEqual([0, 0]);
});
