/*
 * Drives the admin panel in a real browser against a test server and checks which messages a touch
 * gesture turns into, and how the font size is read from storage and spreads between open pages.
 * One page, opened once before the tests, serves them all and gathers incoming message types in
 * `window.gestures`. The font test reloads that page, which drops the collecting listener, so it
 * has to run after the gesture cases.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;
let page: Page;

beforeAll(async () => {
  [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
  // `pwa=1` makes the panel act as framed although it is the top window, so `window.parent` is the
  // page itself and forwarded gestures come back to it.
  page = await visit(browser, 'phone', `${server.url}/admin.html?pwa=1`);
  await page.evaluate(() => {
    Object.assign(window, { gestures: [] });
    addEventListener('message', ({ data }) =>
      (window as unknown as { gestures: string[] }).gestures.push(data.type),
    );
  });
});
afterAll(async () => {
  await browser.close();
  await server.close();
});

type Point = [x: number, y: number];
const fingers = (count: number, [x, y]: Point) =>
  Array.from({ length: count }, (_, id) => ({ x: x + 40 * id, y, id }));

test.each<[string, number, Point, Point, number, string[]]>([
  ['jednym palcem w prawo', 1, [40, 500], [150, 520], 0, ['tramvela_pwa_swipe_right']],
  ['w prawo, ale też mocno w dół', 1, [40, 500], [140, 560], 0, []],
  ['w prawo za wolno', 1, [40, 500], [150, 520], 850, []],
  ['od pola tekstowego', 1, [100, 0], [250, 0], 0, []],
  ['trzema palcami w bok', 3, [150, 500], [79, 500], 0, ['tramvela_pwa_three_swipe']],
  ['trzema palcami za krótko', 3, [150, 500], [85, 500], 0, []],
])('gest nad ramką: %s', async (what, count, from, to, holdMs, expected) => {
  // Wysokość liczy się od tego, nad czym palec ma ruszyć, gdziekolwiek to w panelu stoi.
  const under = page.locator(what === 'od pola tekstowego' ? '#team-a-name' : 'h2:visible').first();
  await under.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  const top = ((await under.boundingBox())?.y ?? 0) + 10;
  // `to` moves first, while `from` still holds its old height; this keeps the slope. With `top` at
  // 300, heights 500 and 520 become 300 and 320.
  to[1] += top - from[1];
  from[1] = top;
  await page.evaluate(() => Object.assign(window, { gestures: [] }));
  const touch = await page.context().newCDPSession(page);
  // Czas dotknięć podaje test, więc zajęty komputer nie wydłuży gestu.
  const start = Date.now();
  const send = (
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    touchPoints: ReturnType<typeof fingers>,
    after: number,
  ) => touch.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: (start + after) / 1000 });
  await send('touchStart', fingers(count, from), 0);
  await send('touchMove', fingers(count, to), holdMs);
  await send('touchEnd', [], holdMs);
  // An end mark, posted after the next frame: once it is in the list, the exact comparison also
  // proves that a rejected gesture sent nothing.
  await page.evaluate(() => requestAnimationFrame(() => setTimeout(() => postMessage({ type: 'koniec' }))));
  await expect
    .poll(() => page.evaluate(() => Reflect.get(window, 'gestures')))
    .toEqual([...expected, 'koniec']);
});

test('wielkość czcionki z dawnego zapisu obowiązuje i przechodzi na inne otwarte panele', async () => {
  const size = () => page.evaluate(() => getComputedStyle(document.documentElement).fontSize);
  await page.evaluate(() => {
    localStorage.removeItem('tramvelaAdminFont');
    localStorage.setItem('adminFontSize', 'large');
  });
  await page.reload();
  await expect.poll(size).toBe('18px');
  expect(await page.evaluate(() => localStorage.getItem('tramvelaAdminFont'))).toBe('large');
  // `storage` events reach only other documents, so the change has to come from a second page.
  const other = await page.context().newPage();
  await other.goto(`${server.url}/admin.html`);
  await other.evaluate(() => localStorage.setItem('tramvelaAdminFont', 'normal'));
  await expect.poll(size).toBe('15px');
});
