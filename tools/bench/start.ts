/** Kolejny start programu, od wpisania `npm start`, na wirtualnym pulpicie z dwoma ekranami. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { probePort3000 } from '../../src/desktop/start-up/port-check.ts';
import { openDesktop, type VirtualDesktop } from '../../test/virtual-desktop.ts';
import { median } from './processes.ts';

const STARTS = 7;
const LONGEST_MS = 60_000;
const START_PAGE = /wybór trybu/i;
const SHOW = /ekran główny/i;

export async function measureStart() {
  // A program already on this port would answer the checks and be timed instead of the one started
  // here.
  if ((await probePort3000()).busy) throw new Error('Port 3000 jest zajęty: zamknij program przed pomiarem.');
  const home = mkdtempSync(join(tmpdir(), 'tramvela-bench-'));
  mkdirSync(join(home, 'dane'));
  const desktop = await openDesktop();
  // Each entry times the desktop program first and the server alone after it, in the same home
  // folder, so only the very first launch meets empty data.
  const starts: (Awaited<ReturnType<typeof timeDesktop>> & { alone: number })[] = [];
  try {
    await desktop.plugTv(true);
    // Pierwszy start kopiuje wbudowane gry i robi certyfikaty, więc stoi w tabeli osobno.
    for (let start = 0; start <= STARTS; start++)
      starts.push({ ...(await timeDesktop(desktop, home)), alone: await timeServerAlone(desktop, home) });
  } finally {
    desktop.close();
    rmSync(home, { recursive: true, force: true });
  }

  // Eight rounds are recorded and the first is split off; the median of the other seven is the
  // fourth in order.
  const spread = (figure: keyof (typeof starts)[number]) => {
    const [first, ...later] = starts.map((start) => Math.round(start[figure]));
    return { mediana: median(later), najgorzej: Math.max(...later), 'pierwszy start': first };
  };
  console.log(`\n${STARTS} kolejnych startów, milisekundy od „npm start”\n`);
  console.table({
    'sam serwer („npm run server”)': spread('alone'),
    'serwer odpowiada': spread('server'),
    'pierwsze okno': spread('firstWindow'),
    'strona startowa': spread('startPage'),
    'obraz na telewizorze': spread('show'),
  });
}

type When = (what: string, happened: () => Promise<unknown>) => Promise<number>;

const answers = async () => (await fetch('http://127.0.0.1:3000/gra', { method: 'HEAD' })).ok;

const timeServerAlone = (desktop: VirtualDesktop, home: string) =>
  whileRunning('server', desktop, home, (when) => when('serwer', answers));

const timeDesktop = (desktop: VirtualDesktop, home: string) =>
  whileRunning('start', desktop, home, async (when) => {
    // The properties are awaited one after another, so each time is at least as long as the one
    // before it. The server is polled alongside and does not wait for the windows.
    const windows = async () => ({
      firstWindow: await when('pierwsze okno', () => desktop.find(/./)),
      startPage: await when('strona startowa', () => desktop.find(START_PAGE)),
      show: await when('telewizor', () => desktop.find(SHOW)),
    });
    const [server, opened] = await Promise.all([when('serwer', answers), windows()]);
    return { server, ...opened };
  });

/**
 * Starts the program, hands watch a timer counted from that moment, and stops the program whether
 * watching succeeds or throws.
 */
async function whileRunning<Figures>(
  command: 'start' | 'server',
  desktop: VirtualDesktop,
  home: string,
  watch: (when: When) => Promise<Figures>,
) {
  const data = join(home, 'dane');
  const begun = performance.now();
  const program = spawn('npm', ['run', command], {
    env: {
      PATH: process.env.PATH,
      DISPLAY: desktop.display,
      HOME: home,
      TRAMVELA_FRESH_DATA: data,
      TRAMVELA_DATA_DIR: data,
    },
    stdio: 'ignore',
    detached: true,
  });
  // Listened for from the start, so an exit during the measurement is not missed and the await
  // below does not hang on it.
  const ended = once(program, 'exit');

  // Polls with 25 ms pauses and takes a rejection, such as a refused connection, for "not yet".
  // The limit runs from the launch, so one minute covers the shutdown as well.
  const when: When = async (what, happened) => {
    while (!(await happened().catch(() => false))) {
      if (performance.now() - begun > LONGEST_MS) throw new Error(`Nie doczekano się: ${what}`);
      await sleep(25);
    }
    return performance.now() - begun;
  };

  try {
    return await watch(when);
  } finally {
    // The detached option made npm the leader of its own process group, and the negative number
    // signals that whole group, not npm alone.
    if (program.pid) process.kill(-program.pid, 'SIGTERM');
    await ended;
    // The next start needs a free port and an empty desktop, or it would time what is left of this
    // one.
    await when('koniec programu', async () => !(await probePort3000()).busy && !(await desktop.find(/./)));
    // Przeglądarka kończy się chwilę po swoich oknach.
    await sleep(1000);
  }
}
