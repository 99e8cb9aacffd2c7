/*
 * Holds a table of games that tests leave in mid-play, with helpers that open a hall and compare
 * what a game keeps. `openHall` starts a server and a host whose received events are stored in
 * `last`; `play` then drives a game to a known point and waits until `last` shows it. `kept` and
 * `left` read from `last`, `goOn` sends the next command and `wentOn` tells whether it took
 * effect. `show` empties `last` before it switches the view, so `comesBack` can only read state
 * that arrived afterwards.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import type { ServerToPage } from '../src/core/common/events.ts';
import type { ScreenMode } from '../src/core/common/views.ts';
import { tvPages } from '../src/venue/common/tv-pages.ts';
import { PATIENCE } from './patience.ts';
import { writePnmSet } from './pnm.ts';
import { writeGames } from './pranked-games.ts';
import { type Message, sendAll } from './prankster.ts';
import { caughtUp, watchTimers } from './quiz-party.ts';
import { startTestServer, type TestServer, type TestSocket } from './server.ts';

/** Gry, które mają na telewizorze własną stronę. Automat prowadzi swoje sam; jego turniej ma osobne wiersze. */
export const gameViews: readonly ScreenMode[] = tvPages
  .filter(({ kind, arcade }) => kind === 'game' && !arcade)
  .map(({ mode }) => mode);

/**
 * Only the first argument of each event is kept. Each field is optional because it is missing
 * until its event arrives, which is why the readers below use `?.`.
 */
export type Latest = { [Event in keyof ServerToPage]?: Parameters<ServerToPage[Event]>[0] };

/**
 * `last` is one object changed in place. Hold on to the object and read its fields afresh, since a
 * field copied out earlier will not follow later events.
 */
export interface Hall {
  server: TestServer;
  host: TestSocket;
  /** Ostatnia wiadomość każdego rodzaju, którą dostał prowadzący. */
  last: Latest;
}

/** Gra, którą test zostawia w środku, z zegarem w ruchu. */
export interface RunningGame {
  /** Gdy nie wystarcza nazwa widoku. */
  name?: string;
  /**
   * Not unique: several entries share 'quiz' and two share 'milionerzy', so `name` tells those
   * apart.
   */
  mode: ScreenMode;
  /** Czym zgłasza się strona gry na telewizorze, gdy się wczyta. */
  screen: Message[];
  /** Zostawia grę w środku pytania, z zegarem w ruchu. */
  play(hall: Hall): Promise<unknown>;
  /** Punkty, pieniądze i odpowiedzi. */
  kept(last: Latest): unknown;
  /** Ile milisekund zostało na zegarze, gdy telewizor pokazuje grę. */
  left?(last: Latest): number | undefined;
  /** Następne polecenie i to, po czym widać, że poprowadziło grę dalej. */
  goOn(host: TestSocket): void;
  /**
   * Undefined while the event it reads has not arrived yet, so it has to be polled.
   */
  wentOn(last: Latest): boolean | undefined;
  /** Co zostaje w pliku po awarii programu i jak gra idzie wtedy dalej; bez tego zaczyna się od nowa. */
  afterCrash?: { file: string } & Partial<Pick<RunningGame, 'kept' | 'left' | 'goOn' | 'wentOn'>>;
}

/** Przy każdym innym odstępie Vitest przesuwałby zegar gry. */
export const soon = <Value>(look: () => Value) => expect.poll(look, { ...PATIENCE, interval: 0 });

/** Pytanie z `psoty.json`; odpowiada jeden z dwojga gości, więc nie kończy się samo. */
async function ask({ server, host, last }: Hall, index: number) {
  const phone = (await server.guest()).emit('register_player', 'Ala');
  (await server.guest()).emit('register_player', 'Bob');
  // Both guests must be counted before the question starts, or it could begin with a single
  // player, whose answer might then end it.
  await soon(() => last.users_count).toBe(2);
  host.emit('admin_load_quiz', 'psoty.json').emit('admin_start_question', index);
  await soon(() => last.update_state?.activeQuestionIndex).toBe(index);
  return phone;
}
/** To samo pytanie, gdy goście oglądają już pierwsze zdjęcia. */
async function askAboutPhotos(hall: Hall, index: number, game: 'hnc_state' | 'wyborczy_state') {
  const phone = await ask(hall, index);
  hall.host.emit(game === 'hnc_state' ? 'hnc_start_match' : 'wyborczy_admin_next');
  // The photo games start in an earlier phase, so the phone is handed back only once votes can be
  // cast.
  await soon(() => hall.last[game]?.phase).toBe('voting');
  return phone;
}
/**
 * Milliseconds left by this computer's clock: a 30-second question started 10 seconds ago gives
 * 30000 - 10000 = 20000. Without a start time there is no clock to read.
 */
const quizLeft = ({ update_state: game }: Latest) =>
  game?.questionStartTime ? game.questionStartTime + 1000 * (game.duration ?? 0) - Date.now() : undefined;

/**
 * `kept` must not list a value that is undefined once the game is back, because `comesBack`
 * rejects it. An entry without `left` is compared without a clock.
 */
export const GAMES: RunningGame[] = [
  {
    mode: 'quiz',
    screen: [['request_state']],
    async play(hall) {
      (await ask(hall, 5)).emit('send_answer', { index: 0 });
      // The answer with index 0 is counted under A, so one vote there shows that the server has
      // taken it.
      await soon(() => hall.last.update_state?.stats?.A).toBe(1);
    },
    kept: ({ update_state: game }) => [game?.type, game?.activeQuestionIndex, game?.stats],
    left: quizLeft,
    goOn: (host) => host.emit('admin_show_stats'),
    wentOn: ({ update_state: game }) => game?.showStats,
  },
  {
    name: 'statki w quizie',
    mode: 'quiz',
    screen: [['request_state']],
    async play(hall) {
      const phone = await ask(hall, 2);
      phone.emit('ships_shot', { questionId: 'morze', row: 5, col: 3 });
      // Waiting for the shot to be registered makes sure that `kept` compares a turn already in
      // progress, not an untouched board.
      await soon(() => hall.last.update_state?.shipsGame?.playersShot.length).toBe(1);
    },
    kept: ({ update_state: game }) => [
      game?.shipsGame?.currentTurn,
      game?.shipsGame?.shots,
      game?.leaderboard,
    ],
    left: quizLeft,
    goOn: (host) => host.emit('ships_next_turn', { questionId: 'morze' }),
    wentOn: ({ update_state: game }) => game?.shipsGame?.currentTurn === 1,
  },
  {
    name: 'mistrzostwa zdjęć w quizie',
    mode: 'quiz',
    screen: [['request_state'], ['hnc_join_screen']],
    async play(hall) {
      (await askAboutPhotos(hall, 3, 'hnc_state')).emit('hnc_vote', { side: 'A' });
      await soon(() => hall.last.hnc_state?.votedCount).toBe(1);
    },
    kept: ({ update_state: game }) => [
      game?.hncState?.phase,
      game?.hncState?.match?.votesA,
      game?.hncState?.votedCount,
    ],
    // The state carries whole units of time left, scaled here by 1000 to match the other clocks. A
    // missing value becomes 0, so the wait in `comesBack` goes on until a real one arrives.
    left: ({ update_state: game }) => 1000 * (game?.hncState?.timeLeft ?? 0),
    goOn: (host) => host.emit('hnc_force_end'),
    wentOn: ({ hnc_state: game }) => game?.phase === 'match_result',
  },
  {
    name: 'ocena zdjęć w quizie',
    mode: 'quiz',
    screen: [['request_state'], ['wyborczy_get_state']],
    async play(hall) {
      (await askAboutPhotos(hall, 4, 'wyborczy_state')).emit('wyborczy_vote', { stars: 7 });
      // The vote count comes in an event of its own, while `kept` reads the quiz state.
      await soon(() => hall.last.wyborczy_vote_update?.count).toBe(1);
    },
    kept: ({ update_state: game }) => [game?.wyborczyState?.currentIndex, game?.wyborczyState?.ranking],
    left: ({ update_state: game }) => 1000 * (game?.wyborczyState?.photoTimeLeft ?? 0),
    goOn: (host) => host.emit('wyborczy_admin_next'),
    wentOn: ({ wyborczy_state: game }) => game?.currentIndex === 1,
  },
  {
    mode: 'party',
    screen: [['request_state']],
    async play({ host, last }) {
      host.emit('party_load_quiz', 'psoty.json').emit('party_run_question', 0);
      host.emit('party_familiada_reveal', { index: 0 }).emit('party_adjust_score', { team: 'red', delta: 5 });
      // The score change is sent last, so red standing at 5 shows that the commands before it have
      // arrived too.
      await soon(() => last.party_state?.teams.red.score).toBe(5);
    },
    kept: ({ party_state: game }) => [game?.currentIndex, game?.teams, game?.familiadaRound],
    goOn: (host) => host.emit('party_show_team_results'),
    wentOn: ({ party_state: game }) => game?.teamLeaderboardVisible,
  },
  {
    mode: 'familiada',
    screen: [['register_familiada', { role: 'screen' }], ['familiada_set_mode']],
    async play({ host, last }) {
      // `show` empties `last`, so the host asks for the state again at each switch; `kept` needs
      // it there.
      host.on('screen_switch', () => host.emit('familiada_request_state'));
      host.emit('register_familiada', { role: 'admin' }).emit('select_question', 0).emit('reveal_answer', 1);
      host.emit('add_points', { team: 1, points: 31, playSound: false });
      await soon(() => last.update_scores?.t1).toBe(31);
    },
    kept: ({ familiada_state: game }) => game,
    // `wentOn` reads `familiada_state`, so the new state is requested right after the question is
    // selected.
    goOn: (host) => host.emit('select_question', 1).emit('familiada_request_state'),
    wentOn: ({ familiada_state: game }) => game?.currentQuestionIndex === 1,
  },
  {
    mode: 'pnm',
    screen: [['pnm_register', { role: 'screen' }]],
    async play({ server, host, last }) {
      host.emit('pnm_settings', { categories: false }).emit('pnm_open');
      await soon(() => last.pnm_state?.phase).toBe('lobby');
      const tablet = (await server.guest()).emit('pnm_join', { name: 'Ala' });
      // The tablet has to be in the lobby before the start, as its bet is read later from the
      // first player.
      await soon(() => last.pnm_state?.players.length).toBe(1);
      host.emit('pnm_start');
      await soon(() => last.pnm_state?.phase).toBe('question');
      tablet.emit('pnm_bet', { bets: [0, 12, 0, 0], token: '' });
      // The bets 0, 12, 0, 0 add up to 12, which is what the server should report as placed.
      await soon(() => last.pnm_state?.players[0]?.placed).toBe(12);
    },
    kept: ({ pnm_state: game }) => [game?.phase, game?.players.map(({ bundles, bets }) => [bundles, bets])],
    // Both times come from the same message, so the clock of the test plays no part: a deadline of
    // 61000 with `now` at 60000 leaves 1000. The value stands still until the next message.
    left: ({ pnm_state: game }) => game && game.deadline - game.now,
    goOn: (host) => host.emit('pnm_lock'),
    wentOn: ({ pnm_state: game }) => game?.phase === 'locked',
  },
  {
    mode: 'dekady',
    screen: [['dek_register', { role: 'screen' }]],
    async play({ server, host, last }) {
      host.emit('dek_load', { gameId: 'g' });
      for (const name of ['Stolik 1', 'Stolik 2']) {
        const tablet = (await server.guest()).emit('dek_hello', { token: name });
        tablet.emit('dek_join', { name, token: '' });
        // Joining one by one fixes the order of the teams, so `teams[0]` below is 'Stolik 1'.
        await soon(() => last.dek_state?.teams.some((team) => team.name === name)).toBe(true);
        tablet.on('dek_me', ({ phase }) => {
          // Only the first table answers, as soon as its own state shows the question. The second
          // stays silent, so the round is not ended by everyone having answered.
          if (phase === 'question' && name === 'Stolik 1')
            tablet.emit('dek_answer', { label: 'Lata 80', token: '' });
        });
      }
      host.emit('dek_question');
      await soon(() => last.dek_state?.teams[0]?.answered).toBe(true);
      // An answer alone does not prove that the clock is running, so the deadline that `left`
      // relies on is awaited separately.
      await soon(() => last.dek_state?.deadline).toBeGreaterThan(0);
    },
    kept: ({ dek_state: game }) => [game?.phase, game?.round, game?.teams],
    left: ({ dek_state: game }) => game && game.deadline - game.now,
    goOn: (host) => host.emit('dek_reveal'),
    wentOn: ({ dek_state: game }) => game?.teams[0]?.score === 11,
    afterCrash: {
      file: 'dekady-stan.json',
      left: undefined,
      // After a crash only the position, the names and the scores are compared, not the round in
      // progress. The way on is therefore to ask a question again instead of revealing an answer.
      kept: ({ dek_state: game }) => [game?.index, game?.teams.map(({ name, score }) => [name, score])],
      goOn: (host) => host.emit('dek_question'),
      wentOn: ({ dek_state: game }) => game?.phase === 'question',
    },
  },
  {
    mode: 'zgodnosc',
    screen: [['zg_register', { role: 'screen' }]],
    async play({ server, host, last }) {
      const tablet = (await server.guest()).emit('zg_hello', { token: 'stolik' });
      tablet.emit('zg_team_join', { name: 'Ciocie', token: '' });
      await soon(() => last.zg_state?.teams.length).toBe(1);
      host.emit('zg_ask').emit('zg_set_answer', { role: 'groom', value: 'me' });
      host.emit('zg_set_answer', { role: 'bride', value: 'me' });
      // Both partners have answered by now, and a deadline above zero shows that the betting clock
      // has been set.
      await soon(() => last.zg_state?.betDeadline).toBeGreaterThan(0);
    },
    kept: ({ zg_state: game }) => [game?.phase, game?.live, game?.teams.map(({ score }) => score)],
    left: ({ zg_state: game }) => game && game.betDeadline - game.now,
    goOn: (host) => host.emit('zg_reveal'),
    wentOn: ({ zg_state: game }) => game?.phase === 'reveal',
    afterCrash: { file: 'zgodnosc-stan.json' },
  },
  {
    mode: 'milionerzy',
    screen: [['register_milionerzy', { role: 'screen' }], ['milionerzy_set_mode']],
    async play({ host, last }) {
      // The server's event and the host's reply share one name: whenever the server asks, the host
      // requests the state, which refills `last` after `show` has emptied it.
      host.on('milionerzy_request_state', () => host.emit('milionerzy_request_state'));
      host.emit('register_milionerzy', { role: 'admin' });
      host.emit('milionerzy_load', { filename: 'milionerzy-demo.json' });
      host.emit('milionerzy_start', { playerName: 'Ala' }).emit('milionerzy_show_question');
      // The lifeline comes after the question and its answers are shown, and its hint is what the
      // wait below looks for.
      host.emit('milionerzy_show_answers').emit('milionerzy_lifeline', { type: 'phone' });
      await soon(() => last.milionerzy_state?.phoneHint).toBeTruthy();
    },
    kept: ({ milionerzy_state: game }) => [game?.phase, game?.phoneHint],
    left: ({ milionerzy_state: game }) => game && game.phoneUntil - game.now,
    goOn: (host) => host.emit('milionerzy_answer', { index: 0 }),
    wentOn: ({ milionerzy_state: game }) => game?.phase === 'confirm',
  },
  {
    name: 'ON / ONA',
    mode: 'milionerzy',
    screen: [['register_milionerzy', { role: 'screen' }], ['milionerzy_set_mode'], ['ono_get']],
    async play({ host, last }) {
      // This game keeps its state apart from the main one, so both are requested.
      host.on('milionerzy_request_state', () => host.emit('milionerzy_request_state').emit('ono_get'));
      host.emit('register_milionerzy', { role: 'admin' }).emit('ono_open');
      await soon(() => last.ono_state?.phase).toBe('lobby');
      host.emit('ono_start').emit('ono_set_answer', { role: 'bride', pick: 'partner' });
      host.emit('ono_lifeline', { type: 'mil' });
      await soon(() => last.ono_state?.lifeline).toBeTruthy();
    },
    kept: ({ ono_state: game }) => [game?.phase, game?.question, game?.picks],
    // Only the 'mil' lifeline is read as a clock here; with another one, or none, the result is
    // undefined.
    left: ({ ono_state: game }) =>
      game?.lifeline?.type === 'mil' ? game.lifeline.until - game.now : undefined,
    goOn: (host) => host.emit('ono_reveal'),
    wentOn: ({ ono_state: game }) => game?.phase === 'reveal',
  },
  {
    mode: 'statki',
    screen: [['ships_solo_get_state']],
    async play({ host, last }) {
      host.on('screen_switch', () => host.emit('ships_solo_get_state'));
      // The only ship has size 2, so the single hit below cannot sink it and the game stays open.
      host.emit('ships_solo_init', { ships: [{ row: 5, col: 3, size: 2, vertical: false }] });
      host.emit('ships_solo_shot', { row: 5, col: 3 });
      await soon(() => last.ships_solo_shot_result?.hit).toBe(true);
    },
    kept: ({ ships_solo_state: game }) => [game?.shots, game?.totalHits],
    goOn: (host) => host.emit('ships_solo_end', {}),
    // The end is reported in the shot result, not in the state that `kept` reads.
    wentOn: ({ ships_solo_shot_result: shot }) => shot?.gameEnded,
  },
  {
    mode: 'kolo',
    screen: [['screen_join']],
    async play({ host, last }) {
      host.on('screen_switch', () => host.emit('admin_join'));
      // The spies must be in place before the spin, or the timer it sets would go unrecorded.
      const timers = watchTimers();
      host.emit('kolo_spin', { velocity: 2 });
      await soon(() => last.kolo_spin).toBeDefined();
      // `fire` matches the exact delay, so a spin of 5000 needs 5040 here; it fails if no such
      // timer is waiting. This ends the spin without sitting through it.
      timers.fire((last.kolo_spin?.duration ?? 0) + 40);
      await soon(() => last.kolo_state?.phase).toBe('result');
    },
    kept: ({ kolo_state: game }) => [game?.phase, game?.field, game?.rotation],
    goOn: (host) => host.emit('kolo_next'),
    wentOn: ({ kolo_state: game }) => game?.phase === 'idle',
  },
];

/**
 * Given a data directory, the server starts on what is already there: no sample games are written,
 * and the files survive closing. That lets a second hall continue from the first one's files.
 * Without one, the samples are written before the host connects.
 */
export async function openHall(dataDir?: string): Promise<Hall> {
  const server = await startTestServer({ dataDir });
  onTestFinished(() => server.close({ keepData: dataDir !== undefined }));
  if (!dataDir) {
    writePnmSet(server.dataDir);
    writeGames(server.dataDir);
  }
  const host = await server.host();
  // Listening starts before the panels register, so the replies to registration are stored too.
  const last = remember(host);
  await sendAll(host, [['admin_join'], ...PANELS]);
  return { server, host, last };
}
/**
 * Standing below `openHall` is fine, since that function runs only after the whole module has
 * loaded.
 */
const PANELS = ['pnm_register', 'dek_register', 'zg_register'].map(
  (name): Message => [name, { role: 'admin' }],
);

function remember(socket: TestSocket): Latest {
  const last: Latest = {};
  // A newer payload replaces the older one of the same event, and no history is kept.
  socket.onAny((event, payload) => Object.assign(last, { [event]: payload }));
  return last;
}

/**
 * Reads the file afresh on each call and throws if it is missing or is not valid JSON.
 */
export const savedAt = ({ server }: Hall, file = '') =>
  JSON.parse(readFileSync(join(server.dataDir, file), 'utf8')).at;

/** Telewizor, na którym fragment utworu kończy się od razu. */
export async function openTv({ server }: Hall, { screen }: RunningGame) {
  const tv = await server.host();
  // The listener is added before the screen registers, so a sound sent in reply is already
  // answered.
  tv.on('dek_audio', (sound) => tv.emit('dek_audio_ended', sound));
  await sendAll(tv, [['screen_join'], ...screen]);
  return tv;
}

export async function show({ host, last }: Hall, mode: ScreenMode) {
  // The keys are deleted one by one because the host's listener and the test share this object; a
  // new one would cut them off from each other. Clearing also means the wait below cannot be met
  // by an older switch.
  for (const event of Object.keys(last) as (keyof Latest)[]) delete last[event];
  host.emit('screen_switch', { mode, keep: true });
  await soon(() => last.screen_switch?.mode).toBe(mode);
}

/** Stan gry, którą sala znowu widzi. */
export async function comesBack({ host, last }: Hall, { kept, left }: Pick<RunningGame, 'kept' | 'left'>) {
  // The round trip brings in whatever the server had already sent, so the state read below is not
  // half delivered.
  await caughtUp(host);
  if (left) await soon(() => left(last)).toBeGreaterThan(0);
  // A game without a clock gets 0, so the result has the same two places for each game and can be
  // compared before and after. `flat` opens the list from `kept` by one level, so a missing value
  // in it fails the check.
  const state = [kept(last), left?.(last) ?? 0];
  expect(state.flat()).not.toContain(undefined);
  return state;
}
