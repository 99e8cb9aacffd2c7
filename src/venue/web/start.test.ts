import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(async () => {
  globalThis.tramvelaTvShown = undefined;
  await Promise.all(browser.contexts().map((device) => device.close()));
  await server.close();
});

const openStart = () => visit(browser, 'laptop', `${server.url}/start.html`);
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const steps = (page: Page) => page.getByRole('region', { name: 'Pierwsze kroki' });

test('nowy gospodarz idzie od strony startowej po krokach do quizu na telewizorze', async ({ skip }) => {
  const { ip } = await (await fetch(`${server.url}/api/server-info`)).json();
  if (ip === 'localhost') skip('bez sieci telefony nie są innymi urządzeniami');
  const page = await openStart();
  await steps(page).getByText('0/4').waitFor();

  const tvOpened = page.waitForEvent('popup');
  await button(page, 'Otwórz ekran gości').click();
  const tv = await tvOpened;
  // Na drugi ekran przenosi go program okienkowy.
  globalThis.tramvelaTvShown = true;

  const codeOpened = page.waitForEvent('popup');
  await steps(page).getByText('Pokaż kod QR').click();
  await (await codeOpened).getByAltText('QR', { exact: true }).waitFor();
  const { url } = await (await fetch(`${server.url}/api/admin-pwa-qr`)).json();
  const phone = await visit(browser, 'phone', url, { ignoreHTTPSErrors: true });
  await page.getByText('Admin połączony').waitFor();
  await page.getByTitle(/^Siła sygnału Wi‑Fi: [1-5]\/5$/).waitFor();
  await button(phone, /Quiz/).first().tap();
  await tv.locator('#iframe-quiz.ready').waitFor();
  await steps(page).getByText('3/4').waitFor();

  const guest = await visit(browser, 'phone', `http://${ip}:${server.port}/vote.html`);
  await guest.getByRole('textbox').fill('Wujek Staszek');
  await guest.keyboard.press('Enter');
  await steps(page).getByText('Gotowe – możesz grać! 🎉').waitFor();

  await button(page, 'Zamknij').click();
  await page.reload();
  await page.getByText('Admin połączony').waitFor();
  expect(await steps(page).count()).toBe(0);
  await page.locator('#gear').click();
  await button(page, '🚀 Pierwsze kroki').click();
  await steps(page).getByText('4/4').waitFor();
}, 60_000);

test('kafelki prowadzą tylko do stron, które są', async () => {
  const page = await openStart();
  const addresses = await page
    .locator('main a, footer a')
    .evaluateAll((links) => links.map((link) => (link as HTMLAnchorElement).href));
  expect(addresses).toContain(`${server.url}/editor.html`);
  for (const address of addresses) expect((await fetch(address)).status, address).toBe(200);
});

test('w zwykłej przeglądarce telewizor jest osobnym oknem, także gdy ktoś je zamknie', async () => {
  const page = await openStart();
  await button(page, '🖥️ Ekran włączony').click();
  const opened = page.waitForEvent('popup');
  await button(page, '🖥️ Ekran wyłączony').click();
  const tv = await opened;
  expect(new URL(tv.url()).pathname).toBe('/screen-controller.html');
  await button(page, '🖥️ Ekran włączony').waitFor();
  await tv.close();
  await button(page, '🖥️ Ekran wyłączony').waitFor();
});

test('przeniesienie na projektor mówi, co się stało', async () => {
  const page = await openStart();
  for (const [reply, message] of [
    [{ json: { ok: true, displayIndex: 1, displayCount: 2 } }, /^Ekran TV przeniesiony na monitor 2 z 2\.$/],
    [{ json: { ok: false, error: 'Podłącz drugi monitor.' } }, /^Podłącz drugi monitor\.$/],
    [{ status: 502, body: '<html>' }, /^Funkcja dostępna w aplikacji Tramvela Quiz/],
  ] as const) {
    await page.route('**/move-screen-to-projector', (route) => route.fulfill(reply));
    await page.locator('#gear').click();
    const alerted = page.waitForEvent('dialog');
    void button(page, '📺 Przenieś ekran TV na projektor').click();
    const dialog = await alerted;
    expect(dialog.message()).toMatch(message);
    await dialog.accept();
  }
});

test('nowa wersja: wiadomość, postęp pobierania i gotowy plik', async () => {
  const page = await (await browser.newContext()).newPage();
  let status: object = { status: 'downloading' };
  let shownFile = 0;
  await page.route('**/api/check-updates', (route) =>
    route.fulfill({ json: { available: true, version: '1.2.0', changelog: 'Nowe:\n<b>kamera</b>' } }),
  );
  await page.route('**/api/download-update', (route) => route.fulfill({ json: { ok: true } }));
  await page.route('**/api/update-status', (route) => route.fulfill({ json: status }));
  await page.route('**/api/install-update', (route) => {
    shownFile++;
    return route.fulfill({ json: { ok: true } });
  });
  await page.goto(`${server.url}/start.html`);
  await page.getByText('<b>kamera</b>').waitFor();
  await button(page, 'Pobierz nową wersję 1.2.0').click();
  await page.getByText('Pobieranie…', { exact: true }).waitFor();
  status = { status: 'error', error: 'timeout' };
  await page.getByText('timeout').waitFor();
  status = { status: 'downloading', percent: 40 };
  await button(page, 'Pobierz nową wersję 1.2.0').click();
  await page.getByText('Pobieranie… 40%').waitFor();
  // Okno z wiadomością można zamknąć; plik i tak da o sobie znać.
  await page.keyboard.press('Escape');
  status = { status: 'ready', fileName: 'Tramvela.Quiz.Setup.1.2.0.exe' };
  await page.getByText('Plik Tramvela.Quiz.Setup.1.2.0.exe jest w folderze Pobrane.').waitFor();
  await page.keyboard.press('Escape');
  await button(page, 'Pokaż plik').click();
  await expect.poll(() => shownFile).toBe(1);
});

test('gdy program zamilknie, strona gaśnie, i wraca razem z nim', async () => {
  const page = await openStart();
  await page.getByText('Edytor quizu').waitFor();
  const { port, dataDir } = server;
  await server.close({ keepData: true });
  await page.getByText('Program nie odpowiada').waitFor();
  expect(await page.getByText('Edytor quizu').count()).toBe(0);
  server = await startTestServer({ port, dataDir });
  await page.getByText('Edytor quizu').waitFor();
});

test('z dysku otwiera się tylko ostrzeżenie', async () => {
  const page = await (await browser.newContext()).newPage();
  await page.goto(pathToFileURL(resolve('build/pages/start.html')).href);
  await page.getByText('Strona musi być otwarta przez serwer.').waitFor();
  expect(await page.title()).toBe('Tramvela Quiz');
  expect(await page.locator('script').count()).toBe(0);
});
