/*
 * Checks the volume levels from a saved object up to a running server. The table feeds saved
 * objects straight to levelsFromFile, while the other tests start a server and talk to it as host
 * and guest. Where a restart matters, the server is closed with keepData and a second one starts
 * on the same dataDir, so its levels can come only from the file there. The hook closes whichever
 * instance the shared variable holds last.
 */
import { writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { next, startTestServer, type TestServer } from '../../../test/server.ts';
import { levelsFromFile } from './volumes.ts';

let server: TestServer;

afterEach(() => server?.close());

test.each([
  [
    { games: 0.4, kolvator: 0.9 },
    { games: 0.4, kolvator: 0.9 },
  ],
  [{ games: 1.7 }, { games: 1, kolvator: 1 }],
  [
    { games: -1, kolvator: 'głośno' },
    { games: 0, kolvator: 1 },
  ],
  // Dawne pliki: poziom pierwszej gry z listy razy wspólny mnożnik.
  [
    { master: 0.5, quiz: 0.8, familiada: 0.6, kolvator: 1 },
    { games: 0.3, kolvator: 0.5 },
  ],
  [{ master: 0.5 }, { games: 1, kolvator: 1 }],
])('plik %j', (saved, levels) => {
  expect(levelsFromFile(saved)).toEqual(levels);
});

test('poziom przyjęty od gospodarza słyszą wszyscy i zostaje po restarcie, a pomyłek nie słychać', async () => {
  server = await startTestServer();
  const { dataDir } = server;
  const [host, guest] = await Promise.all([server.host(), server.guest()]);
  // The cast drops the typed event signatures, so payloads the types forbid can be sent, even none
  // at all.
  const plain = host as unknown as { emit(event: string, ...payload: unknown[]): void };
  const heard: number[] = [];
  guest.on('master_volume', ({ volume }) => heard.push(volume));

  guest.emit('games_volume', { volume: 0 });
  // None of these may change the level, nor may the guest's 0 above: the first percentage to
  // arrive must be 33 (0.333 × 100, rounded).
  for (const volume of [1.2, -0.1, null, '', [], {}, 'głośno']) plain.emit('games_volume', { volume });
  plain.emit('games_volume');
  host.emit('games_volume', { volume: 0.333 });
  expect(await next(guest, 'admin_master_volume')).toBe(33);
  expect(heard).toEqual([0.333]);
  // A bare number is clamped, so 1.2 becomes 1 here, while the same value inside `{ volume }` was
  // ignored above.
  host.emit('orvessa_volume', 1.2);
  host.emit('channel_volume', { channel: 'kolvator', volume: 0.2 });
  // The filter skips broadcasts sent before the kolvator change took effect.
  expect(await next(guest, 'volumes_all', ({ kolvator }) => kolvator < 1)).toEqual({
    games: 1,
    kolvator: 0.2,
  });

  // The setter does not wait for the write, so the file is polled until it catches up.
  const file = join(dataDir, 'tramvela-volumes.json');
  await expect
    .poll(async () => JSON.parse(await readFile(file, 'utf8')))
    .toEqual({ games: 1, kolvator: 0.2 });
  await server.close({ keepData: true });
  server = await startTestServer({ dataDir });
  const again = await server.guest();
  again.emit('volumes_request');
  expect(await next(again, 'volumes_all')).toEqual({ games: 1, kolvator: 0.2 });
});

test('przeciągnięty suwak to dla sali kilka wiadomości, a ostatnia ma jego położenie', async () => {
  server = await startTestServer();
  const [host, guest] = await Promise.all([server.host(), server.guest()]);
  let messages = 0;
  guest.on('volumes_all', () => messages++);
  // Ninety changes, from 0.99 down to 0.10; fewer than half as many messages may reach the guest.
  for (let percent = 99; percent >= 10; percent--) host.emit('games_volume', { volume: percent / 100 });
  await next(guest, 'volumes_all', ({ games }) => games === 0.1);
  expect(messages).toBeLessThan(45);
});

test('uszkodzony plik głośności nie zatrzymuje startu', async () => {
  server = await startTestServer();
  const { dataDir } = server;
  await server.close({ keepData: true });
  writeFileSync(join(dataDir, 'tramvela-volumes.json'), '{"games": 0.');
  server = await startTestServer({ dataDir });
  const page = await server.guest();
  page.emit('volumes_request');
  expect(await next(page, 'volumes_all')).toEqual({ games: 1, kolvator: 1 });
});
