/*
 * Drives the guest page in a real phone-sized browser while a small socket.io server tells it
 * which game to frame. The tests change that game, cut connections and restart the server, then
 * look at the framed page, the notices and the wake locks. The variable app is the shared state:
 * page routes and socket replies read it at the moment they are asked. Most of the waiting is done
 * by moving the page's clock, not by real time.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Server as HttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import express from 'express';
import type { Browser, Page } from 'playwright-core';
import { Server } from 'socket.io';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { openRouter } from '../../../test/router.ts';
import type { GuestAppInfo } from '../../core/common/views.ts';
import type { GameIo } from '../../core/server/core.ts';
import { pageRoutes, staticFolders } from '../../core/server/pages/pages.ts';
import { settlePlaces } from '../../core/server/storage/places.ts';

const QUIZ: GuestAppInfo = { mode: 'quiz', url: '/quiz-na-probe', name: 'Tramvela Quiz', ended: false };
const MILIONERZY: GuestAppInfo = {
  mode: 'milionerzy',
  url: '/milionerzy/proba',
  name: 'Milionerzy',
  ended: false,
};

const dataDir = mkdtempSync(join(tmpdir(), 'tramvela-gra-'));
let browser: Browser;
let http: HttpServer;
let io: GameIo;
/**
 * Zero lets the system pick a free port on the first start. The number is then kept, so a
 * restarted server answers where open pages expect it.
 */
let port = 0;
/** Co serwer każe teraz pokazać gościom. */
let app: Partial<GuestAppInfo>;

async function startServer() {
  const places = settlePlaces({ ...process.env, TRAMVELA_DATA_DIR: dataDir });
  const pages = express();
  for (const game of [QUIZ, MILIONERZY]) {
    // The bare page has just what the helpers look for: a heading for playing and a name field for
    // nameField.
    pages.get(game.url, (_req, res) =>
      res.send(`<meta name="guest-page" content="${game.url}"><h1>${game.name}</h1><input id="name">`),
    );
  }
  http = createServer(
    pages.use(
      pageRoutes(places, () => app as GuestAppInfo),
      staticFolders(places, () => false),
    ),
  );
  io = new Server(http);
  io.on('connection', (socket) => {
    // Reads app on joining, so a page that reconnects after a change is told the current game.
    socket.on('guest_hub_join', () => socket.emit('guest_app', app as GuestAppInfo));
  });
  await new Promise<void>((done) => http.listen(port, '127.0.0.1', done));
  port = (http.address() as AddressInfo).port;
}

/** Otwarta strona wróciłaby podtrzymanym połączeniem i serwer czekałby na nią bez końca. */
async function stopServer() {
  // Both closes start before the connections are cut and are awaited only afterwards; awaiting
  // them first would mean waiting for those very connections.
  const closed = [io.close(), new Promise((done) => http.close(done))];
  http.closeAllConnections();
  await Promise.all(closed);
}

function tell(next: Partial<GuestAppInfo>) {
  // Set before the broadcast, so a page that joins later hears the same as one already connected.
  app = next;
  io.emit('guest_app', next as GuestAppInfo);
}

beforeAll(async () => {
  browser = await openBrowser();
});
beforeEach(async () => {
  app = QUIZ;
  await startServer();
});
afterEach(async () => {
  // Phones go first, so none is left trying to reconnect while the server shuts down.
  await Promise.all(browser.contexts().map((device) => device.close()));
  await stopServer();
});
afterAll(async () => {
  await browser.close();
  rmSync(dataDir, { recursive: true });
});

const openHub = () => visit(browser, 'phone', `http://127.0.0.1:${port}/gra`);
const reads = (page: Page, text: string) => page.getByText(text).waitFor();
const playing = (page: Page, game: GuestAppInfo) =>
  page.frameLocator('iframe').getByRole('heading', { name: game.name }).waitFor();
/**
 * Playwright gives null for an element that is not visible; the zeros keep the arithmetic below
 * valid.
 */
const boxOf = async (page: Page, selector: string) =>
  (await page.locator(selector).boundingBox()) ?? { y: 0, height: 0 };
const nameField = (page: Page) => page.frameLocator('iframe').locator('#name');

/** Chromium bez ekranu nie daje blokad, więc strona dostaje własne i pokazuje ich liczbę w tytule. */
const countWakeLocks = (page: Page) =>
  page.evaluate(() => {
    let held = 0;
    const change = (by: number) => {
      held += by;
      document.title = `blokady ekranu: ${held}`;
    };
    // Replaced on the prototype, so a lock object the page already holds uses it too; requests
    // made before this are not counted.
    WakeLock.prototype.request = async () => {
      change(1);
      // A real EventTarget lets the page attach listeners to the lock, though nothing here fires a
      // release event.
      return Object.assign(new EventTarget(), { release: async () => change(-1) }) as WakeLockSentinel;
    };
  });

test('idzie za telewizorem i przenosi imię, zasypia na koniec i budzi się na następną grę', async () => {
  const phone = await openHub();
  await playing(phone, QUIZ);
  // Przycisk pełnego ekranu nie leży na przyciskach gry.
  await phone.locator('#full-screen').waitFor();
  const { y, height } = await boxOf(phone, 'iframe');
  // The frame's bottom edge may touch the button's top but not pass it: y 0 and height 700 need a
  // button at 700 or lower.
  expect(y + height).toBeLessThanOrEqual((await boxOf(phone, '#full-screen')).y);
  await countWakeLocks(phone);
  await nameField(phone).click();
  // The counter was put in before the click, so this one lock comes from that first touch.
  await expect.poll(() => phone.title()).toBe('blokady ekranu: 1');
  await nameField(phone).fill('Basia z Żywca');

  tell(MILIONERZY);
  await playing(phone, MILIONERZY);
  await reads(phone, 'Teraz: Milionerzy');
  // The bare game page reads no storage, so the name can only have been put in its field from
  // outside.
  await expect.poll(() => nameField(phone).inputValue()).toBe('Basia z Żywca');

  tell({ ...MILIONERZY, ended: true });
  await reads(phone, 'Dziękujemy za wspólną zabawę! 🎉');
  expect(await phone.evaluate('window.__tramvelaGra.current()')).toBeNull();
  expect(await phone.title()).toBe('blokady ekranu: 0');

  tell(MILIONERZY);
  await playing(phone, MILIONERZY);
  // The same game with ended back at false must remove the farewell, not merely load behind it.
  expect(await phone.locator('#waiting').isVisible()).toBe(false);
  expect(await phone.title()).toBe('blokady ekranu: 1');

  tell({});
  await reads(phone, 'Za chwilę zaczynamy');
});

test('gra, która sama wróciła po przerwie, zostaje, zerwana wczytuje się od nowa, pożegnana nie skarży się na ciszę, a bardzo długa przerwa usypia', async () => {
  const phone = await openHub();
  await phone.clock.install();
  await playing(phone, QUIZ);
  await nameField(phone).fill('w połowie odpowiedzi');

  // Gra stoi już w stronie, więc widać ją, zanim strona się połączy.
  await expect.poll(() => phone.evaluate('tramvelaConnection.connected')).toBe(true);
  // Closes the transport and leaves the server running. After a server-side disconnect a socket.io
  // client would not reconnect by itself.
  for (const { conn } of io.sockets.sockets.values()) conn.close();
  await reads(phone, 'Brak połączenia — łączę ponownie…');
  await phone.locator('#offline').waitFor({ state: 'hidden' });
  // Half-typed text survives only if the frame was not reloaded, so it serves as the mark
  // throughout this test.
  expect(await nameField(phone).inputValue()).toBe('w połowie odpowiedzi');

  // One outage from start to end: server down, 20 s pass, server back, then 11 s more for the page
  // to judge the game. The flag is what the framed game reports about its own connection.
  const longBreak = async (connected: boolean) => {
    await phone.evaluate(`frames[0].tramvelaConnection = { connected: ${connected} }`);
    await stopServer();
    await reads(phone, 'Brak połączenia — łączę ponownie…');
    // Jumps in one leap, firing each due timer at most once, as after a phone's sleep.
    await phone.clock.fastForward(20_000);
    await startServer();
    await phone.locator('#offline').waitFor({ state: 'hidden' });
    await phone.clock.fastForward(11_000);
  };
  await longBreak(true);
  expect(await nameField(phone).inputValue()).toBe('w połowie odpowiedzi');

  const hide = (hidden: boolean) =>
    phone.evaluate((value) => {
      // configurable allows the second call to redefine the property; the event must be sent by
      // hand, as nothing really changed.
      Object.defineProperty(document, 'hidden', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, hidden);
  // A game that lost its connection is not reloaded while the page is hidden, only some time after
  // it is shown again.
  await hide(true);
  await longBreak(false);
  expect(await nameField(phone).inputValue()).toBe('w połowie odpowiedzi');
  await hide(false);
  await phone.clock.fastForward(11_000);
  // The shortened text proves the reload: the 20 typed characters were remembered as the guest's
  // name, cut to 18, and put into the new page's empty field.
  await expect.poll(() => nameField(phone).inputValue()).toBe('w połowie odpowied');

  await stopServer();
  await reads(phone, 'Brak połączenia — łączę ponownie…');
  // The server is still down here: the notice goes because the game now holds this button, not
  // because the connection returned.
  await phone.evaluate(`frames[0].document.body.insertAdjacentHTML('beforeend', '<button id="way-back">')`);
  await phone.locator('#offline').waitFor({ state: 'hidden' });
  await phone.clock.fastForward('05:01');
  await reads(phone, 'Brak połączenia z grą');
  // Nobody touches the phone; the returning server alone must bring the game back.
  await startServer();
  await playing(phone, QUIZ);
});

test('telefon, któremu wszystkie połączenia zamilkły przy zmianie gry, sam przechodzi do nowej', async () => {
  const router = await openRouter(port);
  const phone = await visit(browser, 'phone', 'about:blank');
  // Installed on the blank page, so the timers of the guest page run on this clock from its first
  // line.
  await phone.clock.install();
  await phone.goto(`http://127.0.0.1:${router.port}/gra`);
  await playing(phone, QUIZ);
  // Wieść o nowej grze jeszcze dochodzi, a jej strona urywa się na pierwszych słowach.
  router.breakAfter(120, 1000, { silently: true });
  // Listens before the change is announced, so the request for the new game cannot slip by unseen.
  const asked = new Promise((done) =>
    phone.on('request', (request) => request.url().endsWith('/proba') && done(0)),
  );
  tell(MILIONERZY);
  await asked;
  // Powtórzone zaraz po pierwszym przejście Chrome pomija, a zegar strony wyprzedza jego własny.
  await phone.waitForTimeout(2500);
  // Moves in steps of one second, firing repeated timers each time and leaving the browser's real
  // network room to answer in between.
  for (let second = 0; second < 20; second++) await phone.clock.runFor(1000);
  await playing(phone, MILIONERZY);
  router.off();
});
