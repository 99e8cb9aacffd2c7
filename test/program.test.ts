import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';

const dataDir = mkdtempSync(join(tmpdir(), 'tramvela-program-'));
const running: ChildProcess[] = [];

afterEach(() => {
  for (const program of running.splice(0)) program.kill();
  rmSync(dataDir, { recursive: true, force: true });
});

/** Zbudowany program, tak jak go uruchamia gospodarz, tylko bez przeglądarki. */
function start() {
  const program = spawn(process.execPath, ['tools/run.js', 'server'], {
    env: { ...process.env, TRAMVELA_DATA_DIR: dataDir, NODE_ENV: '' },
  });
  running.push(program);
  let output = '';
  for (const stream of [program.stdout, program.stderr]) stream.on('data', (text) => (output += text));
  return { program, output: () => output };
}

const portIsFree = () =>
  new Promise<boolean>((done) => {
    const probe = createServer()
      .once('error', () => done(false))
      .listen(3000, '0.0.0.0', () => probe.close(() => done(true)));
  });

test('zbudowany program rusza, podaje stronę startową i drugi raz nie zajmie tego samego portu', async ({
  skip,
}) => {
  if (!(await portIsFree())) skip('port 3000 jest zajęty przez uruchomiony program');
  const first = start();
  await expect
    .poll(
      () =>
        fetch('http://127.0.0.1:3000/start.html').then(
          (page) => page.status,
          () => 0,
        ),
      { timeout: 15_000 },
    )
    .toBe(200);
  expect(first.output()).toContain('Tramvela Quiz - System Quizowy');

  const second = start();
  const [code] = await once(second.program, 'exit');
  expect(code).toBe(1);
  expect(second.output()).toContain('Port 3000 jest już zajęty!');
});
