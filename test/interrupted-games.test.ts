/*
 * Takes each game in `GAMES` off the TV in several ways and checks that it comes back as it was
 * left. One run goes through views that interrupt the game, a reloaded TV page, a second server on
 * the same data folder and finally the camera view. `before`, read once after the game has been
 * played, is the reference for the comparisons in the first hall.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { ScreenMode } from '../src/core/common/views.ts';
import { comesBack, GAMES, gameViews, openHall, openTv, savedAt, show, soon } from './running-games.ts';
import type { TestSocket } from './server.ts';

const INTERRUPTIONS: [name: string, mode: ScreenMode, leave: (host: TestSocket) => unknown][] = [
  ['zdjęcia gości', 'guest-photos', (host) => host.emit('screen_switch', { mode: 'guest-photos' })],
  ['zły kafelek', 'kolo', (host) => host.emit('screen_switch', { mode: 'kolo', keep: true })],
  ['pytanie Party z drugiego panelu', 'party', (host) => host.emit('party_run_golden_question', 0)],
  [
    'automat z drugiego panelu',
    'retro',
    (host) => host.emit('retro_select_game', { gameId: 'waz', players: 1 }),
  ],
];
/** Krócej, niż połączenia czekają na znak życia. */
const AWAY_MS = 1000;

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('każda gra z telewizora jest w `running-games.ts`', () => {
  const listed = GAMES.map(({ mode }) => mode);
  expect(gameViews.filter((mode) => !listed.includes(mode))).toEqual([]);
});

test.each(GAMES.map((game) => ({ ...game, name: game.name ?? game.mode })))(
  '$name: telewizor może odejść w każdej chwili',
  async (game) => {
    const hall = await openHall();
    // Czas mija tylko w przerwach, więc grze ma go zostać dokładnie tyle, ile miała.
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
    const tv = await openTv(hall, game);
    await show(hall, game.mode);
    await game.play(hall);
    await show(hall, game.mode);
    const before = await comesBack(hall, game);

    for (const [name, mode, leave] of INTERRUPTIONS) {
      // Switching to the game's own view wouldn't take it off the screen, so a game with mode
      // `kolo` skips the `kolo` row.
      if (mode === game.mode) continue;
      leave(await hall.server.host());
      await soon(() => hall.last.screen_switch?.mode).toBe(mode);
      // Time moves only once the new view is confirmed; otherwise the second could pass with the
      // game still on screen.
      vi.advanceTimersByTime(AWAY_MS);
      await show(hall, game.mode);
      expect(await comesBack(hall, game), name).toEqual(before);
    }

    tv.disconnect();
    await openTv(hall, game);
    await show(hall, game.mode);
    expect(await comesBack(hall, game), 'strona telewizora wczytana od nowa').toEqual(before);

    // `afterCrash` overrides fields of the game for the restart check; when it is absent, the
    // spread adds nothing.
    const kept = { ...game, ...game.afterCrash };
    const saved = await comesBack(hall, kept);
    if (game.afterCrash) await soon(() => savedAt(hall, game.afterCrash?.file)).toBe(Date.now());
    const restarted = await openHall(hall.server.dataDir);
    await openTv(restarted, game);
    await show(restarted, game.mode);
    // Only games with `afterCrash` are compared with their saved state; the others are played
    // again on the new server.
    if (game.afterCrash) expect(await comesBack(restarted, kept), 'program po awarii').toEqual(saved);
    else await game.play(restarted);
    kept.goOn(restarted.host);
    await soon(() => kept.wentOn(restarted.last)).toBe(true);

    await show(hall, 'camera');
    vi.advanceTimersByTime(AWAY_MS);
    await show(hall, game.mode);
    const [, left] = await comesBack(hall, game);
    // Unlike the interruptions above, the camera view lets the game's clock run: 30000 ms left
    // before becomes 29000 after `AWAY_MS`.
    if (game.left) expect(left).toBe(Number(before[1]) - AWAY_MS);

    game.goOn(hall.host);
    await soon(() => game.wentOn(hall.last)).toBe(true);
  },
);
