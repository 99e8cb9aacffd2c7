/** Konsola świateł przy pełnej sali: jak szybko ramka zmienia telewizor i ile z tego idzie do telefonów. */
import { setTimeout as sleep } from 'node:timers/promises';
import { io } from 'socket.io-client';
import { openDesk } from '../../test/art-net.ts';
import { openBrowser, visit } from '../../test/browser.ts';
import { next, openHall } from './hall.ts';
import { median } from './processes.ts';

const GUESTS = 200;
const FRAME_MS = 25;
/**
 * With 7 frames per change and 25 ms per frame, a level lasts 175 ms and the whole run about 10.5
 * seconds.
 */
const CHANGES = 60;
/** Serwer pomija ramkę, która przyszła za wcześnie, więc zmiana liczy się od pierwszej z kilku takich samych. */
const FRAMES_A_CHANGE = 7;

/**
 * Notes when each brightness first appeared on the TV. `??=` keeps the first time, so repeated
 * frames with the same level do not move it.
 */
const WATCH = `
  window.seen = {};
  const wash = document.getElementById('dmx-color-wash');
  new MutationObserver(() => (seen[Math.round(wash.style.opacity * 255)] ??= Date.now())).observe(wash, { attributes: true });`;

export async function measureArtNet() {
  const [hall, browser, desk] = await Promise.all([openHall(), openBrowser(), openDesk(6454)]);
  let toPhones = 0;
  // The phones declare that they read `update_state` only, so the counter of `dmx_tv_state` shows
  // how much of the light show reaches them anyway.
  const auth = { page: '/vote.html', reads: ['update_state'] };
  const phones = Array.from({ length: GUESTS }, () =>
    io(hall.url, { transports: ['websocket'], forceNew: true, extraHeaders: { Host: 'gosc.test' }, auth }),
  );
  await Promise.all(
    phones.map((phone) =>
      next(
        phone.on('dmx_tv_state', () => toPhones++),
        'connect',
      ),
    ),
  );
  // Bez karty graficznej duży obraz mierzyłby procesor, a nie drogę ramki.
  const tv = await visit(browser, 'tv', `${hall.url}/dmx-show-screen.html`, {
    viewport: { width: 320, height: 180 },
  });
  await tv.locator('canvas').waitFor();
  // The show gets time to settle before the watcher is installed.
  await sleep(3000);
  await tv.evaluate(WATCH);

  const sentAt = new Map<number, number>();
  const startedAt = performance.now();
  for (let frame = 0; frame < CHANGES * FRAMES_A_CHANGE; frame++) {
    // Frames 0 to 6 carry level 10, frames 7 to 13 level 11, and the last frame, 419, level 69. No
    // level returns, so it can serve as the key of its change.
    const level = 10 + Math.floor(frame / FRAMES_A_CHANGE);
    // Each frame is timed from the common start, so a late one does not push back all the
    // following ones.
    await sleep(Math.max(0, startedAt + frame * FRAME_MS - performance.now()));
    if (!sentAt.has(level)) sentAt.set(level, Date.now());
    desk.send([255, 0, 0, 0, 255, 0, 0, level]);
  }
  // Leaves time for the last change to reach the TV before the results are read.
  await sleep(500);
  const seen = await tv.evaluate<Record<number, number>>('seen');
  // A level that never appeared gives an infinite delay and so shows up as the worst case. Both
  // times come from clocks of the same computer, so they can be subtracted.
  const delays = [...sentAt].map(([level, at]) => (seen[level] ?? Number.POSITIVE_INFINITY) - at);
  console.log(
    `\nRamka Art-Net zmienia telewizor, mediana (najgorzej): ${median(delays)} ms (${Math.max(...delays)})`,
  );
  console.log(`Stany pokazu, które doszły do ${GUESTS} telefonów: ${toPhones}`);

  for (const phone of phones) phone.disconnect();
  desk.close();
  hall.close();
  await browser.close();
}
