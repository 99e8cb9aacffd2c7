import { setTimeout as wait } from 'node:timers/promises';
import { deferred } from '../deferred.ts';
import { createEmitter } from '../events.ts';
import type { AppWindow, WindowOptions, Windows } from '../runtime.ts';
import { type BrowserProcess, isBlank, startBrowser } from './browser-process.ts';
import { type Calls, createCalls } from './calls.ts';
import { createControls } from './controls.ts';
import type { DevTools, Session } from './devtools.ts';
import type { Link } from './page.ts';
import { keepStrangersOut } from './strangers.ts';
import { createWindow, type OwnWindow } from './window.ts';

export interface WindowsSetup {
  command: string;
  profileDir: string;
  /** Skrypt, który działa w każdej stronie i łączy ją z programem. */
  windowSide: string;
  /** Po tym słowie w nazwie przeglądarki strony poznają okna programu. */
  userAgentToken: string;
  /** Strony, którym wolno wszystko, o co przeglądarka pytałaby użytkownika. */
  ownOrigin: string;
  openOutside(address: string): void;
  log(text: string): void;
  quit(): void;
  allClosed(): void;
  mayCapture(): Promise<boolean>;
  /** Przeglądarka padła i okna otwierają się od nowa. */
  crashed(): void;
  /** Przeglądarka w ogóle nie rusza. */
  cannotStart(error: Error): void;
  /** Strona bez okna, do pytań o komputer; po awarii przeglądarki powstaje od nowa. */
  useHelperPage(session: Session, devtools: DevTools): Promise<void>;
  helperPageFailed(error: Error): void;
}

export interface OwnWindows {
  windows: Windows;
  calls: Calls;
  /** Rozmowa ze stroną otwartego okna. */
  sessionOf(window: AppWindow): Session | null;
  clearStorage(types: string): Promise<void>;
  version(): string;
  close(): Promise<void>;
  kill(): void;
}

const PERMISSIONS = [
  'microphone',
  'camera',
  'clipboard-read',
  'clipboard-write',
  'window-management',
  'midi',
];
const OPEN_MS = 2000;
const ALL_AT_ONCE_MS = 300;
/** Na minutę; przeglądarka, która pada częściej, już nie wstanie. */
const MOST_CRASHES = 3;
/** Adresy, pod którymi powstają nasze okna, zanim dostaną swoją stronę. */
const OWN = 'about:blank#okno-';
/** Okno, które otworzyła sama przeglądarka, a nie strona. */
const BLANK = 'puste';
/** Niewidoczna strona nie dostaje klatek obrazu, a muzyka i gra mają w niej iść dalej. */
const TICKING = `
  requestAnimationFrame = (draw) => setTimeout(() => draw(performance.now()), 16);
  cancelAnimationFrame = clearTimeout;
`;

export function createWindows(setup: WindowsSetup): OwnWindows {
  const events = createEmitter<{ opened: AppWindow }>();
  const windows = new Set<OwnWindow>();
  /** Prawdziwe okna na ekranie, także te, z którymi program już się pożegnał. */
  const onScreen = new Map<string, Link>();
  /** Kto czeka na otwarcie swojego okna, po adresie, pod którym ono powstaje. */
  const expected = new Map<string, (link: Link, windowScript: string) => OwnWindow>();
  let browser: Promise<BrowserProcess> | null = null;
  let running: BrowserProcess | null = null;
  let opening: Promise<unknown> = Promise.resolve();
  let lastId = 0;
  let closing = false;
  let crashes: number[] = [];

  const controls = createControls(windows, setup);
  const calls = createCalls(controls.own, setup);
  const keeper = { log: setup.log, closeTarget, configure: controls.configure, closed };

  // ------------------------------------------------------------ przeglądarka

  function start(): Promise<BrowserProcess> {
    browser ??= startBrowser(setup.command, setup.profileDir)
      .then(settleIn)
      .catch((error: Error) => {
        browser = null;
        if (!closing) setup.cannotStart(error);
        throw error;
      });
    return browser;
  }

  async function settleIn(started: BrowserProcess): Promise<BrowserProcess> {
    running = started;
    setup.log(`🖥 Okna otwiera ${started.version} (${setup.command})`);
    const { devtools } = started;
    void started.ended.then(browserEnded);
    const first = deferred<void>();
    devtools.on(
      'Target.attachedToTarget',
      ({ sessionId, targetInfo: { type, targetId, openerId }, waitingForDebugger }) => {
        if (type !== 'page') return;
        const link = { devtools, session: devtools.session(sessionId), sessionId, targetId };
        meet(started, link, waitingForDebugger, Boolean(openerId))
          .catch((error: Error) => setup.log(`⚠️ Nowe okno: ${error.message}`))
          .then(() => first.resolve());
      },
    );
    devtools.on('Target.detachedFromTarget', ({ sessionId }) => {
      devtools.forget(sessionId);
      for (const [targetId, link] of onScreen) if (link.sessionId === sessionId) onScreen.delete(targetId);
      for (const window of windows) if (window.link()?.sessionId === sessionId) closedFromOutside(window);
    });
    devtools.on('Target.targetCrashed', ({ targetId, ...details }) => {
      for (const { link, inside } of windows) if (link()?.targetId === targetId) inside.emit('gone', details);
    });
    for (const name of PERMISSIONS) {
      devtools
        .send('Browser.setPermission', { permission: { name }, setting: 'granted', origin: setup.ownOrigin })
        .catch((error: Error) => setup.log(`⚠️ Zgoda na ${name}: ${error.message}`));
    }
    await devtools.send('Target.setDiscoverTargets', { discover: true });
    await devtools.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
    await first.promise;
    openHelperPage(started);
    return started;
  }

  function openHelperPage(started: BrowserProcess) {
    openHidden(started)
      .then(async ({ session, devtools, targetId }) => {
        await setup.useHelperPage(session, devtools);
        devtools.on('Target.targetCrashed', (crashed) => {
          if (crashed.targetId === targetId) openHelperPage(started);
        });
      })
      .catch((error: Error) => {
        if (running === started && !closing) setup.helperPageFailed(error);
      });
  }

  /** Gdy ktoś kończy całą przeglądarkę, okna giną po kolei; program ma usłyszeć najpierw o głównym. */
  function closedFromOutside(window: OwnWindow) {
    if (window.options.menuBar) window.gone();
    else setTimeout(window.gone, ALL_AT_ONCE_MS);
  }

  function browserEnded(clean: boolean) {
    browser = null;
    running = null;
    onScreen.clear();
    expected.clear();
    if (closing) return;
    // Zamknięta przez użytkownika zamyka program; ta, która padła, wraca z tymi samymi oknami.
    crashes = [...crashes.filter((at) => Date.now() - at < 60_000), Date.now()];
    if (clean || crashes.length > MOST_CRASHES) return setup.quit();
    setup.crashed();
    const open = [...windows].sort(
      (a, b) => Number(a.options.hidden ?? false) - Number(b.options.hidden ?? false),
    );
    for (const window of open) {
      window.detach();
      openLater(window);
    }
  }

  // ------------------------------------------------------------ okna

  /** Pierwsze spotkanie z oknem, które właśnie powstało: naszym albo otwartym przez stronę. */
  async function meet(started: BrowserProcess, link: Link, waiting: boolean, byPage: boolean) {
    const owner = deferred<OwnWindow>();
    const [windowScript] = await Promise.all([
      prepare(started, link, owner.promise),
      waiting && link.session.send('Runtime.runIfWaitingForDebugger'),
    ]);
    const { result } = await link.session.send('Runtime.evaluate', { expression: 'location.href' });
    const address = byPage ? String(result.value) : BLANK;
    const claim = expected.get(address);
    if (claim) {
      onScreen.set(link.targetId, link);
      owner.resolve(claim(link, windowScript));
    } else if (address.startsWith(OWN) || (!byPage && isBlank(String(result.value)))) {
      // Spóźniło się i na jego miejsce powstało już inne.
      await started.devtools.send('Target.closeTarget', { targetId: link.targetId });
    } else {
      onScreen.set(link.targetId, link);
      const window = createWindow(++lastId, { width: 0, height: 0 }, keeper, { placed: true });
      windows.add(window);
      await window.attach(link);
      owner.resolve(window);
      events.emit('opened', window.window);
    }
  }

  async function prepare({ userAgent }: BrowserProcess, link: Link, owner: Promise<OwnWindow>) {
    link.session
      .send('Emulation.setUserAgentOverride', { userAgent: `${userAgent} ${setup.userAgentToken}` })
      .catch(() => {});
    const [script] = await Promise.all([calls.prepare(link.session, owner), keepStrangersOut(link, setup)]);
    return script;
  }

  const openLater = (window: OwnWindow) => {
    opening = opening
      .then(() => openReal(window))
      .catch((error: Error) => {
        setup.log(`❌ Okno ${window.options.title ?? ''}: ${error.message}`);
        window.gone();
      });
  };

  async function openReal(window: OwnWindow) {
    if (window.window.destroyed || closing) return;
    const { options } = window;
    const equip = async (link: Link, windowScript: string) => {
      if (options.preload) await calls.usePreload(link.session, windowScript, options.preload);
      await window.attach(link);
    };
    if (options.hidden) {
      const started = await start();
      const link = await openHidden(started);
      await link.session.send('Page.addScriptToEvaluateOnNewDocument', { source: TICKING });
      await equip(link, await prepare(started, link, Promise.resolve(window)));
      return;
    }
    const found = deferred<void>();
    const expect = (address: string) =>
      expected.set(address, (link, windowScript) => {
        // Okna otwierają się po jednym, więc każde następne byłoby już zbędne.
        expected.clear();
        equip(link, windowScript).then(() => found.resolve(), found.reject);
        return window;
      });
    const first = !browser;
    const address = first ? BLANK : `${OWN}${window.window.id}`;
    expect(address);
    const { ended, openBlankWindow } = await start();
    const there = (patience: number) =>
      Promise.race([found.promise.then(() => true), ended.then(() => true), wait(patience, false)]);
    if (!first) {
      // Stronie, która przyjęła prośbę, daje się więcej czasu: na wolnym komputerze okna by się dublowały.
      if (await there((await askPageToOpen(address, options)) ? 4 * OPEN_MS : 0)) return;
      if (expected.has(address)) {
        expect(BLANK);
        openBlankWindow();
      }
    }
    if (!(await there(10 * OPEN_MS))) throw new Error('nie otworzyło się');
  }

  /** Najszybciej i od razu na miejscu otwiera okno inna strona, o ile nie wisi. */
  async function askPageToOpen(address: string, { x = 80, y = 60, width, height }: WindowOptions) {
    const [opener] = onScreen.values();
    const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`;
    const expression = `open(${JSON.stringify(address)}, '_blank', '${features}')`;
    const asked = opener?.session.send('Runtime.evaluate', { expression, userGesture: true });
    return Boolean(await Promise.race([asked?.catch(() => null), wait(OPEN_MS)]));
  }

  async function openHidden({ devtools }: BrowserProcess): Promise<Link> {
    const { targetId } = await devtools.send('Target.createTarget', { url: 'about:blank', hidden: true });
    const { sessionId } = await devtools.send('Target.attachToTarget', { targetId, flatten: true });
    return { devtools, session: devtools.session(sessionId), sessionId, targetId };
  }

  /** Ostatnie okno czeka, aż otworzą się następne: to ono je otwiera. */
  function closeTarget({ targetId }: Link) {
    void wait(0)
      .then(() => opening)
      .then(() => running?.devtools.send('Target.closeTarget', { targetId }))
      .catch(() => {});
  }

  function closed(window: OwnWindow) {
    windows.delete(window);
    setTimeout(() => {
      if (windows.size === 0 && !closing) setup.allClosed();
    }, 100);
  }

  return {
    calls,
    sessionOf: (window) => [...windows].find((open) => open.window === window)?.link()?.session ?? null,
    async clearStorage(storageTypes) {
      await start();
      const [any] = onScreen.values();
      await any?.session.send('Storage.clearDataForOrigin', { origin: setup.ownOrigin, storageTypes });
    },
    version: () => running?.version ?? setup.command,
    async close() {
      closing = true;
      // Po zamknięciu nie ma już kogo spytać, gdzie okna stały.
      await Promise.race([Promise.all([...windows].map(({ window }) => window.getBounds())), wait(500)]);
      await running?.close();
      for (const window of [...windows]) window.gone();
      await wait(0);
    },
    kill() {
      closing = true;
      running?.kill();
    },
    windows: {
      ...events,
      open(options: WindowOptions) {
        const window = createWindow(++lastId, options, keeper);
        windows.add(window);
        openLater(window);
        queueMicrotask(() => events.emit('opened', window.window));
        return window.window;
      },
      all: () => [...windows].map(({ window }) => window),
      focused: () => [...windows].find(({ focused }) => focused)?.window ?? null,
      setMenu: controls.setMenu,
      popupMenu: controls.popupMenu,
    },
  };
}
