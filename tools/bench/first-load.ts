/** Pierwsze wejście gościa na `/gra`: pusta pamięć przeglądarki, wolne łącze i wolny procesor. */
import type { Browser } from 'playwright-core';
import { DEVICES, openBrowser } from '../../test/browser.ts';
import { type Hall, nick, openHall } from './hall.ts';
import { median } from './processes.ts';

const SLOW_3G = { kbits: 400, latencyMs: 400, cpuTimes: 4 };
const VISITS = 7;

/** Gość bez refleksu do zmierzenia: wysyła imię w chwili, gdy widzi pole. */
const eagerGuest = (name: string) => `
  new PerformanceObserver((paints) => {
    const [paint] = paints.getEntriesByName('first-contentful-paint');
    const field = document.querySelector('#login-screen input');
    if (!paint || !field) return;
    top.fieldPaintedAt = performance.timeOrigin + paint.startTime;
    field.value = ${JSON.stringify(name)};
    field.form.requestSubmit();
  }).observe({ type: 'paint' });`;

export async function measureFirstLoad() {
  const [hall, browser] = await Promise.all([openHall(), openBrowser()]);
  const visits: Awaited<ReturnType<typeof firstVisit>>[] = [];
  for (let visit = 0; visit < VISITS; visit++) visits.push(await firstVisit(browser, hall, nick(visit)));
  await browser.close();
  hall.close();

  const spread = (figure: keyof (typeof visits)[number]) => {
    const values = visits.map((visit) => Math.round(visit[figure]));
    return { mediana: median(values), najgorzej: Math.max(...values) };
  };
  const { kbits, latencyMs, cpuTimes } = SLOW_3G;
  console.log(
    `\n${VISITS} wejść: ${kbits} kbit/s, ${latencyMs} ms na żądanie, procesor ${cpuTimes}× wolniejszy\n`,
  );
  console.table({
    'wszystkie pliki z nagłówkami (kB)': spread('kilobytes'),
    'pole na imię gotowe (ms)': spread('readyMs'),
    'imię wysłane od razu jest w grze (ms)': spread('joinedMs'),
  });
}

async function firstVisit(browser: Browser, { host, guestUrl }: Hall, name: string) {
  const phone = await browser.newContext(DEVICES.phone);
  const page = await phone.newPage();
  const devtools = await phone.newCDPSession(page);
  let bytes = 0;
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    bytes += encodedDataLength;
  });
  const throughput = (SLOW_3G.kbits * 1000) / 8;
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: SLOW_3G.latencyMs,
    downloadThroughput: throughput,
    uploadThroughput: throughput,
  });
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOW_3G.cpuTimes });
  await page.addInitScript(eagerGuest(name));

  const joined = new Promise<number>((done) => {
    host.on('users_count', (count: number) => count > 0 && done(Date.now()));
  });
  await page.goto(`${guestUrl}/gra`);
  await page.frameLocator('#game').getByText(name).first().waitFor();
  // Następny ekran może jeszcze poprosić o swój krój pisma.
  await page.waitForTimeout(3000);
  const [begun, painted] = await page.evaluate<[number, number]>('[performance.timeOrigin, fieldPaintedAt]');
  await phone.close();
  return { kilobytes: bytes / 1000, readyMs: painted - begun, joinedMs: (await joined) - begun };
}
