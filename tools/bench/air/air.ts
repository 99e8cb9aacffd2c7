/**
 * Ile Wi-Fi kosztuje gość taki jak naprawdę: dwa połączenia, `/gra` i gra w ramce. Bez stron i obrazków.
 * `npm run bench -- air quiz 200` mierzy jedną grę przy jednej sali.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { io, type Socket } from 'socket.io-client';
import type { GuestPageHello } from '../../../src/core/common/guest-page.ts';
import { openBrowser, visit } from '../../../test/browser.ts';
import { type Hall, next, openHall } from '../hall.ts';
import { heard, start } from '../processes.ts';
import { LINK_MBIT } from './link.ts';
import { milionerzy } from './milionerzy.ts';
import { quiz } from './quiz.ts';
import { mistrzostwa, statki, wyborczy } from './quiz-games.ts';
import { type Guest, type Scenario, spread } from './scenario.ts';

/**
 * The keys are both the names accepted on the command line and the labels in the table.
 */
const SCENARIOS: Record<string, Scenario> = {
  quiz,
  milionerzy,
  statki,
  mistrzostwa,
  wyborczy,
};

const CROWDS = [50, 200, 500];
const JOINING_MS = 15_000;
/** Tyle najdłużej czeka zebrana wiadomość. */
const SETTLING_MS = 3000;

/**
 * Without a name every scenario is measured, and without a size each one is run for all the
 * crowds. An unknown name throws before any hall is opened.
 */
export async function measureAir([wanted, size]: string[]) {
  const chosen = Object.entries(SCENARIOS).filter(([name]) => !wanted || name === wanted);
  if (chosen.length === 0)
    throw new Error(`Nie ma gry „${wanted}”. Są: ${Object.keys(SCENARIOS).join(', ')}.`);
  const rows = [];
  for (const [name, scenario] of chosen) {
    for (const crowd of size ? [Number(size)] : CROWDS) {
      rows.push({ gra: name, gości: crowd, ...(await party(scenario, crowd)) });
    }
  }
  console.log(`\nBajty TCP w obie strony, na jednego gościa; łącze ${LINK_MBIT} Mbit/s\n`);
  console.table(rows);
}

/**
 * One hall, one link and one crowd per measurement, so nothing carries over between table rows.
 * Guests join, the link is asked for its bytes, a round is played and the link is asked again.
 */
async function party(scenario: Scenario, crowd: number) {
  const hall = await openHall();
  await scenario.open(hall);
  // Done before the link exists and over the hall's own address, so the pages loaded by the
  // browser do not count towards the guests' bytes.
  const [hubHello, gameHello] = await hellos(hall, ['/gra.html', scenario.page]);
  const link = start('link', { port: Number(new URL(hall.url).port) });
  const { port } = await heard<{ port: number }>(link);
  const sockets: Socket[] = [];

  async function connect(hello: GuestPageHello | undefined, number: number) {
    // Po znaku karty i przeglądarki serwer poznaje telefon; ze wspólnym wziąłby całą salę za jeden.
    const auth = { ...hello, device: `telefon-${number}`, opened: `${hello?.page} ${number}` };
    const extraHeaders = { Host: 'gosc.test' };
    // `forceNew` gives each page of each guest its own connection instead of a shared one.
    // Reconnecting is off so that a broken connection stays broken and can be counted at the end.
    const options = { transports: ['websocket'], forceNew: true, reconnection: false, extraHeaders, auth };
    const socket = io(`http://127.0.0.1:${port}`, options);
    sockets.push(socket);
    await next(socket, 'connect');
    return socket;
  }

  // Both connections of a guest carry the same `device` but a different `opened`, because the page
  // is part of it: one phone with two pages.
  async function enter(number: number): Promise<Guest> {
    const [hub, socket] = await Promise.all([connect(hubHello, number), connect(gameHello, number)]);
    // `emit` returns the socket, so `next` starts listening in the same step and the reply cannot
    // slip past it.
    await Promise.all([next(hub.emit('guest_hub_join'), 'guest_app'), scenario.join({ number, socket })]);
    return { number, socket };
  }

  // The link resets its counter after answering, so each call covers only the time since the last
  // one. For 200 guests, 5,000,000 bytes give 25 kB each.
  async function cost() {
    link.send('ile');
    return Number(((await heard<number>(link)) / crowd / 1000).toFixed(1));
  }

  // Arrivals are spread evenly: 200 guests over 15 seconds means one every 75 ms.
  const guests = await spread([...Array(crowd).keys()], JOINING_MS, enter);
  // Without this pause, messages still held back from joining would be charged to the round.
  await wait(SETTLING_MS);
  const joining = await cost();
  const lastPhone = await scenario.round(hall, guests);
  // The fields are evaluated in order, so the second `cost` covers the round alone, and broken
  // connections are counted before the sockets are closed on purpose.
  const figures = {
    'wejście (kB)': joining,
    'runda (kB)': await cost(),
    'ostatni telefon (ms)': Math.round(lastPhone),
    'zerwane połączenia': sockets.filter(({ connected }) => !connected).length,
  };
  for (const socket of sockets) socket.disconnect();
  link.kill();
  hall.close();
  return figures;
}

/** Powitania podsłuchane u prawdziwych stron, żeby pomiar nie rozminął się z tym, co czytają. */
async function hellos({ guestUrl }: Hall, pages: string[]): Promise<GuestPageHello[]> {
  const browser = await openBrowser();
  const found = new Map<string, GuestPageHello>();
  for (const address of pages) {
    // The page starts blank so that the listener is attached before the site opens its connection.
    const phone = await visit(browser, 'phone', 'about:blank');
    phone.on('websocket', (socket) =>
      socket.on('framesent', ({ payload }) => {
        // In the Socket.IO protocol `40` opens a connect packet and the JSON after it is the
        // `auth` object. Other frames are skipped, and cutting two characters leaves the JSON.
        if (!String(payload).startsWith('40{')) return;
        const hello: GuestPageHello = JSON.parse(String(payload).slice(2));
        found.set(hello.page, hello);
      }),
    );
    await phone.goto(guestUrl + address);
    // Waits at most 200 × 100 ms, about 20 seconds, for the page to introduce itself.
    for (let tries = 0; !found.has(address) && tries < 200; tries++) await wait(100);
  }
  await browser.close();
  // Results follow the order of `pages`, not of arrival, because the caller unpacks them by
  // position.
  return pages.map((address) => {
    const hello = found.get(address);
    if (!hello) throw new Error(`Strona ${address} nie przedstawiła się serwerowi`);
    return hello;
  });
}
