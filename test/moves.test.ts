import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { ServerToPage } from '../src/core/common/events.ts';
import { REST_MS } from '../src/core/server/moves.ts';
import { PHASE_MS } from '../src/games/arcade/server/tournament-flow.ts';
import { openPanel } from './panel.ts';
import { writeGames } from './pranked-games.ts';
import { type Message, sendAll } from './prankster.ts';
import { caughtUp } from './quiz-party.ts';
import { gameViews } from './running-games.ts';
import { next, startTestServer, type TestServer, type TestSocket } from './server.ts';

interface Game {
  /** Gra z własnym widokiem nazywa się tak jak on. */
  name: string;
  /** Zgłoszenie panelu; odpowiedzią na nie albo na `ask` jest stan `state`. */
  hello: Message;
  ask?: Message;
  state: keyof ServerToPage;
  /** Pola stanu, po których widać, że gra poszła o krok za daleko. */
  fields: string[];
  begin: Message[];
  moves: Message[];
}

const photos = ['a', 'b', 'c', 'd'].map((name) => ({ url: `/uploads/${name}.jpg` }));

// Prawdziwe koło kręci się kilka sekund.
vi.mock('../src/games/kolo-fortuny/common/wheel.ts', async (original) => {
  const wheel = await original<typeof import('../src/games/kolo-fortuny/common/wheel.ts')>();
  const planSpin: typeof wheel.planSpin = (...swipe) => ({ ...wheel.planSpin(...swipe), duration: 0 });
  return { ...wheel, planSpin };
});

/** Nowa gra to nowy wiersz: kilka ruchów, do których po kolei prowadzi złoty przycisk. */
const GAMES: Game[] = [
  {
    name: 'quiz',
    hello: ['admin_login'],
    ask: ['request_state'],
    state: 'update_state',
    fields: ['type', 'activeQuestionIndex'],
    begin: [['admin_load_quiz', 'psoty.json']],
    moves: [
      ['admin_start_question', 5],
      ['admin_show_stats'],
      ['admin_start_question', 1],
      ['admin_show_podium'],
    ],
  },
  {
    name: 'statki w quizie',
    hello: ['admin_login'],
    ask: ['request_state'],
    state: 'update_state',
    fields: ['shipsGame.currentTurn', 'shipsGame.gameEnded', 'showStats', 'showCorrect'],
    begin: [
      ['admin_load_quiz', 'psoty.json'],
      ['admin_start_question', 2],
    ],
    moves: [
      ['ships_next_turn', { questionId: 'morze' }],
      ['ships_next_turn', { questionId: 'morze' }],
      ['admin_show_ships_stats'],
      ['admin_show_ships_answer'],
    ],
  },
  {
    name: 'party',
    hello: ['set_game_mode', 'party'],
    state: 'party_state',
    fields: ['currentIndex', 'teamLeaderboardVisible', 'finalScreenVisible'],
    begin: [['party_load_quiz', 'psoty.json']],
    moves: [
      ['party_run_question', 0],
      ['party_show_team_results'],
      ['party_run_question', 1],
      ['party_show_final'],
    ],
  },
  {
    name: 'familiada',
    hello: ['register_familiada', { role: 'admin' }],
    ask: ['familiada_request_state'],
    state: 'familiada_state',
    fields: ['questionActive', 'buzzerSerial'],
    begin: [['familiada_screen_reset']],
    moves: [['select_question', 1], ['familiada_reset_buttons'], ['show_final']],
  },
  {
    name: 'milionerzy',
    hello: ['register_milionerzy', { role: 'admin' }],
    state: 'milionerzy_state',
    fields: ['phase', 'qNo'],
    begin: [['milionerzy_load', { filename: 'milionerzy-demo.json' }]],
    moves: [['milionerzy_start', {}], ['milionerzy_show_question']],
  },
  {
    name: 'Milionerzy na tabletach',
    hello: ['register_milionerzy', { role: 'admin' }],
    ask: ['milm_get'],
    state: 'milm_state',
    fields: ['phase', 'level'],
    begin: [
      ['milionerzy_load', { filename: 'milionerzy-demo.json' }],
      ['milm_open'],
      ['milm_join', { name: 'My' }],
    ],
    moves: [
      ['milm_start'],
      ['milm_show_question'],
      ['milm_show_answers'],
      ['milm_lock_all'],
      ['milm_reveal'],
      ['milm_next'],
    ],
  },
  {
    name: 'ON / ONA',
    hello: ['register_milionerzy', { role: 'admin' }],
    ask: ['ono_get'],
    state: 'ono_state',
    fields: ['phase', 'number'],
    begin: [['ono_open']],
    moves: [['ono_start'], ['ono_reveal'], ['ono_next'], ['ono_reveal'], ['ono_end']],
  },
  {
    name: 'pnm',
    hello: ['pnm_register', { role: 'admin' }],
    state: 'pnm_state',
    fields: ['phase', 'round'],
    begin: [['pnm_open'], ['pnm_host_play', { name: 'My' }], ['pnm_settings', { categories: false }]],
    moves: [['pnm_start'], ['pnm_lock'], ['pnm_reveal'], ['pnm_next']],
  },
  {
    name: 'dekady',
    hello: ['dek_register', { role: 'admin' }],
    state: 'dek_state',
    fields: ['phase', 'index', 'music'],
    begin: [['dek_load', { gameId: 'g' }]],
    moves: [['dek_next', {}], ['dek_stop_audio'], ['dek_reveal'], ['dek_next', {}]],
  },
  {
    name: 'zgodnosc',
    hello: ['zg_register', { role: 'admin' }],
    state: 'zg_state',
    fields: ['phase', 'number'],
    begin: [['zg_reset']],
    moves: [['zg_next'], ['zg_reveal'], ['zg_next']],
  },
  {
    name: 'ocena zdjęć',
    hello: ['wyborczy_get_state'],
    state: 'wyborczy_state',
    fields: ['phase', 'currentIndex'],
    begin: [['wyborczy_admin_start', { photos }]],
    moves: [['wyborczy_admin_next'], ['wyborczy_admin_next'], ['wyborczy_admin_prev']],
  },
  {
    name: 'mistrzostwa zdjęć',
    hello: ['hnc_join_admin'],
    state: 'hnc_state',
    fields: ['phase'],
    begin: [['hnc_setup', { photos }]],
    moves: [['hnc_start_match'], ['hnc_force_end'], ['hnc_coin_flip']],
  },
  {
    name: 'statki',
    hello: ['ships_solo_get_state'],
    state: 'ships_solo_state',
    fields: ['gameEnded', 'lastShot.hit'],
    begin: [['ships_solo_reset']],
    moves: [
      ['ships_solo_init', { ships: [{ row: 5, col: 3, size: 2, vertical: false }] }],
      ['ships_solo_shot', { row: 0, col: 0 }],
      ['ships_solo_end'],
      ['ships_solo_reset'],
    ],
  },
  {
    name: 'kolo',
    hello: ['admin_join'],
    state: 'kolo_state',
    fields: ['field.text'],
    begin: [
      ['kolo_save_fields', { fields: [{ n: '1', text: 'Tort' }] }],
      ['kolo_spin', { velocity: 1 }],
    ],
    moves: [['kolo_next'], ['kolo_spin', { velocity: 1 }]],
  },
  {
    name: 'turniej',
    hello: ['admin_join'],
    state: 'screen_state',
    fields: ['retroTournament.phase', 'retroTournament.attempt'],
    begin: [
      ['screen_switch', { mode: 'retro' }],
      ['retro_tournament_start', {}],
    ],
    moves: [['retro_tournament_go'], ['retro_tournament_go']],
  },
  {
    name: 'prezentacja',
    hello: ['prezentacja_join'],
    state: 'prezentacja_state',
    fields: ['index'],
    begin: [['prezentacja_load', { name: 'zegary' }]],
    moves: [['prezentacja_next'], ['prezentacja_next'], ['prezentacja_prev']],
  },
];

PHASE_MS.preview = 1;
// Na zajętym komputerze drugi palec dociera i po sekundzie.
REST_MS.finger = 60_000;

// Serwer, który właśnie wstaje, wstrzymałby stuknięcia w pozostałych grach.
const servers = new Map<Game, TestServer>();
beforeAll(async () => {
  const slides = Array.from({ length: 4 }, () => ({ type: 'clock' }));
  for (const game of GAMES) {
    const server = await startTestServer();
    writeGames(server.dataDir);
    writeFileSync(join(server.dataDir, 'prezentacje', 'zegary.json'), JSON.stringify({ slides }));
    servers.set(game, server);
  }
});
afterAll(() => Promise.all([...servers.values()].map((server) => server.close())));

const field = (state: unknown, path: string): unknown =>
  path.split('.').reduce((value, name) => (value as Record<string, unknown> | undefined)?.[name], state);

type Panel = Awaited<ReturnType<typeof openPanel>>;

/** Wysyła i czeka, aż serwer to wykona. */
const done = (socket: TestSocket, [event, payload = null]: Message) =>
  (socket as unknown as Panel['socket']).emitWithAck(event, payload);

/** Sam `next` trafiłby na stan sprzed ruchu, który jest jeszcze w drodze. */
async function look({ ask, hello, state, fields }: Game, watcher: TestSocket) {
  await caughtUp(watcher);
  const answer = next(watcher, state);
  await sendAll(watcher, [ask ?? hello]);
  const now = await answer;
  return fields.map((path) => field(now, path));
}

/** Co pokazuje gra po każdym ruchu; liczniki od początku tej gry. */
async function play(
  game: Game,
  watcher: TestSocket,
  panels: Panel[],
  make: (move: Message, gold: Message) => unknown,
) {
  for (const message of [game.hello, ...game.begin]) await done(watcher, message);
  // Koło staje, a turniej kończy zapowiedź dopiero po chwili.
  await wait(50);
  for (const panel of panels) await panel.tap(...game.hello);
  const start = await look(game, watcher);
  const shown: unknown[] = [];
  for (const [place, move] of game.moves.entries()) {
    await make(move, game.moves[place + 1] ?? move);
    const now = await look(game, watcher);
    shown.push(now.map((value, place) => (typeof value === 'number' ? value - Number(start[place]) : value)));
  }
  return shown;
}

test('każda gra z telewizora ma tu swój wiersz', () => {
  const listed = GAMES.map(({ name }) => name);
  expect(gameViews.filter((mode) => !listed.includes(mode))).toEqual([]);
});

test.concurrent.for(GAMES)(
  '$name: dwa stuknięcia w to samo złoto to jeden ruch',
  async (game, { onTestFinished }) => {
    const server = servers.get(game) as TestServer;
    const watcher = await server.host();
    async function panel(device: string, ms = 0) {
      const opened = await openPanel(server.url, device, ms);
      onTestFinished(() => void opened.socket.disconnect());
      return opened;
    }

    const once = await play(game, watcher, [], (move) => done(watcher, move));
    expect(once.filter((shown, place) => isDeepStrictEqual(shown, once[place - 1]))).toEqual([]);

    const slow = await panel('A', 400);
    const twice = await play(game, watcher, [slow], ([event, payload]) =>
      Promise.all([0, 150].map((afterMs) => slow.tap(event, payload, afterMs))),
    );
    expect(twice).toEqual(once);

    const [one, other] = [await panel('A'), await panel('B')];
    // Drugi panel pokazuje już następny krok, więc stuknięcie w stare złoto trafia w nowe.
    const together = await play(game, watcher, [one, other], async (move, gold) => {
      await one.tap(...move);
      await caughtUp(other.socket);
      await other.tap(...gold);
    });
    expect(together).toEqual(once);
  },
);
