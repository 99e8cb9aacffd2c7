/*
 * Checks who gets host rights over HTTP and over sockets, and that guests can neither save files
 * nor bring the server down. One server and one admin key serve all the tests, so the key is read
 * once after start and put into the prepared headers when a test runs. Requests go out under a
 * guest name unless a case sets its own Host. Opened sockets are gathered in a shared list and
 * closed at the end, before the server.
 */
import { readFileSync } from 'node:fs';
import { request } from 'node:http';
import { join } from 'node:path';
import { io, type Socket } from 'socket.io-client';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { allowFloods } from '../../../../test/prankster.ts';
import { startTestServer, type TestServer } from '../../../../test/server.ts';

let server: TestServer;
let key: string;
const sockets: Socket[] = [];

beforeAll(async () => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  server = await startTestServer();
  // Pierwsza próba z kluczem tworzy plik z kluczem.
  await ask({ headers: { 'X-Tramvela-Admin-Key': 'x' } });
  // Read from disk because the server creates the key itself; the request above must finish first,
  // or the file may not exist yet.
  key = JSON.parse(readFileSync(join(server.dataDir, 'admin-key.json'), 'utf8')).key;
});
afterAll(async () => {
  for (const socket of sockets) socket.disconnect();
  await server.close();
  vi.restoreAllMocks();
});

interface Call {
  method?: string;
  path?: string;
  headers?: Record<string, string>;
}

function ask({ method = 'POST', path = '/api/first-steps/dismiss', headers = {} }: Call) {
  return new Promise<{ status: number; body: string }>((done, failed) => {
    // Node's request, unlike fetch, lets the caller set Host, and these cases depend on it.
    // Headers given by the case override the guest name.
    const call = request({ port: server.port, method, path, headers: { Host: 'gosc.test', ...headers } });
    call.on('response', async (reply) => {
      let body = '';
      for await (const part of reply) body += part;
      done({ status: reply.statusCode ?? 0, body });
    });
    call.on('error', failed).end();
  });
}

/** Klucz prawdziwy jest znany dopiero po starcie. */
const withKey = (headers: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      value.replace('KLUCZ', key).replace('PORT', String(server.port)),
    ]),
  );

// The port in localhost:3000 need not be the real one: without Origin only the name is compared,
// after the port is cut off. With Origin, both must agree to the port, as in the row using PORT.
test.each([
  ['ten komputer', { Host: 'localhost:3000' }, true],
  ['ten komputer, strona programu', { Host: '127.0.0.1:PORT', Origin: 'http://127.0.0.1:PORT' }, true],
  ['obca strona otwarta na tym komputerze', { Host: 'localhost:3000', Origin: 'http://zla.strona' }, false],
  ['pośrednik na tym komputerze', { Host: 'localhost:3000', 'X-Forwarded-For': '203.0.113.7' }, false],
  ['tunel', { Host: 'abc.trycloudflare.com' }, false],
  ['tunel ze sparowanym telefonem', { Host: 'abc.example', 'X-Tramvela-Admin-Key': 'KLUCZ' }, true],
  ['nie ten klucz', { 'X-Tramvela-Admin-Key': 'a'.repeat(32) }, false],
])('%s: gospodarz %s', async (_who, headers, isHost) => {
  expect((await ask({ headers: withKey(headers) })).status).toBe(isHost ? 200 : 403);

  // The key is taken out of the headers because sockets are judged by handshake.auth.adminKey. The
  // remaining headers travel with the handshake.
  const { Host = 'gosc.test', 'X-Tramvela-Admin-Key': adminKey, ...others } = withKey(headers);
  const socket = io(`http://127.0.0.1:${server.port}`, {
    transports: ['websocket'],
    forceNew: true,
    extraHeaders: { Host, ...others },
    auth: adminKey ? { adminKey } : {},
  });
  sockets.push(socket);
  const verdict = await new Promise((done) => {
    socket.once('admin_auth_required', done);
    // The first games_volume is the greeting sent on connecting; only a second one shows that the
    // change was accepted.
    socket.once('games_volume', () => socket.once('games_volume', () => done('przyjęte')));
    socket.once('connect', () => socket.emit('games_volume', { volume: 0.5 }));
  });
  expect(verdict).toEqual(
    isHost ? 'przyjęte' : { event: 'games_volume', reason: adminKey ? 'bad_key' : 'no_key' },
  );
});

test('obca strona nie zostanie gospodarzem przez połączenie ze znacznika <script>, które nie ma Origin', async () => {
  // The j parameter selects the script-tag variant of polling. Here j is "0", not undefined, so
  // socketIsLocal gives false whatever the address and Host say.
  const channel = `${server.url}/socket.io/?EIO=4&transport=polling&j=0`;
  // The reply is a JavaScript call with JSON inside a string, so the quotes around sid are
  // preceded by backslashes, which the pattern has to include.
  const [sid] = (await (await fetch(channel)).text()).match(/(?<=sid\\":\\")[\w-]+/) ?? [];
  const session = `${channel}&sid=${sid}`;
  const send = (packet: string) =>
    fetch(session, { method: 'POST', body: new URLSearchParams({ d: packet }) });
  // One poll may bring other packets, so it asks again until the wanted text appears.
  async function hear(wanted: RegExp): Promise<string> {
    const reply = await fetch(session);
    expect(reply.status).toBe(200);
    return (await reply.text()).match(wanted)?.[0] ?? hear(wanted);
  }
  await send('40');
  await hear(/games_volume/);
  await send('42["wifi_settings_get"]');
  // The refusal may quote the event name wifi_settings_get, but the leftmost match wins, and the
  // name of the refusal stands first in the packet.
  expect(await hear(/admin_auth_required|wifi_settings/)).toBe('admin_auth_required');
});

// The same routes in different spelling: letter case, extra slashes, and %75, which decodes to u.
// The check must recognise whatever the router would accept.
test.each([
  '/upload',
  '/UPLOAD/',
  '//upload',
  '/%75pload',
  '/api/editor/import-package',
  '/API/uploads/orphans',
])('gość nie zapisze nic pod %s', async (path) => {
  const { status, body } = await ask({ path });
  expect(status).toBe(403);
  expect(JSON.parse(body).code).toBe('admin_auth_required');
});

test('jedna zła wiadomość nie kończy imprezy', async () => {
  allowFloods();
  const guest = await server.guest();
  const plain = guest as unknown as Socket;
  // Converting { toString: 1 } to text throws a TypeError, and undefined reaches the server as
  // null. Eight payloads for six events make 48 messages.
  const rubbish: unknown[] = [undefined, null, 5, '', [], { mode: {} }, { toString: 1 }, 'x'.repeat(90_000)];
  const events = [
    'screen_join',
    'set_game_mode',
    'wifi_signal',
    'guest_hub_join',
    'camera_webrtc_tv',
    'request_qr',
  ];
  for (const event of events) for (const payload of rubbish) plain.emit(event, payload);
  plain.emit('register_familiada', { role: 'admin' });
  // A refusal coming back shows that this connection is still being served.
  await new Promise((done) => plain.once('admin_auth_required', done));
  expect((await ask({ method: 'GET', path: '/api/version' })).status).toBe(200);
});
