/*
 * Runs the real launcher in child processes, inside a temporary project with a fake npm and a fake
 * Vite, and judges it by its printed text, exit code and files left on disk. Before each test the
 * tool scripts are copied and `release` writes version 1; `start` then runs the launcher once and
 * reports which npm commands it used. Variables such as `NPM_ROBI` and `VITE_PADA` make the fakes
 * fail on demand. The fakes and the `script` command need a Unix system.
 */
import { execFile, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterEach, beforeEach, expect, test } from 'vitest';

let project;

/** Zamiast prawdziwego: instaluje Vite, które „buduje” program wypisujący swoją wersję. */
const NPM = `#!/bin/sh
echo "$1" >> npm.log
case "$NPM_ROBI" in
  offline) echo 'npm error code ENOTFOUND' >&2; exit 1;;
  nic) exit 0;;
esac
[ "$1" = ci ] || exit 0
rm -rf node_modules && mkdir -p node_modules/vite/bin && touch node_modules/.package-lock.json
cp vite.js node_modules/vite/bin/vite.js`;
/**
 * The version is read during the build and baked into the output, so „działa 1" shows which
 * version was built, even when `src/wersja` already says 2.
 */
const VITE = `const { mkdirSync, readFileSync, writeFileSync } = require('node:fs');
if (process.env.VITE_PADA) throw new Error('brak wiązania');
const out = process.argv.includes('--outDir') ? process.argv.at(process.argv.indexOf('--outDir') + 1) : 'build/server';
mkdirSync(out, { recursive: true });
writeFileSync(out + '/main.js', 'console.log("działa ' + readFileSync('src/wersja', 'utf8') + '")');`;

beforeEach(() => {
  // The space and the Polish letter are deliberate test data: each start also checks that such a
  // path works.
  project = join(mkdtempSync(join(tmpdir(), 'tramvela-start-')), 'Moje żarty');
  // Copying also creates the project folder, so the plain `mkdirSync` calls below rely on it going
  // first.
  for (const file of ['build.js', 'run.js', 'program.js', 'memory.js'])
    cpSync(join(import.meta.dirname, file), join(project, 'tools', file));
  for (const folder of ['src', 'bin']) mkdirSync(join(project, folder));
  writeFileSync(join(project, 'package.json'), '{"type":"module"}');
  writeFileSync(join(project, 'vite.js'), VITE);
  writeFileSync(join(project, 'bin', 'npm'), NPM, { mode: 0o755 });
  release('1');
});
afterEach(() => rmSync(join(project, '..'), { recursive: true }));

/** Nowa wersja programu potrzebuje też nowych bibliotek. */
function release(version) {
  writeFileSync(join(project, 'src', 'wersja'), version);
  writeFileSync(
    join(project, 'package-lock.json'),
    JSON.stringify({ packages: { '': {}, lit: { version } } }),
  );
}

/**
 * `server` makes `program.js` load `main.js`, the file the fake build writes, instead of
 * `desktop/main.js`.
 */
const command = () => [join(project, 'tools/run.js'), 'server'];
/**
 * The child gets just these variables, not the whole environment. The fake npm wins by being first
 * in PATH; the rest stays for `sh` and its tools.
 */
const withOwnNpm = (env) => ({
  env: { ...env, PATH: `${join(project, 'bin')}:${process.env.PATH}` },
  encoding: 'utf8',
});
const log = () => join(project, 'npm.log');
const npmCommands = () => (existsSync(log()) ? readFileSync(log(), 'utf8').split('\n') : []);

function start(env = {}) {
  // Without this, `npm` would also list commands from earlier starts in the same test.
  rmSync(log(), { force: true });
  const { stdout, stderr, status } = spawnSync(process.execPath, command(), withOwnNpm(env));
  return { text: stdout + stderr, status, npm: npmCommands() };
}

test('pierwszy start instaluje i buduje, a następny od razu rusza', () => {
  expect(start()).toMatchObject({ text: expect.stringContaining('działa 1'), status: 0 });
  // An exact comparison: the second start may print nothing of its own and may not call npm even
  // once.
  expect(start()).toEqual({ text: 'działa 1\n', status: 0, npm: [] });
});

test('start, który nie ma nic do zrobienia, niczego też nie zapisuje: rusza i na pełnym dysku', () => {
  start();
  const queue = join(project, 'build/.kolejka');
  // The queue file names a living process, this test, so a start that waited its turn or cleaned
  // up the queue would be noticed.
  writeFileSync(queue, `${process.pid}`);
  expect(start().text).toBe('działa 1\n');
  expect(existsSync(queue)).toBe(true);
});

test('terminal, który nie przyjmuje tekstu, nie zatrzymuje programu', async () => {
  start();
  const done = join(project, 'koniec');
  // About 3.5 MB of text, far more than a pipe holds. The marker file is written after the loop,
  // so it appears only if no write blocked the program.
  writeFileSync(
    join(project, 'build/server/main.js'),
    `for (let line = 0; line < 5000; line++) console.log('gość '.repeat(100));
     (await import('node:fs')).writeFileSync(${JSON.stringify(done)}, '');`,
  );
  // Nikt nie czyta z `script`, więc jego terminal staje tak jak konsola z zaznaczonym tekstem.
  const shell = [process.execPath, ...command()].map((part) => `'${part}'`).join(' ');
  const terminal = spawn('script', ['-qec', shell, '/dev/null'], { stdio: ['ignore', 'pipe', 'ignore'] });
  await expect.poll(() => existsSync(done)).toBe(true);
  // Reading starts only now, so that `script` can empty its output and exit.
  terminal.stdout.resume();
  await once(terminal, 'exit');
});

test('npm, które skończyło bez bibliotek, próbuje jeszcze raz, a potem przy następnym starcie', () => {
  const { text, status, npm } = start({ NPM_ROBI: 'nic' });
  expect(status).toBe(1);
  expect(text).toContain('uruchom program jeszcze raz');
  expect(npm.filter((command) => command === 'ci')).toHaveLength(2);
  expect(start().text).toContain('działa 1');
});

test('po nieudanej budowie biblioteki instalują się od nowa', () => {
  // With no earlier version to run, the launcher discards the libraries, which is why the next
  // start calls `ci` although the lock file is unchanged.
  expect(start({ VITE_PADA: '1' })).toMatchObject({
    status: 1,
    text: expect.stringContaining('brak wiązania'),
  });
  expect(start()).toMatchObject({
    text: expect.stringContaining('działa 1'),
    npm: expect.arrayContaining(['ci']),
  });
});

test('aktualizacja bez internetu zostawia poprzednią wersję, także po przerwanej próbie', () => {
  start();
  release('2');
  // Przerwana próba: stare biblioteki leżą odłożone, a nowych jest połowa.
  cpSync(join(project, 'node_modules'), join(project, 'build/stare-biblioteki'), { recursive: true });
  rmSync(join(project, 'node_modules', '.zainstalowano'));
  // The second round checks that the first failed attempt did not spoil the old version.
  for (let attempt = 0; attempt < 2; attempt++) {
    const { text, status } = start({ NPM_ROBI: 'offline' });
    expect(text).toContain('nie ma internetu');
    expect(text).toContain('działa 1');
    expect(status).toBe(0);
  }
  expect(start().text).toContain('działa 2');
});

test('cztery starty naraz instalują raz i wszystkie ruszają, także po kimś zabitym w połowie', async () => {
  mkdirSync(join(project, 'build'));
  // `true` has already finished, so the queue belongs to a process that no longer exists.
  writeFileSync(join(project, 'build/.kolejka'), `${spawnSync('true').pid}`);
  // `spawnSync` would run them one after another. The promise rejects on a non-zero exit code, so
  // success of all four is checked here too.
  const all = await Promise.all(
    Array.from({ length: 4 }, () => promisify(execFile)(process.execPath, command(), withOwnNpm())),
  );
  for (const { stdout } of all) expect(stdout).toContain('działa 1');
  expect(npmCommands().filter((each) => each === 'ci')).toHaveLength(1);
});

test('bez internetu biblioteki, które ktoś uznał za zepsute, zostają razem z programem', () => {
  start();
  // Without this marker the libraries count as not installed, which forces an attempt that has to
  // fail offline.
  rmSync(join(project, 'node_modules', '.zainstalowano'));
  expect(start({ NPM_ROBI: 'offline' })).toMatchObject({
    text: expect.stringContaining('działa 1'),
    status: 0,
  });
  expect(existsSync(join(project, 'node_modules/vite/bin/vite.js'))).toBe(true);
});
