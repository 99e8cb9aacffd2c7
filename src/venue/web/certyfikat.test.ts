/*
 * Opens the certificate page in a real browser against an HTTP and an HTTPS server that share one
 * app. Each test shapes the device through its browser context, then waits for the text that a
 * guest would read. The program's data goes to a temporary folder, removed at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import express from 'express';
import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser } from '../../../test/browser.ts';
import { listenLocally } from '../../../test/http.ts';
import { certificateRoutes } from '../../core/server/certificates/certificate-routes.ts';
import { loadHttpsCerts } from '../../core/server/certificates/https-certs.ts';
import { staticFolders } from '../../core/server/pages/pages.ts';
import { settlePlaces } from '../../core/server/storage/places.ts';

let browser: Browser;
let servers: Server[];
let http: string;
let https: string;
/**
 * Made while the module loads, so it exists before beforeAll passes it on.
 */
const dataDir = mkdtempSync(join(tmpdir(), 'tramvela-certyfikat-'));

async function listen(server: Server): Promise<string> {
  // Gives host and port together, such as localhost:50000; visit later splits the port off at the
  // colon.
  return `localhost:${await listenLocally(server)}`;
}

beforeAll(async () => {
  browser = await openBrowser();
  // The override follows the spread, so it wins over a data folder already set in the environment.
  const places = settlePlaces({ ...process.env, TRAMVELA_DATA_DIR: dataDir });
  const certs = loadHttpsCerts(places);
  const app = express().use(
    certificateRoutes(certs, places),
    staticFolders(places, () => false),
  );
  app.get('/api/ping', (_req, res) => res.json({ ok: true }));
  // HTTP comes first and HTTPS second; the destructuring below relies on that order.
  servers = [createServer(app), createHttpsServer(certs.options ?? {}, app)];
  [http, https] = (await Promise.all(servers.map(listen))) as [string, string];
});
// Closes the pages of a finished test, so their timers and requests do not run on into the next
// one.
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(async () => {
  await browser.close();
  for (const server of servers) server.close();
  rmSync(dataDir, { recursive: true });
});

/** Otwiera stronę na urządzeniu; próbne połączenie trafia na port tego testu zamiast 3443. */
async function visit(device: BrowserContextOptions, prepare = async (_page: Page) => {}): Promise<Page> {
  const page = await (await browser.newContext(device)).newPage();
  await page.route('**/api/certyfikat', async (route) => {
    const status = await (await route.fetch()).json();
    await route.fulfill({ json: { ...status, httpsPort: Number(https.split(':')[1]) } });
  });
  // Playwright asks the route added last first, so a test's own answer for the same address
  // overrides the one above.
  await prepare(page);
  await page.goto(`http://${http}/certyfikat`);
  return page;
}

const reads = (page: Page, text: string) => page.getByText(text).waitFor();

test('strona mówi, czy to urządzenie ufa programowi', async () => {
  const stranger = await visit({});
  await reads(stranger, '⚠️ To urządzenie jeszcze nie ufa programowi — wykonaj kroki poniżej (raz).');
  // A SHA-256 digest has 32 bytes: 31 pairs with a colon and one without.
  expect(await stranger.locator('code').textContent()).toMatch(/^([0-9A-F]{2}:){31}[0-9A-F]{2}$/);

  // Ignoring certificate errors plays the part of a device that has the certificate installed.
  const trusting = await visit({ ignoreHTTPSErrors: true });
  await reads(trusting, '✅ To urządzenie już ufa programowi.');
  const panel = trusting.getByRole('link', { name: 'Otwórz panel (HTTPS)' });
  expect(await panel.getAttribute('href')).toBe(`https://${https}/admin-pwa.html`);

  await trusting.goto(`https://${https}/certyfikat`);
  await reads(
    trusting,
    '✅ To urządzenie ufa programowi — ta strona otworzyła się przez HTTPS bez ostrzeżenia.',
  );
});

test('bez odpowiedzi przez 6 s urządzenie uchodzi za nieufające', async () => {
  const page = await visit({}, async (page) => {
    // With the page's clock paused, its timers move only through runFor, so the 6 s pass at once
    // and at a known moment.
    await page.clock.install({ time: 0 });
    await page.clock.pauseAt(60_000);
    // The handler never answers, so the probe hangs instead of failing and only the time limit can
    // decide.
    await page.route('**/api/ping*', () => {});
  });
  // The page adds the fingerprint in the same turn in which it starts the probe and its timer.
  // Once it shows, runFor cannot run before the timer exists.
  await page.locator('code').waitFor();
  await reads(page, 'Sprawdzam, czy to urządzenie już ufa…');
  await page.clock.runFor(6000);
  await reads(page, '⚠️ To urządzenie jeszcze nie ufa programowi');
});

test('bez urzędu i bez połączenia strona mówi to wprost', async () => {
  const without = await visit({}, (page) =>
    page.route('**/api/certyfikat', (route) => route.fulfill({ json: { available: false } })).then(() => {}),
  );
  await reads(without, 'Certyfikat lokalny nie jest dostępny w tej wersji programu.');

  // An aborted request makes fetch reject, unlike the valid answer above that says no certificate
  // is available.
  const offline = await visit({}, (page) =>
    page.route('**/api/certyfikat', (route) => route.abort()).then(() => {}),
  );
  await reads(offline, 'Nie udało się połączyć z programem.');
});

/**
 * Shared by two rows below, where touch alone tells the iPad from the Mac.
 */
const MAC =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.0 Safari/605.1.15';
test.each([
  ['iPhone', 'iPhone / iPad', 'Mozilla/5.0 (iPhone; CPU iPhone OS 15_0 like Mac OS X) Safari/604.1', true],
  ['iPad udający Maca', 'iPhone / iPad', MAC, true],
  ['Mac', 'Mac', MAC, false],
  ['tablet', 'Android', 'Mozilla/5.0 (Linux; Android 9; SM-T510) Chrome/81.0.4044.138', true],
  ['laptop', 'Windows', 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/130.0.0.0', false],
  ['nieznany system', 'Android', 'Mozilla/5.0 (X11; Linux x86_64) Firefox/130.0', false],
])('%s dostaje instrukcję „%s”', async (_device, name, userAgent, hasTouch) => {
  const page = await visit({ userAgent, hasTouch });
  // Comparing the whole list also proves that no second tab is pressed.
  expect(await page.locator('.tabs [aria-pressed=true]').allTextContents()).toEqual([name]);
  expect(await page.locator('section:visible').count()).toBe(1);
  // The guess is only a starting point: another guide can still be picked by hand.
  await page.getByRole('button', { name: 'Windows' }).click();
  expect(await page.locator('section:visible').textContent()).toContain('Zaufane główne urzędy certyfikacji');
});
