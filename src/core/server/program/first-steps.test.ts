/*
 * Checks the first-steps list on two levels: the module alone over a temporary folder, and a whole
 * server asked over HTTP. Each test gets a fresh `dataDir`. The record is read once, when the list
 * is created, so tests prepare files first and call `open` or start the server afterwards.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { PATIENCE } from '../../../../test/patience.ts';
import { GUEST_HOST, startTestServer } from '../../../../test/server.ts';
import type { FirstStepsReply } from '../../common/first-steps.ts';
import type { Core } from '../core.ts';
import type { PageConnection } from '../hub.ts';
import { createFirstSteps } from './first-steps.ts';

let dataDir: string;
const file = () => join(dataDir, 'first-steps.json');
/**
 * Only the data folder is supplied. That is enough for the record and the watchers, but the routes
 * would also need `rights`.
 */
const open = () => createFirstSteps({ places: { dataDir } } as Core);

beforeEach(() => {
  dataDir = temporaryFolder();
});
afterEach(() => {
  vi.useRealTimers();
});

test('listę widzi nowy gospodarz, a nie ten, kto używa programu od dni', async () => {
  // None of these names counts as a sign of use, and `Cache` also checks that letter case is
  // ignored.
  for (const name of ['Cache', 'logs', 'certs']) mkdirSync(join(dataDir, name));
  const inThreeDays = Date.now() + 3 * 24 * 3600_000;
  // The clock moves instead of the folders: they keep their real creation time and look three days
  // old, beyond the two-day limit. Only `Date` is faked, so the timers used for waiting below
  // still run.
  vi.useFakeTimers({ toFake: ['Date'], now: inThreeDays });
  expect(open().record.dismissed).toBe(false);
  expect(existsSync(file())).toBe(false);

  mkdirSync(join(dataDir, 'quizzes'));
  expect(open().record.dismissed).toBe(true);
  // Creating the list does not wait for the file to be written, so the test keeps looking until it
  // appears.
  await vi.waitFor(
    () => expect(JSON.parse(readFileSync(file(), 'utf8'))).toEqual({ done: {}, dismissed: true }),
    PATIENCE,
  );
});

// Content of the wrong shape must give an empty, visible list instead of an error: `7` is not a
// record of steps, and `0` becomes `false`.
test.each([
  ['[]', {}],
  ['{"done": 7, "dismissed": 0}', {}],
  ['{"done": {"tv": "2026-05-01T18:00:00.000Z"}}', { tv: '2026-05-01T18:00:00.000Z' }],
])('plik %s', (saved, done) => {
  writeFileSync(file(), saved);
  expect(open().record).toEqual({ done, dismissed: false });
});

test('gość i telewizor liczą się dopiero z innego urządzenia', () => {
  const steps = open();
  /** Strona spod podanego adresu wysyła zdarzenie. */
  function send(address: string, event: string) {
    // This socket calls the listener at once with one event, so each `send` is a whole connection
    // in miniature.
    const socket = { handshake: { address }, onAny: (tell: (event: string) => void) => tell(event) };
    steps.watchers({ socket } as unknown as PageConnection);
  }
  send('::ffff:127.0.0.1', 'register_player');
  send('127.0.0.1', 'screen_join');
  // Nothing is marked so far: the first two events come from the same computer, once in the IPv6
  // notation of an IPv4 address, and `request_qr` is not an event that counts.
  send('192.168.1.30', 'request_qr');
  expect(steps.record.done).toEqual({});
  send('::ffff:192.168.1.30', 'register_player');
  send('192.168.1.40', 'screen_join');
  expect(Object.keys(steps.record.done)).toEqual(['guest', 'tv']);
});

test('strona startowa widzi pięć kroków, a do gry wystarczą cztery', async () => {
  const server = await startTestServer();
  const ask = async (headers = {}) => fetch(`${server.url}/api/first-steps`, { headers });
  const { steps, ...rest } = (await (await ask()).json()) as FirstStepsReply;
  expect(steps.map(({ id, done, optional }) => [id, done, optional])).toEqual([
    ['tv', false, undefined],
    ['admin', false, undefined],
    ['game', false, undefined],
    ['guest', false, undefined],
    ['account', false, true],
  ]);
  expect(rest).toEqual({ dismissed: false, allDone: false });
  expect((await ask({ Host: GUEST_HOST, Origin: 'http://obca.test' })).status).toBe(403);
  await server.close();

  const done = Object.fromEntries(
    ['admin', 'game', 'guest'].map((step) => [step, '2026-05-01T18:00:00.000Z']),
  );
  // Three steps come from the file and `tv` from the global flag. That makes four, and the
  // optional account does not hold back `allDone`.
  writeFileSync(file(), JSON.stringify({ done }));
  globalThis.tramvelaTvShown = true;
  const again = await startTestServer({ dataDir });
  const reply = (await (await fetch(`${again.url}/api/first-steps`)).json()) as FirstStepsReply;
  // The flag belongs to the whole process, not to this server, so it is cleared before another
  // test can see it.
  globalThis.tramvelaTvShown = undefined;
  expect(reply).toMatchObject({
    allDone: true,
    steps: [{ id: 'tv', done: true }, {}, {}, {}, { done: false }],
  });
  await again.close({ keepData: true });
});

test('listę chowa i przywraca tylko gospodarz', async () => {
  const server = await startTestServer();
  const dismiss = async (body: unknown, headers = {}) => {
    const reply = await fetch(`${server.url}/api/first-steps/dismiss`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...headers },
      body: JSON.stringify(body),
    });
    // Returns the new flag on success and the status on refusal, so one comparison covers both
    // outcomes.
    return reply.ok ? ((await reply.json()) as { dismissed: boolean }).dismissed : reply.status;
  };
  expect(await dismiss({})).toBe(true);
  expect(await dismiss({ show: true })).toBe(false);
  // The text `'true'` is not the value `true`, so the list stays hidden.
  expect(await dismiss({ show: 'true' })).toBe(true);
  expect(await dismiss({ show: true }, { Origin: 'http://obca.test' })).toBe(403);
  await server.close();
});
