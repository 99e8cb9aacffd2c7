/*
 * Drives the start page in a real browser against a fresh test server for each test, from the
 * first-steps list to updates and lost connections. One browser serves the whole run, while the
 * server and the browser contexts last for a single test. Pages open with a fake clock, and the
 * polling helper moves it two seconds at a time, so timers in the page fire without real waiting.
 * Some tests answer API calls themselves by routing them before the page loads.
 */
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Browser, Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { PATIENCE } from '../../../test/patience.ts';
import { startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
/**
 * Replaced before each test, and also inside the restart test, so helpers must read it at call
 * time.
 */
let server: TestServer;

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  server = await startTestServer();
});
// Cleans up in order: the shared flag, then every page, then the server, so no page is left
// talking to a closed server. The flag is global and would otherwise leak from the first test into
// the next ones.
afterEach(async () => {
  globalThis.tramvelaTvShown = undefined;
  await Promise.all(browser.contexts().map((device) => device.close()));
  await server.close();
});

/**
 * Starts on a blank page so that the fake clock and anything from prepare, such as routes or init
 * scripts, are in place before the start page runs its first line. Installed later, they would
 * miss its first requests and timers.
 */
async function openStart(prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
  const page = await visit(browser, 'laptop', 'about:blank', { reducedMotion: 'reduce' });
  await page.clock.install();
  await prepare?.(page);
  await page.goto(`${server.url}/start.html`);
  return page;
}

/** Strona pyta serwer co kilka sekund; test nie czeka, tylko przesuwa jej zegar. */
const soon = (shown: Locator) =>
  vi.waitUntil(
    async () =>
      (await shown.isVisible()) ||
      shown
        .page()
        .clock.fastForward(2000)
        .then(() => false),
    { ...PATIENCE, interval: 100 },
  );

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const steps = (page: Page) => page.getByRole('region', { name: 'Pierwsze kroki' });

test('nowy gospodarz idzie od strony startowej po krokach do quizu na telewizorze', async ({ skip }) => {
  const { ip } = await (await fetch(`${server.url}/api/server-info`)).json();
  // Without a network address the phone part of this scenario cannot run, so the test is skipped
  // rather than failed.
  if (ip === 'localhost') skip('bez sieci telefony nie są innymi urządzeniami');
  const page = await openStart();
  await steps(page).getByText('0/5').waitFor();

  // The wait is set up before the click, because a popup that opens before anyone listens would be
  // missed. The same pattern returns below for every new window.
  const tvOpened = page.waitForEvent('popup');
  await button(page, 'Otwórz ekran gości').click();
  const tv = await tvOpened;
  await tv.setViewportSize({ width: 640, height: 360 });
  // Na drugi ekran przenosi go program okienkowy.
  globalThis.tramvelaTvShown = true;

  const codeOpened = page.waitForEvent('popup');
  await steps(page).getByText('Pokaż kod QR').click();
  const code = await codeOpened;
  await code.getByAltText('QR', { exact: true }).waitFor();
  await code.close();
  const { url } = await (await fetch(`${server.url}/api/admin-pwa-qr`)).json();
  const phone = await visit(browser, 'phone', url, { ignoreHTTPSErrors: true, deviceScaleFactor: 1 });
  await soon(page.getByText('Admin połączony'));
  await page.getByTitle(/^Siła sygnału Wi‑Fi: [1-5]\/5$/).waitFor();
  await button(phone, /Quiz/).first().tap();
  await tv.locator('#view-quiz').waitFor();
  await tv.close();
  // Three steps are done by now: the screen was shown, the admin phone connected and a quiz
  // started.
  await soon(steps(page).getByText('3/5'));

  const guest = await visit(browser, 'phone', `http://${ip}:${server.port}/vote.html`, {
    deviceScaleFactor: 1,
  });
  await guest.getByRole('textbox').fill('Wujek Staszek');
  await guest.keyboard.press('Enter');
  // The guest joining makes four of five, and the list already calls itself ready: the reply's
  // allDone does not need every step, as the 4/5 further down shows.
  await soon(steps(page).getByText('Gotowe – możesz grać! 🎉'));

  // Waits for the reply together with the click. A reload straight after the click could cut off
  // the dismiss request, and the list would come back.
  await Promise.all([page.waitForResponse('**/first-steps/dismiss'), button(page, 'Zamknij').click()]);
  await page.reload();
  // count() does not wait, so the test first waits for a text that proves the page has drawn and
  // polled.
  await page.getByText('Admin połączony').waitFor();
  expect(await steps(page).count()).toBe(0);
  const again = async () => {
    await page.locator('#gear').click();
    await button(page, '🚀 Pierwsze kroki').first().click();
  };
  await again();
  // The figure sits inside the heading button, so clicking it folds the list. Asking for the list
  // again must then unfold it, or the text awaited next would stay hidden.
  await steps(page).getByText('4/5').click();
  await again();
  await steps(page).getByText('Gotowe').waitFor();
});

test('kafelki prowadzą tylko do stron, które są', async () => {
  const page = await openStart();
  // Only links in main and footer are collected, which leaves out the mailto link in the contact
  // window and the guides in the gear menu.
  const addresses = await page
    .locator('main a, footer a')
    .evaluateAll((links) => links.map((link) => (link as HTMLAnchorElement).href));
  // Guards against an empty list, for which the loop below would pass without checking anything.
  expect(addresses).toContain(`${server.url}/editor.html`);
  for (const address of addresses) expect((await fetch(address)).status, address).toBe(200);
});

test('panel otwarty kafelkiem w oknie strony startowej ma drogę powrotną, a w osobnym oknie nie', async () => {
  const page = await openStart();
  await page.getByRole('link', { name: 'Zazov Uvozi' }).click();
  await page.getByRole('link', { name: '‹ Start' }).click();
  // The tile above opened in the same window, but this footer link has a target of its own, so the
  // panel arrives as a popup.
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'Panel na komputerze' }).click();
  const panel = await opened;
  await panel.getByTitle('Co jest teraz na TV').waitFor();
  expect(await panel.getByRole('link', { name: '‹ Start' }).count()).toBe(0);
});

test('w zwykłej przeglądarce telewizor jest osobnym oknem, także gdy ktoś je zamknie', async () => {
  const page = await openStart();
  // The button starts as switched on, so the first click switches the screen off and the second
  // one opens the window.
  await button(page, '🖥️ Ekran włączony').click();
  const opened = page.waitForEvent('popup');
  await button(page, '🖥️ Ekran wyłączony').click();
  const tv = await opened;
  // Waiting for the commit is enough: the address matters here, not whether the TV page has
  // finished loading.
  await tv.waitForURL('**/screen-controller.html', { waitUntil: 'commit' });
  await button(page, '🖥️ Ekran włączony').waitFor();
  await tv.close();
  // The closed window is noticed only after some time on the page's clock, hence the polling
  // helper.
  await soon(button(page, '🖥️ Ekran wyłączony'));
});

test('przeniesienie na projektor mówi, co się stało', async () => {
  const page = await openStart();
  // Covers success, a refusal with its own text, and a reply that is not JSON. The display index
  // counts from zero, so index 1 of 2 is announced as monitor 2 of 2.
  for (const [reply, message] of [
    [{ json: { ok: true, displayIndex: 1, displayCount: 2 } }, /^Ekran TV przeniesiony na monitor 2 z 2\.$/],
    [{ json: { ok: false, error: 'Podłącz drugi monitor.' } }, /^Podłącz drugi monitor\.$/],
    [{ status: 502, body: '<html>' }, /^Funkcja dostępna w aplikacji Tramvela Quiz/],
  ] as const) {
    // Each round adds another route for the same address; Playwright uses the newest match, so the
    // current reply wins.
    await page.route('**/move-screen-to-projector', (route) => route.fulfill(reply));
    await page.locator('#gear').click();
    // An alert blocks the page until it is accepted, so the handler must be ready before the click
    // or the click would hang.
    const alerted = page.waitForEvent('dialog').then(async (dialog) => {
      await dialog.accept();
      return dialog.message();
    });
    await button(page, '📺 Przenieś ekran TV na projektor').click();
    expect(await alerted).toMatch(message);
  }
});

test('nowa wersja: wiadomość, postęp pobierania i gotowy plik', async () => {
  // The routes below read these variables at each request, so assigning a new value changes what
  // the page hears next. While check is undefined, the update check fails as if there were no
  // connection.
  let status: object = { status: 'downloading' };
  let shownFile = 0;
  let check: object | undefined;
  const page = await openStart(async (page) => {
    await page.route('**/api/check-updates', (route) =>
      check ? route.fulfill({ json: check }) : route.abort(),
    );
    await page.route('**/api/download-update', (route) => route.fulfill({ json: { ok: true } }));
    await page.route('**/api/update-status', (route) => route.fulfill({ json: status }));
    await page.route('**/api/install-update', (route) => {
      shownFile++;
      return route.fulfill({ json: { ok: true } });
    });
  });
  await page.getByText('Tramvela Quiz v').waitFor();
  // Nobody has pressed the button yet, so no result may be showing.
  expect(await page.locator('.update-result').count()).toBe(0);
  await button(page, '🔍 Sprawdź aktualizacje').click();
  await page.getByText('Nie można sprawdzić aktualizacji.').waitFor();
  check = { available: true, version: '1.2.0', changelog: 'Nowe:\n<b>kamera</b>' };
  await button(page, '🔍 Sprawdź aktualizacje').click();
  // The tags must appear as plain characters, which proves the changelog is not inserted as
  // markup.
  await page.getByText('<b>kamera</b>').waitFor();
  await button(page, 'Pobierz nową wersję 1.2.0').click();
  // The status has no percent yet, so the exact match makes sure that no number is shown.
  await soon(page.getByText('Pobieranie…', { exact: true }));
  status = { status: 'error', error: 'timeout' };
  await soon(page.getByText('timeout'));
  // Set before the second click, so the new download does not meet the old error status.
  status = { status: 'downloading', percent: 40 };
  await button(page, 'Pobierz nową wersję 1.2.0').click();
  await soon(page.getByText('Pobieranie… 40%'));
  // Okno z wiadomością można zamknąć; plik i tak da o sobie znać.
  await page.keyboard.press('Escape');
  status = { status: 'ready', fileName: 'Tramvela.Quiz.Setup.1.2.0.exe' };
  await soon(page.getByText('Plik Tramvela.Quiz.Setup.1.2.0.exe jest w folderze Pobrane.'));
  await page.keyboard.press('Escape');
  await button(page, 'Pokaż plik').click();
  // The counter grows in the route handler, which may run after the click has returned.
  await expect.poll(() => shownFile).toBe(1);
});

test('ostrzeżenie o braku sieci znika, gdy program pozna swój adres', async () => {
  let ip = 'localhost';
  const page = await openStart(async (page) => {
    // Pins the browser's own network state to online, so the warning depends only on the address
    // from the server.
    await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: true }));
    await page.route('**/api/server-info', (route) => route.fulfill({ json: { ip } }));
  });
  await page.getByText('Laptop nie jest w żadnej sieci').waitFor();
  ip = '10.0.0.7';
  // Każda zmiana kodów niesie tę samą wiadomość, co nowy adres.
  (await server.host()).emit('tv_qr_toggle', { key: 'local' });
  await page.getByText('Ten laptop prowadzi imprezę').waitFor();
});

test('gdy program zamilknie, strona gaśnie, i wraca razem z nim', async () => {
  const page = await openStart();
  await page.getByText(/^Tramvela Quiz v\d/).waitFor();
  // Port and data folder are kept from the old server: the open page can reconnect only if the new
  // one answers at the same address.
  const { port, dataDir } = server;
  await server.close({ keepData: true });
  await soon(page.getByText('Program nie odpowiada'));
  // The tiles are not just covered: they are not rendered at all while the program is silent.
  expect(await page.getByText('Edytor quizu').count()).toBe(0);
  // Stored in the shared variable so that the cleanup closes this second server.
  server = await startTestServer({ port, dataDir });
  await soon(page.getByText('Edytor quizu'));
});

test('z dysku otwiera się tylko ostrzeżenie', async () => {
  const page = await (await browser.newContext()).newPage();
  // Needs the built pages on disk. It opens through a file address, so no server takes part.
  await page.goto(pathToFileURL(resolve('build/pages/start.html')).href);
  await page.getByText('Strona musi być otwarta przez serwer.').waitFor();
  expect(await page.title()).toBe('Tramvela Quiz');
  expect(await page.locator('script').count()).toBe(0);
});
