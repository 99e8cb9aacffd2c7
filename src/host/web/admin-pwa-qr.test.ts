/*
 * Checks the page that shows the QR code for the phone panel: what it prints for a good reply,
 * what it says for bad ones, and how its back link closes the window. The good reply comes from
 * the real server, while the bad ones are put in place of the endpoint's answer inside the
 * browser.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;

beforeAll(async () => {
  [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
});
afterAll(async () => {
  await browser.close();
  await server.close();
});

const open = () => visit(browser, 'laptop', `${server.url}/admin-pwa-qr.html`);

test('kod z kluczem otwiera panel, a wypisany obok adres klucza nie zdradza', async () => {
  const { url, certUrl } = await (await fetch(`${server.url}/api/admin-pwa-qr`)).json();
  // The key travels in the fragment as 32 hex digits; the last check of this test looks for the
  // same marker in the visible text.
  expect(url).toMatch(/#k=[0-9a-f]{32}$/);
  const page = await open();
  await page.getByAltText('QR', { exact: true }).waitFor();
  await page.getByAltText('QR certyfikatu').waitFor();
  const text = await page.locator('main').innerText();
  expect(text).toContain(`HTTPS · port ${server.httpsPort}`);
  expect(text).toContain(certUrl);
  // The address must be printed up to the '#', so the page stays usable for someone who types it
  // by hand.
  expect(text).toContain(url.split('#')[0]);
  expect(text).not.toContain('k=');
});

test.each([
  [
    'bez HTTPS i z wygasłym certyfikatem',
    {
      status: 200,
      json: {
        qrCode: 'data:,',
        url: 'http://10.0.0.2:3000/admin-pwa.html',
        certExpired: true,
        certQr: 'data:,',
      },
    },
    ['HTTP — ekran może gasnąć', 'Certyfikat HTTPS wygasł'],
  ],
  [
    'gdy kodu nie da się zrobić',
    { status: 500, json: { error: 'Nie udało się wygenerować QR' } },
    ['Nie udało się wygenerować QR'],
  ],
  ['gdy odpowiedź jest popsuta', { status: 502, body: '<html>' }, ['Błąd połączenia: ']],
])('%s strona mówi to wprost', async (_when, reply, expected) => {
  const page = await (await browser.newContext()).newPage();
  // The route has to be in place before the page opens, because the page asks for the code as soon
  // as it loads.
  await page.route('**/api/admin-pwa-qr', (route) => route.fulfill(reply));
  await page.goto(`${server.url}/admin-pwa-qr.html`);
  for (const text of expected) await page.getByText(text).waitFor();
  // None of the three replies may show the certificate code, not even the first one, which does
  // carry a certQr value: without HTTPS that block stays out.
  expect(await page.getByAltText('QR certyfikatu').count()).toBe(0);
});

test('„Powrót” zamyka okno z kodem, zamiast otwierać w nim drugą stronę startową', async () => {
  const start = await visit(browser, 'laptop', `${server.url}/start.html`);
  // Both waits, for the new window and for its closing, start before the click that causes them,
  // so a fast event is not missed.
  const opened = start.context().waitForEvent('page');
  await start.getByRole('link', { name: 'Panel na telefonie' }).click();
  const code = await opened;
  const back = code.getByText('Powrót do wyboru trybu');
  const closed = code.waitForEvent('close');
  // Okno potrafi zniknąć, zanim zwykłe kliknięcie zdąży się skończyć.
  await back.evaluate((link: HTMLElement) => void setTimeout(() => link.click()));
  await closed;
  // Just the original start page may remain, which rules out a second one opened by the link.
  expect(start.context().pages()).toEqual([start]);
});
