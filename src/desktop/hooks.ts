import { existsSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { setupGoogleInApp } from './mac/google-login.ts';
import type { Shell } from './shell.ts';
import { setupSiteUpdater } from './update/site-update.ts';
import type { HostWindows } from './windows/host-windows.ts';

/** Identyfikator programu w systemie; pod nim leżą jego dawne pobrania. */
const BUNDLE_ID = 'pl.tramvela.quiz';

/** Wszystko, o co serwer w tym samym procesie poprosi program okienkowy, stoi, zanim on ruszy. */
export function setupAutoUpdater(shell: Shell, host: HostWindows) {
  const { runtime, logToFile, logFile } = shell;
  const { program, system } = runtime;
  cleanupUpdaterCaches(logToFile);
  setupSiteUpdater({ app: program, logToFile, shell: system });
  globalThis.tramvelaLogFile = logFile;
  globalThis.tramvelaRevealLog = () => system.showFile(logFile);
  globalThis.tramvelaFocusApp = () => void host.focusPrimaryHostWindow();
  globalThis.tramvelaRuntimeVersion = program.runtimeVersion;
  if (process.platform === 'darwin') setupGoogleInApp(shell, system.openAddress);
}

/** Wcześniejsze wydania aktualizowały się same i zostawiły po sobie setki megabajtów. */
function cleanupUpdaterCaches(log: (text: string) => void) {
  const home = homedir();
  const localData = process.env.LOCALAPPDATA || join(home, 'AppData', 'Local');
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
