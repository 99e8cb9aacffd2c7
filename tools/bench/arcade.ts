/** Każda gra automatu w pokazie na 1920×1080: płynność, koszt klatki, tempo przy 120 Hz i pamięć. */
import { loadavg } from 'node:os';
import type { Browser, Page } from 'playwright-core';
import { gameAddress } from '../../src/games/arcade/common/catalog.ts';
import { GAMES, paceOf } from '../../test/arcade.ts';
import { openBrowser, visit } from '../../test/browser.ts';
import { openHall } from './hall.ts';
import { framesPerSecond } from './tv.ts';

/**
 * Zegar klatek w rękach pomiaru. `fastForward` przewija grę na maleńkim płótnie;
 * `play` oddaje klatki przeglądarce. Zegar gry płynie dalej od miejsca, w którym stanął.
 */
const CLOCK = `{
  const real = requestAnimationFrame.bind(window);
  let waiting = [];
  let clock = 0;
  window.requestAnimationFrame = (callback) => waiting.push(callback);
  const frame = (ms) => { clock += ms; for (const callback of waiting.splice(0)) callback(clock); };
  window.fastForward = (seconds, hz) => {
    const { style } = document.getElementById('c');
    style.width = style.height = '16px';
    for (let left = seconds * hz; left > 0; left--) frame(1000 / hz);
    style.width = style.height = '';
  };
  window.framesPlayed = 0;
  window.play = (last) => real((now) => { window.framesPlayed++; frame(now - (last ?? now)); window.play(now); });
}`;

/**
 * The clock script has to be registered before the game's page loads, or the game would take the
 * browser's own `requestAnimationFrame`.
 */
async function open(browser: Browser, address: string): Promise<Page> {
  const page = await visit(browser, 'tv', 'about:blank');
  await page.addInitScript(CLOCK);
  await page.goto(`${address}?players=2&demo=1`);
  return page;
}

/**
 * Memory is measured first on fast-forwarded time, then smoothness and frame cost in real time on
 * the same page, with the field already busy.
 */
async function measureGame(browser: Browser, address: string) {
  const page = await open(browser, address);
  const devtools = await page.context().newCDPSession(page);
  // `threadTicks` counts the processor time of the thread, so waiting for a turn on a busy
  // computer does not inflate the cost of a frame.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  async function metric(wanted: string) {
    const { metrics } = await devtools.send('Performance.getMetrics');
    // A missing metric becomes NaN and shows up in the table instead of passing for zero.
    return metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN;
  }
  // Time is advanced at 30 frames per second, so 120 seconds are 3600 frames. Garbage is collected
  // before the reading, which leaves only what the game still holds.
  async function heapAfter(seconds: number) {
    await page.evaluate(`fastForward(${seconds}, 30)`);
    await devtools.send('HeapProfiler.collectGarbage');
    return metric('JSHeapUsedSize');
  }

  // Po dwóch minutach kod jest już rozgrzany, a na polu tłoczno.
  const warm = await heapAfter(120);
  // Growth over a further ten minutes of play, with the warmed-up heap as the baseline.
  const grown = (await heapAfter(600)) - warm;
  // Until this call the game stands still, because its callbacks wait in the clock's own queue.
  // From here on the browser paces them.
  await page.evaluate('play()');
  // Starting values for work and frames; only the differences count, so the fast-forwarded part is
  // left out.
  const [workAtStart, framesAtStart] = [
    await metric('TaskDuration'),
    Number(await page.evaluate('framesPlayed')),
  ];
  const fps = await framesPerSecond(browser, page);
  // Work divided by frames gives the cost of one: 0.6 s over 300 frames is 2 ms.
  const [work, frames] = [await metric('TaskDuration'), Number(await page.evaluate('framesPlayed'))];
  await page.context().close();
  return {
    'klatki/s': fps,
    'reguły i rysowanie (ms)': Number((((work - workAtStart) * 1000) / (frames - framesAtStart)).toFixed(1)),
    'pamięć po 10 min gry (kB)': Math.round(grown / 1024),
  };
}

export async function measureArcade() {
  const [hall, browser] = await Promise.all([openHall(), openBrowser()]);
  const figures: Record<string, object> = {};
  // Names after `arcade` limit the run to those games; with none given, all are measured.
  const wanted = process.argv.slice(2);
  for (const game of GAMES.filter(({ id }) => wanted.length === 0 || wanted.includes(id))) {
    // Pace is compared between 60 and 120 Hz: 100 means the game runs equally fast on both, 50
    // that it goes twice as fast at 120.
    figures[game.id] = {
      ...(await measureGame(browser, hall.url + gameAddress(game.id))),
      'tempo przy 120 Hz (%)': Math.round((100 * paceOf(game, 60)) / paceOf(game, 120)),
    };
  }
  await browser.close();
  hall.close();
  console.log('\nAutomat 1920×1080, pokaz dla dwóch; obciążenie komputera', loadavg()[0], '\n');
  console.table(figures);
}
