import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { sitemap } from '../src/sitemap.ts';
import { tinyRom } from './arcade.ts';
import { DEVICES, openBrowser } from './browser.ts';
import { PATIENCE } from './patience.ts';
import { next, startTestServer, type TestServer } from './server.ts';

/** Tej strony serwer celowo nikomu nie podaje. */
const REFUSED = '/guest-photos-download.html';
const pages = Object.keys(sitemap).filter((address) => address !== REFUSED);
/** Pliki testów idą obok siebie, a testy w pliku dzielą jedną przeglądarkę. */
const PARTS = 3;

/** Tyle strona dostaje na pytania, które zadaje po połączeniu. */
const SETTLE_MS = 400;

let browser: Browser;
let server: TestServer;

export function testPages(part: 1 | 2 | 3): void {
  beforeAll(async () => {
    [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
    // Bez wgranej gry strona NES dostaje 404, i słusznie.
    const host = await server.host();
    await next(
      host.emit('retro_load_rom', { base64: tinyRom().toString('base64'), players: 1 }),
      'retro_game',
    );
    await next(
      host.emit('screen_switch', { mode: 'prezentacja' }),
      'screen_switch',
      ({ mode }) => mode !== 'retro',
    );
  });
  afterAll(async () => {
    await browser.close();
    await server.close();
  });

  test.concurrent.for(pages.filter((_, place) => place % PARTS === part - 1))(
    '%s otwiera się bez błędów i martwych linków',
    async (address) => {
      const device = await browser.newContext(DEVICES.laptop);
      const page = await device.newPage();
      const problems: string[] = [];
      const isOurs = (url: string) => url.startsWith(server.url);
      page.on('pageerror', (error) => problems.push(`skrypt: ${error.stack}`));
      page.on('response', (reply) => {
        const failed = reply.status() >= 400 && isOurs(reply.url()) && !reply.url().includes('/socket.io/');
        if (failed) problems.push(`${reply.status()}: ${reply.url()}`);
      });
      page.on('request', (request) => {
        const { protocol, hostname } = new URL(request.url());
        if (protocol.startsWith('http') && hostname !== '127.0.0.1')
          problems.push(`internet: ${request.url()}`);
      });
      await page.goto(server.url + address);
      await page.waitForTimeout(SETTLE_MS);
      // Strona, która odsyła dalej, bywa właśnie w drodze.
      const links = await vi.waitFor(
        () => page.$$eval('a[href]', (all) => all.map((link) => (link as HTMLAnchorElement).href)),
        PATIENCE,
      );
      for (const link of new Set(links.filter(isOurs))) {
        if ((await fetch(link, { method: 'HEAD' })).status === 404) problems.push(`link: ${link}`);
      }
      await device.close();
      expect(problems).toEqual([]);
    },
  );
}
