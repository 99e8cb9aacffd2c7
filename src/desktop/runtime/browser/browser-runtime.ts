import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DESKTOP_TOKEN } from '../../common/desktop-token.ts';
import type { AppWindow, Runtime, ScreenSource } from '../runtime.ts';
import { chooseFolder, openAddress, screenCapturePermission, showFile } from './computer.ts';
import { createDisplays } from './displays.ts';
import { chooseFile } from './file-picker.ts';
import { showMessageBox } from './message-box.ts';
import { createProgram } from './program.ts';
import { createWindows } from './windows.ts';

export interface BrowserRuntimeSetup {
  /** Przeglądarka z tego komputera, która otworzy okna. */
  browser: string;
  packaged: boolean;
  name: string;
  version: string;
  /** Główny skrypt programu okienkowego. */
  mainScript: string;
  resourcesDir: string | null;
  userDataDir: string;
  /** Skrypty dla stron, zbudowane z `src/desktop/web/`. */
  pageScriptsDir: string;
  ownOrigin: string;
  log(text: string): void;
}

/** Okna programu to okna przeglądarki, którą ten komputer już ma, z jej własnym, osobnym profilem. */
export function createBrowserRuntime(setup: BrowserRuntimeSetup): Runtime {
  const displays = createDisplays();
  let chooseSource: (() => Promise<ScreenSource | null>) | null = null;
  let awake = 0;

  const browser = createWindows({
    command: setup.browser,
    profileDir: () => join(program.userDataDir, 'okna'),
    windowSide: readFileSync(join(setup.pageScriptsDir, 'window-side.js'), 'utf8'),
    userAgentToken: `${DESKTOP_TOKEN}/${setup.version}`,
    ownOrigin: setup.ownOrigin,
    log: setup.log,
    quit: () => program.quit(),
    allClosed: () => program.emit('all-windows-closed', undefined),
    mayCapture: async () => !chooseSource || Boolean(await chooseSource()),
    crashed: () => program.emit('helper-gone', { type: 'Browser', reason: 'crashed' }),
    cannotStart(error) {
      setup.log(`❌ ${error.message}. Sam serwer, bez okien, uruchomisz poleceniem: npm run server`);
      program.exit(1);
    },
    useHelperPage: displays.watch,
    helperPageFailed(error) {
      setup.log(`⚠️ Strona pomocnicza: ${error.message}`);
      displays.failed(
        new Error(`Przeglądarka ${browser.version()} nie podaje listy ekranów. Zaktualizuj ją.`),
      );
    },
  });
  const { windows, calls } = browser;

  const program = createProgram({
    packaged: setup.packaged,
    name: setup.name,
    version: setup.version,
    executable: setup.mainScript,
    scriptDir: dirname(setup.mainScript),
    resourcesDir: setup.resourcesDir,
    userDataDir: setup.userDataDir,
    runtimeVersion: browser.version,
    ready: async () => {},
    closeWindows: browser.close,
    killWindows() {
      browser.kill();
      displays.stop();
    },
  });

  // Ekran nie gaśnie, dopóki prosi o to widoczna strona, więc proszą wszystkie.
  const stayAwake = (window: AppWindow) => window.page.run(stayAwakeScript(awake > 0)).catch(() => {});
  windows.on('opened', (window) => {
    window.page.on('loaded', () => void (awake && stayAwake(window)));
  });

  return {
    program,
    windows,
    pages: {
      addScript: (script) => calls.addScript(`(() => { ${script} })()`),
      answer: (name, reply) => calls.answer(name, ({ window }, ...values) => reply(window, ...values)),
      onDisplayCapture(choose) {
        chooseSource = choose;
      },
      clearWorkersAndCaches: () => browser.clearStorage('service_workers,cache_storage'),
    },
    system: {
      ...displays.events,
      displaysKnown: displays.known,
      displays: displays.all,
      displayMatching: displays.matching,
      // Bez pytania przeglądarka daje obraz tylko pierwszego ekranu, więc innych nie ma do wyboru.
      screenSources: async () =>
        displays
          .all()
          .slice(0, 1)
          .map(({ id }) => ({ id: 'screen:0', name: 'Ekran 1', displayId: id })),
      messageBox: (box) => showMessageBox(windows, box, displays),
      chooseFile: (options) => chooseFile(windows, browser.sessionOf, options),
      chooseFolder,
      openAddress,
      showFile: (path) => void showFile(path).catch((error: Error) => setup.log(`⚠️ ${error.message}`)),
      keepDisplayAwake() {
        let held = true;
        const update = (change: number) => {
          awake += change;
          for (const window of windows.all()) void stayAwake(window);
        };
        update(1);
        return () => {
          if (held) update(-1);
          held = false;
        };
      },
      screenCapturePermission,
    },
  };
}

/** Strona zgaszona i znów widoczna prosi jeszcze raz. */
const stayAwakeScript = (on: boolean) => `(() => {
  globalThis.tramvelaStayAwake?.stop();
  if (!${on}) return;
  let lock;
  const ask = async () => {
    if (document.visibilityState === 'visible') lock = await navigator.wakeLock?.request('screen').catch(() => null);
  };
  document.addEventListener('visibilitychange', ask);
  globalThis.tramvelaStayAwake = {
    stop() {
      document.removeEventListener('visibilitychange', ask);
      lock?.release();
    },
  };
  return ask();
})()`;
