/*
 * Takes the program from its first loading window to the host and projector windows. After a short
 * pause it sets up updates and asks who holds port 3000, which decides between quitting, attaching
 * to a running server and starting a new one. Errors thrown on that path end in the start-up error
 * window.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { setupAutoUpdater } from '../hooks.ts';
import { createReleaseNotes } from '../release-notes/release-notes.ts';
import type { Shell } from '../shell.ts';
import type { AllWindows } from '../windows/windows.ts';
import { showStartUpError } from './error-window.ts';
import { createWindow, createWindowWithRetry } from './open-windows.ts';
import { resolvePortConflict } from './port-check.ts';
import { startServer } from './start-server.ts';

const PAINT_MS = 80;

/** Od pierwszego okienka do okien gospodarza i telewizora. */
export async function startUp(shell: Shell, windows: AllWindows) {
  const { runtime, logToFile } = shell;
  const { program, pages, system } = runtime;

  // Handles its own rejection, so a failed clean-up is logged and does not stop the start.
  const clearLeftovers = () =>
    pages.clearWorkersAndCaches().catch((error: Error) => {
      logToFile(`⚠️ Czyszczenie SW/cache: ${error.message}`);
    });

  logToFile('✅ Okna gotowe do otwierania');
  windows.projector.setupDisplayHotplugHandlers();
  try {
    // A missing loading window is only logged, since the start can go on without it.
    windows.host.showLoadingWindow();
  } catch (error) {
    logToFile(`❌ Błąd pokazania loading window: ${(error as Error).message}`);
  }
  await wait(PAINT_MS);

  try {
    setupAutoUpdater(shell, windows.host);
    // Not awaited and its failure is dropped, so a slow or missing network cannot delay the
    // windows.
    if (program.packaged) void globalThis.tramvelaCheckForUpdates?.().catch(() => {});
    logToFile('🔍 Sprawdzam czy serwer już działa...');
    const port = await resolvePortConflict(shell, windows.host);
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
      // Runs alongside the server start to save time, but is awaited before a window opens, so no
      // page loads while caches are being cleared.
      const cleared = clearLeftovers();
      await startServer(shell, windows.host);
      await cleared;
      await system.displaysKnown();
      logToFile('📺 Tworzę okno – strona załaduje się gdy serwer będzie gotowy');
      createWindowWithRetry(shell, windows, createReleaseNotes(shell));
    }
  } catch (error) {
    showStartUpError(shell, windows, error);
  }
}
