/*
 * Brings the program from an empty screen to its working windows. A loading window comes first,
 * then the port check decides between quitting, attaching to a server of the same version and
 * starting a new one. On the last two paths old service workers and caches are cleared before the
 * pages open. An exception thrown from the updater setup onwards ends in the error window.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { showStartUpError } from './errors.ts';
import { createWindow, createWindowWithRetry } from './open-windows.ts';
import type { Shell, StartUpParts } from './shell.ts';
import type { AllWindows } from './windows/windows.ts';

const PAINT_MS = 80;

/** Od pierwszego okienka do okien gospodarza i telewizora. */
export async function startUp(shell: Shell, windows: AllWindows, origin: string, parts: StartUpParts) {
  const { runtime, logToFile } = shell;
  const { program, pages, system } = runtime;

  const clearLeftovers = () =>
    pages.clearWorkersAndCaches().catch((error: Error) => {
      logToFile(`⚠️ Czyszczenie SW/cache: ${error.message}`);
    });

  logToFile('✅ Okna gotowe do otwierania');
  windows.projector.setupDisplayHotplugHandlers();
  try {
    windows.host.showLoadingWindow();
  } catch (error) {
    logToFile(`❌ Błąd pokazania loading window: ${(error as Error).message}`);
  }
  await wait(PAINT_MS);

  try {
    parts.setupAutoUpdater();
    // Not awaited, and its failure is dropped, so a slow or failed check does not hold up the
    // start.
    if (program.packaged) void globalThis.tramvelaCheckForUpdates?.().catch(() => {});
    logToFile('🔍 Sprawdzam czy serwer już działa...');
    const port = await parts.resolvePortConflict();
    if (port === 'quit') {
      logToFile('👋 Klient zakończył przy zajętym porcie');
      program.quit();
    } else if (port === 'attach') {
      logToFile('✅ Serwer już działa na porcie 3000');
      await clearLeftovers();
      await system.displaysKnown();
      createWindow(windows);
    } else {
      logToFile('🚀 Uruchamiam nowy serwer...');
      // Runs alongside the server start but is awaited before the windows open, so no page comes
      // from an old cache. Its own catch keeps it from rejecting unnoticed if the server start
      // throws.
      const cleared = clearLeftovers();
      await parts.startServer();
      await cleared;
      // The editor window is opened by display index, so the displays have to be known first.
      await system.displaysKnown();
      logToFile('📺 Tworzę okno – strona załaduje się gdy serwer będzie gotowy');
      createWindowWithRetry(shell, windows, origin, parts.maybeShowReleaseNews);
    }
  } catch (error) {
    showStartUpError(shell, windows, error);
  }
}
