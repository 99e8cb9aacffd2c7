/*
 * Opens the editor and the television screen, with or without retries. While a new server is still
 * starting, a page that failed is loaded again after two seconds, and both windows draw on one
 * count of failures; when it runs out, one message box points to the log. The television screen is
 * set up first, but it is handed a promise that settles with the editor's first load, or after 1.5
 * seconds at the latest.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { deferred } from '../runtime/deferred.ts';
import type { AppWindow } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import type { AllWindows } from '../windows/windows.ts';

const RETRY_MS = 2000;
const MOST_FAILURES = 30;
const TV_WAITS_MS = 1500;

/** Serwer w osobnym procesie odpowiada dopiero po chwili: na niego czekają ponawiane wczytania. */
export function createWindowWithRetry(
  { logToFile, logFile, runtime, origin }: Shell,
  { host, screen, config }: AllWindows,
  editorLoaded: (editor: AppWindow) => void,
) {
  let failures = 0;

  /** Ponawia tylko to okno, które się nie wczytało, i tylko do pierwszego udanego razu. */
  function retryUntilLoaded(window: AppWindow, label: string, address: string, loaded: () => void) {
    const { page } = window;
    let complete = false;
    page.on('loaded', () => {
      // A page from elsewhere, such as a blank one, does not count as success.
      if (!page.address.startsWith(origin)) return;
      complete = true;
      logToFile(`✅ ${label} załadowany`);
      loaded();
    });
    page.on('load-failed', ({ aborted }) => {
      // Past the limit nothing more happens, so `giveUp` runs once, on exactly the 30th failure.
      if (complete || aborted || failures >= MOST_FAILURES) return;
      failures++;
      if (failures === MOST_FAILURES) return giveUp(label);
      logToFile(`⏳ Retry ${failures}/${MOST_FAILURES} ładowania ${label}...`);
      setTimeout(() => {
        // Two seconds later the page may have loaded, the window may be gone, or the other window
        // may have used up the limit.
        if (!complete && !window.destroyed && failures < MOST_FAILURES) page.load(address);
      }, RETRY_MS);
    });
  }

  function giveUp(label: string) {
    logToFile(`❌ Przekroczono limit retry ładowania ${label}`);
    const window = host.hostWindowForDialogs();
    if (!window) return;
    void runtime.system.messageBox({
      kind: 'error',
      title: 'Tramvela Quiz – błąd',
      message: 'Serwer nie wystartował w czasie.',
      detail: `Sprawdź log: ${logFile}`,
      window,
    });
  }

  host.closeLoadingWindow();
  // Made before the editor exists, because the screen needs the promise first.
  const firstEditorLoad = deferred<void>();
  screen.ensureScreenRuntime(Promise.race([firstEditorLoad.promise, wait(TV_WAITS_MS)]));
  const tv = screen.current();
  if (tv) retryUntilLoaded(tv, 'Ekran prezentacji', screen.address(), () => {});
  const editor = host.createEditorWindow(config.loadWindowsConfig().adminDisplayIndex);
  retryUntilLoaded(editor, 'Wybór trybu', `${origin}/start.html`, () => {
    firstEditorLoad.resolve();
    editor.focus();
    editorLoaded(editor);
  });
}

/** Serwer tej samej wersji już działa: okna otwierają się od razu. */
export function createWindow({ host, screen, config }: AllWindows) {
  // No retry is wired up on this path, so a load that fails is not repeated from here.
  host.closeLoadingWindow();
  screen.ensureScreenRuntime();
  host.createEditorWindow(config.loadWindowsConfig().adminDisplayIndex);
}
