/*
 * Checks when a round closes by itself: it must wait for a guest whose connection blinked, but not
 * for one who is gone for good, cannot answer or was removed. Each game is a row with the same
 * steps, so one test body serves them all. openHall() starts a server, prepares the game, seats
 * Ala, Bob and Celina, and gathers the host's newest messages in one object, which isOver() reads.
 * Celina is the guest who drops out, and she must be seated last, because removal picks the last
 * entry on the list. The grace period is ended by hand through the watched timers.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { ServerToPage } from '../src/core/common/events.ts';
import type { ScreenMode } from '../src/core/common/views.ts';
import { BLINK_MS } from '../src/core/server/attendance.ts';
import { guestPages } from '../src/sitemap.ts';
import { tvPages } from '../src/venue/common/tv-pages.ts';
import { twelve } from './milionerzy.ts';
import { PATIENCE } from './patience.ts';
import { writePnmSet } from './pnm.ts';
import { caughtUp, startQuizParty, watchTimers } from './quiz-party.ts';
import { next, type TestServer, type TestSocket } from './server.ts';

/**
 * Every field is optional, because an event that has not come yet has no entry.
 */
type Latest = { [Event in keyof ServerToPage]?: Parameters<ServerToPage[Event]>[0] };

interface Hall extends Pick<Awaited<ReturnType<typeof startQuizParty>>, 'play'> {
  server: TestServer;
  host: TestSocket;
  /** Ostatnia wiadomość każdego rodzaju, którą dostał prowadzący. */
  last: Latest;
}

/** Gra, w której runda kończy się sama, gdy odpowie ostatni, na kogo czeka. */
interface Game {
  name: string;
  prepare(hall: Hall): Promise<unknown>;
  /** Gość siada do gry, a po przerwie do niej wraca. */
  arrive(hall: Hall, name: string): Promise<TestSocket>;
  /** Zabiera gościowi możność odpowiedzi, zanim ruszy runda. */
  bench(hall: Hall, others: TestSocket[], guest: TestSocket): Promise<unknown>;
  /**
   * Resolves once the host's messages show that the round takes answers.
   */
  open(hall: Hall): Promise<unknown>;
  /**
   * Only sends; the answer() made by openHall() does the waiting.
   */
  answer(guest: TestSocket, hall: Hall): unknown;
  /**
   * Undefined means that no message tells yet, and openHall() reads it as false.
   */
  isOver(last: Latest): boolean | undefined;
}

/**
 * Repeats the look until the expectation holds or patience runs out, for states that arrive in
 * their own time. It has to be awaited.
 */
const soon = (look: () => unknown) => expect.poll(look, PATIENCE);

const photos = ['a', 'b', 'c', 'd'].map((name) => ({ url: `/uploads/${name}.jpg`, desc: name, label: name }));
/**
 * The ship starts in the corner and is three long, so the guests' shots at row 5, column 5 miss.
 */
const ships = [{ row: 0, col: 0, size: 3, vertical: false }];
/**
 * The order matters: the rows in GAMES refer to these questions by index.
 */
const QUESTIONS = [
  { type: 'QUIZ', question: 'Tak czy nie?', answers: ['Tak', 'Nie'], correct: 0 },
  { id: 'morze', type: 'SHIPS', question: 'Ognia!', boardSize: 6, ships },
  { type: 'HNC', question: 'Mistrz', time: 200, photos },
  { type: 'WYBORCZY', question: 'Oceń', time: 200, photos },
];

/** Pytanie quizu; kto nie wybrał drużyny, ten w grze drużynowej nie odpowiada. */
const question = (
  name: string,
  index: number,
  game: Pick<Game, 'answer' | 'isOver'> & Partial<Game>,
): Game => ({
  name,
  // This and the steps below are defaults. The row's own properties are spread after them, which
  // is how the photo games replace open().
  prepare: ({ play }) => play('pytania', { disableTimePoints: true, questions: QUESTIONS }),
  // The nick is also sent as the device, so a second arrival under the same name presents the same
  // identity from a new socket.
  async arrive({ server }, nick) {
    const phone = await server.guest();
    await caughtUp(phone.emit('player_device', nick).emit('register_player', nick));
    return phone;
  },
  // Everyone but the guest joins team A, so the guest is the one left without a team.
  async bench({ host }, others) {
    await caughtUp(host.emit('admin_set_teams', { teamA: 'Lampy', teamB: 'Tort' }));
    for (const phone of others) await caughtUp(phone.emit('player_join_team', 'A'));
  },
  async open({ host, last }) {
    host.emit('admin_start_question', index);
    await soon(() => last.update_state?.activeQuestionIndex).toBe(index);
  },
  ...game,
});

const fragments = ['A', '80', 'B', '90'].map((id) => ({ id, displayName: id, audio: '/uploads/x.mp3' }));

interface TabletGame extends Game {
  /**
   * Ties the row to its TV page: the completeness test compares it with tvPages, and the last test
   * switches the TV to it.
   */
  mode: ScreenMode;
  /** Gospodarz usuwa z gry tego, kto zapisał się ostatni. */
  remove(hall: Hall): unknown;
}

const TABLET_GAMES: TabletGame[] = [
  {
    name: 'Test zgodności',
    mode: 'zgodnosc',
    prepare: ({ host }) => caughtUp(host.emit('zg_register', { role: 'admin' }).emit('zg_open')),
    // The name doubles as the token, so a guest who returns presents the same one.
    async arrive({ server }, name) {
      const tablet = (await server.guest()).emit('zg_hello', { token: name });
      await caughtUp(tablet.emit('zg_team_join', { name, token: name }));
      return tablet;
    },
    bench: (_, __, tablet) => caughtUp(tablet.emit('zg_leave', { token: '' })),
    // Both halves of the couple have to answer before the bets; a deadline above zero shows that
    // the tablets can now bet.
    async open({ host, last }) {
      host.emit('zg_next').emit('zg_set_answer', { role: 'groom', value: 'me' });
      host.emit('zg_set_answer', { role: 'bride', value: 'me' });
      await soon(() => last.zg_state?.betDeadline).toBeGreaterThan(0);
    },
    answer: (tablet) => tablet.emit('zg_bet', { value: 'same', token: '' }),
    // Takes the last team the host has heard of, so Celina goes only if she was the last to join.
    remove: ({ host, last }) =>
      host.emit('zg_team_remove', { teamId: last.zg_state?.teams.at(-1)?.id ?? '' }),
    // A zero deadline alone is not enough: the bride's answer, given in open(), must be there too.
    isOver: ({ zg_state: game }) => game?.answered.bride && game.betDeadline === 0,
  },
  {
    name: 'Dekady',
    mode: 'dekady',
    async prepare({ server, host }) {
      const games = [{ id: 'g', name: 'Próba', tracks: fragments }];
      // The file has to exist before dek_load asks for game g from it.
      writeFileSync(join(server.dataDir, 'music-games.json'), JSON.stringify({ legacyImport: 2, games }));
      host.emit('dek_register', { role: 'admin' }).emit('dek_load', { gameId: 'g' });
      await caughtUp(host.emit('dek_settings', { after: 15 }));
    },
    async arrive({ server }, name) {
      const tablet = (await server.guest()).emit('dek_hello', { token: name });
      await caughtUp(tablet.emit('dek_join', { name, token: name }));
      return tablet;
    },
    async bench(hall) {
      // remove() reads the team list from the host's last message. Without this wait the list
      // could still end with Bob, and he would be removed instead of Celina.
      await soon(() => hall.last.dek_state?.teams.length).toBe(3);
      // Relies on this, so bench() must be called on the game object and not as a detached
      // function.
      this.remove(hall);
    },
    remove: ({ host, last }) =>
      host.emit('dek_remove_team', { teamId: last.dek_state?.teams.at(-1)?.id ?? '' }),
    // The question alone does not finish this step; the round counts as open when a deadline
    // appears.
    async open({ host, last }) {
      host.emit('dek_question').emit('dek_stop_audio');
      await soon(() => last.dek_state?.deadline).toBeGreaterThan(0);
    },
    answer: (tablet) => tablet.emit('dek_answer', { label: 'Lata 80', token: '' }),
    // Also true when no state has come yet, so the result means something only after open().
    isOver: ({ dek_state: game }) => game?.phase !== 'question',
  },
  {
    name: 'Postaw na milion',
    mode: 'pnm',
    async prepare({ server, host }) {
      writePnmSet(server.dataDir);
      host.emit('pnm_register', { role: 'admin' }).emit('pnm_settings', { categories: false });
      await caughtUp(host.emit('pnm_open'));
    },
    // Waits for the tablet's own pnm_you reply, so the guest is seated before the next one
    // arrives.
    async arrive({ server }, name) {
      const tablet = await server.guest();
      await next(tablet.emit('pnm_join', { name, isBack: true }), 'pnm_you');
      return tablet;
    },
    /** Kto nic nie położył, ten po pierwszym pytaniu odpada. */
    async bench({ host }, others) {
      await caughtUp(host.emit('pnm_start'));
      // The others put 20 on the second answer while the guest places nothing, and the reveal then
      // settles that question.
      for (const tablet of others) await caughtUp(tablet.emit('pnm_bet', { bets: [0, 20, 0, 0], token: '' }));
      await caughtUp(host.emit('pnm_reveal'));
    },
    // After bench() this start is the second one, and pnm_next then leads to a question without
    // the guest who dropped out.
    async open({ host, last }) {
      host.emit('pnm_start').emit('pnm_next');
      await soon(() => last.pnm_state?.phase).toBe('question');
    },
    answer: (tablet) => tablet.emit('pnm_ready', { on: true, token: '' }),
    remove: ({ host, last }) => host.emit('pnm_kick', { id: last.pnm_state?.players.at(-1)?.id ?? '' }),
    isOver: ({ pnm_state: game }) => game?.phase === 'locked',
  },
  {
    name: 'Milionerzy',
    mode: 'milionerzy',
    async prepare({ host, last }) {
      host.emit('register_milionerzy', { role: 'admin' });
      host.emit('milionerzy_load', { data: { questions: twelve() } }).emit('milm_open');
      // Guests may arrive only after this, once the loaded game has reached its lobby.
      await soon(() => last.milm_state?.phase).toBe('lobby');
    },
    async arrive({ server }, name) {
      const tablet = await server.guest();
      await next(tablet.emit('milm_join', { name, isBack: true }), 'milm_you');
      return tablet;
    },
    // The guest walks away while the question is shown but its answers are not, so before open()
    // starts the round.
    async bench({ host }, _, tablet) {
      await caughtUp(host.emit('milm_start').emit('milm_show_question'));
      await caughtUp(tablet.emit('milm_walk', { token: '' }));
    },
    async open({ host, last }) {
      host.emit('milm_start').emit('milm_show_question').emit('milm_show_answers');
      await soon(() => last.milm_state?.phase).toBe('answers');
    },
    answer: (tablet) => tablet.emit('milm_answer', { index: 1, token: '' }),
    remove: ({ host, last }) => host.emit('milm_kick', { id: last.milm_state?.players.at(-1)?.id ?? '' }),
    isOver: ({ milm_state: game }) => game?.phase === 'locked',
  },
];

/**
 * Tablet games come first, followed by the quiz questions, whose numbers are indexes into
 * QUESTIONS.
 */
const GAMES: Game[] = [
  ...TABLET_GAMES,
  question('pytanie quizu', 0, {
    answer: (phone) => phone.emit('send_answer', { index: 0 }),
    isOver: ({ update_state: game }) => game?.type === 'GAME_STATS',
  }),
  question('statki', 1, {
    answer: (phone) => phone.emit('ships_shot', { questionId: 'morze', row: 5, col: 5 }),
    isOver: ({ update_state: game }) => game?.showStats,
  }),
  question('mistrzostwa zdjęć', 2, {
    // Opening the question is not enough here: the match has to be started separately, and only
    // the voting phase takes votes.
    async open({ host, last }) {
      host.emit('admin_start_question', 2).emit('hnc_start_match');
      await soon(() => last.hnc_state?.phase).toBe('voting');
    },
    answer: (phone) => phone.emit('hnc_vote', { side: 'A' }),
    isOver: ({ hnc_state: game }) => game?.phase === 'match_result',
  }),
  question('ocena zdjęć', 3, {
    async open({ host, last }) {
      host.emit('admin_start_question', 3).emit('wyborczy_admin_next');
      await soon(() => last.wyborczy_state?.phase).toBe('voting');
    },
    answer: (phone) => phone.emit('wyborczy_vote', { stars: 7 }),
    // The arrival of the event is itself the sign, so its presence is checked and not its payload.
    // Each hall has its own record, so nothing carries over from another test.
    isOver: (last) => 'wyborczy_all_voted' in last,
  }),
];

/** Bez pytania o stan zmiana sprzed chwili czekałaby na następne. */
const stateOf = (host: TestSocket) =>
  caughtUp(host.emit('request_state').emit('zg_register', { role: 'admin' }));

async function openHall(game: Game) {
  const { server, host, play } = await startQuizParty();
  const last: Latest = {};
  // Attached before prepare(), so the replies to it are recorded too. Messages are written into
  // the same object, which lets the tests and the game's steps see every update through one
  // reference.
  host.onAny((event, payload) => Object.assign(last, { [event]: payload }));
  const hall = { server, host, last, play };
  await game.prepare(hall);
  // Guests arrive one after another, so the order of the list is known: Ala, Bob, Celina.
  const guests = { ala: await game.arrive(hall, 'Ala'), bob: await game.arrive(hall, 'Bob') };
  const celina = await game.arrive(hall, 'Celina');
  return {
    hall,
    guests,
    celina,
    // Phones answer in turn, and the host then asks for the state, so isOver() can be read right
    // after this call.
    async answer(...phones: TestSocket[]) {
      for (const phone of phones) {
        game.answer(phone, hall);
        await caughtUp(phone);
      }
      await stateOf(host);
    },
    isOver: () => game.isOver(last) ?? false,
  };
}

/** Gość traci sieć, a serwer już to zauważył. */
async function leaves(guest: TestSocket, timers: ReturnType<typeof watchTimers>) {
  guest.disconnect();
  // The running timer is the proof that the server noticed the loss. The timers must therefore be
  // watched before the guest disconnects, and firing them earlier could find nothing to fire.
  await vi.waitFor(() => expect(timers.running(BLINK_MS)).not.toEqual([]), PATIENCE);
}

test('każda gra na tabletach ma tu swój wiersz', () => {
  const listed = TABLET_GAMES.map(({ mode }) => mode);
  // A TV page counts as a tablet game when its address, with "screen" changed to "tablet", is
  // among the guest pages. Such a mode without a row in TABLET_GAMES ends up in the list that must
  // be empty.
  const games = tvPages.filter(({ address }) => address.replace('screen', 'tablet') in guestPages);
  expect(games.map(({ mode }) => mode).filter((mode) => !listed.includes(mode))).toEqual([]);
});

test.each(GAMES)('$name: runda czeka na telefon, który zniknął na chwilę', async (game) => {
  const { hall, guests, celina, answer, isOver } = await openHall(game);
  const timers = watchTimers();
  await game.open(hall);
  await leaves(celina, timers);
  await answer(guests.ala, guests.bob);
  // Ala and Bob have answered, so only the vanished Celina can be holding the round open. She then
  // returns on a new socket and her answer closes it.
  expect(isOver()).toBe(false);
  await answer(await game.arrive(hall, 'Celina'));
  await soon(isOver).toBe(true);
});

test.each(GAMES)('$name: kto poszedł do domu, nikogo nie wstrzymuje', async (game) => {
  const { hall, guests, celina, answer, isOver } = await openHall(game);
  const timers = watchTimers();
  await game.open(hall);
  await answer(guests.ala, guests.bob);
  await leaves(celina, timers);
  await stateOf(hall.host);
  // The grace period is still running, so the round must stay open here; otherwise the check after
  // the timer would prove nothing.
  expect(isOver()).toBe(false);
  timers.fire(BLINK_MS);
  await stateOf(hall.host);
  // Od razu, bo później skończyłby się czas samej gry.
  expect(isOver()).toBe(true);
});

const WITH_SIGN_UP = TABLET_GAMES.filter(({ mode }) => mode === 'pnm' || mode === 'milionerzy');

test.each(WITH_SIGN_UP)('$name: tablety poprzedniej gry nie udają awarii sieci', async (game) => {
  const { hall, answer, isOver } = await openHall(game);
  const timers = watchTimers();
  // The game is prepared again on the same server while the three tablets from openHall() stay
  // connected. They never answer, so the round can close only if nobody waits for them.
  await game.prepare(hall);
  const ala = await game.arrive(hall, 'Ala');
  const bob = await game.arrive(hall, 'Bob');
  const celina = await game.arrive(hall, 'Celina');
  await game.open(hall);
  await answer(ala, bob);
  await leaves(celina, timers);
  timers.fire(BLINK_MS);
  await stateOf(hall.host);
  expect(isOver()).toBe(true);
});

test.each(GAMES)('$name: kto nie może odpowiedzieć, nikogo nie wstrzymuje', async (game) => {
  const { hall, guests, celina, answer, isOver } = await openHall(game);
  const others = Object.values(guests);
  // Must come before open(), because the guest has to lose the right to answer before the round
  // begins.
  await game.bench(hall, others, celina);
  await game.open(hall);
  await answer(...others);
  await soon(isOver).toBe(true);
});

test.each(TABLET_GAMES)('$name: kogo gospodarz usunął, nikogo nie wstrzymuje', async (game) => {
  const { hall, guests, answer, isOver } = await openHall(game);
  await game.open(hall);
  // Celina stays connected and silent, so the round stays open until the host removes her. No
  // timer is involved.
  await answer(guests.ala, guests.bob);
  expect(isOver()).toBe(false);
  game.remove(hall);
  await stateOf(hall.host);
  expect(isOver()).toBe(true);
});

test.each(TABLET_GAMES)('$name: runda czeka na tablet, który poszedł za telewizorem', async (game) => {
  const { hall, guests, celina, answer, isOver } = await openHall(game);
  const { host } = hall;
  const show = (mode: ScreenMode) => caughtUp(host.emit('screen_switch', { mode }));
  // A separate connection plays the TV, so that the hall has a screen whose mode can change.
  const tv = (await hall.server.host()).emit('screen_join').emit('dek_register', { role: 'screen' });
  await caughtUp(tv);
  await show(game.mode);
  await game.open(hall);
  const timers = watchTimers();
  // The TV leaves the game before Celina's tablet disconnects, and the grace period runs out while
  // it shows the photos. Unlike a guest who went home, she must still be awaited when the game
  // returns.
  await show('guest-photos');
  await leaves(celina, timers);
  timers.fire(BLINK_MS);
  await show(game.mode);
  await answer(guests.ala, guests.bob);
  expect(isOver()).toBe(false);
  // Her answer from the new connection is the last one missing, so it closes the round.
  await answer(await game.arrive(hall, 'Celina'));
  await soon(isOver).toBe(true);
});
