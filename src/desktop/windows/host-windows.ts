/*
 * Opens and tracks the laptop-side windows: a small loading notice, the mode-choice window and the
 * admin panel. Each is held in a closure variable that is set on opening and cleared by the
 * window's 'closed' event, so a repeated request does not open a second copy. Ending the program
 * runs through one check: the server is asked whether a party is on, the user is asked if it is,
 * and then the program quits or the mode-choice window is brought back.
 */
import { readRecord } from '../../core/common/read.ts';
import type { AppWindow } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import { clampIndex, clampRectToWorkArea } from './placement.ts';
import { reloadAfterCrash } from './reload-after-crash.ts';
import type { WindowsConfigFile } from './windows-config.ts';

export interface HostWindows {
  showLoadingWindow(): void;
  loadingWindow(): AppWindow | null;
  closeLoadingWindow(): void;
  /**
   * When the window already exists it is returned unchanged and `displayIndex` has no effect.
   */
  createEditorWindow(displayIndex: number): AppWindow;
  editorWindow(): AppWindow | null;
  openAdminWindow(): AppWindow;
  adminWindow(): AppWindow | null;
  /** Okno na laptopie, przy którym stają okienka; nigdy okno TV, bo na rzutniku nikt nie kliknie. */
  hostWindowForDialogs(): AppWindow | null;
  focusPrimaryHostWindow(): boolean;
  /** Jak krzyżyk okna wyboru trybu; gdy coś by to komuś zabrało, program najpierw pyta. */
  endProgram(): void;
}

export interface HostWindowsNeeds {
  shell: Shell;
  config: WindowsConfigFile;
  isQuitting(): boolean;
  /** Wszystko, co dostaje każde okno ze stroną serwera. */
  equip(window: AppWindow): void;
  preload: string | undefined;
  rebuildMenu(): void;
  showScreen(): void;
}

/** Tyle serwer ma na odpowiedź; ten, który stanął, nie prowadzi już żadnej gry. */
const PARTY_MS = 5000;
const STAY = 'Wróć do programu';
const END = 'Zakończ program';

const LOADING = `<!doctype html><html lang="pl"><meta charset="utf-8"><title>Tramvela Quiz</title>
<body style="margin:0;height:100vh;display:grid;place-items:center;background:#1c1434;color:#fff7e8;font:600 16px/1.4 Lexend,system-ui,sans-serif">Uruchamianie Tramvela Quiz…</body></html>`;

/** Okna na laptopie: pierwsze powitanie, wybór trybu i panel z telefonu. */
export function createHostWindows(needs: HostWindowsNeeds): HostWindows {
  const { shell, config, isQuitting, equip, preload, rebuildMenu } = needs;
  const { runtime, logToFile, origin } = shell;
  const { windows, system, program } = runtime;
  let loading: AppWindow | null = null;
  let editor: AppWindow | null = null;
  let admin: AppWindow | null = null;

  function showLoadingWindow() {
    if (loading) return;
    const window = windows.open({ title: 'Tramvela Quiz', width: 360, height: 120, resizable: false });
    window.page.loadHtml(LOADING);
    window.on('closed', () => {
      if (loading === window) loading = null;
    });
    loading = window;
  }

  function createEditorWindow(displayIndex: number): AppWindow {
    // endProgram also calls this when the user chooses to stay: a window that is still open is
    // returned as it is, one that is gone is built again.
    if (editor) return editor;
    const displays = system.displays();
    const index = clampIndex(displayIndex, displays);
    const display = displays[index];
    const area = display?.workArea ?? { width: 1280, height: 720 };
    const saved = config.loadWindowsConfig().adminBounds;
    // Saved bounds count only when width and height are both numbers. Otherwise the size follows
    // the display: a 1280×720 work area gives min(720, 1177) = 720 by min(800, 676) = 676, and
    // with no x or y the clamp below centres it.
    const base =
      typeof saved?.width === 'number' && typeof saved.height === 'number'
        ? saved
        : {
            width: Math.min(720, Math.floor(0.92 * area.width)),
            height: Math.min(800, Math.floor(0.94 * area.height)),
          };
    // A saved width under 560 is widened before the clamp, which can then shift x left so that the
    // wider window still fits.
    const wide = base.width < 560 ? { ...base, width: Math.min(720, area.width) } : base;
    const place = clampRectToWorkArea(wide, display);
    // The minimum size never exceeds the opening size, which matters on a work area smaller than
    // 400×420.
    const window = windows.open({
      ...place,
      minWidth: Math.min(400, place.width),
      minHeight: Math.min(420, place.height),
      title: 'Tramvela – Wybór trybu',
      menuBar: true,
      preload,
    });
    editor = window;
    window.on('closing', (event) => {
      // Bounds are requested first, while the window still exists, and on quitting too. When not
      // quitting, the question waits until they are saved.
      const saved = window.getBounds().then((adminBounds) => config.change({ adminBounds }));
      if (isQuitting()) return;
      event.preventDefault();
      void saved.then(() => endProgram(window));
    });
    window.on('closed', () => {
      editor = null;
    });
    // The lookahead rejects an address with `admin-pwa-qr` anywhere in it; `/admin-pwa.html` with
    // or without a query matches.
    window.page.catchOpened(/^(?!.*admin-pwa-qr).*\/admin-pwa\.html/, openAdminWindow);
    window.page.catchOpened(/screen-controller\.html/, needs.showScreen);
    // No fixed address is passed, so after a crash the window returns to the page it was showing,
    // which may be the presentation editor opened from the menu.
    reloadAfterCrash(window, logToFile);
    equip(window);
    window.page.load(`${origin}/start.html`);
    rebuildMenu();
    logToFile(`🖥 Wybór trybu na monitorze ${index}`);
    return window;
  }

  // Stays true across both awaits in endProgram, so pressing close repeatedly gives one question,
  // not several.
  let asking = false;

  /** Okna zamkniętego krzyżykiem nie da się zatrzymać: na jego miejscu staje pytanie, a serwer i telewizor grają dalej. */
  async function endProgram(window: AppWindow | null) {
    if (asking) return;
    asking = true;
    // The dialog appears only if a party is on; otherwise the second check is skipped and the
    // program quits.
    const mayEnd = !(await isPartyOn()) || (await isEndMeant(window));
    asking = false;
    if (mayEnd) program.quit();
    else createEditorWindow(config.loadWindowsConfig().adminDisplayIndex);
  }

  async function isEndMeant(window: AppWindow | null): Promise<boolean> {
    // Order matters: `cancelButton: 0` below points at the staying answer, so cancelling keeps the
    // program running.
    const buttons = [STAY, END];
    const chosen = await system.messageBox({
      kind: 'question',
      title: 'Tramvela Quiz – impreza trwa',
      message: 'Zakończyć program?',
      detail: 'Telewizor zgaśnie, goście stracą połączenie, a trwająca gra punkty.',
      buttons,
      cancelButton: 0,
      window,
    });
    return buttons[chosen] === END;
  }

  // Only a literal `on: true` counts as a party. A timeout, a refused connection or a reply that
  // is not JSON gives false, so a dead server cannot keep the program from closing.
  async function isPartyOn(): Promise<boolean> {
    try {
      const reply = await fetch(`${origin}/api/party-status`, { signal: AbortSignal.timeout(PARTY_MS) });
      return readRecord(await reply.json())?.on === true;
    } catch (error) {
      logToFile(`⚠️ Serwer nie mówi, czy trwa impreza: ${(error as Error).message}`);
      return false;
    }
  }

  function openAdminWindow(): AppWindow {
    if (admin) {
      admin.focus();
      return admin;
    }
    const displays = system.displays();
    const display = displays[clampIndex(config.loadWindowsConfig().adminDisplayIndex, displays)];
    const area = display?.bounds ?? { x: 0, y: 0, width: 800, height: 600 };
    // On a 1920×1080 display this gives min(420, 768) = 420 by min(800, 972) = 800, placed 750 and
    // 140 pixels from the display's corner.
    const width = Math.min(420, Math.floor(0.4 * area.width));
    const height = Math.min(800, Math.floor(0.9 * area.height));
    const window = windows.open({
      width,
      height,
      x: area.x + Math.floor((area.width - width) / 2),
      y: area.y + Math.floor((area.height - height) / 2),
      title: 'Tramvela Admin',
      menuBar: false,
      inTaskbar: true,
      preload,
    });
    admin = window;
    window.on('closed', () => {
      admin = null;
    });
    reloadAfterCrash(window, logToFile);
    equip(window);
    window.page.load(`${origin}/admin-pwa.html`);
    return window;
  }

  const hostWindowForDialogs = () => editor ?? admin;

  return {
    showLoadingWindow,
    loadingWindow: () => loading,
    closeLoadingWindow: () => loading?.destroy(),
    createEditorWindow,
    editorWindow: () => editor,
    openAdminWindow,
    adminWindow: () => admin,
    hostWindowForDialogs,
    // With the mode-choice window open, its page is asked to close, leaving the saving of bounds
    // and the question to the 'closing' handler. Without it the check runs directly and the dialog
    // has no parent window.
    endProgram: () => (editor ? editor.page.close() : void endProgram(null)),
    focusPrimaryHostWindow() {
      program.takeFocus();
      const window = hostWindowForDialogs();
      window?.restore();
      window?.focus();
      return Boolean(window);
    },
  };
}
