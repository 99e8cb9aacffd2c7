/*
 * Checks the server side of the game in two ways. Some tests talk to a running test server over
 * sockets and HTTP, to see who learns what and which requests are turned away. Others build the
 * engine directly with a fixed set, a chosen answer to who is still awaited and a publish that
 * does nothing, so that time and absence can be controlled exactly. The socket tests start from
 * the state left by beforeEach: a set on disk, a registered host, categories off and an open
 * lobby.
 */
import { existsSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sendJson } from '../../../../test/http.ts';
import { pnmQuestions, writePnmSet } from '../../../../test/pnm.ts';
import {
  GUEST_HOST,
  next,
  startTestServer,
  type TestServer,
  type TestSocket,
} from '../../../../test/server.ts';
import { newPlayer } from '../common/game.ts';
import { playableSet } from '../common/set.ts';
import { createEngine } from './engine.ts';

let server: TestServer;
let host: TestSocket;

beforeEach(async () => {
  server = await startTestServer();
  writePnmSet(server.dataDir);
  host = await server.host();
  // Registering comes first, because the settings and open commands are accepted just from a
  // socket in the hosts' room. With categories off, pnm_start leads straight to a question.
  host.emit('pnm_register', { role: 'admin' }).emit('pnm_settings', { categories: false });
  await phase(host.emit('pnm_open'), 'lobby');
});
afterEach(() => {
  // Real timers come back before the server closes, so that closing does not wait on a faked
  // clock.
  vi.useRealTimers();
  return server.close();
});

/**
 * Resolves with the first state that has the wanted phase and skips the ones before it.
 */
const phase = (socket: TestSocket, wanted: string) =>
  next(socket, 'pnm_state', (state) => state.phase === wanted);

/**
 * Joins as a guest and keeps the token, which later bets and ready taps must carry to be matched
 * with the player.
 */
async function sit(name: string) {
  const socket = await server.guest({
    page: '/postaw-na-milion/tablet.html',
    reads: ['pnm_you', 'pnm_me', 'pnm_error', 'pnm_lobby'],
  });
  const { token } = await next(socket.emit('pnm_join', { name }), 'pnm_you');
  return { socket, token };
}

test('dobrą odpowiedź i cudze zakłady zna przed czasem tylko prowadzący', async () => {
  // The two joins run one after the other, so Ala is players[0] and Olek players[1] in the checks
  // below.
  const [ala, olek] = [await sit('Ala'), await sit('Olek')];
  const tv = (await server.host()).emit('pnm_register', { role: 'screen' });
  const intruder = await server.guest();
  await next(intruder.emit('pnm_register', { role: 'admin' }), 'admin_auth_required');
  // An array is not equal to 'admin', so this registration makes the socket a plain watcher. It
  // then receives the public state, which is what the test wants to inspect.
  intruder.emit('pnm_register', { role: ['admin'] as never });
  const asked = next(olek.socket, 'pnm_me', (me) => me.phase === 'question');
  host.emit('pnm_start');
  await asked;
  const heardByOlek = vi.fn();
  olek.socket.on('pnm_me', heardByOlek);

  // The listeners are set up before the bet goes out. 4 + 8 = 12 bundles placed marks the state
  // that follows Ala's bet, whichever states come earlier.
  const seen = [host, tv, intruder].map((socket) =>
    next(socket, 'pnm_state', ({ players }) => players[0]?.placed === 12),
  );
  intruder.emit('pnm_reveal').emit('pnm_bet', { bets: [20, 0, 0, 0], token: 'podrobiony' });
  tv.emit('pnm_reveal');
  ala.socket.emit('pnm_bet', { bets: [4, 8, 0, 0], token: ala.token });
  const [hosts, ...others] = await Promise.all(seen);
  expect(hosts).toMatchObject({ adminCorrect: 1, totals: { bundles: [4, 8, 0, 0] } });
  for (const state of others) {
    expect(state).toMatchObject({
      totals: null,
      question: { correct: null, explanation: '' },
      players: [{ bets: null }, { bets: null }],
    });
    expect(state).not.toHaveProperty('adminCorrect');
  }
  // Ala's bet changes nothing in Olek's personal view, so nothing is sent to him.
  expect(heardByOlek).not.toHaveBeenCalled();
  expect(await next(olek.socket.emit('pnm_bet', { bets: [21, 0, 0, 0], token: '' }), 'pnm_error')).toBe(
    'Masz tylko 20 plików',
  );

  const revealed = phase(tv, 'reveal');
  host.emit('pnm_reveal');
  // The right answer has index 1, so Ala keeps her 8 there. She loses the 4 on the first door and
  // the 8 she never placed, 12 in total. Olek placed nothing and is out.
  expect((await revealed).players).toMatchObject([
    { bundles: 8, result: { kept: 8, lost: 12, unplaced: 8 } },
    { bundles: 0, status: 'out' },
  ]);
});

test('tablet wraca z żetonem do swoich zakładów, dopóki gry nie wyłączono', async () => {
  const { socket, token } = await sit('Ala');
  await phase(host.emit('pnm_start'), 'question');
  // The first question is round 1, so a tap marked with round 0 is ignored. If it counted, the
  // only player would be ready and betting would close before the bet below.
  socket.emit('pnm_ready', { on: true, token, round: 0 });
  await next(socket.emit('pnm_bet', { bets: [0, 3, 0, 0], token }), 'pnm_me', ({ bets }) => bets[1] === 3);
  socket.disconnect();
  const woken = await server.guest();
  expect((await next(woken.emit('pnm_hello', { token }), 'pnm_me')).bets).toEqual([0, 3, 0, 0]);
  // A message without a round is accepted, and with a single player this ready tap closes betting
  // at once.
  await next(woken.emit('pnm_ready', { on: true, token }), 'pnm_me', (me) => me.phase === 'locked');
  expect(await next(host.emit('pnm_load', { file: 'x.json' }), 'pnm_error')).toBe(
    'Zestaw zmienisz po skończonej grze',
  );
  await phase(host.emit('pnm_reset'), 'idle');
  // After the reset the old token matches nobody, so the tablet gets the lobby news instead of a
  // personal state.
  expect(await next(woken.emit('pnm_hello', { token }), 'pnm_lobby')).toMatchObject({
    open: false,
    active: false,
  });
});

test('drużyny, którą prowadzi gospodarz, nie przejmie tablet z tą samą nazwą', async () => {
  await next(
    host.emit('pnm_host_play', { name: 'Ciocie' }),
    'pnm_state',
    ({ players }) => players.length > 0,
  );
  const socket = await server.guest();
  const heard: string[] = [];
  // Recording event names makes it possible to show that nick_taken did not arrive before the
  // error.
  socket.onAny((event) => heard.push(event));
  await next(socket.emit('pnm_join', { name: 'ciocie', isBack: true }), 'pnm_error');
  expect(heard).not.toContain('nick_taken');
});

test('zegar zamyka zakłady chwilę po czasie i nigdy nie zamyka następnego pytania', () => {
  vi.useFakeTimers();
  const engine = createEngine(
    { ensureSet: () => playableSet(pnmQuestions(), 'a.json') },
    () => true,
    vi.fn(),
  );
  engine.restart('lobby');
  engine.configure(30, false);
  engine.addHostTeam('');
  engine.start();
  // Placing 19 of 20 bundles leaves the host team unready, so just the clock or the host can end
  // this question.
  engine.bet(engine.game.players[0], [0, 19, 0, 0]);
  // 20 seconds into the first question its clock still has 10.3 seconds to run. Left running, it
  // would close the second question far too early.
  vi.advanceTimersByTime(20_000);
  engine.reveal();
  engine.next();
  // One millisecond short of 30,000 + 300: the second question must still be open here and closed
  // after the next tick.
  vi.advanceTimersByTime(30_299);
  expect(engine.game).toMatchObject({ round: 2, phase: 'question' });
  vi.advanceTimersByTime(1);
  expect(engine).toMatchObject({ game: { phase: 'locked' }, deadline: 0 });
  // Drużyny przespały krótkie pytanie: dostają je jeszcze raz, z całym czasem.
  engine.reopen();
  vi.advanceTimersByTime(30_299);
  expect(engine.game.phase).toBe('question');
});

test('drużyna prowadzącego jest gotowa, gdy rozłoży wszystko, a pomyłkę da się jeszcze cofnąć', () => {
  vi.useFakeTimers();
  const engine = createEngine(
    { ensureSet: () => playableSet(pnmQuestions(), 'a.json') },
    () => true,
    vi.fn(),
  );
  engine.restart('lobby');
  engine.configure(0, false);
  engine.game.players.push(newPlayer({ id: 'a', name: 'Ala' }));
  engine.addHostTeam('');
  engine.start();
  const [tablet, team] = engine.game.players;
  engine.ready(tablet, true);
  // A full table starts the 4 second delay. The second step waits 2 seconds, the third takes a
  // bundle back and cancels the close, and the last places all 20 again and lets the delay run
  // out.
  for (const [bets, phase] of [
    [[19, 0, 0, 0], 'question'],
    [[20, 0, 0, 0], 'question'],
    [[19, 0, 0, 0], 'question'],
    [[0, 20, 0, 0], 'locked'],
  ] as const) {
    engine.bet(team, bets);
    vi.advanceTimersByTime(phase === 'locked' || bets[0] === 19 ? 60_000 : 2000);
    expect(engine.game.phase).toBe(phase);
  }
});

test('zakłady czekają na drużynę, która zniknęła w połowie rozkładania, a nie na tę, która poszła', () => {
  const away = new Set<string>();
  // The second argument stands for the lobby: a player whose id is in away is no longer awaited.
  const engine = createEngine(
    { ensureSet: () => playableSet(pnmQuestions(), 'a.json') },
    (id) => !away.has(id),
    vi.fn(),
  );
  engine.restart('lobby');
  engine.configure(0, false);
  engine.game.players.push(...['a', 'b', 'c'].map((id) => newPlayer({ id, name: id })));
  engine.start();
  const [ala, olek] = engine.game.players;
  engine.bet(ala, [0, 5, 0, 0]);
  engine.ready(olek, true);
  // Ala leaves with 5 bundles placed and c with none. Ala's unfinished table still holds the
  // question open, c does not.
  away.add('a').add('c');
  engine.stopWaiting();
  expect(engine.game.phase).toBe('question');
  engine.bet(ala, [0, 20, 0, 0]);
  // No host team plays here, so betting closes at once, without the delay for slips.
  expect(engine.game.phase).toBe('locked');
});

test('zapis nie wychodzi poza folder, zły plik nie wypiera zestawu, a gość nie czyta odpowiedzi', async () => {
  const save = (filename: string) =>
    sendJson(`${server.url}/api/pnm/save`, { filename, data: { questions: pnmQuestions() } }).then(
      (response) => response.json(),
    );
  // The path is cut to its last part and the extension is put in lower case, so the file lands in
  // the game's own folder as moje.json.
  expect(await save('../../moje.JSON')).toEqual({ success: true, filename: 'moje.json', count: 16 });
  expect(existsSync(join(server.dataDir, 'postaw-na-milion', 'moje.json'))).toBe(true);
  // A backslash does not separate folders in POSIX paths, so the name stays whole and is refused
  // as a set name.
  expect(await save('a\\b')).toEqual({ error: 'Nieprawidłowa nazwa pliku' });

  writePnmSet(server.dataDir, '{', 'zly.json');
  // Listening starts before the load, since the file list is sent right after the error.
  const listed = next(host, 'pnm_files_list');
  await next(host.emit('pnm_load', { file: 'zly.json' }), 'pnm_error');
  expect((await listed).current).toBe('postaw-na-milion-100.json');

  const status = (file: string, headers = {}) =>
    new Promise((done) =>
      get(`${server.url}/api/pnm/data?file=${file}`, { headers }, (reply) => done(reply.resume().statusCode)),
    );
  // In order: a good set, a file that is not JSON, a file that does not exist, and a good set
  // asked for through the guest host name.
  const asked = [
    status('moje.json'),
    status('zly.json'),
    status('brak.json'),
    status('moje.json', { Host: GUEST_HOST }),
  ];
  expect(await Promise.all(asked)).toEqual([200, 400, 404, 403]);
});
