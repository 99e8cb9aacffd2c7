/*
 * Plays a whole wedding evening on one television page and moves between views while games are
 * still in progress. The first test checks that every game known to the television has an entry in
 * ACTS. The second builds a route covering each ordered pair of the entangled views, then the
 * remaining views separated by guest photos, and cuts the Wi-Fi at chosen steps. It ends by
 * checking that the quiz background listens to the microphone after each return to the quiz.
 */
import { expect, onTestFinished, test } from 'vitest';
import { tvPages } from '../src/venue/common/tv-pages.ts';
import { openBrowser, visit } from './browser.ts';
import { startTestServer } from './server.ts';
import { ACTS } from './wedding/acts.ts';
import { giveEars, heardOn } from './wedding/ears.ts';
import { openHall, soon } from './wedding/hall.ts';
import { everyPair, hostNight } from './wedding/night.ts';

/** Wszystko rysuje procesor, więc telewizor jest mały. */
const SMALL_TV = { viewport: { width: 320, height: 180 }, reducedMotion: 'reduce' } as const;
/** Te widoki dzielą tryb gry, ramkę albo mikrofon, więc idą każdy z każdym; pozostałe na zmianę ze zdjęciami. */
const ENTANGLED = ['prezentacja', 'guest-photos', 'quiz', 'familiada', 'party', 'milionerzy'];
const PANELS = ['Familiada', 'Milionerzy', 'Party Quiz'];
const FAILS_IN = ['quiz', 'familiada'] as const;

/** Bez karty graficznej milkdrop wstawałby dłużej niż wszystkie inne widoki razem. */
function withoutWebGl() {
  // The original method is saved first, because other kinds of context are still served by it.
  // Both "webgl" and "webgl2" contain the sought text and get null, the browser's own answer when
  // a context is unavailable.
  const { getContext } = HTMLCanvasElement.prototype;
  Object.assign(HTMLCanvasElement.prototype, {
    getContext(this: HTMLCanvasElement, kind: string, options?: unknown) {
      return kind.includes('webgl') ? null : getContext.call(this, kind, options);
    },
  });
}

test('każda gra z telewizora jest w `wedding/acts.ts`', () => {
  const played = ACTS.map(({ mode }) => mode);
  const games = tvPages.filter(({ kind }) => kind === 'game').map(({ mode }) => mode);
  // Comparing the list of missing modes with an empty one makes a failure name the games that have
  // no act.
  expect(games.filter((mode) => !played.includes(mode))).toEqual([]);
});

test('z widoku do widoku w środku gry: nic nie gra dalej, punkty zostają, goście idą za telewizorem', async () => {
  const server = await startTestServer({ env: { TRAMVELA_BROADCAST_DEBOUNCE_MS: '20' } });
  const browser = await openBrowser();
  onTestFinished(async () => {
    await browser.close();
    await server.close();
  });
  const tv = await visit(browser, 'tv', 'about:blank', SMALL_TV);
  // Init scripts take effect from the next navigation, so the television starts on a blank page
  // and gets its real address afterwards.
  await Promise.all([giveEars(tv), tv.addInitScript(withoutWebGl)]);
  await tv.goto(`${server.url}/screen-controller.html`);
  const hall = await openHall(browser, server.port, tv, ['Babcia Krysia'], 4);
  const night = hostNight(hall);

  // Raz otwarty panel zostaje w telefonie, a po awarii zgłasza się znowu, choć trwa już inna gra.
  for (const name of PANELS) await (await hall.openPanel(name)).getByRole('button').first().waitFor();
  await hall.openTab('TV');

  const entangled = ACTS.filter(({ mode }) => ENTANGLED.includes(mode));
  const tour = everyPair(entangled);
  // Slicing off the first act makes step point at the predecessor: a tour of a, b, a gives "a b"
  // and "b a". Six entangled views have 6 × 5 = 30 ordered pairs, and the set must reach that
  // size, so a tour that skips a transition fails here.
  const pairs = new Set(tour.slice(1).map(({ mode }, step) => `${tour[step]?.mode} ${mode}`));
  expect(pairs.size).toBe(entangled.length * (entangled.length - 1));
  const between = ACTS.filter(({ mode }) => mode === 'guest-photos');
  const route = [
    ...tour,
    ...ACTS.filter((act) => !entangled.includes(act)).flatMap((act) => [act, ...between]),
  ];
  // Takes the position of the last visit to each listed view, so the connection drops once for
  // each, when the game already has points from earlier visits.
  const failures = FAILS_IN.map((view) => route.map(({ mode }) => mode).lastIndexOf(view));
  for (const [step, act] of route.entries()) {
    await night.goTo(act);
    await night.play(act);
    if (failures.includes(step)) await night.loseWifi(act);
  }

  // Tło za pytaniami słucha sali tylko wtedy, gdy je widać.
  const quiz = ACTS.filter(({ mode }) => mode === 'quiz');
  hall.host.socket.emit('quiz_set_bg_viz', { enabled: true, name: 'db' });
  // The quiz is left for photos and for the camera, and it is entered again each time; the
  // microphone must be heard from its frame after every entry. Polling is needed because the frame
  // starts listening with a delay.
  for (const act of [...quiz, ...between, ...quiz, { mode: 'camera' } as const, ...quiz]) {
    await night.goTo(act);
    if (act.mode === 'quiz') await soon(async () => (await heardOn(tv)).quiz ?? []).toContain('mikrofon');
  }
}, 900_000);
