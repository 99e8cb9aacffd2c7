/*
 * Plays the arcade in a real browser, with one page as the television and one as the host's phone
 * panel. The tests share a server and both pages, and run in order on whatever the previous one
 * left on screen. Most steps choose a game on the phone, wait for its status line to confirm, and
 * then read the game inside two nested frames. The last test opens a page of its own and drives
 * the animation frames by hand.
 */
import type { Browser, Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { GAMES, tinyRom } from '../../../../test/arcade.ts';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { startTestServer, type TestServer } from '../../../../test/server.ts';
import { gameAddress } from '../common/catalog.ts';

let server: TestServer;
let browser: Browser;
let tv: Page;
let phone: Page;

const SMALL = { viewport: { width: 480, height: 270 } };

beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  tv = await visit(browser, 'tv', 'about:blank', SMALL);
  // Has to be registered before the television page loads, which is why that page opens blank. It
  // also runs in nested frames, so the mark lands on the body of the frame that plays the sound.
  await tv.addInitScript(() => {
    const { start } = AudioScheduledSourceNode.prototype;
    AudioScheduledSourceNode.prototype.start = function (when) {
      document.body.dataset.sounded = 'tak';
      start.call(this, when);
    };
  });
  await tv.goto(`${server.url}/screen-controller.html`);
  phone = await visit(browser, 'phone', `${server.url}/zazov-uvozi/admin.html`);
  await phone.getByText('TV: Prezentacja').waitFor();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

/**
 * These locators are resolved on each use, so they keep working after the game's frame is
 * reloaded.
 */
const game = () => tv.frameLocator('#iframe-retro').frameLocator('#game');
const hud = () => game().locator('#hud').textContent();
const status = () => phone.locator('#rg-status').textContent();
/**
 * evaluate() on a window needs the frame itself. It is looked up on each call, because choosing a
 * game may replace it.
 */
const gameFrame = () => tv.frames().find((frame) => frame.url().includes('/games/')) as Frame;

/**
 * Waiting for the status line means the server has taken the choice before the test goes on.
 */
async function choose(title: string, players: string) {
  await phone
    .locator('.rg-box', { has: phone.getByText(title, { exact: true }) })
    .getByRole('button', { name: players })
    .tap();
  await expect.poll(status).toBe(`Na ekranie: ${title} · ${players}`);
}

/**
 * The key stays down while the condition is polled, so the test need not know when the game begins
 * to listen.
 */
async function holdUntil(key: string, done: () => Promise<unknown>) {
  await tv.keyboard.down(key);
  await expect.poll(done).toBeTruthy();
  await tv.keyboard.up(key);
}

test('gra z telefonu: tytuł, dźwięk, wynik, rekord dnia i nowy początek', async () => {
  await choose('Wąż', '1 gracz');
  await expect.poll(hud).toContain('Wąż · strzałki albo pad');
  await holdUntil('ArrowUp', async () => (await hud())?.startsWith('Wynik'));
  await game().getByText('Najlepszy wynik dzisiaj').waitFor();
  expect(await game().locator('body').getAttribute('data-sounded')).toBe('tak');

  // Written inside the game's frame so that it lands in the storage the game reads. The sv locale
  // gives the date as year-month-day, and a score of 41 under today's date must appear as the best
  // after the next short game.
  await gameFrame().evaluate(() => {
    const day = new Date().toLocaleDateString('sv');
    localStorage.setItem('retro-best-waz', JSON.stringify({ day, score: 41 }));
  });
  await choose('Wąż', '1 gracz');
  await expect.poll(hud).toContain('Wąż · strzałki albo pad');
  await holdUntil('ArrowUp', () => game().locator('.best', { hasText: '41' }).count());

  // A second panel made of a bare socket: the phone must follow a choice it did not make.
  const otherPanel = await server.host();
  otherPanel.emit('retro_select_game', { gameId: 'cegly', players: 2 });
  await expect.poll(status).toBe('Na ekranie: Cegły · 2 graczy');
  // Returning to retro without choosing a game stops play, and both screens ask for a choice
  // again.
  otherPanel.emit('screen_switch', { mode: 'retro' });
  await game().getByText('Wybierz grę w panelu').waitFor();
  await expect.poll(status).toBe('Wybierz grę');
});

test('pad telewizora dochodzi do gry', async () => {
  await choose('Paletki', '2 graczy');
  await expect.poll(hud).toContain('Paletki · 2 graczy');
  // The pad is planted in the television's outer page, not in the game, so its name in the game
  // proves that readings travel inward. The null stands for an empty slot, which browsers may
  // return, and the bracketed part of the id is left out.
  await tv.evaluate(() => {
    const pad = { index: 0, id: 'Padzik (abc)', axes: [0, 1], buttons: [] } as unknown as Gamepad;
    navigator.getGamepads = () => [null, pad];
  });
  await expect.poll(hud).toBe('Ty 0 · drugi 0 · Padzik');
  // With no pads left the name must give way to the general word.
  await tv.evaluate(() => {
    navigator.getGamepads = () => [];
  });
  await expect.poll(hud).toBe('Ty 0 · drugi 0 · pad');
});

test('własny plik NES: zły odpada, dobry gra, a klawisze się nie zacinają', async () => {
  const upload = (buffer: Buffer) =>
    phone
      .locator('#rg-rom-file')
      .setInputFiles({ name: 'gra.nes', mimeType: 'application/octet-stream', buffer });
  async function play(buffer: Buffer) {
    await upload(buffer);
    await expect.poll(status).toBe('Plik gotowy: gra.nes');
    await phone.locator('#rg-rom-1').tap();
    await expect.poll(status).toBe('Własna gra NES · 1 gracz');
  }
  // Reads the middle pixel and skips green. A difference under 60 between red and blue counts as
  // grey: 200 and 40 give red, 120 and 100 grey. A missing context reads as zeros, so also grey.
  const screen = () =>
    game()
      .locator('#c')
      .evaluate((canvas: HTMLCanvasElement) => {
        const [red = 0, , blue = 0] =
          canvas.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data ?? [];
        if (Math.abs(red - blue) < 60) return 'szary';
        return red > blue ? 'czerwony' : 'niebieski';
      });

  await upload(Buffer.alloc(3_000_000));
  await expect.poll(status).toContain('za duży');
  // The refused file must not count as chosen, so starting still asks for one.
  await phone.locator('#rg-rom-1').tap();
  expect(await status()).toBe('Najpierw wybierz plik .nes z dysku.');
  // The text is long enough to pass the size limits, so the panel calls it ready; only the game
  // finds that it is not a NES file.
  await play(Buffer.from('to jest lista zakupów, a nie gra na konsolę'));
  await expect.poll(hud).toContain('Nie ma wgranego pliku NES');

  await play(tinyRom());
  await expect.poll(hud).toBe('Brak pada');
  await expect.poll(screen).toBe('niebieski');
  // The key goes down as x and may come up as X when Shift changes in between, or not come up at
  // all when the window loses focus. Either way the picture must return to blue, or the button
  // would stay pressed.
  for (const release of [
    ['keyup', 'X'],
    ['blur', ''],
  ] as const) {
    await gameFrame().evaluate(() => dispatchEvent(new KeyboardEvent('keydown', { key: 'x' })));
    await expect.poll(screen).toBe('czerwony');
    await gameFrame().evaluate(([type, key]) => dispatchEvent(new KeyboardEvent(type, { key })), release);
    await expect.poll(screen).toBe('niebieski');
  }
});

test('każda gra rysuje pokaz bez błędu', async () => {
  await tv.goto('about:blank');
  const page = await visit(browser, 'tv', 'about:blank', { viewport: { width: 96, height: 54 } });
  // Test sam kręci klatkami, żeby nie czekać na grę.
  await page.addInitScript(() => {
    // Frame callbacks are collected here and not run by the browser. push() returns the new
    // length, which serves as a nonzero request id.
    const waiting: FrameRequestCallback[] = [];
    window.requestAnimationFrame = (callback) => waiting.push(callback);
    Object.assign(window, { waiting });
  });
  for (const { id } of GAMES) {
    await page.goto(`${server.url}${gameAddress(id)}?players=2&demo=1`);
    const line = await page.evaluate(() => {
      const { waiting } = window as unknown as { waiting: FrameRequestCallback[] };
      // Twenty seconds of game time pass in 400 steps of 50 ms. splice(0) empties the queue before
      // the callbacks run, so a frame requested during a step waits for the next one; looping over
      // the live array would not end.
      for (let now = 0; now < 20_000; now += 50) for (const frame of waiting.splice(0)) frame(now);
      return document.getElementById('hud')?.textContent;
    });
    // The id is the failure message and tells which game drew nothing.
    expect(line, id).toBeTruthy();
  }
});
