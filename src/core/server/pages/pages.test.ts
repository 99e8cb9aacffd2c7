/*
 * Starts one real server for all the tests and checks over plain HTTP what the page, asset and
 * upload routes send back: status, cache headers, compression and refusals. Most requests go
 * through `get`, which hands back the body bytes as they travelled, so a packed reply can be
 * unpacked and compared with the plain one. The server and its data folder are shared, so a file
 * written by one test stays there for the next ones.
 */
import { writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { GUEST_HOST, startTestServer, type TestServer } from '../../../../test/server.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/** Bez `fetch`, bo ten sam rozpakowuje odpowiedź i zmienia ścieżkę. */
function get(path: string, headers: Record<string, string> = { 'Accept-Encoding': 'gzip' }) {
  // The promise settles after the whole body has been read. Headers passed by a test replace the
  // default ones instead of joining them, so `{ Host: GUEST_HOST }` also drops the request for
  // gzip.
  return new Promise<{ status?: number; headers: Record<string, unknown>; body: Buffer }>((done, failed) => {
    const call = request({ host: '127.0.0.1', port: server.port, path, headers }, async (reply) => {
      const body = Buffer.concat(await reply.toArray());
      done({ status: reply.statusCode, headers: reply.headers, body });
    });
    // Only a broken connection rejects. A reply with status 403 or 404 still resolves, because the
    // tests compare that number.
    call.on('error', failed).end();
  });
}

const NO_CACHE = 'no-store, no-cache, must-revalidate, proxy-revalidate';

test.each([
  ['/start.html', NO_CACHE, '0'],
  ['/vote.html', 'public, max-age=0', undefined],
  ['/gra?tablet=1', 'no-store', undefined],
  ['/gra/', 'no-store', undefined],
])('%s ma swoje nagłówki pamięci', async (path, cacheControl, expires) => {
  const { status, headers } = await get(path);
  expect(status).toBe(200);
  expect(headers).toMatchObject({
    'content-type': 'text/html; charset=utf-8',
    'cache-control': cacheControl,
  });
  // A row with `undefined` requires the header to be absent, which `toMatchObject` above would not
  // show.
  expect(headers.expires).toBe(expires);
});

test('skrypty i strony idą spakowane, a za drugim razem wcale', async () => {
  const plain = await get('/vote.html', {});
  const packed = await get('/vote.html');
  expect(plain.headers['content-encoding']).toBeUndefined();
  expect(gunzipSync(packed.body)).toEqual(plain.body);
  // The tag comes from the packed reply, so this checks that the packed version can be confirmed
  // by its own `ETag` without sending the body again.
  const again = await get('/vote.html', {
    'Accept-Encoding': 'gzip',
    'If-None-Match': String(packed.headers.etag),
  });
  expect(again.status).toBe(304);

  // The script's name carries a changeable part after `vote-`, so it is read from the page instead
  // of being written here.
  const [script = ''] = plain.body.toString().match(/\/assets\/vote-[^"]+\.js/) ?? [];
  const { headers, body } = await get(script);
  expect(headers).toMatchObject({
    'content-encoding': 'gzip',
    'cache-control': 'public, max-age=31536000, immutable',
  });
  // Packing has to at least halve the script: 300 kB must travel in less than 150 kB.
  expect(gunzipSync(body).length).toBeGreaterThan(2 * body.length);
  // Reszta urwanego pliku musi pasować do jego spakowanego początku.
  const resumed = await get(script, { 'Accept-Encoding': 'gzip', Range: 'bytes=100-' });
  // The `Range` header is expected to be ignored: status 200 with the complete packed body, not
  // 206 with a fragment.
  expect([resumed.status, resumed.body]).toEqual([200, body]);
});

test.each([
  '/../../package.json',
  '/..%2f..%2fpackage.json',
  '/assets/../../../src/main.js',
  '/assets/nie-ma.js',
])('spoza folderu stron nic nie wychodzi: %s', async (path) => {
  // Any status from 400 up will do, since the path may be refused at different points of the
  // chain.
  expect((await get(path)).status).toBeGreaterThanOrEqual(400);
});

test.each([
  ['/milionerzy/milionerzy-demo.json', 403],
  ['/milionerzy%2Ftest_pula.%6Ason', 403],
  ['/uploads/..//milionerzy/sounds/../test_pula.json', 403],
  ['/postaw-na-milion/zestawy/postaw-na-milion-100.json', 403],
  ['/quizzes/Wielki%20quiz%20imprezowy.json', 403],
  ['/party-quizzes/party-quiz-golden.json', 403],
  ['/familiada/data.json', 403],
  ['/zgodnosc/pytania.json', 403],
  ['/familiada/buttons-manifest.json', 200],
  ['/manifest.json', 200],
  ['/milionerzy/sounds/tlo.mp3', 200],
  // Nazwa pliku bywa odpowiedzią.
  ['/api/prezentacje/uploads', 403],
])('gość nie czyta odpowiedzi: %s', async (path, forGuest) => {
  // The first request proves that the file exists and the host can read it, so a 403 in the second
  // comes from the guest address alone. Spelling must not matter: `%6A` is `j`, so
  // `test_pula.%6Ason` means `test_pula.json`. Rows ending in 200 guard against refusing too much.
  expect((await get(path)).status).toBe(200);
  expect((await get(path, { Host: GUEST_HOST })).status).toBe(forGuest);
});

test.each([
  ['HASH-I~1.JSO', 404],
  ['ha4f2c%7E1.%70ar', 404],
  ['ha4f2c~1.%%370ar', 404],
  ['kotek~1.mp3', 200],
])('krótka nazwa z Windows nie otwiera plików serwera: %s', async (address, status) => {
  // The file is really created under the decoded name, so 404 cannot come from its absence.
  // `ha4f2c%7E1.%70ar` is written as `ha4f2c~1.par`. The doubled `%%37` would make
  // `decodeURIComponent` throw, so it is first reduced to `%7`, which turns `%%370ar` into
  // `%70ar`, that is `par`.
  writeFileSync(join(server.dataDir, 'uploads', decodeURIComponent(address.replace('%%37', '%7'))), '{}');
  expect((await get(`/uploads/${address}`)).status).toBe(status);
});

test.each([
  ['/api/music-norm/x.mp3', 400],
  [`/api/music-norm/${'a'.repeat(20)}.mp3`, 404],
  ['/api/audio/check', 200],
  ['/api/uploads/orphans', 200],
  ['/api/certyfikat', 200],
  ['/fonts/vt323/latin-ext-400.css', 200],
  ['/fonts/jersey-10/files/jersey-10-latin-400-normal.woff2', 200],
])('%s ma swoją trasę w łańcuchu', async (path, status) => {
  expect((await get(path)).status).toBe(status);
});

test('adres wpisany ze słuchu prowadzi do gry, a pomylony do strony z przyciskiem', async () => {
  // Node refuses to send a raw `ś` in a request path, so the test sends `/go%C5%9Bcie`, as a
  // browser would.
  const { status, headers } = await get(encodeURI('/goście'));
  expect([status, headers.location]).toEqual([302, '/goscie']);
  const missing = await get('/graa', { Accept: 'text/html,*/*' });
  expect([missing.status, String(missing.body)]).toEqual([404, expect.stringContaining('href="/gra"')]);
});

test('log żądań i odpowiedź na zepsute żądanie niczego nie zdradzają', async ({ onTestFinished }) => {
  // Both console methods are silenced and recorded before the first request, so no line can slip
  // past the check at the end.
  const spies = (['log', 'error'] as const).map((level) => vi.spyOn(console, level).mockReturnValue());
  onTestFinished(() => void vi.restoreAllMocks());
  await get('/api/version');
  await get('/api/ping?pass=tajne&k=tajne');
  // The bare word `tajne` makes this invalid JSON, so parsing fails on text that looks like a
  // password.
  const broken = await fetch(`${server.url}/api/guest-photos/upload`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: '{"password": tajne}',
  });
  expect([broken.status, await broken.text()]).toEqual([400, '{"error":"Nieprawidłowe żądanie"}']);
  const lines = spies.flatMap((spy) => spy.mock.calls.map((call) => call.join(' ')));
  // One line is expected from three requests: `/api/version` leaves no 📥 entry, `/api/ping` has
  // its values masked, and the broken body must not appear.
  expect(lines.filter((line) => /📥|tajne/.test(line))).toEqual([
    '📥 GET /api/ping?pass=***&k=*** od IP: 127.0.0.1 (unknown)',
  ]);
});
