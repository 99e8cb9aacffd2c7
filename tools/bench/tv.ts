/** Telewizor 1920×1080 z quizem w ramce: klatki w najcięższych scenach i koszt jednego stanu. */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, Page } from 'playwright-core';
import { openBrowser, visit } from '../../test/browser.ts';
import { nick, openHall } from './hall.ts';

const GUESTS = 200;
const STATES = 20;
/** Dłużej, niż serwer zbiera zmiany: każda z nich to osobny stan. */
const STATE_GAP_MS = 400;
const WATCH_MS = 5000;

export async function measureTv() {
  const [hall, browser] = await Promise.all([openHall(), openBrowser()]);
  const { host } = hall;
  const tv = await visit(browser, 'tv', `${hall.url}/screen-controller.html`);
  const quiz = tv.frameLocator('iframe[data-src*="Screen.html"]');
  const figures: Record<string, number> = {};

  host.emit('admin_set_show_local_qr', true).emit('screen_switch', { mode: 'quiz' });
  const guests = await Promise.all(Array.from({ length: GUESTS }, (_, number) => hall.join(nick(number))));
  // The index counts from zero, so this waits until all 200 nicks are there.
  await quiz
    .locator('.float-nick')
    .nth(GUESTS - 1)
    .waitFor();
  await sleep(2000);
  // Spokojna poczekalnia nie rysuje żadnej klatki, więc w czasie pomiaru dochodzą goście.
  let latecomers = GUESTS + STATES;
  // Numbers begin at 220 because the next step uses 200 to 219, so no nick is repeated. Five
  // seconds bring in about twelve guests.
  const arrivals = setInterval(() => hall.join(nick(latecomers++)), STATE_GAP_MS);
  figures[`${GUESTS} nicków, dochodzą nowe (klatki/s)`] = await framesPerSecond(browser, tv);
  clearInterval(arrivals);
  await sleep(2000);
  figures['stan z nowym nickiem (ms)'] = await stateCost(tv, (number) => hall.join(nick(GUESTS + number)));

  host.emit('admin_toggle_show_players_with_qr').emit('admin_start_question', 0);
  await quiz.locator('.answer').first().waitFor();
  // Aż pytanie skończy wchodzić.
  await sleep(WATCH_MS);
  // Guests 0 to 19 answer once each, with the choices taken in turn: guest 5 sends index 1.
  figures['stan z nową odpowiedzią (ms)'] = await stateCost(tv, (number) =>
    guests[number]?.emit('send_answer', { index: number % 4 }),
  );

  host.emit('admin_show_podium');
  for (const place of [3, 2, 1]) {
    await sleep(2000);
    host.emit('admin_podium_step', place);
  }
  await quiz.locator('#podium-confetti-canvas').waitFor({ state: 'attached' });
  figures['konfetti zwycięzcy (klatki/s)'] = await framesPerSecond(browser, tv);

  // Has to be asked before the browser closes; it tells whether the frame figures come from a
  // graphics card.
  const { gpu } = await (await browser.newBrowserCDPSession()).send('SystemInfo.getInfo');
  await browser.close();
  hall.close();
  const drawnBy = gpu.featureStatus?.gpu_compositing === 'enabled' ? 'karta graficzna' : 'sam procesor';
  console.log(`\nTelewizor 1920×1080, rysuje ${drawnBy}\n`);
  console.table(figures);
}

/** Klatki, które naprawdę poszły na ekran; `requestAnimationFrame` liczyłby tylko te z wątku strony. */
export async function framesPerSecond(browser: Browser, tv: Page): Promise<number> {
  await browser.startTracing(tv, { categories: ['viz'] });
  await sleep(WATCH_MS);
  const trace: { traceEvents: { name: string; ts: number }[] } = JSON.parse(
    String(await browser.stopTracing()),
  );
  const times = trace.traceEvents.filter(({ name }) => name === 'Display::DrawAndSwap').map(({ ts }) => ts);
  // Intervals are one fewer than frames: 301 draws across 5,000,000 microseconds give 300
  // intervals, so 60 frames per second. The span runs from first to last draw, so starting and
  // stopping the trace does not lower the result.
  return Math.round(((times.length - 1) * 1e6) / (Math.max(...times) - Math.min(...times)));
}

/** Cała praca wątku strony na jeden stan, od wiadomości do malowania, razem z zegarem, który idzie obok. */
async function stateCost(tv: Page, change: (number: number) => unknown): Promise<number> {
  const devtools = await tv.context().newCDPSession(tv);
  // With threadTicks the counters measure processor time of the thread, so idle pauses between
  // states do not count as work.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  // TaskDuration is a running total in seconds, hence the two readings and their difference. A
  // missing metric becomes NaN and stays visible in the table.
  async function workedMs() {
    const { metrics } = await devtools.send('Performance.getMetrics');
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN) * 1000;
  }
  const atStart = await workedMs();
  // Each change gets at least 400 ms, and longer if a guest takes longer to join, so a join is
  // over before the next begins.
  for (let number = 0; number < STATES; number++) await Promise.all([change(number), sleep(STATE_GAP_MS)]);
  const worked = (await workedMs()) - atStart;
  await devtools.detach();
  // For example, 250 ms of work over 20 states gives 12.5.
  return Number((worked / STATES).toFixed(1));
}
