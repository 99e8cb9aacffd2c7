/*
 * Plants a file with broken JSON for each editor that can open stored files, opens it as a host
 * would and waits for the Polish message. A separate test drops an image into a text import. The
 * browser and server are shared by the tests, while each page gets its own context, closed
 * afterwards.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from './browser.ts';
import { EDITORS } from './editor-cases.ts';
import { storeFile } from './music.ts';
import { startTestServer, type TestServer } from './server.ts';

let browser: Browser;
let server: TestServer;

beforeAll(async () => {
  [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
});
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([browser.close(), server.close()]));

/**
 * Cut off inside a string, so parsing it as JSON must fail.
 */
const BROKEN = '{"questions": [{"question": "Urwan';
const byLabel = (label: string) => (page: Page) => page.getByLabel(label).selectOption('cudzy');

/**
 * Replaces the `wczytanie` step from `EDITORS` where that step is absent or would not choose
 * `cudzy` by name. Keys must equal the editor names there.
 */
const OPENING: Record<string, (page: Page) => Promise<unknown>> = {
  'Ovra Sampler': byLabel('Zestaw (konfiguracja):'),
  Kolvator: byLabel('Lista:'),
  async 'Studio pytań'(page) {
    await page.getByLabel('Zapisane zestawy').selectOption('cudzy.json');
    await page.getByRole('button', { name: 'Wczytaj', exact: true }).click();
  },
};

const withFiles = Object.entries(EDITORS).flatMap(([name, { address, taken, replacing }]) =>
  taken ? [[name, address, taken.file, OPENING[name] ?? replacing?.wczytanie] as const] : [],
);

test.each(withFiles)('%s: o uszkodzonym pliku mówi po polsku', async (_, address, file, open) => {
  // Stored before the visit, so the file is already there when the page asks for its list.
  storeFile(server.dataDir, file, BROKEN);
  const page = await visit(browser, 'laptop', server.url + address, {
    viewport: { width: 720, height: 800 },
  });
  // Lista plików bywa złożona.
  await page.evaluate(() => {
    for (const fold of document.querySelectorAll('details')) fold.open = true;
  });
  await open?.(page);
  await page.getByText('jest uszkodzony').first().waitFor();
});

test('zdjęcie wrzucone do „Studia pytań” nie staje w polu tekstu', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/ai-editor.html?mode=quiz`);
  // Waiting starts before the click; otherwise the chooser could open before anyone listens.
  const chooser = page.waitForEvent('filechooser');
  await page.getByText('Upuść plik albo kliknij').click();
  await (await chooser).setFiles('docs/tv.webp');
  await page.getByText('W pliku „tv.webp” nie ma tekstu.').waitFor();
  const texts = page
    .locator('textarea')
    .evaluateAll((all) => all.map((one) => (one as HTMLTextAreaElement).value));
  // Joining gives an empty string only if all the text areas are empty.
  expect((await texts).join('')).toBe('');
});
