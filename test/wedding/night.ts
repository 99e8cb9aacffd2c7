/*
 * Drives one wedding evening through the host's panel and checks the TV, the phones, the sound and
 * the scores after each switch. `goTo` switches the view and verifies it, `play` runs the act and
 * listens for its sound, and `loseWifi` repeats the view check after a network failure. They share
 * the set of opened acts, the page the guests should be on and the last game mode, so one instance
 * has to be used for the whole evening, with `goTo` before `play`.
 */
import { expect } from 'vitest';
import { GAME_MODES, type ScreenMode } from '../../src/core/common/views.ts';
import { caughtUp } from '../quiz-party.ts';
import { type Act, scoresIn } from './acts.ts';
import { heardOn } from './ears.ts';
import { type Hall, soon } from './hall.ts';

/** Droga, która z każdego elementu przechodzi do każdego innego dokładnie raz i wraca na początek. */
export function everyPair<Item>(items: readonly Item[]): Item[] {
  // For A, B, C the first part gives A C A, B, C and the reversed tail adds B A. The walk A C A B
  // C B A then holds all six ordered pairs once.
  return items
    .flatMap((from, place) => {
      const later = items.slice(place + 1);
      return [from, ...later.slice(1).flatMap((to) => [to, from])];
    })
    .concat(items.slice(0, -1).reverse());
}

/** Te widoki pokazują grę z bliska, więc jej dźwięk zostaje, ale mikrofon już nie. */
const CLOSE_UPS: readonly ScreenMode[] = ['camera', 'desktop-share'];

/**
 * Shortest gap between two requests for the same sound while `hear` keeps polling.
 */
const ASK_AGAIN_MS = 500;

/**
 * The party mode is displayed in the quiz frame, so both modes share one view and one set of
 * sounds.
 */
const frameOf = ({ mode }: Act) => (mode === 'party' ? 'quiz' : mode);

/** Prowadzi wesele i po każdym przejściu sprawdza to, co zauważyłaby sala. */
export function hostNight(hall: Hall, firstGuestPage = '/vote.html') {
  const { host, hostPhone, phones } = hall;
  const opened = new Set<Act>();
  let guestPage = firstGuestPage;
  let gameMode: ScreenMode | undefined;

  async function tap({ mode, tile }: Act) {
    // Compared by identity later: a new message has to arrive, even when the mode in it is the
    // same as before.
    const before = host.last.screen_switch;
    const button = hostPhone
      .locator('#tab-tv .tile:not([aria-disabled])')
      .getByText(new RegExp(`^\\W*${tile}\\s*$`));
    // An act with a tile goes through the panel button, whose label may start with non-word
    // characters such as an emoji. An act without one is switched straight over the socket.
    if (tile) await button.dispatchEvent('click');
    else host.socket.emit('screen_switch', { mode });
    await soon(() => host.last.screen_switch).not.toBe(before);
    await soon(() => host.last.screen_switch?.mode).toBe(mode);
  }

  /** `alsoHeard`: ramki, którym wolno grać pod tym widokiem. */
  async function check(act: Act, step: string, alsoHeard: string[] = []) {
    const view = frameOf(act);
    // A view whose iframe is not ready is left out, so the check below passes only when the wanted
    // view is the single one showing and its frame has loaded.
    const standing = () =>
      hall.tv.evaluate(() =>
        [...document.querySelectorAll('.view:not([hidden]):not(:has(iframe:not(.ready)))')].map(
          ({ id }) => id,
        ),
      );
    await soon(standing, step).toEqual([`view-${view}`]);
    const strays = async () =>
      Object.entries(await heardOn(hall.tv)).filter(([frame]) => ![view, ...alsoHeard].includes(frame));
    if (CLOSE_UPS.includes(act.mode))
      await soon(async () => String(await strays()), step).not.toMatch(/mikrofon/);
    else await soon(strays, step).toEqual([]);
    for (const phone of phones) {
      await soon(() => phone.frames().map((frame) => frame.url()), step).toContain(hall.wifi.url + guestPage);
    }
  }

  async function goTo(act: Act, alsoHeard: string[] = []) {
    const step = `${host.last.screen_switch?.mode} → ${act.mode}`;
    const scores = scoresIn(hall);
    // Read before the tap: these are the files the shared quiz frame was playing under the
    // previous view. If the game changes, none of them may still be heard there.
    const { quiz: sharedFrame = [] } = await heardOn(hall.tv);
    const playedBefore = (file: string) => act.mode !== gameModeBefore && sharedFrame.includes(file);
    // Has to be saved before `gameMode` is updated further down, or the comparison in
    // `playedBefore` would never see a change of game.
    const gameModeBefore = gameMode;
    await tap(act);
    // An act without its own guest page leaves the phones where they were, so the last page stays
    // the expected one.
    guestPage = act.guestPage ?? guestPage;
    await check(act, step, alsoHeard);
    const frame = hall.tv.frameLocator(`#iframe-${frameOf(act)}`);
    if (act.seen) await soon(() => frame.locator(act.seen ?? '').count(), step).toBe(1);

    if (GAME_MODES.some((mode) => mode === act.mode)) gameMode = act.mode;
    // Lets the host's socket catch up first, so the score check sees what the switch really left
    // behind.
    await caughtUp(host.socket);
    await soon(() => scoresIn(hall), step).toEqual(scores);
    expect(host.last.screen_switch?.retroTournament?.active, step).toBe(false);
    if (act.mode === 'quiz' || act.mode === 'party') {
      await soon(async () => (await heardOn(hall.tv)).quiz?.filter(playedBefore) ?? [], step).toEqual([]);
    }
    const asked = host.last.update_state?.activeQuestion?.type;
    if (act.mode === 'quiz') expect(asked, `${step}: pytanie drugiej gry`).not.toBe('FAMILIADA');
  }

  async function hear(act: Act) {
    // Starting from zero makes the first unmatched poll ask for the sound at once; later polls ask
    // again after more than 500 ms.
    let askedAt = 0;
    async function heard() {
      const now = String((await heardOn(hall.tv))[frameOf(act)]);
      if (!act.heard?.test(now) && Date.now() - askedAt > ASK_AGAIN_MS) {
        askedAt = Date.now();
        act.sound?.(hall);
      }
      return now;
    }
    if (act.heard) await soon(heard, `dźwięk: ${act.mode}`).toMatch(act.heard);
  }

  async function play(act: Act) {
    if (!opened.has(act)) await act.open?.(hall);
    opened.add(act);
    // The sound is checked before the act and again after it, so an act that silences its own view
    // is noticed.
    await hear(act);
    await act.play?.(hall);
    if (act.play) await hear(act);
  }

  // Scores are taken before the failure and compared only after the crowd and the host have caught
  // up.
  async function loseWifi(act: Act) {
    const scores = scoresIn(hall);
    await hall.wifiFails();
    await check(act, `Wi‑Fi w ${act.mode}`);
    await Promise.all(hall.crowd.map(({ socket }) => caughtUp(socket)));
    await caughtUp(host.socket);
    expect(scoresIn(hall)).toEqual(scores);
  }

  return { goTo, play, loseWifi };
}
