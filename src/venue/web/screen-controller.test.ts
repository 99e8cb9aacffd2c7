/*
 * Drives the TV controller page in a real browser while a host socket switches its views, many of
 * which live in iframes. The tests cover memory after many switches, a server restart, late fonts,
 * failed loads and the offline cache. They share one browser and one server, but `restart` puts a
 * new object in `server`, so a host or address must be taken from that variable after a restart,
 * not kept from before. Contexts are closed after each test, which gives the next one a fresh
 * page.
 */
import type { Browser, Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { PATIENCE } from '../../../test/patience.ts';
import { next, startTestServer, type TestServer } from '../../../test/server.ts';
import type { ScreenMode } from '../../core/common/views.ts';
import { tvPages } from '../common/tv-pages.ts';

let server: TestServer;
let browser: Browser;

beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
});
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

/** Bez karty graficznej każdy piksel rysuje procesor. */
const SMALL = { viewport: { width: 640, height: 360 } };
const openTv = (address = '/screen-controller.html') => visit(browser, 'tv', server.url + address, SMALL);
/**
 * Matches once the iframe has the `ready` class and its scene has a child, so waiting for it means
 * the quiz is loaded and drawn.
 */
const quiz = (tv: Page) => tv.frameLocator('#iframe-quiz.ready').locator('#scene > *').first();

/** Ten sam komputer, ten sam port i folder danych: tak wygląda program uruchomiony od nowa. */
async function restart(whileDown: () => Promise<unknown>) {
  // Taken before closing, since the new server must come back on the same port with the same data
  // for the open page to find it again.
  const { port, dataDir } = server;
  await server.close({ keepData: true });
  await whileDown();
  server = await startTestServer({ port, dataDir });
}

/** Co zostaje po sprzątaniu w pamięci strony. */
async function memoryOf(tv: Page) {
  const devtools = await tv.context().newCDPSession(tv);
  await devtools.send('Performance.enable');
  // Repeated because objects released by one collection may become collectable just in the next.
  for (let round = 0; round < 3; round++) await devtools.send('HeapProfiler.collectGarbage');
  const { metrics } = await devtools.send('Performance.getMetrics');
  await devtools.detach();
  // A metric missing from the answer counts as 0.
  const count = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
  return {
    documents: count('Documents'),
    frames: count('Frames'),
    nodes: count('Nodes'),
    listeners: count('JSEventListeners'),
    heapMb: count('JSHeapUsedSize') / 1e6,
  };
}

test('po setkach zmian widoku pamięć jest taka jak po dwóch obiegach, a widok wraca od razu', async () => {
  const tv = await openTv();
  const host = await server.host();
  const times: number[] = [];
  let asked = 0;
  // The page's log lines carry a timestamp as the second word and the event as the third. `widok`
  // marks the start of a switch and `wczytana` its end, so the difference is the loading time in
  // milliseconds by the page's own clock.
  tv.on('console', (line) => {
    const [, at = '', what] = line.text().split(' ');
    if (what === 'widok') asked = Date.parse(at);
    if (what === 'wczytana') times.push(Date.parse(at) - asked);
  });
  // Powitanie kończy grę, więc w każdym obiegu wczytuje się ona od nowa.
  const route: ScreenMode[] = [
    ...tvPages.map(({ mode }) => mode),
    'camera',
    'desktop-share',
    'stream',
    'prezentacja',
    'welcome',
  ];
  // Runs inside the TV page, so it can use nothing from this test except its argument. A view
  // without an iframe just has to be the visible one; a view with one also needs the `ready` class
  // and the `data-drawn` mark.
  const isShown = (wanted: string) => {
    const view = document.getElementById(`view-${wanted}`);
    const frame = view?.querySelector('iframe');
    const shown = document.querySelector('.view:not([hidden])');
    const isDrawn = () => frame?.contentDocument?.documentElement.hasAttribute('data-drawn');
    return shown === view && (!frame || (frame.classList.contains('ready') && isDrawn()));
  };

  async function switchTv(rounds: number) {
    // Lays the route end to end `rounds` times. If `tvPages` had 7 entries, the later call would
    // ask for ceil(98 / 7) = 14 rounds, which is 98 page loads.
    for (const mode of Array.from({ length: rounds }, () => route).flat()) {
      host.emit('screen_switch', { mode });
      await tv.waitForFunction(isShown, mode, { polling: 5 });
    }
  }

  // Two rounds come first so that whatever is set up once is already in the baseline.
  await switchTv(2);
  const early = await memoryOf(tv);
  // Sto wczytań stron, ile by ich nie było na liście.
  await switchTv(Math.ceil(98 / tvPages.length));
  // Zamknięta strona znika dopiero, gdy dojdą jej ostatnie odpowiedzi z sieci; zapomniana nie zniknie nigdy.
  await vi.waitFor(
    async () => {
      // Measured anew on each attempt, so pages that are slow to go get time to disappear.
      const late = await memoryOf(tv);
      // These counts get no margin: even one document or listener above the baseline fails the
      // attempt.
      for (const kind of ['documents', 'frames', 'nodes', 'listeners'] as const)
        expect(late[kind], kind).toBeLessThanOrEqual(early[kind]);
      // Rośnie sam dziennik i skompilowany kod.
      expect(late.heapMb - early.heapMb).toBeLessThan(2);
    },
    { ...PATIENCE, interval: 500 },
  );
  // Zajęty komputer tylko wydłuża, więc o samej stronie mówi najszybsze wejście.
  expect(Math.min(...times)).toBeLessThan(300);
});

test('serwer uruchamia się pod telewizorem, a sala widzi tylko lampki', async () => {
  const tv = await openTv();
  const host = await server.host();
  // The quiz must be on screen before recording starts, so that the pictures cover the passage
  // from a working view to a lost server and back.
  host.emit('screen_switch', { mode: 'quiz' });
  await quiz(tv).waitFor();

  const devtools = await tv.context().newCDPSession(tv);
  const seen: Buffer[] = [];
  devtools.on('Page.screencastFrame', ({ data, sessionId }) => {
    seen.push(Buffer.from(data, 'base64'));
    // Chrome holds back further pictures until earlier ones are acknowledged. The rejection is
    // swallowed because the page may close while the message is on its way.
    devtools.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
  });
  await devtools.send('Page.startScreencast', { format: 'jpeg', maxWidth: 480, maxHeight: 270 });
  await restart(async () => {
    await tv.getByText('Łączę z programem na laptopie…').waitFor();
    // The iframe must have been emptied before the server returns, which shows that the TV dropped
    // the old page itself.
    await tv.waitForFunction(
      () => document.querySelector('iframe')?.contentWindow?.location.href === 'about:blank',
    );
  });
  await tv.waitForFunction(() => !document.body.classList.contains('lost'));
  // Asks for the host again, because the earlier socket belonged to the server that was closed.
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  await quiz(tv).waitFor();
  await devtools.send('Page.stopScreencast');

  // With hardly any pictures the loop below would prove nothing.
  expect(seen.length).toBeGreaterThan(2);
  for (const picture of seen) {
    const { channels } = await sharp(picture).greyscale().stats();
    // The mean runs from 0 for black to 255 for white, so a picture half white and half black, at
    // about 127, already fails.
    expect(channels[0]?.mean).toBeLessThan(80);
  }
});

test('sala widzi nowy widok od razu z jego krojem pisma', async () => {
  const tv = await openTv();
  await tv.evaluate(() => {
    // Na zajętym komputerze cierpliwość telewizora skończyłaby się przed krojem.
    performance.now = () => 0;
  });
  // Half a second of delay makes a view shown too early visible: its font status would still be
  // `loading`.
  await tv.route('**/*.woff2', (route) => setTimeout(() => route.continue(), 500));
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  // Any status is a non-empty string, so this resolves as soon as the iframe is `ready`. Checking
  // every 5 ms catches the status close to that moment, before a late font could hide the mistake.
  const fonts = await tv.waitForFunction(
    () => document.querySelector<HTMLIFrameElement>('#iframe-quiz.ready')?.contentDocument?.fonts.status,
    undefined,
    { polling: 5 },
  );
  expect(await fonts.jsonValue()).toBe('loaded');
});

test('strona, która nie doszła, utknęła albo jest błędem serwera, wczytuje się sama', async () => {
  // Adres spoza tego komputera: bez HTTPS nie ma tam blokady ekranu ani pamięci stron.
  const tv = await visit(browser, 'tv', `${server.guestUrl}/favicon.svg`, SMALL);
  // Each request for the quiz page takes one entry from the front: the first is aborted, the
  // second hangs, the third gets a 503, and the fourth goes through because the list is empty.
  const troubles = ['abort', 'hang', 'error'];
  let scriptLost = false;
  // Fails the controller's own script on its first request, so the outer page has to recover
  // before it can recover its views.
  await tv.route('**/assets/screen-controller-*.js', (route) => {
    if (scriptLost) return route.continue();
    scriptLost = true;
    return route.abort();
  });
  await tv.route('**/Screen.html*', (route) => {
    const trouble = troubles.shift();
    // Zawieszoną stronę telewizor porzuca po dziesięciu sekundach swojego zegara.
    if (trouble === 'hang') {
      // The request is neither answered nor aborted, so it stays pending. Moving the page's clock
      // 10 seconds ahead spares the test the real wait.
      return tv.evaluate(() => {
        const now = performance.now.bind(performance);
        performance.now = () => now() + 10_000;
      });
    }
    if (trouble === 'abort') return route.abort();
    return trouble ? route.fulfill({ status: 503, body: 'Service Unavailable' }) : route.continue();
  });
  await tv.goto(`${server.guestUrl}/screen-controller.html`);
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  await tv.locator('#view-quiz').waitFor();
  // A view still loading must be invisible, otherwise the room would see the browser's error page.
  expect(await tv.locator('#iframe-quiz').evaluate((frame) => getComputedStyle(frame).opacity)).toBe('0');
  await quiz(tv).waitFor();
  // An empty list proves that the three failures were really met.
  expect(troubles).toEqual([]);

  // Now a quiz that already works is broken by a reload of its iframe, not by the first load.
  troubles.push('abort');
  await tv
    .locator('#iframe-quiz')
    .evaluate((frame: HTMLIFrameElement) => frame.contentWindow?.location.reload());
  // Waits until the failure has been used up; otherwise the scene from before the reload could
  // satisfy the next line.
  await expect.poll(() => troubles).toEqual([]);
  await quiz(tv).waitFor();
});

test('strona, której nie doszedł skrypt, wczytuje się sama', async () => {
  const host = await server.host();
  host.emit('screen_switch', { mode: 'welcome' });
  // The welcome mode must be in force before the TV opens, so that the quiz is first loaded by the
  // switch below.
  await next(host, 'screen_switch');
  const tv = await openTv();
  // The lookahead spares the controller's script, and `times: 1` lets the second attempt succeed.
  await tv.route(/\/assets\/screen-(?!controller).*\.js$/i, (route) => route.abort(), { times: 1 });
  await tv.locator('#view-welcome').waitFor();
  // Listening starts before the switch, so the message cannot slip past.
  const retried = tv.waitForEvent('console', (line) => line.text().includes('próbuję znowu'));
  host.emit('screen_switch', { mode: 'quiz' });
  await retried;
  await quiz(tv).waitFor();
});

test('bez laptopa quiz otwiera się z pamięci, a telewizor tę pamięć usuwa', async () => {
  const page = await openTv('/Screen.html');
  // The cache is checked once a service worker is active.
  await page.evaluate(() => navigator.serviceWorker.ready);
  expect(await page.evaluate(async () => (await caches.match('/vote.html'))?.ok)).toBe(true);
  await restart(async () => {
    // The server is down here, so the page can come just from what the browser kept.
    await page.goto(`${server.url}/Screen.html`);
    await page.locator('#scene > *').first().waitFor();
    await page.goto(`${server.url}/editor.html?quiz=wesele`);
    // Offline, the editor address must show the stored `/vote.html`, recognised by its title.
    expect(await page.title()).toBe(
      await page.evaluate(async () => {
        const copy = await (await caches.match('/vote.html'))?.text();
        return new DOMParser().parseFromString(copy ?? '', 'text/html').title;
      }),
    );
  });

  // Quiz w ramce telewizora nie może jej założyć od nowa.
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  await page.goto(`${server.url}/screen-controller.html`);
  await quiz(page).waitFor();
  // Polled because removing the registrations and caches takes place in the background.
  await expect
    .poll(() =>
      page.evaluate(async () => [
        (await navigator.serviceWorker.getRegistrations()).length,
        (await caches.keys()).length,
      ]),
    )
    .toEqual([0, 0]);
});
