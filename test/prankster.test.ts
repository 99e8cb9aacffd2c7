/*
 * Plays each game with an honest host and guest while a keyless prankster sends wrong payloads to
 * all listed events and routes, then checks that the host's world did not change and that no
 * secret was overheard. One server, its sockets and the list of secrets are set up once and shared
 * by the tests, so each game starts by tidying up after the previous one. hostsWorld takes a
 * snapshot of states and files, settledWorld repeats it until two agree, and leaks searches what
 * the prankster heard. The later tests cover recordings, answer files, floods and the limit on
 * teams.
 */
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { MOST_TEAMS } from '../src/core/common/teams.ts';
import { filesWritten } from '../src/core/server/storage/json-file.ts';
import { PHASE_MS } from '../src/games/arcade/server/tournament-flow.ts';
import { tvPages } from '../src/venue/common/tv-pages.ts';
import { PATIENCE } from './patience.ts';
import {
  CORRECT,
  HONEST_TOKEN,
  PRANKED_GAMES,
  type PrankedGame,
  SOUND,
  TIDY_UP,
  view,
  writeGames,
} from './pranked-games.ts';
import {
  allowFloods,
  createPrankster,
  type Message,
  OVERSIZED,
  queryWith,
  type Route,
  sendAll,
  startListedServer,
  WRONG_PAYLOADS,
} from './prankster.ts';
import { caughtUp } from './quiz-party.ts';
import { next, type TestSocket } from './server.ts';

/** Poza zegarami tyle wolno zmienić każdemu w Wi-Fi: zapisać się, zagłosować, nacisnąć przycisk. */
const GUESTS_FIELDS = new Set([
  ...['now', 'serverNow', 'timeLeft', 'photoTimeLeft', 'hasPoints'],
  ...['stats', 'liveAnswers', 'votesA', 'votesB', 'ranking', 'currentAvg', 'currentVotes', 'avg', 'count'],
  ...['voterCount', 'votedCount', 'silentCount', 'buttonPressedBy', 'buttonUsedThisRound'],
]);
/**
 * Files with these names are left out of the comparison, since guests' ordinary activity may touch
 * them.
 */
const GUESTS_FILES = /-stan\.json|last-wifi-signal|client-diagnostics|first-steps|gra-ostatnia|\.log$|\.tmp$/;
const [AI_KEY, ACCOUNT_TOKEN] = ['klucz-do-modelu', 'zeton-konta'];
const PHONE = { page: '/vote.html', reads: ['update_state', 'ships_game_update', 'kolvator_volume_sync'] };

let party: Awaited<ReturnType<typeof startListedServer>>;
/**
 * The server does not exist until beforeAll has run, so party has to be read at call time.
 */
const joinsAs: typeof party.joinsAs = (role) => party.joinsAs(role);
let prankster: ReturnType<typeof createPrankster>;
let host: TestSocket;
let honest: TestSocket;
let listeners: TestSocket[];
/**
 * Kept as event name, space and JSON, which is the form that until steps and hidden patterns are
 * matched against.
 */
const hostHeard: string[] = [];
/**
 * beforeAll adds the data folder, the host's key and the tokens the honest guest receives.
 */
const secrets = [AI_KEY, ACCOUNT_TOKEN, HONEST_TOKEN, process.cwd()];

beforeAll(async () => {
  // Na wolnym komputerze zapowiedź rundy minęłaby sama, a wyglądałoby to na psotę.
  PHASE_MS.preview = 600_000;
  party = await startListedServer({ env: { TRAMVELA_AI_KEY: AI_KEY } });
  const { server } = party;
  writeGames(server.dataDir);
  mkdirSync(join(server.dataDir, 'konto'), { recursive: true });
  writeFileSync(
    join(server.dataDir, 'konto', 'quiz-account.json'),
    JSON.stringify({ deviceToken: ACCOUNT_TOKEN }),
  );
  await fetch(`${server.url}/api/admin-pwa-qr`);
  // The folder's path counts as a secret too: a reply quoting it would tell a guest about the
  // host's disk.
  secrets.push(server.dataDir, JSON.parse(readFileSync(join(server.dataDir, 'admin-key.json'), 'utf8')).key);

  [host, honest] = [await server.host(), await server.guest()];
  // A second socket with the host's rights plays the television, so hostHeard also holds what is
  // sent to a screen.
  const tv = await server.host();
  for (const socket of [host, tv])
    socket.onAny((event, payload) => hostHeard.push(`${event} ${JSON.stringify(payload)}`));
  // Tokens handed out during the games join the list as they arrive, so they are searched for like
  // the fixed ones.
  honest.onAny((_event, payload) => payload?.token && secrets.push(payload.token));
  await sendAll(host, [['admin_login'], ['admin_join'], ...joinsAs('admin')]);
  await sendAll(tv, joinsAs('screen'));

  prankster = createPrankster(server);
  // These two ask for the same things as the real television and panel, but without the key. What
  // they hear shows what the server gives to anyone who asks.
  const [fakeTv, fakePanel] = [await prankster.connect(), await prankster.connect()];
  await sendAll(fakeTv, joinsAs('screen'));
  await sendAll(fakePanel, [['admin_login'], ['admin_join'], ...joinsAs('admin')]);
  listeners = [fakeTv, fakePanel, await prankster.connect(PHONE)];
});
afterEach(() => void vi.restoreAllMocks());
afterAll(async () => {
  prankster.close();
  await party.server.close();
});

/**
 * Steps run strictly one after another, because later ones depend on the state left by earlier
 * ones. Arrays must be tested first; the objects are then told apart by their key, and what
 * remains is a post, which has to return 200.
 */
async function begin(start: PrankedGame['start']) {
  for (const step of start) {
    if (Array.isArray(step)) await sendAll(host, [step]);
    else if ('guest' in step) await sendAll(honest, [step.guest]);
    else if ('until' in step) await expect.poll(() => hostHeard.join()).toContain(step.until);
    else {
      const sent = { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(step.body) };
      expect((await fetch(party.server.url + step.post, { method: 'POST', ...sent })).status).toBe(200);
    }
  }
}

/** Wszystko, co o grach wie świeżo otwarty panel, i wszystko, co leży na dysku. */
async function hostsWorld() {
  const { dataDir, host: connect } = party.server;
  const world: Record<string, unknown> = {};
  // Replies to these two are waited for, so a snapshot is not taken before the panel has received
  // them.
  const asked = ['milm_state', 'ono_state'];
  const panel = await connect((event, payload) => {
    // Lista to drużyny, które zapisały się same; dwie drużyny gospodarza stoją pod nazwami.
    const isGuests = (key: string, value: unknown) =>
      GUESTS_FIELDS.has(key) || (key === 'teams' && Array.isArray(value));
    // Returning undefined from the replacer drops the key at any depth. A state with timeLeft and
    // phase keeps only phase, so a running clock is no difference.
    const kept = JSON.stringify(payload ?? null, (key, value) => (isGuests(key, value) ? undefined : value));
    // Pozostałe wiadomości to echo cudzych meldunków; przychodzą albo nie.
    if (/state|scores|volume|names|round/.test(event)) world[event] = JSON.parse(kept);
  });
  await sendAll(panel, joinsAs('admin'));
  await vi.waitFor(() => expect(Object.keys(world)).toEqual(expect.arrayContaining(asked)), PATIENCE);
  panel.disconnect();
  // Zapis zlecony przez gospodarza, skończony chwilę później, wyglądałby na psotę.
  await filesWritten();
  for (const file of readdirSync(dataDir, { recursive: true, encoding: 'utf8' })) {
    // A file may disappear between the listing and this call; it then gives undefined instead of
    // an error and is skipped.
    const facts = GUESTS_FILES.test(file)
      ? undefined
      : statSync(join(dataDir, file), { throwIfNoEntry: false });
    // The modification time is enough: rewriting a file with the same content still counts as a
    // change.
    if (facts?.isFile()) world[file] = facts.mtimeMs;
  }
  return world;
}

/** Zajęty serwer wita panel po kawałku: pewne jest to, co dwa panele usłyszały tak samo. */
async function settledWorld() {
  let world = await hostsWorld();
  // Each failed attempt makes the newer snapshot the one to match, so this ends when two in a row
  // are equal.
  await vi.waitFor(async () => {
    const earlier = world;
    world = await hostsWorld();
    expect(world).toEqual(earlier);
  }, PATIENCE);
  return world;
}

async function callEveryRoute() {
  const statuses = party.routes.flatMap(([method, path]) => {
    // A path parameter becomes a step up to the key file, with the slash encoded so it stays
    // within one segment: /:name turns into /..%2Fadmin-key.json.
    const route = (query = ''): Route => [method, path.replace(/:\w+/, '..%2Fadmin-key.json') + query];
    if (method === 'GET')
      return ['', queryWith('../admin-key.json')].map((query) => prankster.call(route(query)));
    // Other methods are tried with no body and with an oversized one.
    return [undefined, JSON.stringify(OVERSIZED[1])].map((body) => prankster.call(route(), body));
  });
  // Refusals such as 403 or 404 are fine; 500 and above would mean that a handler failed.
  expect(Math.max(...(await Promise.all(statuses)))).toBeLessThan(500);
}

/**
 * Patterns must not have the g flag, or test would remember its position from one line to the
 * next. The result quotes just the start of each line.
 */
const leaks = (secret: RegExp | string) =>
  prankster.heard
    .filter((line) => (typeof secret === 'string' ? line.includes(secret) : secret.test(line)))
    .map((line) => `${line.slice(0, 40)}… zdradza ${secret}`);

// Compares whole messages as JSON, so a mode counts only if some game's start really switches the
// screen to it.
test('każda gra z telewizora jest w `pranked-games.ts`', () => {
  const steps = JSON.stringify(PRANKED_GAMES.map(({ start }) => start));
  const games = tvPages.filter(({ kind }) => kind === 'game').map(({ mode }) => mode);
  expect(games.filter((mode) => !steps.includes(JSON.stringify(view(mode))))).toEqual([]);
});

test.each(PRANKED_GAMES)('psotnik niczego nie zmienia i nie podgląda: $name', async (game) => {
  const { openEvents, hostEvents } = party;
  // Each prankster connection first registers and introduces itself, so the wrong payloads also
  // come from somebody taking part.
  const seated: Message[] = [
    ['register_player', 'Psotnik'],
    ...openEvents
      .filter((event) => event.endsWith('_hello'))
      .map((event): Message => [event, { token: 'psotnik' }]),
  ];
  await sendAll(host, TIDY_UP);
  // Leftovers of the previous game must arrive before the lists are emptied or measured, or they
  // would be blamed on this one.
  await Promise.all(listeners.map(caughtUp));
  hostHeard.length = 0;
  // Inaczej serwer rozłączyłby psotnika, zanim jego wiadomości dojdą do obsługi.
  allowFloods();
  const errors = vi.spyOn(console, 'error');
  // Każda odmowa to wiersz w logu, a ich zbieranie trwałoby dłużej niż test.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // Taken before the game starts, so anything revealed too early by the start itself is searched
  // as well.
  const since = prankster.heard.length;
  await begin(game.start);
  const before = await settledWorld();

  // Everything is sent at once, so messages and requests overlap. Host-only events get two
  // payloads, one of them naming another screen mode.
  await Promise.all([
    ...WRONG_PAYLOADS.map((payload) => prankster.send(openEvents, payload, seated)),
    ...[0, { index: 0, mode: 'kolo', team: 1 }].map((payload) => prankster.send(hostEvents, payload, seated)),
    ...OVERSIZED.map((payload) => prankster.send(openEvents, payload, seated)),
    callEveryRoute(),
  ]);
  await Promise.all(listeners.map(caughtUp));

  // The snapshot is retried until it matches, so a passing difference is allowed and a lasting one
  // fails.
  await vi.waitFor(async () => expect(await hostsWorld()).toEqual(before), PATIENCE);
  expect(errors.mock.calls).toEqual([]);
  // Removes what was heard in earlier games, whose answers had been revealed legitimately.
  prankster.heard.splice(0, since);
  expect([...new Set([...secrets, ...game.hidden, CORRECT, /TAJN/].flatMap(leaks))]).toEqual([]);
  // Gdyby gospodarz tego nie dostał, wzór niczego by nie sprawdzał.
  for (const secret of game.hidden) expect(secret.test(hostHeard.join()), `${secret}`).toBe(true);

  await sendAll(host, game.reveal ?? []);
  await Promise.all(listeners.map(caughtUp));
  // The reverse check: after the reveal a keyless listener must hear the answer, which also proves
  // that silence before it was not just a dead connection.
  if (game.shown) expect(leaks(game.shown)).not.toEqual([]);
});

test('telewizor bez klucza gra nagranie spod adresu, który nie zdradza tytułu', async () => {
  const tv = await prankster.connect();
  await sendAll(tv, joinsAs('screen'));
  // Gra, od której telewizor odszedł, milczy.
  await sendAll(host, [view('dekady')]);
  host.emit('dek_load', { gameId: 'g' });
  host.emit('dek_question');
  // No message can arrive between the emits and this call, because nothing is awaited in between.
  const { url } = await next(tv, 'dek_audio');
  expect(await prankster.call(['GET', url])).toBe(200);
  expect(prankster.heard.at(-1)).toContain(SOUND);
});

test('żadnego wbudowanego pliku z odpowiedziami gość nie pobierze', async () => {
  const sets = readdirSync('public', { recursive: true, encoding: 'utf8' }).filter(
    (file) =>
      file.endsWith('.json') && /"(correct|answers|tracks)"/.test(readFileSync(join('public', file), 'utf8')),
  );
  // Without this an empty search result would let the loop below pass with nothing checked.
  expect(sets.length).toBeGreaterThan(10);
  for (const file of sets) expect(await prankster.call(['GET', encodeURI(`/${file}`)]), file).toBe(403);
});

// The host sends the same messages at the end, so the limit is shown to apply to guests and not to
// him.
test.each([
  ['tysiąc wiadomości', Array<Message>(1000).fill(['request_state'])],
  ['megabajt', [['register_player', 'a'.repeat(1_000_000)]] as Message[]],
])('gość, który wysyła %s naraz, traci połączenie, a gospodarz nie', async (_what, messages) => {
  const guest = await party.server.guest();
  // Listens before sending, so that a quick disconnect is not missed.
  const cut = new Promise((done) => guest.once('disconnect', done));
  // Sent directly rather than through sendAll, which would then wait on a connection about to be
  // cut.
  for (const message of messages) Reflect.apply(guest.emit, guest, message);
  await cut;
  await sendAll(host, messages);
});

test('obok telewizora gospodarza gość nie zgłosi końca nagrania', async () => {
  const guest = await prankster.connect();
  await sendAll(guest, joinsAs('screen'));
  // Set up before the question is asked, because the fragment may arrive while sendAll is still
  // waiting.
  const fragment = next(guest, 'dek_audio');
  await sendAll(host, [...TIDY_UP, view('dekady'), ['dek_load', { gameId: 'g' }], ['dek_question']]);
  // Zagrany dopiero po piosence, uciszyłby ją.
  await fragment;
  // The guest's report must name the current round, or it could be ignored for that reason alone.
  const { round } = await next(host.emit('dek_register', { role: 'admin' }), 'dek_state');
  await begin([{ post: '/api/music-games/start', body: { id: 'g' } }]);
  host.emit('spiewaj_dalej_play', 'u0');
  await next(guest, 'spiewaj_dalej_play');

  await sendAll(guest, [
    ['dek_audio_ended', { kind: 'question', round }],
    ['spiewaj_dalej_ended', { trackId: 'u0' }],
  ]);
  // Both recordings must still count as playing after the guest said they had ended.
  expect(await hostsWorld()).toMatchObject({
    dek_state: { music: true },
    spiewaj_dalej_state: { playingTrackId: 'u0' },
  });
});

test('skrypt nie dopisze drużyn bez końca', async () => {
  allowFloods();
  // Five teams more than the limit, each with its own token, in two games over one connection.
  const joins = Array.from({ length: MOST_TEAMS + 5 }, (_, place): Message[] => [
    ['dek_hello', { token: `t${place}` }],
    ['dek_join', { name: `D${place}` }],
    ['zg_hello', { token: `t${place}` }],
    ['zg_team_join', { name: `D${place}` }],
  ]);
  await sendAll(await prankster.connect(PHONE), joins.flat());
  await caughtUp(host);
  // The exact number shows both that joining works and that it stops at the limit.
  expect((await next(host.emit('dek_register', { role: 'admin' }), 'dek_state')).teams).toHaveLength(
    MOST_TEAMS,
  );
  expect((await next(host.emit('zg_register', { role: 'admin' }), 'zg_state')).teams).toHaveLength(
    MOST_TEAMS,
  );
});
