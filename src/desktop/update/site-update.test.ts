/*
 * Tests the updater from end to end: a local HTTPS server plays the site with the feed and the
 * installer, and a test game server passes the host's requests on to the updater. The two servers
 * are shared by all tests, while the updater, its status, the downloads folder and the page table
 * are made anew before each one. A test changes an entry in `pages` to make the site misbehave,
 * then reads the outcome through the game's own addresses.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { createServer, globalAgent } from 'node:https';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { listenLocally } from '../../../test/http.ts';
import { startTestServer, type TestServer } from '../../../test/server.ts';
import { ensure } from '../../core/server/certificates/local-ca.ts';
import { versionGreater } from '../common/versions.ts';
import { getHttps } from './https.ts';
import { setupSiteUpdater } from './site-update.ts';

const dir = mkdtempSync(join(tmpdir(), 'tramvela-update-'));
const downloadsDir = join(dir, 'Pobrane');
const installer = Buffer.alloc(300_000, 'instalator');
const sha256 = createHash('sha256').update(installer).digest('hex');
const { key, cert, caPem } = ensure(join(dir, 'certs'));

let game: TestServer;
let site: string;
let pages: Record<string, (req: IncomingMessage, res: ServerResponse) => unknown>;
/**
 * The table is looked up at each request, so a test can swap a page while the server runs; an
 * unknown path gets 404.
 */
const answer: RequestListener = (req, res) =>
  (pages[req.url ?? ''] ?? (() => res.writeHead(404).end()))(req, res);
const feedServer = createServer({ key, cert }, answer);
const shell = { openAddress: vi.fn(async () => {}), showFile: vi.fn() };

beforeAll(async () => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  // `getHttps` names no agent and so uses the global one, which has to accept the certificate made
  // for this test.
  globalAgent.options.ca = caPem;
  site = `https://127.0.0.1:${await listenLocally(feedServer)}`;
  game = await startTestServer();
});
afterAll(async () => {
  // `close` alone waits for open connections, and kept-alive ones could hold it up.
  feedServer.closeAllConnections();
  feedServer.close();
  await game.close();
  rmSync(dir, { recursive: true });
});
beforeEach(() => {
  rmSync(downloadsDir, { recursive: true, force: true });
  // The setup keeps a status that already exists, so one left by the previous test would leak into
  // this one.
  globalThis.tramvelaUpdateStatus = undefined;
  const app = { version: '1.8.7', packaged: true, executable: join(dir, 'program'), downloadsDir };
  // A fixed machine makes the expected file name the same on every computer that runs the tests.
  setupSiteUpdater({ app, shell }, site, { platform: 'win32', arch: 'x64' });
  pages = {
    '/api/quiz/update': feed({}),
    '/instalator': (_req, res) => res.end(installer),
  };
});

const feed =
  (change: Record<string, unknown>) =>
  (_req: IncomingMessage, res: ServerResponse): void => {
    // Spaces and capitals around the sum check that the download trims and lowercases it before
    // comparing. `change` is spread last, so a test can override any field.
    const windows = { url: `${site}/instalator`, sha256: ` ${sha256.toUpperCase()} ` };
    res.end(JSON.stringify({ version: '1.9.0', changelog: 'Nowe gry', windows, ...change }));
  };

async function ask(path: string, options: RequestInit = { method: 'POST' }) {
  const reply = await fetch(game.url + path, options);
  return { status: reply.status, ...((await reply.json()) as Record<string, unknown>) };
}
/**
 * Empty options replace the POST default, so the status is read with GET.
 */
const status = () => ask('/api/update-status', {});
const settled = () => expect.poll(async () => (await status()).status);

test('gospodarz znajduje, pobiera i pokazuje instalator, a gość nie może nic', async () => {
  // Nothing has been checked yet, so there is no release to download.
  expect(await ask('/api/download-update')).toMatchObject({ ok: false, error: 'Brak pliku do pobrania.' });
  expect(await ask('/api/check-updates')).toMatchObject({
    available: true,
    version: '1.9.0',
    changelog: 'Nowe gry',
    message: 'Dostępna wersja 1.9.0',
  });

  // The page sends the first 150,000 of 300,000 bytes and leaves the rest to `finish`, which holds
  // the download at 50 percent for as long as the test needs.
  let finish = () => {};
  pages['/instalator'] = (_req, res) => {
    res.writeHead(302, { Location: '/plik' }).end();
  };
  pages['/plik'] = (_req, res) => {
    res.writeHead(200, { 'Content-Length': installer.length });
    res.write(installer.subarray(0, 150_000));
    finish = () => res.end(installer.subarray(150_000));
  };
  expect(await ask('/api/download-update')).toMatchObject({ ok: true });
  await expect.poll(status).toMatchObject({ status: 'downloading', percent: 50 });
  // A repeated request during the download is accepted without starting a second one.
  expect(await ask('/api/download-update')).toMatchObject({ ok: true, ready: false });
  // The final name must not exist before the sum has been checked.
  expect(readdirSync(downloadsDir)).toEqual(['Tramvela.Quiz.Setup.1.9.0.exe.part']);

  finish();
  await settled().toBe('ready');
  const filePath = join(downloadsDir, 'Tramvela.Quiz.Setup.1.9.0.exe');
  expect(await status()).toMatchObject({ fileName: 'Tramvela.Quiz.Setup.1.9.0.exe', filePath, manual: true });
  expect(readFileSync(filePath).equals(installer)).toBe(true);
  expect(await ask('/api/download-update')).toMatchObject({ ok: true, ready: true });
  expect(await ask('/api/install-update')).toMatchObject({ ok: true, manual: true });
  expect(shell.showFile).toHaveBeenCalledWith(filePath);

  // The same addresses answer 403 when the request carries a foreign `Origin`.
  for (const path of ['/api/check-updates', '/api/download-update', '/api/install-update']) {
    const { port } = game;
    const guest = await fetch(`http://127.0.0.1:${port}${path}`, {
      method: 'POST',
      headers: { Origin: 'http://gosc.test' },
    });
    expect(guest.status).toBe(403);
  }
});

// Each row holds a name, the installer page's reply and the error the status should show. The
// looping redirect ends as `HTTP 302`, because the fourth redirect is no longer followed.
test.each<[string, (req: IncomingMessage, res: ServerResponse) => unknown, string]>([
  ['inna treść', (_req, res) => res.end('wirus'), 'Suma pliku się nie zgadza. Plik został usunięty.'],
  ['urwane połączenie', (_req, res) => cutOff(res), 'aborted'],
  ['błąd serwera', (_req, res) => res.writeHead(500).end(), 'HTTP 500'],
  [
    'przekierowanie do obcych',
    (_req, res) => res.writeHead(302, { Location: 'https://zla.strona/x' }).end(),
    'odrzucony adres',
  ],
  [
    'przekierowanie w kółko',
    (_req, res) => res.writeHead(302, { Location: '/instalator' }).end(),
    'HTTP 302',
  ],
])('%s: błąd, żadnego pliku i można spróbować znowu', async (_what, reply, error) => {
  await ask('/api/check-updates');
  pages['/instalator'] = reply;
  await ask('/api/download-update');
  await settled().toBe('error');
  expect(await status()).toMatchObject({ version: '1.9.0', error });
  // The folder itself stays; only the `.part` file is gone.
  expect(readdirSync(downloadsDir)).toEqual([]);

  // Works without a new check, because the found release is kept and the failed download no longer
  // counts as started.
  pages['/instalator'] = (_req, res) => res.end(installer);
  expect(await ask('/api/download-update')).toEqual({ status: 200, ok: true });
  await settled().toBe('ready');
});

/**
 * Promises 300,000 bytes, sends 1,000 and breaks the connection once they are written, so the
 * reader sees a reply that ends too early.
 */
function cutOff(res: ServerResponse) {
  res.writeHead(200, { 'Content-Length': installer.length });
  res.write(installer.subarray(0, 1000), () => res.destroy());
}

const NEWEST = { available: false, message: 'Masz najnowszą wersję.' };
const FAILED = { available: false, error: 'Nie można sprawdzić aktualizacji.' };

// An object changes fields of a good feed, and a function writes the whole reply itself. The 404
// row sends broken JSON to show that its body is not parsed.
test.each([
  ['brak wydania', (res: ServerResponse) => res.writeHead(404).end('{'.repeat(10)), NEWEST],
  ['ta sama wersja', { version: '1.8.7' }, NEWEST],
  ['pusta wersja', { version: '0.0.0' }, NEWEST],
  ['nazwa pliku w numerze wersji', { version: '9/../../../zly' }, FAILED],
  ['obcy adres', { windows: { url: 'https://127.0.0.1.zla.strona/x', sha256 } }, FAILED],
  ['bez instalatora', { windows: null }, FAILED],
  ['uszkodzona odpowiedź', (res: ServerResponse) => res.end('{"version":'), FAILED],
  ['za duża odpowiedź', { changelog: 'x'.repeat(300_000) }, FAILED],
  ['urwana odpowiedź', (res: ServerResponse) => cutOff(res), FAILED],
])('%s', async (_what, reply, result) => {
  pages['/api/quiz/update'] = typeof reply === 'function' ? (_req, res) => reply(res) : feed(reply);
  expect(await ask('/api/check-updates')).toEqual({ status: 200, ...result });
  expect(await ask('/api/download-update')).toMatchObject({ ok: false });
  // The folder is made by the download, so its absence proves that none began.
  expect(existsSync(downloadsDir)).toBe(false);
});

test('milczące połączenie kończy się, także w środku pliku', async () => {
  pages['/cisza'] = () => {};
  pages['/plik'] = (_req, res) => {
    res.write('x');
  };
  // Here silence comes before any reply, so the call itself fails; below, one byte has arrived and
  // the failure must come out while reading the body.
  await expect(getHttps(`${site}/cisza`, {}, 100)).rejects.toThrow('timeout');
  // Zajęty komputer sam początek odpowiedzi wysyła długo.
  const reply = await getHttps(`${site}/plik`, {}, 1000);
  await expect(reply.toArray()).rejects.toThrow('timeout');
});

test('przeglądarka otwiera tylko stronę twórcy', () => {
  // The bare site address has no slash after it and is refused, just like the `file:` address,
  // which leaves one opened page.
  for (const address of ['/konto', '']) globalThis.tramvelaOpenExternal?.(`${site}${address}`);
  globalThis.tramvelaOpenExternal?.('file:///etc/passwd');
  expect(shell.openAddress.mock.calls).toEqual([[`${site}/konto`]]);
});

test.each([
  ['1.10.0', '1.9.9', true],
  ['1.8.7', '1.8.7', false],
  ['1.8.7-beta.2', '1.8.7', true],
  ['1.8', '1.8.0', false],
])('%s nowsza niż %s: %s', (remote, current, newer) => {
  expect(versionGreater(remote, current)).toBe(newer);
});
