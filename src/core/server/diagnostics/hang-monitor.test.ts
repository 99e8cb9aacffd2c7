/*
 * Runs the monitor against a live HTTP and socket.io server on the loopback address and reads back
 * the log from a temporary folder. The server comes with one connected page; tests send events and
 * requests through it, then poll the file for the expected lines. Whatever a test opens is pushed
 * onto a shared list that the cleanup empties. The last two tests need no server: one drives the
 * watchdog thread directly, the other starts and stops the monitor over an oversized file.
 */
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import express from 'express';
import { Server } from 'socket.io';
import { io as connect } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { listenLocally } from '../../../../test/http.ts';
import { PATIENCE } from '../../../../test/patience.ts';
import type { GameIo } from '../core.ts';
import { startHangMonitor } from './hang-monitor.ts';
import { startWatchdog } from './hang-watchdog.ts';

let dataDir: string;
const closing: (() => unknown)[] = [];

beforeEach(() => {
  dataDir = temporaryFolder();
});
afterEach(async () => {
  vi.useRealTimers();
  // Newest first, so the page goes before the server and the monitor last; splice also leaves the
  // list empty for the next test.
  for (const close of closing.splice(0).reverse()) await close();
});

const logFile = () => join(dataDir, 'tramvela-monitor.log');
const linesWith = (word: string) =>
  readFileSync(logFile(), 'utf8')
    .split('\n')
    .filter((line) => line.includes(` ${word} `));

/** Dziennik pisze się w tle, a na zajętym komputerze długo. */
const soon = (check: () => void) => vi.waitFor(check, PATIENCE);

function standStill(ms: number) {
  // Blocks the event loop on purpose: until the time is up, no timer, message or background write
  // on this thread gets a turn.
  const until = performance.now() + ms;
  while (performance.now() < until);
}

/** Serwer pod obserwacją i strona, która łączy się z adresu z hasłem. */
async function watchedServer() {
  const app = express();
  const http = createServer(app);
  const io: GameIo = new Server(http);
  const monitor = startHangMonitor({ io, dataDir });
  app.use(monitor.requests);
  const origin = `http://127.0.0.1:${await listenLocally(http)}`;
  const page = connect(origin, {
    // Przejście z odpytywania na WebSocket potrzebuje liczników czasu, które test zatrzymuje.
    transports: ['websocket'],
    extraHeaders: { Referer: `${origin}/join?pass=tajne&x=1` },
  });
  closing.push(
    () => monitor.stop(),
    () => io.close(),
    () => http.closeAllConnections(),
    () => page.close(),
  );
  /** Zdarzenia przychodzą po kolei, więc po tym serwer ma już wszystkie wcześniejsze. */
  const received = () =>
    new Promise<void>((done) => {
      // Has to be registered before the page's connection arrives, since a connection made earlier
      // would not be seen here and the promise would hang.
      io.on('connection', (socket) => void socket.onAny((event) => event === 'koniec' && done()));
      page.emit('koniec');
    });
  return { app, origin, page, received };
}

test('zapisuje fale zdarzeń, stan i żądania, które wiszą', async () => {
  // Faked before the server starts, because the monitor sets its intervals then. Timeouts and Date
  // stay real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  const { app, origin, page, received } = await watchedServer();
  const hanging = new Promise<void>((arrived) => app.get('/dlugo/:id', () => arrived()));
  app.get('/uploads/zdjecie.png', (_req, res) => void res.end());

  // One above the limit of 150, while glos stops exactly on it, so camera_frame alone makes a
  // wave.
  for (let i = 0; i < 151; i++) page.emit('camera_frame');
  for (let i = 0; i < 150; i++) page.emit('glos');
  await received();
  fetch(`${origin}/dlugo/0f8fad5b-d9cb-469f-a165-70867728950e?k=tajne`).catch(() => {});
  await hanging;
  await fetch(`${origin}/uploads/zdjecie.png`);

  // Runs six wave reports and one status report. The first wave report clears its counts, hence a
  // single FALA line, and the unanswered request is then 30 s old, past the 10 s limit.
  vi.advanceTimersByTime(30_000);
  await soon(() => {
    expect(linesWith('FALA')).toEqual([expect.stringMatching(/ FALA camera_frame: 151 razy w 5 s$/)]);
    expect(linesWith('STAN')).toHaveLength(1);
  });
  expect(linesWith('STAN')[0]).toContain(
    'gniazda 1, sampler ekran/audio/tel 0/0/0, screen_controller 0 | ' +
      'zdarzenia: camera_frame×151, glos×150, koniec×1 | ' +
      'http: GET /dlugo/:id×1, GET /uploads/zdjecie.png×1 | WISZĄ: GET /dlugo/:id 30s',
  );
});

test('po przestoju zapisuje, co działo się przed nim, bez haseł i bez szumu', async () => {
  const { app, origin, page, received } = await watchedServer();
  app.use((_req, res) => void res.end());
  page.emit('camera_frame');
  page.emit('zmyślone\n2024 wiersz');
  await received();
  await fetch(`${origin}/styl.css`);
  await fetch(`${origin}/join?pass=tajne`);
  // The probe is due every 250 ms, so a 700 ms stall makes it at least 450 ms late, above the 300
  // ms limit.
  standStill(700);
  await soon(() =>
    expect(linesWith('LAG').at(-1)).toMatch(
      /LAG \d+ ms; ostatnie: \d+ \+gniazdo \S{6} 127\.0\.0\.1 \/join\?pass=\*\*\*&x=1 \| \d+ < zmyślone 2024 wiersz \S{6} \| \d+ < koniec \S{6} \| \d+ HTTP GET \/join$/,
    ),
  );
});

test('strażnik pisze także wtedy, gdy serwer stoi', async () => {
  const unavailable = vi.fn();
  // The loop below reads the file perhaps before the thread has written anything, so it must
  // already exist.
  writeFileSync(logFile(), '');
  const watchdog = startWatchdog(logFile(), unavailable, { checkEveryMs: 20, silenceMs: 200 });
  closing.push(() => watchdog.stop());
  watchdog.beat('< start_quiz');
  const giveUpAt = Date.now() + 30_000;
  // This loop does not return to the event loop, so the awaited line can come only from the other
  // thread.
  do standStill(500);
  while (linesWith('ZAWIESZONY:').length === 0 && Date.now() < giveUpAt);
  expect(linesWith('ZAWIESZONY:')).toEqual([expect.stringMatching(/Ostatnie: < start_quiz$/)]);
  watchdog.beat('');
  await soon(() => expect(linesWith('ODWIESZONY')).toHaveLength(1));
  expect(unavailable).not.toHaveBeenCalled();
});

test('za duży dziennik idzie na bok', () => {
  // One byte over the limit; a file of exactly 5 MB would stay in place.
  writeFileSync(logFile(), Buffer.alloc(5 * 1024 * 1024 + 1));
  startHangMonitor({ dataDir }).stop();
  expect(readFileSync(logFile(), 'utf8')).toMatch(/^\S+Z === START monitora \(pid \d+, Node [\d.]+\) ===\n$/);
  expect(statSync(join(dataDir, 'tramvela-monitor.old.log')).size).toBe(5 * 1024 * 1024 + 1);
});
