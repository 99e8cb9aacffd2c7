/*
 * Keeps a single window for the TV page, either visible on a display or as a hidden host that lets
 * sound go on without a picture. Both kinds are finished by settle, which attaches the handlers,
 * draws the curtain and then loads the page. Changing kind destroys the old window before the new
 * one opens. A visible window closed from outside is treated as switching the TV off: the setting
 * is saved and a hidden host takes over, unless the program is quitting.
 */
import type { AppWindow } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import { curtain } from './curtain.ts';
import { clampIndex } from './placement.ts';
import { enterWindowPresentationMode } from './presentation.ts';
import { reloadAfterCrash } from './reload-after-crash.ts';
import type { WindowsConfigFile } from './windows-config.ts';

/**
 * `enabled` is the saved setting, while the other two flags describe the live window. With the TV
 * off and the sound host running, `enabled` is false but `hiddenHost` and `open` are both true.
 */
export interface ScreenToggleStatus {
  ok: true;
  /** Po tym strona poznaje, że działa w programie, a nie w zwykłej przeglądarce. */
  deskhost: true;
  enabled: boolean;
  hiddenHost: boolean;
  open: boolean;
}

export interface ScreenWindow {
  /** Okno TV albo ukryty gospodarz dźwięku. */
  current(): AppWindow | null;
  isHidden(): boolean;
  address(): string;
  /** Ekran, na który program postawił okno TV; system mógł je od tej pory przesunąć sam. */
  displayId: string | null;
  /** Po starcie programu strona TV czeka na `loadAfter`, żeby nie spowalniać okna gospodarza. */
  ensureScreenRuntime(loadAfter?: Promise<unknown>): void;
  /**
   * Does nothing when a visible window already exists, even on another display; moving it is the
   * projector code's task.
   */
  createScreenWindow(displayIndex: number): void;
  forceCloseScreenWindow(): void;
  setScreenEnabled(enabled: boolean): ScreenToggleStatus;
  getScreenToggleStatus(): ScreenToggleStatus;
}

export interface ScreenWindowNeeds {
  shell: Shell;
  config: WindowsConfigFile;
  isQuitting(): boolean;
  focusPrimaryHostWindow(): void;
  /** Wszystko, co dostaje każde okno ze stroną serwera. */
  equip(window: AppWindow): void;
  preload: string | undefined;
  rebuildMenu(): void;
}

const PAGE = '/screen-controller.html?mode=prezentacja';

/** Jedno okno z powłoką TV: widoczne na telewizorze albo ukryte, żeby muzyka i gra trwały bez obrazu. */
export function createScreenWindows(needs: ScreenWindowNeeds): ScreenWindow {
  const { shell, config, isQuitting, focusPrimaryHostWindow, equip, preload, rebuildMenu } = needs;
  const { runtime, logToFile, origin } = shell;
  let screen: AppWindow | null = null;
  let hidden = false;
  // True while forceCloseScreenWindow destroys a window, so that the 'closed' handler does not
  // mistake a replacement for the user closing the TV.
  let replacing = false;
  let allowSleep: (() => void) | null = null;

  // Depends on `hidden`, so that flag must be right before settle reads the address.
  const address = () => `${origin}${PAGE}${hidden ? '&audioHost=1' : '&fullscreen=1&deskhostShell=1'}`;

  function tvKeepAwake(on: boolean) {
    // `??=` holds one keep-awake request at a time; asking twice does not leave an extra one that
    // could never be released.
    if (on) allowSleep ??= runtime.system.keepDisplayAwake();
    else {
      allowSleep?.();
      allowSleep = null;
    }
  }

  function createScreenWindow(displayIndex: number, loadAfter?: Promise<unknown>) {
    if (screen && !hidden) return;
    forceCloseScreenWindow();
    const displays = runtime.system.displays();
    const index = clampIndex(displayIndex, displays);
    const display = displays[index];
    if (!display) return;
    if (displays.length > 1 && !display.primary) globalThis.tramvelaTvShown = true;
    const window = runtime.windows.open({
      ...display.bounds,
      title: 'Tramvela – Ekran prezentacji',
      frame: false,
      shadow: false,
      resizable: false,
      roundedCorners: false,
      backgroundColor: '#000000',
      inTaskbar: true,
      menuBar: false,
      fullSpeedInBackground: true,
      preload,
    });
    screen = window;
    // Set before 'ready-to-show' can fire, since that handler compares it to see whether the
    // window was moved in the meantime.
    self.displayId = display.id;
    tvKeepAwake(true);
    window.on('closed', () => tvKeepAwake(false));
    window.once('ready-to-show', () => {
      // Przeniesione, zanim się pokazało, nie wraca na stary ekran.
      if (self.displayId === display.id)
        enterWindowPresentationMode(shell, window, display, focusPrimaryHostWindow);
    });
    settle(window, loadAfter);
    logToFile(`📺 Ekran prezentacji na monitorze ${index} ${JSON.stringify(display.bounds)}`);
  }

  function createHiddenScreenHost(loadAfter?: Promise<unknown>) {
    if (screen && hidden) return;
    forceCloseScreenWindow();
    // Must come after forceCloseScreenWindow, which resets the flag, and before settle, which
    // would otherwise load the visible variant of the page.
    hidden = true;
    screen = runtime.windows.open({
      x: 0,
      y: 0,
      width: 8,
      height: 8,
      hidden: true,
      frame: false,
      focusable: false,
      inTaskbar: false,
      backgroundColor: '#000000',
      fullSpeedInBackground: true,
      preload,
    });
    settle(screen, loadAfter);
  }

  function settle(window: AppWindow, loadAfter: Promise<unknown> = Promise.resolve()) {
    equip(window);
    window.page.on('gone', (details) => logToFile(`[SCREEN-CRASH] ${JSON.stringify(details)}`));
    attachScreenWindowClosedHandler(window);
    const where = address();
    // Drawn at the start, after a crash and after a failed load. After a crash it is deferred to a
    // microtask, so the code handling the event finishes first.
    const drawCurtain = () => window.page.loadHtml(curtain(shell.appRoot));
    // Sala nie ogląda stron z błędem ani czarnego ekranu.
    window.page.on('gone', () => queueMicrotask(drawCurtain));
    // An aborted load is no failure, so the curtain is not drawn for it.
    window.page.on('load-failed', ({ aborted }) => aborted || drawCurtain());
    // With the address given, only a page that starts with it counts as recovered. The curtain
    // loading in between therefore does not cancel the pending retry.
    reloadAfterCrash(window, logToFile, where);
    drawCurtain();
    // The curtain stays up until `loadAfter` resolves; without one, the page is loaded almost at
    // once.
    void loadAfter.then(() => window.page.load(where));
  }

  function forceCloseScreenWindow() {
    tvKeepAwake(false);
    const window = screen;
    // Cleared before destroy, so the 'closed' handler also sees that this window is no longer the
    // current one.
    screen = null;
    hidden = false;
    replacing = true;
    window?.destroy();
    replacing = false;
  }

  function attachScreenWindowClosedHandler(window: AppWindow) {
    window.on('closed', () => {
      if (replacing || screen !== window) return;
      // Remembered here because the flag is reset two lines below, yet it decides whether a new
      // host is needed.
      const wasHidden = hidden;
      screen = null;
      hidden = false;
      // Quitting leaves the saved setting alone, so a TV that was on comes back at the next start.
      // A hidden host that closes is not reopened here.
      if (wasHidden || isQuitting()) return;
      if (config.loadWindowsConfig().screenEnabled) config.change({ screenEnabled: false });
      createHiddenScreenHost();
      rebuildMenu();
      logToFile('📺 Okno TV zamknięte — ekran wyłączony, audio zostaje w tle');
    });
  }

  const getScreenToggleStatus = (): ScreenToggleStatus => ({
    ok: true,
    deskhost: true,
    enabled: config.loadWindowsConfig().screenEnabled,
    hiddenHost: hidden,
    open: Boolean(screen && !screen.destroyed),
  });

  // Declared last but used by the functions above, which run only after it exists. `displayId`
  // lives on this object because the projector code writes it too.
  const self: ScreenWindow = {
    displayId: null,
    current: () => screen,
    isHidden: () => hidden,
    address,
    ensureScreenRuntime(loadAfter) {
      const { screenEnabled, screenDisplayIndex } = config.loadWindowsConfig();
      if (screenEnabled) createScreenWindow(screenDisplayIndex, loadAfter);
      else createHiddenScreenHost(loadAfter);
    },
    createScreenWindow,
    forceCloseScreenWindow,
    setScreenEnabled(enabled) {
      // Saved before the window changes, so the menu rebuild and the returned status both read the
      // new value.
      config.change({ screenEnabled: enabled });
      if (enabled) createScreenWindow(config.loadWindowsConfig().screenDisplayIndex);
      else createHiddenScreenHost();
      rebuildMenu();
      logToFile(enabled ? '📺 Ekran TV włączony' : '📺 Ekran TV wyłączony (host audio w tle)');
      return getScreenToggleStatus();
    },
    getScreenToggleStatus,
  };
  return self;
}
