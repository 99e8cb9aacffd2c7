/*
 * Keeps the program's windows alive across browser processes, which may start, crash and be
 * replaced beneath them. The `windows` set is the shared state: an opened window joins it at once
 * and gets its page later through `opening`, while one opened by a page arrives with its link and
 * is adopted. Events from the browser are matched to windows by session or target. When a browser
 * ends, the windows still in the set are detached and wait in `returning` for the next one.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { createEmitter } from '../events.ts';
import type { AppWindow, WindowOptions, Windows } from '../runtime.ts';
import { type Calls, createCalls } from './calls.ts';
import { createControls } from './controls.ts';
import type { Session } from './devtools.ts';
import { createOpening, type OpeningSetup } from './opening.ts';
import type { Link } from './page.ts';
import { type BrowserSetup, createRunningBrowser } from './running-browser.ts';
import { createWindow, type OwnWindow } from './window.ts';

export interface WindowsSetup extends BrowserSetup, OpeningSetup {
  /** Skrypt, który działa w każdej stronie i łączy ją z programem. */
  windowSide: string;
  allClosed(): void;
  mayCapture(): Promise<boolean>;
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

const ALL_AT_ONCE_MS = 300;

export function createWindows(setup: WindowsSetup): OwnWindows {
  const events = createEmitter<{ opened: AppWindow }>();
  const windows = new Set<OwnWindow>();
  let lastId = 0;
  // Detached windows awaiting a new browser. After a crash they are queued at once; after a clean
  // end they stay here until the program opens another window.
  let returning: OwnWindow[] = [];

  const controls = createControls(windows, setup);
  const calls = createCalls(controls.own, setup);
  const browser = createRunningBrowser(setup, {
    // The arrow postpones reading `opening`, which is created below and itself needs `browser`.
    // Passing its method directly would throw during setup.
    appeared: (...window) => opening.meet(...window),
    vanished(sessionId) {
      opening.vanished(sessionId);
      for (const window of windows) {
        if (window.link()?.sessionId === sessionId) closedFromOutside(window, sessionId);
      }
    },
    pageCrashed(targetId, details) {
      for (const { link, inside } of windows) if (link()?.targetId === targetId) inside.emit('gone', details);
    },
    ended(clean) {
      opening.allVanished();
      // Kto zakończył całą przeglądarkę, zamknął okna na laptopie; telewizor wraca jak po awarii.
      const onLaptop = [...windows].filter(({ options: { frame, hidden } }) => frame !== false && !hidden);
      if (clean) for (const window of onLaptop) window.gone();
    },
    reopen,
  });
  const opening = createOpening(browser, calls, setup, adopt);
  const keeper = {
    log: setup.log,
    closeTarget: opening.closeTarget,
    configure: controls.configure,
    closed(window: OwnWindow) {
      windows.delete(window);
      // The delay lets a replacement open: if a new window joins within 100 ms, the set is not
      // empty and `allClosed` is not reported.
      setTimeout(() => {
        if (windows.size === 0 && !browser.closing) setup.allClosed();
      }, 100);
    },
  };

  async function adopt(link: Link) {
    const window = createWindow(++lastId, { width: 0, height: 0 }, keeper, { placed: true });
    windows.add(window);
    // Attaching comes first, so listeners of `opened` get a window that already has its page.
    await window.attach(link);
    events.emit('opened', window.window);
    return window;
  }

  /** Gdy ktoś kończy całą przeglądarkę, okna giną po kolei; program ma usłyszeć najpierw o głównym. */
  function closedFromOutside(window: OwnWindow, sessionId: string) {
    // For the others the session is compared again after the delay, so a window that has since
    // been detached or given a new page is not closed by an old event.
    if (window.options.menuBar) window.gone();
    else setTimeout(() => window.link()?.sessionId === sessionId && window.gone(), ALL_AT_ONCE_MS);
  }

  /** Gdy ktoś zakończył całą przeglądarkę, kończy się zwykle i program; jeśli zostaje, otwiera następne okno. */
  function reopen(clean: boolean) {
    // `false` counts as 0, so visible windows come before hidden ones; the sort is stable and
    // keeps opening order within each group.
    returning = [...windows].sort(
      (a, b) => Number(a.options.hidden ?? false) - Number(b.options.hidden ?? false),
    );
    for (const window of returning) window.detach();
    if (!clean) openReturning();
  }

  function openReturning() {
    // `splice(0)` empties the list while handing it over, so no window is queued twice.
    for (const window of returning.splice(0)) opening.openLater(window);
  }

  return {
    calls,
    sessionOf: (window) => [...windows].find((open) => open.window === window)?.link()?.session ?? null,
    async clearStorage(storageTypes) {
      await browser.start();
      // Storage is cleared by origin, so any linked page will do; with none, nothing is sent.
      const { session } = opening.anyLink() ?? {};
      await session?.send('Storage.clearDataForOrigin', { origin: setup.ownOrigin, storageTypes });
    },
    version: () => browser.now?.version ?? setup.command,
    async close() {
      // Announced first, so that the end is expected. Bounds are then awaited for at most 500 ms,
      // as a hung page might not answer.
      browser.expectEnd();
      // Po zamknięciu nie ma już kogo spytać, gdzie okna stały.
      await Promise.race([Promise.all([...windows].map(({ window }) => window.getBounds())), wait(500)]);
      await browser.now?.close();
      for (const window of [...windows]) window.gone();
      await wait(0);
    },
    kill() {
      browser.expectEnd();
      browser.now?.kill();
    },
    windows: {
      ...events,
      open(options: WindowOptions) {
        openReturning();
        const window = createWindow(++lastId, options, keeper);
        windows.add(window);
        opening.openLater(window);
        // Deferred so that the caller holds the window and can attach listeners before `opened` is
        // announced.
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
