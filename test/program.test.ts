/*
 * Runs the built program as a real child process on port 3000 and checks what its host would
 * notice: the start page and banner, the refusal of a second copy, the volume file after Ctrl+C,
 * and a free port once the starting process is killed. `start` spawns the process, puts it on a
 * shared list and gathers its output; `afterEach` ends whatever is on that list and removes the
 * shared data directory. The port is fixed, so each test probes it first and skips when it is
 * taken.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io } from 'socket.io-client';
import { afterEach, expect, test } from 'vitest';
import { probePort3000 } from '../src/desktop/start-up/port-check.ts';
import { caughtUp } from './quiz-party.ts';

const dataDir = mkdtempSync(join(tmpdir(), 'tramvela-program-'));
const running: ChildProcess[] = [];

afterEach(async () => {
  // `splice(0)` empties the list as it hands over the contents. `kill()` gives false for a process
  // that has already ended, whose 'exit' event would never come again.
  for (const program of running.splice(0)) if (program.kill()) await once(program, 'exit');
  rmSync(dataDir, { recursive: true, force: true });
});

/** Zbudowany program, tak jak go uruchamia gospodarz, tylko na komputerze bez ekranu. */
function start(command: 'start' | 'server') {
  const program = spawn(process.execPath, ['tools/run.js', command], {
    env: {
      ...process.env,
      TRAMVELA_DATA_DIR: dataDir,
      TMPDIR: dataDir,
      NODE_ENV: '',
      DISPLAY: '',
      WAYLAND_DISPLAY: '',
    },
  });
  running.push(program);
  let output = '';
  for (const stream of [program.stdout, program.stderr]) stream.on('data', (text) => (output += text));
  // Output is handed out as a function, so each poll reads the text gathered so far.
  return { program, output: () => output };
}

test('zbudowany program rusza, podaje stronę startową i drugi raz nie zajmie tego samego portu', async ({
  skip,
}) => {
  if ((await probePort3000()).busy) skip('port 3000 jest zajęty przez uruchomiony program');
  const first = start('start');
  await expect
    .poll(() =>
      fetch('http://127.0.0.1:3000/start.html').then(
        (page) => page.status,
        () => 0,
      ),
    )
    .toBe(200);
  await expect.poll(first.output).toContain('Tramvela Quiz - System Quizowy');

  const second = start('server');
  const [code] = await once(second.program, 'exit');
  expect(code).toBe(1);
  expect(second.output()).toContain('Program już działa: http://localhost:3000/start.html');
  expect(second.output()).not.toContain('EADDRINUSE');
});

test('głośność ustawiona tuż przed Ctrl+C zostaje zapisana', async ({ skip }) => {
  if ((await probePort3000()).busy) skip('port 3000 jest zajęty przez uruchomiony program');
  const { program, output } = start('server');
  await expect.poll(output).toContain('Tramvela Quiz - System Quizowy');
  const host = io('http://127.0.0.1:3000', { transports: ['websocket'], reconnection: false });
  for (const volume of [0.9, 0.5, 0.25]) host.emit('games_volume', { volume });
  // The round trip proves that the server has handled all three volumes before the signal goes
  // out.
  await caughtUp(host);
  program.kill('SIGINT');
  // Code 0 with a null signal means the program ended by itself and was not cut down by SIGINT.
  expect(await once(program, 'exit')).toEqual([0, null]);
  expect(JSON.parse(readFileSync(join(dataDir, 'tramvela-volumes.json'), 'utf8')).games).toBe(0.25);
});

test('zabity proces startowy nie zostawia programu na porcie', async ({ skip }) => {
  if ((await probePort3000()).busy) skip('port 3000 jest zajęty przez uruchomiony program');
  const { program, output } = start('server');
  await expect.poll(output).toContain('Tramvela Quiz - System Quizowy');
  program.kill('SIGKILL');
  // 'close' waits for the output pipes to end as well, so a child process still holding them
  // delays it; 'exit' would not wait.
  await once(program, 'close');
  expect((await probePort3000()).busy).toBe(false);
});
