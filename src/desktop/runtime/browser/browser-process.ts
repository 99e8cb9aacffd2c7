import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { connectDevTools, type DevTools } from './devtools.ts';

export interface BrowserProcess {
  devtools: DevTools;
  version: string;
  userAgent: string;
  /** Kończy się z przeglądarką; prawda, gdy zamknęła się sama albo na prośbę, a nie padła. */
  ended: Promise<boolean>;
  /** Puste okno bez pomocy żadnej strony: drugie uruchomienie tylko prosi o nie pierwsze. */
  openBlankWindow(): void;
  /** Prosi o zamknięcie, a po chwili wymusza. */
  close(): Promise<void>;
  kill(): void;
}

/** Okno, które przeglądarka otwiera na powitanie, zanim program powie, co w nim ma być. */
const BLANK = 'text/html,<title>Tramvela Quiz</title><body style="background:%231c1434">';
/** Serwer wczytuje się w tym samym czasie, więc na własną stronę pierwsze okno musiałoby czekać puste. */
const GREETING = `${BLANK}<p style="position:fixed;inset:0;margin:0;display:grid;place-items:center;color:%23fff7e8;font:600 16px system-ui">Uruchamianie Tramvela Quiz&hellip;`;
const BLANK_PLACE = { left: 440, top: 260, right: 800, bottom: 380, maximized: false };
const ANY_SCREEN = { work_area_left: 0, work_area_top: 0, work_area_right: 1280, work_area_bottom: 720 };

export const isBlank = (address: string) =>
  /^(about:blank|data:text\/html,<title>Tramvela Quiz<)/.test(address);

/** W Windows Chrome spod administratora i Edge z `__COMPAT_LAYER` ruszyłyby drugi raz, już bez potoków. */
const ONE_PROCESS = ['--do-not-de-elevate', '--edge-skip-compat-layer-relaunch'];

const SWITCHES = [
  ...ONE_PROCESS,
  '--remote-debugging-pipe',
  // Pierwsze okno otwiera się razem z przeglądarką, a ta czeka na następne, gdy nie ma żadnego.
  `--app=data:${GREETING}`,
  '--keep-alive-for-test',
  // Inaczej okno TV błyska na biało, zanim przeglądarka pokaże w nim stronę.
  '--force-dark-mode',
  // Bez podpowiedzi o klawiszu Esc na pełnym ekranie telewizora.
  '--force-app-mode',
  '--autoplay-policy=no-user-gesture-required',
  '--force_high_performance_gpu',
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  // Okienka przeglądarki, których na rzutniku nikt nie kliknie.
  '--disable-hang-monitor',
  '--disable-session-crashed-bubble',
  '--hide-crash-restore-bubble',
  '--noerrdialogs',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-features=Translate,GlobalMediaControls',
  '--disable-sync',
  '--disable-component-update',
  '--password-store=basic',
  '--use-mock-keychain',
  '--lang=pl',
  // Obraz pierwszego ekranu idzie na telewizor bez pytania.
  '--auto-select-screen-capture-source',
];

/** Wolny laptop ze skanerem wirusów otwiera przeglądarkę kilkanaście sekund. */
const LONGEST_START_S = 30;

/** Wayland nie pozwala programowi wybrać miejsca okna, więc telewizor nigdy by go nie dostał. */
const overX11 = () => (process.platform === 'linux' && process.env.DISPLAY ? ['--ozone-platform=x11'] : []);

/** Konto root na Linuksie nie ma piaskownicy; bez `--test-type` każde okno by o tym ostrzegało. */
const asRoot = () =>
  process.platform === 'linux' && process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];

/** Kopia, która się właśnie zamyka, trzyma jeszcze profil: nowa próbuje, aż go odda. */
export async function startBrowser(command: string, profileDir: string): Promise<BrowserProcess> {
  settleProfile(profileDir);
  for (let attempt = 1; ; attempt++) {
    const held = profileIsHeld(profileDir);
    if (!held) dropStaleLock(profileDir);
    const child = spawn(command, [...SWITCHES, ...overX11(), ...asRoot(), `--user-data-dir=${profileDir}`], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // Ctrl+C w terminalu dostaje tylko program; przeglądarkę zamyka on sam, a gdy padnie, zerwany potok.
      detached: process.platform !== 'win32',
      env: { ...process.env, LANGUAGE: process.env.LANGUAGE || 'pl' },
    });
    const ended = whenEnded(child);
    const devtools = connectDevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
    let patience = LONGEST_START_S;
    // Wczytywany serwer potrafi zająć ten proces na dłużej, a odpowiedź już czeka: liczą się takty, nie czas.
    const hung = setInterval(() => --patience || child.kill('SIGKILL'), 1000);
    try {
      const { product, userAgent } = await devtools.send('Browser.getVersion');
      return {
        devtools,
        version: product,
        userAgent,
        ended,
        openBlankWindow() {
          const own = [`--user-data-dir=${profileDir}`, `--app=data:${BLANK}`];
          const args = [...ONE_PROCESS, ...overX11(), ...asRoot(), ...own];
          // O oknie, które się nie pokazało, mówi ten, kto na nie czeka.
          const second = spawn(command, args, { stdio: 'ignore' }).on('error', () => {});
          // Gdy pierwsze właśnie się kończy, drugie zostałoby osobną przeglądarką i nie oddało profilu następnej.
          void ended.then(() => second.kill('SIGKILL'));
        },
        kill: () => void child.kill('SIGKILL'),
        async close() {
          devtools.send('Browser.close').catch(() => {});
          const stubborn = setTimeout(() => child.kill('SIGKILL'), 3000);
          await ended;
          clearTimeout(stubborn);
        },
      };
    } catch (error) {
      child.kill();
      if (attempt >= (held || process.platform === 'win32' ? 20 : 3))
        throw new Error(`Przeglądarka ${command} nie otworzyła okna`, { cause: error });
      await wait(250);
    } finally {
      clearInterval(hung);
    }
  }
}

/** Nowy profil otworzyłby pierwsze okno na pół ekranu; potem przeglądarka pamięta jego rozmiar sama. */
function settleProfile(profileDir: string) {
  const settings = join(profileDir, 'Default', 'Preferences');
  if (existsSync(settings)) return;
  mkdirSync(dirname(settings), { recursive: true });
  const placement = { [`_${GREETING}`]: { ...BLANK_PLACE, ...ANY_SCREEN } };
  // Sam przełącznik nie wystarcza: przeglądarka w innym języku i tak proponuje tłumaczenie, także na telewizorze.
  const translate = { enabled: false };
  writeFileSync(settings, JSON.stringify({ browser: { app_window_placement: placement }, translate }));
}

function whenEnded(child: ChildProcess): Promise<boolean> {
  return new Promise((done) => {
    child.once('error', () => done(false));
    child.once('exit', (code) => done(code === 0));
  });
}

function profileIsHeld(profileDir: string): boolean {
  try {
    return process.kill(Number(readlinkSync(join(profileDir, 'SingletonLock')).split('-').pop()), 0);
  } catch {
    return false;
  }
}

/** Po nagłym końcu albo zmianie nazwy komputera przeglądarka pytałaby, czy profil jest wolny. */
function dropStaleLock(profileDir: string) {
  for (const name of ['Lock', 'Socket', 'Cookie'])
    rmSync(join(profileDir, `Singleton${name}`), { force: true });
}
