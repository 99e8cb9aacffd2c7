/*
 * Drives the built desktop program on a virtual desktop with a laptop screen and a TV that can be
 * unplugged. Each test starts copies in its own temporary folder, then watches windows, the log,
 * saved settings and the HTTP API on port 3000. That port is fixed, so tests can't overlap and
 * each must leave it free; the cleanup kills what is left before deleting the folder.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { io } from 'socket.io-client';
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { probePort3000 } from '../src/desktop/start-up/port-check.ts';
import { LAPTOP, openDesktop, soon, TV, type VirtualDesktop } from './virtual-desktop.ts';

const PICKER = /wybór trybu/i;
const SHOW = /ekran główny/i;

let desktop: VirtualDesktop;
let home: string;
/**
 * Without a name it gives the data folder itself.
 */
const data = (name = '') => join(home, 'dane', name);

beforeAll(async () => {
  desktop = await openDesktop();
});
afterAll(() => desktop.close());

beforeEach(async ({ skip }) => {
  home = mkdtempSync(join(tmpdir(), 'tramvela-pulpit-'));
  mkdirSync(data());
  // A program already holding the port would answer the API calls in place of the copy under test.
  if ((await probePort3000()).busy) skip('port 3000 jest zajęty przez uruchomiony program');
  await desktop.plugTv(true);
});

afterEach(async () => {
  // The callback both kills and reports: a process still present leaves an entry, so the list is
  // empty only on a pass that found nothing. Deleting the folder earlier would let a living
  // process write into it again.
  await soon(() => ownProcesses().map(({ pid }) => signal(pid, 'SIGKILL'))).toEqual([]);
  rmSync(home, { recursive: true, force: true });
});

/** Wszystko, co uruchomił program z tego testu, poznaje się po jego folderze. */
function ownProcesses() {
  // `/proc` also lists entries that are not processes, and a process may end between listing and
  // reading; failed reads count as no match. The folder name appears in the command line or in the
  // environment that child processes inherit. The test runner started before the folder existed,
  // so its own environment lacks it.
  return readdirSync('/proc').flatMap((pid) => {
    try {
      const [command = '', env] = ['cmdline', 'environ'].map((name) =>
        readFileSync(`/proc/${pid}/${name}`, 'utf8'),
      );
      return `${command}${env}`.includes(home) ? [{ pid: Number(pid), command }] : [];
    } catch {
      return [];
    }
  });
}

/**
 * Chromium's helper processes carry `--type=`, so what remains is the main browser process, whose
 * death takes all windows with it.
 */
const browserProcess = () =>
  ownProcesses().find(({ command }) => /--remote-debugging-pipe/.test(command) && !/--type=/.test(command));

function signal(pid: number, name: NodeJS.Signals) {
  try {
    process.kill(pid, name);
  } catch {
    // Zdążył się skończyć.
  }
}

/** Osobna kopia zbudowanego programu, z własnym numerem wersji i dziennikiem. */
function start(version = '1.0.0', env: Record<string, string> = {}) {
  const folder = join(home, version);
  // Starting the same version again reuses the folder, so both runs share one log file.
  if (!existsSync(folder)) {
    cpSync('build/server', join(folder, 'build/server'), {
      recursive: true,
      // Leaves out a log from an earlier run of the build, which would otherwise satisfy checks
      // meant for this start.
      filter: (path) => !/\.(log|map)$/.test(path),
    });
    // The copy above has already created `build`, which the link for `build/pages` needs.
    for (const shared of ['node_modules', 'public', 'config', 'build/pages'])
      symlinkSync(resolve(shared), join(folder, shared));
    writeFileSync(join(folder, 'package.json'), JSON.stringify({ type: 'module', version }));
  }
  // The environment is built from scratch, so browser settings of the person running the tests
  // don't leak in. Values in `env` come last and win.
  const program = spawn(process.execPath, [join(folder, 'build/server/desktop/main.js')], {
    env: {
      PATH: process.env.PATH,
      DISPLAY: desktop.display,
      HOME: home,
      TMPDIR: home,
      TRAMVELA_FRESH_DATA: data(),
      ...env,
    },
    stdio: 'ignore',
  });
  const logFile = join(folder, 'build/server/desktop/tramvela-quiz.log');
  const log = () => (existsSync(logFile) ? readFileSync(logFile, 'utf8') : '');
  // Listening for the exit begins at once, so a program that ends before the test awaits `ended`
  // is still noticed. Death by a signal gives `null`, not 0.
  return { program, log, ended: once(program, 'exit').then(([code]) => code) };
}

const readJson = (name: string) => JSON.parse(readFileSync(data(name), 'utf8'));
const config = () => readJson('tramvela-windows.json');
const saveConfig = (fields: object) => writeFileSync(data('tramvela-windows.json'), JSON.stringify(fields));

async function api(path: string, body?: object) {
  // Any object makes the call a POST, even `{}`; leaving out the body makes it a GET.
  const post = body && { method: 'POST', body: JSON.stringify(body) };
  // Closing the connection keeps a later call, possibly meant for another process on the same
  // port, from reusing it.
  const headers = { 'Content-Type': 'application/json', Connection: 'close' };
  return (await fetch(`http://127.0.0.1:3000/api/${path}`, { headers, ...post })).json();
}

/** Na pełnym ekranie okno nie ma ramki, więc zajmuje go co do piksela; klawiatura zostaje na laptopie. */
async function showIsOn(display: typeof TV) {
  await soon(() => desktop.find(SHOW)).toMatchObject(display);
  await soon(desktop.focused).toMatch(PICKER);
}

test('wieczór z rzutnikiem: przeniesienie, odłączenie, powrót i koniec bez śladu', async () => {
  // Settings cut off halfway must not stop the start; the show then opens on the laptop although
  // the TV is plugged in.
  writeFileSync(data('tramvela-windows.json'), '{"screenDisplayIndex": ');
  const { ended, log } = start();
  await showIsOn(LAPTOP);
  expect(await desktop.windows()).toHaveLength(2);

  expect(await api('deskhost/move-screen-to-projector', {})).toEqual({
    ok: true,
    displayIndex: 1,
    displayCount: 2,
  });
  await showIsOn(TV);

  await desktop.plugTv(false);
  await soon(config).toMatchObject({ screenDisplayIndex: 0 });
  // Looks only at what was logged after the removal; before that entry exists, index 1 is
  // `undefined`.
  await soon(() => log().split('display-removed')[1]).toContain('Tryb prezentacji');
  await showIsOn(LAPTOP);
  await desktop.press(PICKER, 'ctrl+shift+p');
  await desktop.closeWindow(/^Tramvela Quiz$/);

  await desktop.plugTv(true);
  await showIsOn(TV);

  await desktop.closeWindow(PICKER);
  expect(await ended).toBe(0);
  // Unplugging saved index 0, yet the final settings hold 1 again: the return of the TV must be
  // saved too.
  expect(config()).toMatchObject({ screenDisplayIndex: 1, screenEnabled: true, adminBounds: { width: 720 } });
  await soon(ownProcesses).toEqual([]);
  expect(readdirSync(data('okna'))).not.toContain('SingletonLock');
  expect(log()).not.toMatch(/❌|AWARIA|UNHANDLED/);
});

test('zamknięte okno TV zostaje wyłączone do odwołania, a ustawienia innej wersji nie szkodzą', async () => {
  // Display 7 doesn't exist, `'lewy'` is not a number, 9000 lies off the screens and `kiosk` is an
  // unknown field. The program must start regardless.
  saveConfig({
    screenDisplayIndex: 7,
    adminDisplayIndex: 'lewy',
    adminBounds: { x: 9000, y: 50, width: 600, height: 500 },
    kiosk: 1,
  });
  const first = start();
  await showIsOn(TV);
  // Precision -1 allows a difference below 5 pixels. With x at 680 and width 600 the window's
  // right edge is at 1280, so it was pulled back into view with its size kept.
  expect(await desktop.find(PICKER)).toMatchObject({ x: expect.closeTo(680, -1), width: 600, height: 500 });

  await desktop.closeWindow(SHOW);
  await soon(() => api('deskhost/screen')).toMatchObject({ enabled: false, hiddenHost: true, open: true });
  expect(config()).not.toHaveProperty('kiosk');
  first.program.kill('SIGINT');
  expect(await first.ended).toBe(0);

  start();
  // Both runs write to this log. Splitting at the start marker gives the text before it, the first
  // run, then the second, hence index 2.
  await soon(() => first.log().split('= START =')[2]).toContain('Wybór trybu załadowany');
  expect(await api('deskhost/screen')).toMatchObject({ enabled: false, hiddenHost: true, open: true });
  expect(await desktop.find(SHOW)).toBeUndefined();
  await desktop.press(PICKER, 'ctrl+2');
  await soon(desktop.focused).toBe('Tramvela Admin');
  await api('deskhost/screen', { enabled: true });
  await showIsOn(TV);
});

test('zabite strony i zabita przeglądarka wracają, a serwer gra dalej; zabity program nie zostawia okien', async () => {
  saveConfig({ screenDisplayIndex: 1 });
  const { program, log } = start();
  await showIsOn(TV);
  // Two lookaheads accept the messages in either order, and the `s` flag lets them span lines.
  const bothLoaded = /^(?=.*Ekran prezentacji załadowany)(?=.*Wybór trybu załadowany)/s;
  await soon(log).toMatch(bothLoaded);
  for (const { pid, command } of ownProcesses()) if (/--type=renderer/.test(command)) signal(pid, 'SIGKILL');
  // Until the crash is logged, `indexOf` gives -1 and `slice(-1)` keeps a single character, which
  // can't match. The loading messages from the first start therefore don't count.
  await soon(() => log().slice(log().indexOf('[AWARIA-STRONY]'))).toMatch(bothLoaded);
  expect(log()).toMatch(/\[AWARIA-STRONY\] \S+screen-controller/);
  await showIsOn(TV);

  // If no browser is found, `NaN` makes `process.kill` throw and the test fails here. A fallback
  // of 0 would signal the test's own process group.
  process.kill(browserProcess()?.pid ?? Number.NaN, 'SIGKILL');

  await soon(() => log().split('[AWARIA-PROCESU]')[1]).toContain('Ekran prezentacji załadowany');
  await showIsOn(TV);
  expect(await api('deskhost/screen')).toMatchObject({ enabled: true, hiddenHost: false });

  // SIGKILL leaves the program no chance to clean up, so the browser has to end without being
  // told.
  program.kill('SIGKILL');
  await soon(ownProcesses).toEqual([]);
});

test('przeglądarka, która pada raz po raz albo właśnie się aktualizuje, zabiera tylko okna i wraca', async () => {
  const command = join(home, 'przegladarka');
  // A wrapper gives the test a path it can take away later. `exec` replaces the shell, so the
  // process that gets killed is Chromium itself.
  writeFileSync(command, '#!/bin/sh\nexec /usr/bin/chromium "$@"', { mode: 0o755 });
  const { log } = start('1.0.0', { TRAMVELA_BROWSER: command });
  await showIsOn(LAPTOP);
  for (let crash = 1; crash <= 4; crash++) {
    // One opening splits the log into two parts, so before kill number `crash` there must be
    // `crash + 1`. This makes each kill hit a newly opened browser.
    await soon(() => log().split('Okna otwiera')).toHaveLength(crash + 1);
    // Moved away before the last kill, so the next attempt to open windows finds no browser, as
    // during an update.
    if (crash === 4) renameSync(command, `${command}.stara`);
    process.kill(browserProcess()?.pid ?? Number.NaN, 'SIGKILL');
  }
  await soon(log).toContain('okna próbuję otworzyć znowu');
  expect(await api('version')).toEqual({ version: '1.0.0' });
  renameSync(`${command}.stara`, command);
  await showIsOn(LAPTOP);
});

test('kto kończy całą przeglądarkę bez imprezy, kończy program, a nowa się już nie otwiera', async () => {
  const { ended, log } = start();
  await showIsOn(LAPTOP);
  // Unlike the SIGKILL used for crashes, SIGTERM asks the browser to quit, and here that must end
  // the program with code 0.
  process.kill(browserProcess()?.pid ?? Number.NaN, 'SIGTERM');
  expect(await ended).toBe(0);
  expect(log().match(/Okna otwiera/g)).toHaveLength(1);
});

test('krzyżyk okna w trakcie gry najpierw pyta, a telewizor gra dalej', async () => {
  const { ended } = start();
  await showIsOn(LAPTOP);
  const host = io('http://127.0.0.1:3000', { transports: ['websocket'] });
  onTestFinished(() => void host.close());
  host.emit('screen_switch', { mode: 'kolo' });
  await soon(() => api('party-status')).toEqual({ on: true });

  const tv = await desktop.find(SHOW);
  // `-c` asks the window to close and `-i` takes its id. The id is looked up for each press
  // because the picker disappears while the question is shown.
  const pressCross = async () => desktop.run('wmctrl', '-ic', (await desktop.find(PICKER))?.id ?? '');
  await pressCross();
  await soon(desktop.focused).toMatch(/impreza trwa/);
  // Okno wyboru trybu zasłoniłoby pytanie, a jego krzyżyk nie zadałby drugiego.
  expect(await desktop.find(PICKER)).toBeUndefined();
  await desktop.answer(/impreza trwa/, 'Return');
  await soon(desktop.focused).toMatch(PICKER);
  // Comparing the whole result, id included, shows that it is the same window and not a reopened
  // one.
  expect(await desktop.find(SHOW)).toEqual(tv);

  await pressCross();
  // Return alone kept the party going; Tab first moves to the other answer, which ends the
  // program.
  await desktop.answer(/impreza trwa/, 'Tab', 'Return');
  expect(await ended).toBe(0);
});

test('drugi start wyciąga pierwszy na wierzch, a nowsza wersja go zastępuje i mówi, co nowego', async () => {
  saveConfig({ screenEnabled: false });
  const old = start('1.8.3');
  await soon(old.log).toContain('Wybór trybu załadowany');
  await desktop.run('xdotool', 'windowminimize', '--sync', (await desktop.find(PICKER))?.id ?? '');
  // The second process ends at once with code 0 and the window minimised above comes to the front.
  expect(await start('1.8.3').ended).toBe(0);
  await soon(desktop.focused).toMatch(PICKER);

  // The newer process ends before the question is answered. After Return the old program exits
  // too, and version 1.8.7 then answers on the port.
  expect(await start('1.8.7').ended).toBe(0);
  await desktop.answer(/nowa wersja/, 'Return');
  expect(await old.ended).toBe(0);
  await desktop.answer(/^Nowości/, 'Return');
  await soon(() => readJson('release-news-seen.json')).toEqual({ version: '1.8.7' });
  expect(await api('version')).toEqual({ version: '1.8.7' });
});

test('obcy program na porcie 3000: rezygnacja kończy, a po zwolnieniu portu program rusza', async ({
  onTestFinished,
}) => {
  // Answers everything with 404, so the port is busy but what holds it doesn't behave like this
  // program.
  const stranger = createServer((_req, res) => res.writeHead(404).end());
  onTestFinished(() => void stranger.close());
  await once(stranger.listen(3000, '0.0.0.0'), 'listening');
  const { ended } = start();
  await desktop.answer(/port zajęty/, 'Escape');
  expect(await ended).toBe(0);

  start();
  await soon(desktop.focused).toMatch(/port zajęty/);
  // The port has to be free before Return, which makes the program try again.
  stranger.close();
  await desktop.answer(/port zajęty/, 'Return');
  await showIsOn(LAPTOP);
});

test('bez przeglądarki, która otworzy okna, rusza sam serwer', async () => {
  start('1.0.0', { TRAMVELA_BROWSER: '/nie/ma', TRAMVELA_NO_BROWSER: '1' });
  await soon(() => api('deskhost/screen')).toMatchObject({ deskhost: false });
});

test('gdy przeglądarka jest, ale nie rusza, serwer gra z tymi samymi quizami', async () => {
  const command = join(home, 'przegladarka');
  writeFileSync(command, '#!/bin/sh\nexit 1', { mode: 0o755 });
  const { program, ended, log } = start('1.0.0', { TRAMVELA_BROWSER: command, TRAMVELA_NO_BROWSER: '1' });
  await soon(log).toContain('Program zostaje bez okien');
  await soon(() => api('version').catch(() => undefined)).toEqual({ version: '1.0.0' });
  // Quizzes must be in the data folder even though no window opened.
  expect(readdirSync(data('quizzes'))).not.toEqual([]);
  program.kill('SIGINT');
  expect(await ended).toBe(0);
});
