/*
 * Exercises the arcade's server side through real sockets, HTTP and child processes. The first
 * three tests use arcade(), which starts a fresh server with a host socket and closes it when the
 * test finishes. The pad tests instead write small shell scripts named retro-pads into temporary
 * folders and let the real search and spawn code find and run them.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { PATIENCE } from '../../../../test/patience.ts';
import { next, startTestServer } from '../../../../test/server.ts';
import { createRetroPads, retroPadBinary } from './retro-pads.ts';

/**
 * state() also works as a barrier: its screen_join goes out on the host socket after earlier
 * messages, so its reply shows their effect.
 */
async function arcade() {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const host = await server.host();
  const state = () => next(host.emit('screen_join'), 'screen_state');
  return { server, host, state };
}

test('wybór gry trwa do następnego przejścia na automat; gość i obca gra nic nie zmieniają', async () => {
  const { server, host, state } = await arcade();
  const guest = await server.guest();
  await next(guest.emit('retro_select_game', { gameId: 'kolko', players: 1 }), 'admin_auth_required');
  host.emit('retro_select_game', { gameId: '../admin', players: 1 });
  expect(await state()).toMatchObject({ mode: 'prezentacja', retroGameId: 'waz', retroPlaying: false });

  // The cast sends a player count outside the declared type; the server falls back to 1.
  host.emit('retro_select_game', { gameId: 'karne', players: 3 as 2 });
  expect(await next(host, 'screen_switch')).toMatchObject({
    mode: 'retro',
    retroGameId: 'karne',
    play: true,
    players: 1,
  });
  // Returning to the view keeps karne selected but carries play: false, so the choice survives
  // without starting the game again.
  host.emit('screen_switch', { mode: 'retro' });
  expect(await next(host, 'screen_switch')).toMatchObject({ retroGameId: 'karne', play: false });
});

test('plik NES: granice rozmiaru', async () => {
  const { server, host, state } = await arcade();
  const stored = [];
  // The sizes straddle both limits. 21 bytes leaves nothing stored, hence 404; 1 048 577 is
  // refused and the previous file stays, so the last two rows are equal.
  for (const size of [21, 22, 1_048_576, 1_048_577]) {
    host.emit('retro_load_rom', { base64: Buffer.alloc(size, 7).toString('base64'), players: 2 });
    await state();
    const reply = await fetch(`${server.url}/api/retro/rom`);
    stored.push([reply.status, (await reply.arrayBuffer()).byteLength]);
  }
  expect(stored).toEqual([
    [404, 0],
    [200, 22],
    [200, 1_048_576],
    [200, 1_048_576],
  ]);
  expect(await state()).toMatchObject({ retroGameId: 'rom', retroPlayers: 2 });
});

test('dźwięk automatu idzie za głośnością gier', async () => {
  const { host, state } = await arcade();
  expect((await state()).retroAudio?.volume).toBeCloseTo(0.708);
  await next(host.emit('retro_audio', { volume: 0.5, muted: false }), 'retro_audio');
  // The sent volume is the machine's level times the games' volume, 0.5 × 0.4 = 0.2, while level
  // keeps the unscaled 0.5.
  const audio = await next(host.emit('games_volume', { volume: 0.4 }), 'retro_audio');
  expect(audio).toEqual({ volume: 0.2, muted: false, level: 0.5 });
});

function programFolder(...helpers: [string, string][]): string {
  const root = mkdtempSync(join(tmpdir(), 'tramvela-pady-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const [folder, script] of helpers) {
    mkdirSync(join(root, folder), { recursive: true });
    // Without the execute bits the script could not be spawned.
    writeFileSync(join(root, folder, 'retro-pads'), `#!/bin/sh\n${script}`, { mode: 0o755 });
  }
  return root;
}

test('odczyty padów składają się z kawałków, a po śmierci programu nic nie zostaje wciśnięte', async () => {
  // The script prints plain text, an empty line, one reading cut in half by a pause, and JSON
  // without pads. Only the joined reading may reach the callback, followed by the empty one sent
  // when the script exits.
  const appDir = programFolder([
    'bin',
    `printf 'witam\\n\\n{"pads":[{"id"'; sleep 0.1; printf ':"A"}]}\\n{"inne":1}\\n'`,
  ]);
  const readings: unknown[] = [];
  const pads = createRetroPads({ platform: 'darwin', appDir }, (reading) => readings.push(reading));
  for (const expected of [
    [[{ id: 'A' }], []],
    [[{ id: 'A' }], [], [{ id: 'A' }], []],
  ]) {
    pads.startRetroPads();
    // The second start must do nothing while the first process is current, or the readings would
    // double. The next pass of the loop shows that starting works again after an exit.
    pads.startRetroPads();
    await expect.poll(() => readings).toEqual(expected);
  }
});

test('wyjście z automatu kończy program od padów', async () => {
  // exec replaces the shell with sleep under the same process id, so the id reported as index is
  // the one that must disappear.
  const appDir = programFolder(['bin', 'echo "{\\"pads\\":[{\\"index\\":$$}]}"; exec sleep 60']);
  let pid = 0;
  const pads = createRetroPads({ platform: 'darwin', appDir }, ([pad]) => {
    pid = pad?.index ?? pid;
  });
  pads.startRetroPads();
  await expect.poll(() => pid).toBeGreaterThan(0);
  pads.stopRetroPads();
  // Signal 0 only checks that the process exists; kill throws once it is gone.
  await vi.waitFor(() => expect(() => process.kill(pid, 0)).toThrow(), PATIENCE);
});

test('programu od padów nie szuka się w archiwum', () => {
  const root = programFolder(['app.asar/bin', ''], ['app.asar.unpacked/bin', '']);
  // Both folders hold a file, so the result depends on the path check and not on what exists.
  const found = retroPadBinary({
    platform: 'darwin',
    appDir: join(root, 'app.asar'),
    resourcesDir: join(root, 'app.asar/bin'),
  });
  expect(found).toBe(join(root, 'app.asar.unpacked/bin/retro-pads'));
});
