import { existsSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Shell, ShellWindows } from './shell.ts';

declare global {
  var tramvelaFocusApp: (() => void) | undefined;
}

/** Identyfikator programu w systemie; pod nim leżą jego dawne pobrania. */
const BUNDLE_ID = 'pl.tramvela.quiz';

/** Wcześniejsze wydania aktualizowały się same i zostawiły po sobie setki megabajtów. */
export function cleanupUpdaterCaches(
  log: (text: string) => void,
  home = homedir(),
  localData = process.env.LOCALAPPDATA || join(home, 'AppData', 'Local'),
) {
  const caches = join(home, 'Library', 'Caches');
  for (const folder of [
    join(caches, 'ventorix-updater'),
    join(caches, `${BUNDLE_ID}.ShipIt`),
    join(localData, 'ventorix-updater'),
    join(localData, `${BUNDLE_ID}-updater`),
    join(localData, 'tramvela-quiz-updater'),
  ]) {
    if (!existsSync(folder)) continue;
    try {
      rmSync(folder, { recursive: true });
      log(`[updater] usunięto stary cache: ${folder}`);
    } catch (error) {
      log(`[updater] nie usunięto cache ${folder}: ${(error as Error).message}`);
    }
  }
}

/** To, o co serwer w tym samym procesie prosi program okienkowy. */
export function publishHooks({ runtime, logFile }: Shell, windows: ShellWindows) {
  globalThis.tramvelaLogFile = logFile;
  globalThis.tramvelaRevealLog = () => runtime.system.showFile(logFile);
  globalThis.tramvelaFocusApp = () => {
    windows.focusPrimaryHostWindow();
  };
}
