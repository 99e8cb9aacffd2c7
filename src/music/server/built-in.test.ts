/*
 * Compares the built-in music lists with the files beside them, first straight from `public`, then
 * through a freshly started server and its list of games.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../../test/server.ts';
import type { MusicGamesReply } from '../common/studio.ts';

test('wbudowane listy i zestawy wymieniają tylko pliki, które są w programie', () => {
  const lists = readdirSync('public', { recursive: true, encoding: 'utf8' })
    .filter((file) => /-config(s\/.+)?\.json$/.test(file))
    .map((file) => join('public', file));
  const named = lists.flatMap((list) => readFileSync(list, 'utf8').match(/(?<=")\/uploads\/[^"]+/g) ?? []);
  // Without a single address found, the next check would pass on an empty array and prove nothing.
  expect(named).not.toEqual([]);
  expect(named.filter((address) => !existsSync(join('public', address)))).toEqual([]);
});

test('po pierwszym starcie wbudowane gry są gotowe bez wyrównywania głośności', async () => {
  const server = await startTestServer();
  const reply = (await (await fetch(`${server.url}/api/music-games`)).json()) as MusicGamesReply;
  await server.close();
  expect(reply.games.map(({ tracks }) => tracks.length)).toContain(60);
  // With `ready` equal to `total`, no built-in track is left waiting for a measurement.
  expect(reply.loudness).toMatchObject({ ready: reply.loudness.total, pending: 0 });
});
