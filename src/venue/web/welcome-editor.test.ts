/*
 * Checks the welcome editor and the TV together, through a real server and two browser pages.
 * Before each test a fresh server is switched to the welcome view and both pages are opened; the
 * tests then work the editor, or send events as the host, and look at what the TV shows. Since
 * changes travel through the server, most expectations wait or poll.
 */
import type { Browser, Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { next, startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;
let tv: Page;
let editor: Page;

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

beforeEach(async () => {
  server = await startTestServer();
  const host = await server.host();
  host.emit('screen_switch', { mode: 'welcome' });
  // Waiting for the event to come back ensures the server has handled the switch before the pages
  // join.
  await next(host, 'screen_switch');
  [tv, editor] = await Promise.all([
    visit(browser, 'tv', `${server.url}/screen-controller.html`),
    visit(browser, 'laptop', `${server.url}/welcome-editor.html`),
  ]);
  await editor.getByText('Połączono').waitFor();
});
afterEach(async () => {
  await Promise.all(browser.contexts().map((device) => device.close()));
  // The variable is read at this point, so a test that restarts the server leaves its replacement
  // here to be closed.
  await server.close();
});

const words = (page: Page) => page.getByLabel(/Tekst powitalny/);
/**
 * Text without a box counts as lying at 0 with no height, so a poll for a lower position simply
 * tries again instead of throwing.
 */
const place = async (text: string) =>
  tv
    .getByText(text)
    .boundingBox()
    .then((box) => box ?? { y: 0, height: 0 });

test('co gospodarz ułoży w edytorze, to widzi sala', async () => {
  await words(editor).fill('  Basia i Tomek\nzapraszają ');
  // Typing alone sends nothing to the TV; the words go out with the button.
  expect(await tv.getByText('Basia i Tomek').count()).toBe(0);
  await editor.getByRole('button', { name: 'Zastosuj na ekranie' }).click();
  const text = tv.getByText('Basia i Tomek');
  await text.waitFor();
  // The outer spaces are trimmed, the line break stays, and the single-letter 'i' is tied to the
  // next word by a non-breaking space so that it cannot end a line.
  expect(await text.innerText()).toBe('Basia i\u00a0Tomek\nzapraszają');
  await tv.getByAltText('Tramvela Quiz').last().waitFor();

  await editor.getByRole('button', { name: 'Dół' }).click();
  // The screen is 1080 pixels high, so a top edge below 540 lies in the lower half.
  await expect.poll(async () => (await place('Basia i Tomek')).y).toBeGreaterThan(540);
  await editor.getByLabel('Kolor tekstu:').fill('#ffc53d');
  // The browser reports the colour in decimal: ff is 255, c5 is 197 and 3d is 61.
  await expect.poll(() => text.evaluate((shown) => getComputedStyle(shown).color)).toBe('rgb(255, 197, 61)');
  await editor.getByLabel(/Logo Tramvela/).uncheck();
  await expect.poll(() => tv.locator('#view-welcome').getByAltText('Tramvela Quiz').count()).toBe(0);

  const photo = await sharp({ create: { width: 64, height: 36, channels: 3, background: '#c33' } })
    .png()
    .toBuffer();
  await editor
    .locator('input[type=file]')
    .setInputFiles({ name: 'my.png', mimeType: 'image/png', buffer: photo });
  const picture = tv.locator('#view-welcome img');
  // A natural width of 64 shows that the TV has decoded this very picture, not merely received an
  // img element.
  await expect.poll(() => picture.evaluate((shown: HTMLImageElement) => shown.naturalWidth)).toBe(64);
  await editor.getByAltText('Wybrany obrazek').waitFor();

  // Dwa edytory pokazują to samo, a zmiana z drugiego nie gubi reszty.
  const phone = await visit(browser, 'phone', `${server.url}/welcome-editor.html`);
  await expect.poll(() => words(phone).inputValue()).toBe('Basia i Tomek\nzapraszają');
  await phone.getByLabel('Rozmiar czcionki:').selectOption('Duży');
  await expect.poll(() => editor.getByLabel('Rozmiar czcionki:').inputValue()).toBe('large');
});

test('długie życzenia mieszczą się na ekranie', async () => {
  await editor.getByLabel('Rozmiar czcionki:').selectOption('Duży');
  await words(editor).fill('Kochani Goście, dziękujemy, że jesteście dziś z nami! '.repeat(8));
  await editor.getByRole('button', { name: 'Zastosuj na ekranie' }).click();
  const text = tv.getByText('Kochani Goście');
  await text.waitFor();
  // Equal heights mean nothing is cut off inside the text box; the checks below make sure the box
  // itself does not leave the screen.
  expect(await text.evaluate((shown) => shown.scrollHeight - shown.clientHeight)).toBeLessThanOrEqual(0);
  const { y, height } = await place('Kochani Goście');
  expect(y).toBeGreaterThanOrEqual(0);
  expect(y + height).toBeLessThanOrEqual(1080);
});

test('zdjęcie, którego nie ma, nie zostawia ikony błędu, a edytor mówi, gdy sala widzi co innego', async () => {
  const host = await server.host();
  host.emit('welcome_update', { imageUrl: '/uploads/nie-ma.jpg' });
  // A hidden element never becomes visible, so the wait is for its presence in the document.
  await tv.locator('.welcome-picture[hidden]').waitFor({ state: 'attached' });
  const elsewhere = editor.getByText('Telewizor pokazuje teraz co innego');
  expect(await elsewhere.isVisible()).toBe(false);
  host.emit('screen_switch', { mode: 'camera' });
  await elsewhere.waitFor();
  // Pierwsze powitanie wejdzie na telewizor już swoim krojem.
  const hasFont = () => tv.evaluate(() => document.fonts.check('800 1em Bricolage', 'Miło Was gościć'));
  // The TV is on the camera now and has shown no greeting yet, so the font is not loaded. The text
  // update alone must bring it in, before the welcome view returns.
  expect(await hasFont()).toBe(false);
  host.emit('welcome_update', { text: 'Miło Was gościć' });
  await expect.poll(hasFont).toBe(true);
});

test('odmowa wgrania mówi dlaczego', async () => {
  // The refusal is answered in the browser, so the one-byte file never reaches the server.
  await editor.route('**/upload', (route) =>
    route.fulfill({ status: 413, json: { error: 'Plik jest za duży' } }),
  );
  await editor
    .locator('input[type=file]')
    .setInputFiles({ name: 'my.png', mimeType: 'image/png', buffer: Buffer.from('x') });
  await editor.getByText('Błąd: Plik jest za duży').waitFor();
  // The button has its usual label again, so the host can choose another file.
  await editor.getByRole('button', { name: '📁 Wybierz plik' }).waitFor();
});

test('po ponownym uruchomieniu programu ekran jest pusty, a edytor znowu nim steruje', async () => {
  await words(editor).fill('Wesele z soboty');
  // Choosing a position sends the typed words as well, with no press of the apply button.
  await editor.getByRole('button', { name: 'Dół' }).click();
  await tv.getByText('Wesele z soboty').waitFor();

  const { port, dataDir } = server;
  await server.close({ keepData: true });
  await editor.getByText('Brak połączenia').waitFor();
  // The same port lets the open pages reconnect by themselves, and the same data directory makes
  // this a restart rather than a new installation.
  server = await startTestServer({ port, dataDir });
  const host = await server.host();
  host.emit('screen_switch', { mode: 'welcome' });
  await editor.getByText('Połączono').waitFor();
  // The greeting does not outlive the server even though its data was kept: the editor is emptied
  // and the TV drops the old words.
  await expect.poll(() => words(editor).inputValue()).toBe('');
  await tv.getByText('Wesele z soboty').waitFor({ state: 'detached' });
  await words(editor).fill('Witamy znowu');
  await editor.getByRole('button', { name: 'Góra' }).click();
  await tv.getByText('Witamy znowu').waitFor();
});
