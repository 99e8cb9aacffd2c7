/*
 * Runs the view switcher, guest hub and game modes behind a real Socket.IO server, mostly through
 * real clients. `openVenue` builds a new server with five views, and some tests add their own
 * views to watch when a game is seen or hidden. Messages sent by one client are handled in order,
 * so a reply to a later message shows that the earlier ones are done. Each test has its own data
 * folder, and whatever it opens is queued in `closing`.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { Server } from 'socket.io';
import { io as connect } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { listenLocally } from '../../../../test/http.ts';
import { PATIENCE } from '../../../../test/patience.ts';
import { next, type TestSocket } from '../../../../test/server.ts';
import type { ScreenMode } from '../../common/views.ts';
import { createAdminKey } from '../access/admin-key.ts';
import { createOperatorRights } from '../access/operator.ts';
import { createPairingLog } from '../access/pairing-log.ts';
import type { Core, GameIo } from '../core.ts';
import { openHub } from '../hub.ts';
import { createFirstSteps } from '../program/first-steps.ts';
import { settlePlaces } from '../storage/places.ts';
import { createGameClock } from './game-clock.ts';
import { createGameModes } from './game-mode.ts';
import type { TvView } from './tv-view.ts';
import { createTvViews } from './tv-views.ts';

let dataDir: string;
const closing: (() => unknown)[] = [];

beforeEach(() => {
  dataDir = temporaryFolder();
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(async () => {
  // `splice(0)` empties the list for the next test. The reverse order disconnects clients before
  // closing the server they use, since the server was queued first.
  for (const close of closing.splice(0).reverse()) await close();
  vi.restoreAllMocks();
});

const page = (name: string) => ({ url: `/${name}.html`, name });

/** Serwer z pięcioma widokami; każdy ma światło, które pali się tylko wtedy, gdy on jest na telewizorze. */
async function openVenue() {
  const lit = new Set<ScreenMode>();
  const light = (mode: ScreenMode): TvView => ({
    mode,
    enter: () => void lit.add(mode),
    elsewhere: () => void lit.delete(mode),
  });
  const views: TvView[] = [
    { ...light('quiz'), gameMode: 'quiz', guestPage: page('vote') },
    { ...light('milionerzy'), gameMode: 'milionerzy', guestPage: page('milionerzy') },
    {
      mode: 'retro',
      // Runs at every switch to a view other than `retro`, so the tests that change views also
      // check that one failing view does not stop the rest.
      elsewhere() {
        throw new Error('pad odłączony');
      },
    },
    light('camera'),
    light('prezentacja'),
  ];

  const http = createServer();
  const io: GameIo = new Server(http);
  await listenLocally(http);
  closing.push(() => io.close());
  const rights = createOperatorRights(createAdminKey(dataDir));
  const core = { io, rights, places: settlePlaces({ TRAMVELA_DATA_DIR: dataDir }) } as Core;
  const gameModes = createGameModes();
  const tv = createTvViews(core, gameModes, createFirstSteps(core));
  tv.addViews(views);
  openHub(io, rights, createPairingLog({}), [tv.guestHub.events, tv.events, gameModes.events]);

  async function join(...events: ('screen_join' | 'admin_join' | 'guest_hub_join')[]): Promise<TestSocket> {
    const socket: TestSocket = connect(`http://127.0.0.1:${(http.address() as AddressInfo).port}`, {
      transports: ['websocket'],
      forceNew: true,
    });
    closing.push(() => socket.disconnect());
    await new Promise<void>((done) => socket.once('connect', done));
    // The events are sent without waiting for their effect, so a test that depends on one has to
    // wait for its reply.
    for (const event of events) socket.emit(event);
    return socket;
  }
  return { io, join, lit, tv, gameModes, views };
}

test('po pięćdziesięciu szybkich przełączeniach wszyscy są w tym samym miejscu', async () => {
  const { join, lit, tv, gameModes, views } = await openVenue();
  const host = await join('admin_join');
  const screen = await join('screen_join');
  const phone = await join('guest_hub_join');
  // This reply shows the phone is in the `guest_hub` room, and takes the greeting out of the way
  // before `followed` starts recording.
  await next(phone, 'guest_app');
  const seen: ScreenMode[][] = [[], [], []];
  [host, screen, phone].forEach((socket, index) => {
    socket.on('screen_switch', ({ mode }) => seen[index]?.push(mode));
  });
  const followed: string[] = [];
  phone.on('guest_app', ({ url }) => followed.push(url));

  // Każde przejście z każdego widoku w każdy, także w ten sam.
  const modes = views.map(({ mode }) => mode);
  // Five views give 25 ordered pairs, so 50 switches; the two sent after them make the 52 that
  // each client must receive.
  const route = modes.flatMap((from) => modes.flatMap((to) => [from, to]));
  for (const mode of route) host.emit('screen_switch', { mode });
  host.emit('screen_switch', { mode: 'milionerzy' });
  host.emit('screen_switch', { mode: 'camera' });
  await vi.waitFor(() => expect(seen.map((all) => all.length)).toEqual([52, 52, 52]), PATIENCE);

  for (const all of seen) expect(all).toEqual([...route, 'milionerzy', 'camera']);
  expect(Array.from(lit)).toEqual(['camera']);
  expect(tv.screenControllerMode).toBe('camera');
  // The camera view has neither a game mode nor a guest page, so both stay with `milionerzy`, the
  // view before it.
  expect(gameModes.gameMode).toBe('milionerzy');
  expect(followed.at(-1)).toBe('/milionerzy.html');
  const late = await join('screen_join');
  expect(await next(late, 'screen_state')).toMatchObject({ mode: 'camera' });
});

test('zła treść i gry muzyczne nie zmieniają widoku, brak treści wraca do prezentacji', async () => {
  const { join, tv } = await openVenue();
  const host = await join('admin_join');
  const screen = await join('screen_join');
  const plain = host as unknown as { emit(event: string, ...payload: unknown[]): void };
  host.emit('screen_switch', { mode: 'quiz' });
  // None of these is strictly equal to a view's mode. A lookup by object key would turn
  // `['camera']` into `camera` and find something under `__proto__`.
  for (const payload of [
    { mode: 'kasyno' },
    { mode: ['camera'] },
    { mode: { mode: 'camera' } },
    { mode: '__proto__' },
  ]) {
    plain.emit('screen_switch', payload);
  }
  host.emit('screen_switch', { mode: 'kolvator' as ScreenMode });
  // A music mode is taken before the views are searched, so no switch follows. Its arrival also
  // shows that the bad messages sent earlier have been handled.
  expect(await next(screen, 'music_audio_load')).toEqual({ mode: 'kolvator' });
  expect(tv.screenControllerMode).toBe('quiz');
  plain.emit('screen_switch');
  expect(await next(screen, 'screen_switch', ({ mode }) => mode !== 'quiz')).toMatchObject({
    mode: 'prezentacja',
  });
});

test('goście zostają w swojej grze, a koniec imprezy odwołuje dopiero następna gra', async () => {
  const { join } = await openVenue();
  const host = await join('admin_join');
  const phone = await join('guest_hub_join');
  expect(await next(phone, 'guest_app')).toEqual({
    mode: 'quiz',
    url: '/vote.html',
    name: 'vote',
    ended: false,
  });

  host.emit('screen_switch', { mode: 'milionerzy' });
  expect(await next(phone, 'guest_app')).toMatchObject({ url: '/milionerzy.html' });
  // No `guest_app` goes out here, because the camera has no guest page. The next one the phone
  // gets comes from ending the party and still names `milionerzy`.
  host.emit('screen_switch', { mode: 'camera' });
  // Listening starts before the message is sent, as the answer may come while the test is still
  // waiting for the phone.
  const ended = next(host, 'guest_party_state', ({ ended }) => ended);
  host.emit('guest_party_end', { on: true });
  expect(await next(phone, 'guest_app')).toMatchObject({ url: '/milionerzy.html', ended: true });
  await ended;
  host.emit('guest_party_get');
  expect(await next(host, 'guest_party_state')).toEqual({ ended: true, tablets: 1 });
  const toldPanels = next(host, 'guest_party_state', ({ ended }) => !ended);
  // The same game is already remembered, so only the ended mark lets this switch reach the guests.
  host.emit('screen_switch', { mode: 'milionerzy' });
  expect(await next(phone, 'guest_app')).toMatchObject({ url: '/milionerzy.html', ended: false });
  await toldPanels;

  const file = lastGame();
  // The switch does not wait for the file to be written, so the content is read again until it
  // matches.
  await vi.waitFor(
    () => expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({ mode: 'milionerzy' }),
    PATIENCE,
  );
});

test('gra dowiaduje się, kiedy sala jej nie widzi, ktokolwiek to sprawił; kamera się nie liczy', async () => {
  const { io, join, tv } = await openVenue();
  const news: string[] = [];
  const watched = (mode: ScreenMode, screens?: string): TvView => ({
    mode,
    screens,
    seen: () => void news.push(`${mode} wraca`),
    unseen: () => void news.push(`${mode} znika`),
  });
  tv.addViews([watched('pnm'), watched('dekady', 'strona'), { mode: 'guest-photos' }, { mode: 'stream' }]);
  // Takes the collected news out of the list, so each check sees only what its own change caused.
  function heard(change: () => void) {
    change();
    return news.splice(0);
  }

  expect(heard(() => tv.screenSwitch('pnm'))).toEqual(['pnm wraca']);
  // Camera and stream do not replace the game on stage, so `pnm` hears nothing on the way there or
  // back.
  for (const shown of ['camera', 'pnm', 'stream', 'pnm'] as const)
    expect(heard(() => tv.screenSwitch(shown))).toEqual([]);
  expect(heard(() => tv.screenSwitch('guest-photos'))).toEqual(['pnm znika']);
  expect(heard(() => tv.screenSwitch('camera'))).toEqual([]);
  expect(heard(() => tv.setView('pnm'))).toEqual(['pnm wraca']);

  // Strona gry dopiero się wczytuje, a potem telewizor ją odświeża.
  expect(heard(() => tv.setView('dekady'))).toEqual(['pnm znika']);
  // This client sends no join event; the server puts it into the `strona` room and takes it out,
  // standing in for the game's page on the TV.
  await join();
  const [page] = await io.fetchSockets();
  expect(heard(() => page?.join('strona'))).toEqual(['dekady wraca']);
  expect(heard(() => page?.leave('strona'))).toEqual(['dekady znika']);
  expect(heard(() => page?.join('strona'))).toEqual(['dekady wraca']);
  expect(heard(() => tv.setView('guest-photos'))).toEqual(['dekady znika']);
});

test('gra, której telewizor jeszcze nie pokazał, też na niego czeka', async () => {
  const { join, tv } = await openVenue();
  const clocks = { statki: createGameClock(), pnm: createGameClock() };
  tv.addViews([
    { mode: 'statki', ...clocks.statki },
    { mode: 'pnm', ...clocks.pnm },
  ]);
  tv.screenSwitch('statki');
  // Reads the clocks themselves, because spreading them into the views copied `isHeld` as a fixed
  // value, while the copied `seen` and `unseen` still drive the original clock.
  const isHeld = () => [clocks.statki.isHeld, clocks.pnm.isHeld];
  expect(isHeld(), 'próba bez telewizora').toEqual([false, false]);
  await next(await join('screen_join'), 'screen_state');
  // The first TV to join holds every view except the one being seen, so `pnm` waits although it
  // was never shown.
  expect(isHeld()).toEqual([false, true]);
  tv.screenSwitch('pnm');
  expect(isHeld()).toEqual([true, false]);
});

const HOUR = 3600_000;
const lastGame = () => join(dataDir, 'gra-ostatnia.json');

// The limit is six hours, so five pass and seven do not. A fresh `camera` entry is read but has no
// guest page, nor has the starting view `prezentacja`, so the choice falls to `quiz`.
test.each([
  ['sprzed pięciu godzin wraca', { mode: 'milionerzy', at: Date.now() - 5 * HOUR }, 'milionerzy'],
  ['sprzed siedmiu godzin nie wraca', { mode: 'milionerzy', at: Date.now() - 7 * HOUR }, 'quiz'],
  ['bez strony dla gości nie wraca', { mode: 'camera', at: Date.now() }, 'quiz'],
  ['z uszkodzonego pliku nie wraca', 'milion', 'quiz'],
])('po restarcie gra %s', async (_name, saved, mode) => {
  // The file must exist before `openVenue`, since the hub reads it once, when it is created.
  writeFileSync(lastGame(), JSON.stringify(saved));
  const { tv } = await openVenue();
  expect(tv.guestHub.guestAppPayload()).toMatchObject({ mode, ended: false });
});
