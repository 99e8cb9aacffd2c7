/*
 * Keeps a log of what the server was doing before it stalled. Socket events and HTTP requests go
 * into a short ring of recent entries and into counters; timers turn these into wave, lag and
 * status lines, and pass the newest entries to a watchdog on its own thread, which can still write
 * when this one is blocked. Counters are cleared after their report, while the ring and the
 * requests in flight carry on. Errors in file writes and timer work are swallowed.
 */
import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { appendFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { RequestHandler } from 'express';
import type { GameIo } from '../core.ts';
import { macLogFolder } from '../storage/data-paths.ts';
import { startWatchdog } from './hang-watchdog.ts';
import { loggedText, maskAddress } from './mask.ts';

declare global {
  /** Podaje ją program okienkowy, gdy serwer działa w jego wnętrzu. */
  var tramvelaRuntimeVersion: string | undefined;
}

const MAX_LOG_BYTES = 5 * 1024 * 1024;
const RING_LENGTH = 40;
/**
 * The wave line spells out its 5 seconds as plain text, so a new interval needs new wording too.
 */
const WAVE = { everyMs: 5000, above: 150 };
const LAG = { everyMs: 250, above: 300 };
const STATUS = { everyMs: 30_000, top: 6, waitingMs: 10_000, waitingShown: 5 };
const HEARTBEAT_MS = 500;

/** Przychodzą tak często, że wypchnęłyby z pierścienia wszystko inne. */
const QUIET_EVENT = /progress|ping|camera_frame|retro_pads|db_level/;
/**
 * Tested against the path without its query, so /styl.css?v=2 counts as quiet too.
 */
const QUIET_FILE = /\.(png|jpe?g|webp|svg|woff2?|css|js)$/i;

export interface HangMonitor {
  /** Musi stać pierwszy, żeby widział każde żądanie. */
  requests: RequestHandler;
  stop(): void;
}

interface Watched {
  /**
   * Without it the status line shows ? for connections and -1 for room sizes.
   */
  io?: GameIo;
  dataDir?: string;
}

/** Zapisuje, co działo się, zanim serwer stanął. Tylko patrzy, więc bez niego serwer też rusza. */
export function startHangMonitor(watched: Watched): HangMonitor {
  try {
    return watch(watched);
  } catch (error) {
    console.warn('Monitor zawieszeń:', (error as Error).message);
    return { requests: (_req, _res, next) => next(), stop() {} };
  }
}

function watch({ io, dataDir }: Watched): HangMonitor {
  const log = openLog(dataDir);
  const ring = createRing();
  // The same events are counted twice because the two maps are cleared at different times: one
  // with each status line, the other with each wave report.
  const events = { sinceStatus: new Map<string, number>(), inWave: new Map<string, number>() };
  const requestCounts = new Map<string, number>();
  // Keyed by a running number, because several requests with the same method and path can be open
  // at once.
  const inFlight = new Map<number, { key: string; since: number }>();
  let requestNumber = 0;

  io?.on('connection', (socket) => {
    const id = socket.id.slice(0, 6);
    const { address, headers } = socket.handshake;
    ring.add(`+gniazdo ${id} ${address.replace('::ffff:', '')} ${pathOf(headers.referer)}`);
    socket.onAny((event: unknown) => {
      const name = loggedText(event);
      count(events.sinceStatus, name);
      count(events.inWave, name);
      if (!QUIET_EVENT.test(name)) ring.add(`< ${name} ${id}`);
    });
    socket.on('disconnect', (reason) => ring.add(`-gniazdo ${id} ${reason}`));
  });

  const requests: RequestHandler = (req, res, next) => {
    // Drops the query, so passwords carried there reach neither the ring nor the counters.
    const path = req.originalUrl.split('?', 1)[0] ?? '';
    // A segment starting with eight or more hex digits or dashes becomes :id, so requests for
    // different items count as one: /dlugo/0f8fad5b-d9cb-469f-a165-70867728950e gives GET
    // /dlugo/:id.
    const key = `${req.method} ${path.replace(/\/[0-9a-f-]{8,}/gi, '/:id')}`.slice(0, 60);
    const number = ++requestNumber;
    count(requestCounts, key);
    inFlight.set(number, { key, since: performance.now() });
    if (!QUIET_FILE.test(path)) ring.add(`HTTP ${key}`);
    const done = () => inFlight.delete(number);
    // A client that leaves early causes close without finish, so both are watched; the second
    // delete finds nothing and does no harm.
    res.once('finish', done).once('close', done);
    next();
  };

  function reportWaves() {
    for (const [name, times] of events.inWave) {
      if (times > WAVE.above) log.write(`FALA ${name}: ${times} razy w 5 s`);
    }
    events.inWave.clear();
  }

  let lastProbe = performance.now();
  function probeLag() {
    const now = performance.now();
    // The delay beyond the planned interval: a probe 700 ms after the previous one gives 450,
    // which is logged, while one after 550 ms gives exactly 300 and is not.
    const lag = Math.round(now - lastProbe - LAG.everyMs);
    lastProbe = now;
    if (lag > LAG.above) log.write(`LAG ${lag} ms; ostatnie: ${ring.last(15)}`);
  }

  function reportStatus() {
    const { rss, heapUsed } = process.memoryUsage();
    const members = (room: string) => (io ? (io.of('/').adapter.rooms.get(room)?.size ?? 0) : -1);
    const sampler = ['screen', 'audio', 'phone'].map((part) => members(`ovra_sampler_${part}`));
    const now = performance.now();
    // The map keeps arrival order, so when more than five requests hang, the oldest are shown.
    const waiting = [...inFlight.values()]
      .filter(({ since }) => now - since > STATUS.waitingMs)
      .slice(0, STATUS.waitingShown)
      .map(({ key, since }) => `${key} ${Math.floor((now - since) / 1000)}s`);
    log.write(
      `STAN rss ${megabytes(rss)} MB, heap ${megabytes(heapUsed)} MB, ` +
        `gniazda ${io ? io.of('/').sockets.size : '?'}, sampler ekran/audio/tel ${sampler.join('/')}, ` +
        `screen_controller ${members('screen_controller')} | zdarzenia: ${mostFrequent(events.sinceStatus)} | ` +
        `http: ${mostFrequent(requestCounts)}${waiting.length > 0 ? ` | WISZĄ: ${waiting.join(', ')}` : ''}`,
    );
    events.sinceStatus.clear();
    requestCounts.clear();
  }

  const watchdog = startWatchdog(log.file, (error) =>
    log.write(`strażnik w wątku niedostępny: ${error.message}`),
  );
  // Gdy systemowi zabraknie plików, nie poda nawet zajętej pamięci, a błąd w zegarze kończy program.
  const every = (ms: number, look: () => void) => setInterval(() => attempt(look), ms);
  const timers = [
    every(WAVE.everyMs, reportWaves),
    every(LAG.everyMs, probeLag),
    every(STATUS.everyMs, reportStatus),
    every(HEARTBEAT_MS, () => watchdog.beat(ring.last(20))),
  ];
  // Timers alone must not keep the process running once everything else has ended.
  for (const timer of timers) timer.unref();

  return {
    requests,
    stop() {
      for (const timer of timers) clearInterval(timer);
      watchdog.stop();
    },
  };
}

/** Błąd zapisu nigdy nie wychodzi na zewnątrz: dziennik nie może zaszkodzić serwerowi. */
function openLog(dataDir?: string) {
  const folder = logFolder(dataDir);
  const file = join(folder, 'tramvela-monitor.log');
  const line = (text: string) => `${new Date().toISOString()} ${text}\n`;
  // Happens once, at start, and replaces an earlier old file. On the first run there is no log, so
  // statSync throws and attempt simply skips the move.
  attempt(() => {
    if (statSync(file).size > MAX_LOG_BYTES) renameSync(file, join(folder, 'tramvela-monitor.old.log'));
  });
  // Written synchronously, so the start line is in the file before later lines are queued.
  attempt(() => {
    const runtime = globalThis.tramvelaRuntimeVersion ?? `Node ${process.versions.node}`;
    appendFileSync(file, line(`=== START monitora (pid ${process.pid}, ${runtime}) ===`));
  });
  return { file, write: (text: string) => void appendFile(file, line(text)).catch(() => {}) };
}

function logFolder(dataDir?: string): string {
  // An empty dataDir also falls back to the system's temporary folder.
  const elsewhere = dataDir || tmpdir();
  const wanted = process.platform === 'darwin' ? macLogFolder() : elsewhere;
  // Przy pierwszym starcie folderu danych jeszcze nie ma.
  return attempt(() => mkdirSync(wanted, { recursive: true })) ? wanted : elsewhere;
}

function attempt(action: () => void): boolean {
  try {
    action();
    return true;
  } catch {
    return false;
  }
}

function createRing() {
  const entries: string[] = [];
  return {
    add(text: string) {
      // Five digits of the millisecond clock are enough to read gaps between entries. They wrap
      // every 100 s: 99950 followed by 50 means 100 ms passed.
      entries.push(`${Date.now() % 100_000} ${text}`);
      if (entries.length > RING_LENGTH) entries.shift();
    },
    last: (howMany: number) => entries.slice(-howMany).join(' | '),
  };
}

const count = (counts: Map<string, number>, name: string) => counts.set(name, (counts.get(name) ?? 0) + 1);

const mostFrequent = (counts: Map<string, number>): string =>
  [...counts]
    .sort(([, a], [, b]) => b - a)
    .slice(0, STATUS.top)
    .map(([name, times]) => `${name}×${times}`)
    .join(', ');

const megabytes = (bytes: number) => Math.round(bytes / 1_048_576);

const pathOf = (referrer = '') => maskAddress(referrer.replace(/^\w+:\/\/[^/]*/, '')).slice(0, 60);
