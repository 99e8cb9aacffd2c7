import { setTimeout as wait } from 'node:timers/promises';
import { deferred } from '../deferred.ts';
import { type BrowserProcess, startBrowser } from './browser-process.ts';
import type { DevTools, Session } from './devtools.ts';
import type { Link } from './page.ts';

export interface BrowserSetup {
  command: string;
  profileDir: string;
  /** Strony, którym wolno wszystko, o co przeglądarka pytałaby użytkownika. */
  ownOrigin: string;
  log(text: string): void;
  /** Przeglądarka padła i okna otwierają się od nowa. */
  crashed(): void;
  /** Przeglądarka ani razu nie ruszyła: okien nie będzie, a kto na nie czeka, ten nie doczeka. */
  cannotStart(error: Error): void;
  /** Strona bez okna, do pytań o komputer; po awarii przeglądarki powstaje od nowa. */
  useHelperPage(session: Session, devtools: DevTools): Promise<void>;
  helperPageFailed(error: Error): void;
}

/** Co przeglądarka mówi o oknach. */
export interface BrowserNews {
  /** `waiting`: nowe okno stoi, dopóki nie ruszy go program. */
  appeared(browser: BrowserProcess, link: Link, waiting: boolean, byPage: boolean): Promise<void>;
  vanished(sessionId: string): void;
  pageCrashed(targetId: string, details: Record<string, unknown>): void;
  /** `clean`: zamknął ją ktoś, a nie awaria. */
  ended(clean: boolean): void;
  /** Trzeba otworzyć wszystko jeszcze raz. */
  reopen(clean: boolean): void;
}

export interface RunningBrowser {
  readonly now: BrowserProcess | null;
  readonly closing: boolean;
  /** Rusza albo już ruszyła. */
  readonly asked: boolean;
  start(): Promise<BrowserProcess>;
  /** Od tej chwili jej koniec nikogo nie dziwi. */
  expectEnd(): void;
}

const PERMISSIONS = [
  'microphone',
  'camera',
  'clipboard-read',
  'clipboard-write',
  'window-management',
  'midi',
];
/** Tyle razy na minutę przeglądarka wraca od razu; dalej co `RETRY_MS`, żeby nie zająć całego komputera. */
const QUICK_RETURNS = 3;
const RETRY_MS = 3000;

export async function openHidden({ devtools }: BrowserProcess): Promise<Link> {
  const { targetId } = await devtools.send('Target.createTarget', { url: 'about:blank', hidden: true });
  const { sessionId } = await devtools.send('Target.attachToTarget', { targetId, flatten: true });
  return { devtools, session: devtools.session(sessionId), sessionId, targetId };
}

/** Przeglądarka od pierwszego okna do końca programu, także wtedy, gdy po drodze padnie. */
export function createRunningBrowser(setup: BrowserSetup, news: BrowserNews): RunningBrowser {
  let asked: Promise<BrowserProcess> | null = null;
  let running: BrowserProcess | null = null;
  let closing = false;
  let hasRun = false;
  let ends: number[] = [];

  function start(): Promise<BrowserProcess> {
    asked ??= launch();
    return asked;
  }

  async function launch(): Promise<BrowserProcess> {
    const minuteAgo = Date.now() - 60_000;
    ends = ends.filter((at) => at > minuteAgo);
    if (ends.length > QUICK_RETURNS) await wait(RETRY_MS);
    const started = await startStubbornly();
    try {
      return await settleIn(started);
    } catch {
      // Padła, zanim się przedstawiła; `ended` już o tym wie i szykuje następną.
      started.kill();
      await started.ended;
      return start();
    }
  }

  /** Przeglądarka, która już działała, wróci: bywa, że jej plik właśnie podmienia aktualizacja. */
  async function startStubbornly(): Promise<BrowserProcess> {
    for (;;) {
      try {
        return await startBrowser(setup.command, setup.profileDir);
      } catch (cause) {
        const error = cause as Error;
        if (closing) throw error;
        if (!hasRun) {
          setup.cannotStart(error);
          return new Promise(() => {});
        }
        setup.log(`⚠️ ${error.message}; serwer gra dalej, a okna próbuję otworzyć znowu`);
        await wait(RETRY_MS);
      }
    }
  }

  async function settleIn(started: BrowserProcess): Promise<BrowserProcess> {
    running = started;
    hasRun = true;
    setup.log(`🖥 Okna otwiera ${started.version} (${setup.command})`);
    void started.ended.then(ended);
    const firstWindow = listen(started);
    allowOwnPages(started);
    const { devtools } = started;
    await devtools.send('Target.setDiscoverTargets', { discover: true });
    await devtools.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
    await firstWindow;
    openHelperPage(started);
    return started;
  }

  function listen(started: BrowserProcess): Promise<void> {
    const { devtools } = started;
    const first = deferred<void>();
    devtools.on(
      'Target.attachedToTarget',
      ({ sessionId, targetInfo: { type, targetId, openerId }, waitingForDebugger }) => {
        if (type !== 'page') return;
        const link = { devtools, session: devtools.session(sessionId), sessionId, targetId };
        news
          .appeared(started, link, waitingForDebugger, Boolean(openerId))
          .catch((error: Error) => setup.log(`⚠️ Nowe okno: ${error.message}`))
          .then(() => first.resolve());
      },
    );
    devtools.on('Target.detachedFromTarget', ({ sessionId }) => {
      devtools.forget(sessionId);
      news.vanished(sessionId);
    });
    devtools.on('Target.targetCrashed', ({ targetId, ...details }) => news.pageCrashed(targetId, details));
    return first.promise;
  }

  function allowOwnPages({ devtools }: BrowserProcess) {
    for (const name of PERMISSIONS) {
      devtools
        .send('Browser.setPermission', { permission: { name }, setting: 'granted', origin: setup.ownOrigin })
        .catch((error: Error) => setup.log(`⚠️ Zgoda na ${name}: ${error.message}`));
    }
  }

  function openHelperPage(started: BrowserProcess) {
    openHidden(started)
      .then(async ({ session, devtools, targetId }) => {
        await setup.useHelperPage(session, devtools);
        devtools.on('Target.targetCrashed', (crashed) => {
          if (crashed.targetId === targetId) openHelperPage(started);
        });
      })
      .catch(async (error: Error) => {
        // Przeglądarka, która właśnie pada, niczego nie odmawia: ekrany poda następna.
        const refuses = await started.devtools.send('Browser.getVersion').catch(() => null);
        if (refuses && !closing) setup.helperPageFailed(error);
      });
  }

  function ended(clean: boolean) {
    asked = null;
    running = null;
    ends.push(Date.now());
    news.ended(clean);
    if (closing) return;
    if (!clean) setup.crashed();
    news.reopen(clean);
  }

  return {
    get now() {
      return running;
    },
    get closing() {
      return closing;
    },
    get asked() {
      return asked !== null;
    },
    start,
    expectEnd() {
      closing = true;
    },
  };
}
