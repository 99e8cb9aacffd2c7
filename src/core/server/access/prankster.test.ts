/*
 * Plays guests who flood, stall or crowd out others, and checks that the host and honest guests
 * keep their places and their connection. A real server is started for each test and reached
 * through raw HTTP, a WebSocket written by hand or ordinary Socket.IO clients. Guest traffic
 * carries a foreign Host header, because from the loopback address the name localhost alone would
 * make the sender a host. Tests wait for named events or for the server to catch up rather than
 * for fixed delays.
 */
import { once } from 'node:events';
import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { Agent, createServer, request } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { io, Manager } from 'socket.io-client';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { temporaryFolder } from '../../../../test/folder.ts';
import { allowFloods } from '../../../../test/prankster.ts';
import { caughtUp } from '../../../../test/quiz-party.ts';
import {
  GUEST_HOST,
  next,
  startTestServer,
  type TestServer,
  type TestSocket,
} from '../../../../test/server.ts';
import { MAX_PLAYERS } from '../../common/lobby.ts';
import { macLogFolder } from '../storage/data-paths.ts';
import { createPairingLog } from './pairing-log.ts';
import { WAITING } from './waiting.ts';

let server: TestServer;
// A fresh server each time matters here: refusals are remembered per address, and the same
// loopback addresses return in several tests.
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(async () => {
  await server.close();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

/** Kod odpowiedzi; z treścią to POST spakowanego JSON-a. */
async function status(Host: string, path: string, body?: unknown): Promise<number> {
  // The body travels packed. 110 kB of one repeated letter shrinks to a tiny fraction of that, so
  // the expected 413 can come only from a limit that counts unpacked bytes.
  const json = { 'Content-Type': 'application/json', 'Content-Encoding': 'gzip' };
  const call = request({
    port: server.port,
    path,
    method: body ? 'POST' : 'GET',
    headers: { Host, ...json },
  });
  call.end(body ? gzipSync(JSON.stringify(body)) : undefined);
  const [reply] = await once(call, 'response');
  return reply.resume().statusCode;
}

test.each([
  [GUEST_HOST, 90, 204],
  [GUEST_HOST, 110, 413],
  ['localhost', 5000, 204],
])('%s wysyła %i kB JSON-a: %i', async (host, size, expected) => {
  expect(await status(host, '/api/client-diagnostics', { message: 'a'.repeat(size * 1024) })).toBe(expected);
});

test('gość, który prosi o stan i nie odbiera, traci połączenie', async () => {
  allowFloods();
  // The getter is replaced only for this test; restoreAllMocks in afterEach brings the real limit
  // back.
  vi.spyOn(WAITING, 'atMost', 'get').mockReturnValue(20_000_000);
  const host = await server.host();
  // The question has 16 × 2000 = 32,000 characters. If a reply carries it whole, 63 unread replies
  // make 2,016,000, which passes both thresholds for stalled guests: over 2,000,000 bytes and over
  // 50 packets.
  const questions = [{ type: 'OPEN', question: 'Długie pytanie. '.repeat(2000) }];
  writeFileSync(join(server.dataDir, 'quizzes', 'długi.json'), JSON.stringify(questions));
  host.emit('admin_load_quiz', 'długi.json');
  await next(host, 'quiz_loaded');
  await caughtUp(host.emit('admin_login').emit('admin_start_question', 0));

  // A bare TCP socket lets the test stop reading at will. The error handler is needed because the
  // server breaks this connection, and an unhandled socket error would fail the run.
  const line = connect(server.port, '127.0.0.1').on('error', () => line.destroy());
  onTestFinished(() => void line.destroy());
  // Krótka ramka tekstowa z maską z samych zer.
  const frame = (text: string) => Buffer.from([0x81, 0x80 + text.length, 0, 0, 0, 0, ...Buffer.from(text)]);
  line.write(
    `GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\nHost: ${GUEST_HOST}\r\nConnection: Upgrade\r\n` +
      `Upgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: ${'A'.repeat(22)}==\r\n\r\n`,
  );
  await once(line, 'data');
  // In these texts 4 marks an Engine.IO message and the next digit the Socket.IO packet: 40 joins
  // the main namespace, 42 carries an event.
  line.write(frame('40'));
  await new Promise((greeted) => line.on('data', (data) => data.includes('users_count') && greeted(data)));
  // Pausing stops only reading, so writing still works. This text has 31 characters, giving the
  // length byte 0x80 + 31 = 0x9F; the one-byte form used by frame holds only texts below 126
  // bytes, and plain ASCII at that.
  line.pause().write(frame('42["register_player","Psotnik"]'));
  await next(host, 'users_count', (count) => count === 1);

  const warned = vi.spyOn(console, 'warn');
  line.write(Buffer.concat(Array.from({ length: 1000 }, () => frame('42["request_state"]'))));
  await next(host, 'users_count', (count) => count === 0);
  // Exactly one warning is expected, although far more requests were sent than were needed to
  // cross the limit.
  expect(warned.mock.calls.flat().filter((text) => /nie odbiera/.test(text))).toHaveLength(1);
});

/**
 * A request to join the namespace /x, with 150,000 characters of payload. Engine.IO adds its own
 * leading 4 on sending.
 */
const BIG = `0/x,${JSON.stringify({ a: 'a'.repeat(150_000) })}`;

test.each([
  ['websocket', 'dużą wiadomość', [BIG]],
  ['polling', 'dużą wiadomość', [BIG]],
  ['websocket', 'serię małych', Array<string>(300).fill('0/x,')],
  ['polling', 'serię małych', Array<string>(300).fill('0/x,')],
  ['websocket', 'zapowiedź załącznika', ['51-["x",{"_placeholder":true,"num":0}]']],
])('kto nie wszedł do gry, a wysyła przez %s %s, traci połączenie', async (transport, _what, messages) => {
  // A bare Manager opens the connection but creates no socket, so the client never joins any
  // namespace.
  const manager = new Manager(server.url, { transports: [transport], extraHeaders: { Host: GUEST_HOST } });
  onTestFinished(() => manager._close());
  manager.reconnection(false);
  await new Promise((opened) => manager.once('open', () => opened(true)));
  // Sending straight through the engine skips the Socket.IO encoder, so the packets go out exactly
  // as written. The 51- packet announces one binary attachment that never follows, leaving the
  // server waiting for the rest.
  const { engine } = manager;
  for (const message of messages) engine.send(message);
  await expect.poll(() => engine.readyState).toBe('closed');
});

function openFrom(localAddress: string): TestSocket {
  const options = { transports: ['websocket'], forceNew: true, reconnection: false, localAddress };
  const extraHeaders = { Host: GUEST_HOST };
  const socket: TestSocket = io(server.url, { ...options, extraHeaders });
  onTestFinished(() => void socket.disconnect());
  return socket;
}

test('komplet miejsc zajęty z jednego telefonu ustępuje tabletom, które przychodzą skądinąd', async () => {
  const host = await server.host();
  await caughtUp(host.emit('pnm_register', { role: 'admin' }).emit('pnm_open'));
  const joins = (end: number, name: string) =>
    new Promise((done) => {
      // Events emitted before the connection opens are buffered by the client, so there is no need
      // to wait for connect. The reply decides the result: a seat gives true, an error false.
      const tablet = openFrom(`127.0.0.${end}`).emit('pnm_join', { name });
      tablet.once('pnm_you', () => done(true)).once('pnm_error', () => done(false));
    });
  const script = Array.from({ length: MAX_PLAYERS }, (_, number) => joins(2, `Skrypt ${number}`));
  expect(await Promise.all(script)).not.toContain(false);
  async function players() {
    await caughtUp(host);
    return (await next(host.emit('pnm_get'), 'pnm_state')).players;
  }
  const names = async () => (await players()).map(({ name }) => name);
  const seated = await names();
  const tables = [await joins(3, 'Stół 1'), await joins(4, 'Stół 2')];
  // Being from a new address is not enough when the name is already seated, and the crowded
  // address cannot win back a seat it has just lost.
  const refused = [await joins(5, 'Stół 1'), await joins(2, 'Skrypt 25')];
  expect([tables, refused]).toEqual([
    [true, true],
    [false, false],
  ]);
  // The number of players stays the same: the two newest entries gave way to the two tables, and
  // earlier ones kept their seats.
  expect(await names()).toEqual([...seated.slice(0, -2), 'Stół 1', 'Stół 2']);

  // Za drugim routerem komplet mogą mieć uczciwi goście, każdy ze swojego tabletu.
  await caughtUp(host.emit('pnm_open'));
  for (let number = 0; number < MAX_PLAYERS; number++) {
    const tablet = openFrom('127.0.0.2').emit('player_device', `tablet ${number}`);
    await next(tablet.emit('pnm_join', { name: `Gość ${number}` }), 'pnm_you');
  }
  expect(await joins(3, 'Stół 1')).toBe(false);
  expect((await names()).at(-1)).toBe('Gość 23');

  // Zmyślone tablety wyglądają tak samo, więc rozstrzyga gospodarz: kogo usuwa drugi raz, ten czeka.
  const removeLast = async () => {
    await caughtUp(host.emit('pnm_kick', { id: (await players()).at(-1)?.id ?? '' }));
  };
  // This frees the seat of Gość 23. After one removal the address may still sit down again, which
  // the next check confirms.
  await removeLast();
  expect(await joins(2, 'Skrypt')).toBe(true);
  await removeLast();
  expect([await joins(2, 'Skrypt'), await joins(3, 'Stół 1')]).toEqual([false, true]);
});

test.each(['dek', 'zg'] as const)(
  '%s: skrypt z jednego telefonu nie zajmie miejsc wszystkich drużyn',
  async (game) => {
    // This local join hides the one imported from node:path. It waits for the server to catch up,
    // not for a seat, because some of the 30 attempts are meant to fail.
    const join = async (end: number, name: string) => {
      const [tablet, me] = [openFrom(`127.0.0.${end}`), { name, token: name }];
      await caughtUp(tablet.emit(`${game}_hello`, me).emit(`${game === 'zg' ? 'zg_team' : 'dek'}_join`, me));
    };
    await Promise.all(Array.from({ length: 30 }, (_, number) => join(2, `Skrypt ${number}`)));
    await join(3, 'Stół 1');
    const host = await server.host();
    const { teams } = await next(host.emit(`${game}_register`, { role: 'admin' }), `${game}_state`);
    // Of the 30 scripted teams 24 remain, and the table that came last makes 25.
    expect([teams.length, teams.at(-1)?.name]).toEqual([25, 'Stół 1']);
  },
);

test.each([
  ['zg', { register: 'zg_register', open: 'zg_open' }],
  ['ono', { register: 'register_milionerzy', open: 'ono_open' }],
] as const)(
  '%s: na miejscu Pary, które zwolnił gospodarz, można usiąść od nowa, a skrypt nie wyprzedza Pary bez końca',
  async (game, host) => {
    const panel = await server.host();
    await caughtUp(panel.emit(host.register, { role: 'admin' }).emit(host.open));
    const sits = async (end: number) => {
      const tablet = openFrom(`127.0.0.${end}`).emit(`${game}_hello`, { token: '' });
      // The error listener must be in place before the join is sent. A refusal arrives ahead of
      // the catch-up reply and wins the race; silence until then counts as being seated.
      const refused = new Promise((done) => tablet.once(`${game}_error`, () => done(false)));
      const seated = caughtUp(tablet.emit(`${game}_join`, { role: 'bride', name: 'Ola' })).then(() => true);
      return Promise.race([refused, seated]);
    };
    const script = await sits(2);
    await caughtUp(panel.emit(`${game}_kick`, { role: 'bride' }));
    expect([script, await sits(2)]).toEqual([true, true]);
    await caughtUp(panel.emit(`${game}_kick`, { role: 'bride' }));
    expect([await sits(2), await sits(3)]).toEqual([false, true]);
  },
);

test('panel, który wszedł przez polling, wysyła klatkę z kamery także po zmianie łącza', async () => {
  const tv = await server.host();
  await caughtUp(tv.emit('screen_join'));
  // With no transports given, the client starts on polling and moves to WebSocket by itself.
  const panel: TestSocket = io(server.url, { forceNew: true });
  onTestFinished(() => void panel.disconnect());
  const frame = next(tv, 'camera_frame');
  await new Promise((upgraded) => panel.io.once('open', () => panel.io.engine.once('upgrade', upgraded)));
  // 1,500,000 characters exceed Socket.IO's default message limit of 1 MB, so the host's larger
  // allowance has to survive the change of transport.
  panel.emit('camera_frame', { image: 'a'.repeat(1_500_000) });
  expect((await frame).image).toHaveLength(1_500_000);
});

test('obok telewizora gospodarza gość nie ogląda kamery ani na nią nie odpowiada, sam na sam tak', async () => {
  const [phone, tv, stranger] = [await server.host(), await server.host(), await server.guest()];
  await Promise.all([tv, stranger].map((screen) => caughtUp(screen.emit('screen_join'))));
  const seen: string[] = [];
  // WebRTC messages have no image field, so they are noted as offer, while frames are noted by
  // their content.
  const filmed = (screen: string) => (message: object) =>
    void seen.push(`${screen} ${Reflect.get(message, 'image') ?? 'offer'}`);
  tv.on('camera_frame', filmed('tv')).on('camera_webrtc', filmed('tv'));
  stranger.on('camera_frame', filmed('gość')).on('camera_webrtc', filmed('gość'));
  const offer = { type: 'offer', sdp: { type: 'offer', sdp: '' } } as const;
  const answer = (sdp: string) => ({ type: 'answer', sdp: { type: 'answer', sdp } }) as const;

  await caughtUp(phone.emit('camera_webrtc', offer));
  await caughtUp(phone.emit('camera_frame', { image: 'a' }));
  // Listening starts before the stranger answers, so if that answer were passed on, it would
  // arrive first and fail the comparison.
  const first = next(phone, 'camera_webrtc_tv');
  await caughtUp(stranger.emit('camera_webrtc_tv', answer('gość')));
  tv.emit('camera_webrtc_tv', answer('tv'));
  expect(await first).toEqual(answer('tv'));
  tv.disconnect();
  // Kamera śle klatkę za klatką, a serwer zauważa brak telewizora po chwili.
  const film = () => phone.emit('camera_frame', { image: 'b' }) && seen.at(-1);
  await expect.poll(film).toBe('gość b');
  // The set folds repeated frames into one entry and keeps the order, so the list also proves that
  // the stranger saw neither the offer nor frame a.
  expect([...new Set(seen)]).toEqual(['tv offer', 'tv a', 'gość b']);
});

test('telewizor, który nie nadąża za kamerą, nie ogląda potem starych obrazów', async () => {
  const [phone, tv] = [await server.host(), await server.guest()];
  await caughtUp(tv.emit('screen_join'));
  let seen = 0;
  tv.on('camera_frame', () => seen++);
  // Reaches into the client for its underlying WebSocket, since Socket.IO offers no way to pause
  // reading.
  const line = Reflect.get(tv.io.engine.transport, 'ws');
  line.pause();
  for (let sent = 0; sent < 50; sent++)
    await caughtUp(phone.emit('camera_frame', { image: 'a'.repeat(1_000_000) }));
  line.resume();
  // Messages on one connection keep their order, so after this reply the frames queued earlier
  // have already been counted.
  await caughtUp(tv);
  expect(seen).toBeLessThan(25);
});

test('seria pomiarów Wi-Fi od gościa idzie do sali zebrana', async () => {
  const [host, guest] = [await server.host(), await server.guest()];
  await caughtUp(host);
  const heard: unknown[] = [];
  host.on('wifi_signal', ({ medianMs }) => heard.push(medianMs));
  for (let medianMs = 1; medianMs <= 100; medianMs++) guest.emit('wifi_signal', { stars: 3, medianMs });
  // Merging may drop middle values but must deliver the newest, so the test waits for 100.
  await next(host, 'wifi_signal', ({ medianMs }) => medianMs === 100);
  expect(heard.length).toBeLessThan(10);
});

test('z dysku gość słucha tylko tego, co gospodarz zapisał', async () => {
  const home = temporaryFolder();
  vi.stubEnv('HOME', home);
  const [song, film] = [join(home, 'piosenka.ogg'), join(home, 'wakacje.mp4')];
  // Both files have the same content with an Ogg signature, so the content cannot explain the
  // different answers.
  for (const file of [song, film]) writeFileSync(file, `OggS${'a'.repeat(5000)}`);
  mkdirSync(join(server.dataDir, 'listy'));
  // The film's path does appear in the saved list, but under a vote's nick. Only the path given as
  // a track's audio opens the file to guests.
  writeFileSync(
    join(server.dataDir, 'listy', 'wesele.json'),
    JSON.stringify({ tracks: [{ audio: song }], votes: [{ nick: film }] }),
  );
  const stream = (host: string, file: string) =>
    status(host, `/api/audio/stream?path=${encodeURIComponent(file)}`);
  expect(await stream(GUEST_HOST, song)).toBe(200);
  expect(await stream(GUEST_HOST, film)).toBe(404);
  expect(await stream('localhost', film)).toBe(200);
});

test('kody gry i plakat gospodarza nie czekają za sieciami, które gość wymyśla bez końca', async () => {
  const agent = new Agent({ maxSockets: 100 });
  onTestFinished(() => agent.destroy());
  let drawn = 0;
  // Each number is a new network name, so no poster can be reused from an earlier request.
  for (let ssid = 0; ssid < 60; ssid++) {
    const headers = { Host: GUEST_HOST };
    const call = request({ port: server.port, path: `/join?ssid=${ssid}`, headers, agent }).end();
    call.on('error', () => {}).on('response', () => void drawn++);
  }
  await expect.poll(() => drawn).toBeGreaterThan(0);
  expect(await status(GUEST_HOST, '/api/wyborczy-demo/qr')).toBe(200);
  expect(await status('localhost', '/join?ssid=Sala')).toBe(200);
  // Both calls above were answered while fewer than 30 of the 60 posters were ready, so they did
  // not queue behind them.
  expect(drawn).toBeLessThan(30);
});

test('odmowy, które gość wywołuje bez końca, nie zapełnią dysku', async () => {
  vi.stubEnv('HOME', temporaryFolder());
  const log = join(macLogFolder(), 'tramvela-parowanie.log');
  mkdirSync(macLogFolder(), { recursive: true });
  writeFileSync(log, 'a'.repeat(6_000_000));
  // An empty environment and a folder created beforehand are both needed, otherwise the lines
  // would go to the console.
  const { logPairingRejectHttp } = createPairingLog({});
  const refused = { method: 'POST', path: '/api/x', headers: { host: 'a'.repeat(10_000) }, socket: {} };
  for (let time = 0; time < 10; time++) logPairingRejectHttp(refused as never);
  // Ten lines ending in a newline split into 11 pieces, the last one empty; the old content must
  // be gone.
  await expect.poll(() => readFileSync(log, 'utf8').split('\n').length).toBe(11);
  // With the host cut to 160 characters a line takes about 240, so ten need some 2,400 bytes.
  // Uncut they would exceed 100,000.
  expect(statSync(log).size).toBeLessThan(5000);
});

test('nazwa sieci z adresu nie dopisze wiersza do logu', async () => {
  const logged = vi.spyOn(console, 'log');
  await status(GUEST_HOST, '/join?ssid=Sala%0Aobcy%20wiersz');
  expect(logged.mock.calls.flat()).toContain('Sala obcy wiersz');
});

test('strona z uploads nie uruchomi skryptu, a obca nie wstawi panelu w ramkę', async () => {
  // Another port is another origin, so frame-ancestors 'self' has to refuse this frame.
  const foreign = createServer((_req, res) =>
    res.setHeader('Content-Type', 'text/html').end(`<iframe src="${server.url}/admin.html"></iframe>`),
  );
  await once(foreign.listen(0, '127.0.0.1'), 'listening');
  const browser = await openBrowser();
  onTestFinished(async () => {
    await browser.close();
    foreign.close();
  });
  // A sandboxed page runs no scripts, so the title stays nic.
  const script = '<title>nic</title><script>document.title = "skrypt"</script>';
  writeFileSync(join(server.dataDir, 'uploads', 'a.html'), script);
  const page = await visit(browser, 'laptop', `${server.url}/uploads/a.html`);
  expect(await page.title()).toBe('nic');

  await page.goto(`http://127.0.0.1:${(foreign.address() as AddressInfo).port}`);
  // Frame 0 is the page itself and frame 1 the embedded panel, which Chrome replaces with its own
  // error page when framing is refused.
  expect(page.frames()[1]?.url()).toMatch(/^chrome-error:/);
});
