/** `npm run bench -- night`: wszystkie punkty wesela w kółko. Pamięć po sprzątaniu ma stać w miejscu. */
import { onTestFinished, test } from 'vitest';
import { pageMemory } from '../../tools/bench/evening.ts';
import { openHall as startServer } from '../../tools/bench/hall.ts';
import { openBrowser, visit } from '../browser.ts';
import { ACTS } from './acts.ts';
import { giveEars } from './ears.ts';
import { openHall } from './hall.ts';
import { hostNight } from './night.ts';

const GUESTS = 200;
const LAPS = 12;
const MEASURED_EVERY = 3;

test('cała noc w przyspieszeniu', async () => {
  const [server, browser] = await Promise.all([startServer(), openBrowser()]);
  onTestFinished(async () => {
    await browser.close();
    server.close();
  });
  // The TV starts on a blank page so that `giveEars` is in place before any code of the screen
  // runs; the real address is loaded only afterwards.
  const tv = await visit(browser, 'tv', 'about:blank', { viewport: { width: 640, height: 360 } });
  await giveEars(tv);
  await tv.goto(`${server.url}/screen-controller.html`);
  const hall = await openHall(browser, Number(new URL(server.url).port), tv, ['Babcia Krysia'], GUESTS);
  const night = hostNight(hall);

  const figures: Record<string, object> = {};
  for (let lap = 1; lap <= LAPS; lap++) {
    // A lap visits the acts in the order of `ACTS`. One `night` serves all laps, so an act's
    // `open` step runs on the first lap and later laps only switch to it and play it again.
    for (const act of ACTS) {
      await night.goTo(act);
      await night.play(act);
    }
    // With 12 laps and a step of 3, figures are taken after laps 3, 6, 9 and 12. Steady memory
    // shows as rows that stop growing.
    if (lap % MEASURED_EVERY !== 0) continue;
    // Zawsze na tym samym spokojnym widoku: pokaz świateł doczytuje swoje wzory w różnym tempie.
    for (const calm of ACTS.filter(({ mode }) => mode === 'quiz')) await night.goTo(calm);
    // The row name counts the views played so far: with 20 acts, lap 3 would be labelled 60.
    figures[`${lap * ACTS.length} widoków`] = {
      serwer: `${(await server.load()).heapMb.toFixed(1)} MB`,
      telewizor: await pageMemory(tv),
      panel: await pageMemory(hall.hostPhone),
      telefon: (await Promise.all(hall.phones.map(pageMemory))).join(),
    };
  }
  console.log(`\n${GUESTS} gości, ${LAPS} razy wszystkie gry i pokazy: sterta JavaScriptu i węzły stron\n`);
  console.table(figures);
});
