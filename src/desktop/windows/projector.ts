/*
 * Moves the TV window between monitors, on request or when a display is plugged in or removed. The
 * routes meet in moveScreenToDisplay, which saves the index, moves the visible window or has a new
 * one created, and rebuilds the menu. `screen.displayId` is shared with the screen window code and
 * records the display the program chose, which the unplug handler compares with the removed one.
 * Hotplug events have no effect until setupDisplayHotplugHandlers has been called.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { AppWindow, Display } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import type { HostWindows } from './host-windows.ts';
import { clampIndex, contains, findBestProjectorDisplayIndex } from './placement.ts';
import { enterWindowPresentationMode, exitWindowPresentationMode } from './presentation.ts';
import type { ScreenWindow } from './screen-window.ts';
import type { WindowsConfigFile } from './windows-config.ts';

export type ProjectorMove =
  { ok: true; displayIndex: number; displayCount: number } | { ok: false; error: string };

export interface Projector {
  moveScreenToDisplay(displayIndex: number): { displayIndex: number; displayCount: number };
  /**
   * Passing `display` prefers that one if it is still connected; otherwise the largest non-primary
   * display is taken.
   */
  moveScreenToProjector(options?: { display?: Display }): ProjectorMove;
  setupDisplayHotplugHandlers(): void;
}

export interface ProjectorNeeds {
  shell: Shell;
  config: WindowsConfigFile;
  screen: ScreenWindow;
  host: HostWindows;
  rebuildMenu(): void;
}

const isMac = process.platform === 'darwin';
/** Pełny ekran włączony tuż po przeniesieniu zostałby na starym monitorze. */
const SETTLE_MS = isMac ? 350 : 120;
const PLUGGED_MS = 600;
/** Powielony obraz to dla systemu jeden ekran, więc podłączonego rzutnika nie widać. */
const NO_PROJECTOR = `Podłącz drugi monitor lub projektor.

Jest podłączony i pokazuje to samo co laptop? ${
  {
    win32: 'Naciśnij Win+P i wybierz „Rozszerz”',
    darwin: 'Otwórz Ustawienia → Monitory i wyłącz klonowanie',
  }[process.platform as string] ?? 'W ustawieniach ekranów wyłącz powielanie'
}.`;

export function createProjector({ shell, config, screen, host, rebuildMenu }: ProjectorNeeds): Projector {
  const { runtime, logToFile } = shell;
  const { system } = runtime;

  function placeWindowOnDisplay(window: AppWindow, displayIndex: number): boolean {
    const displays = system.displays();
    const display = displays[clampIndex(displayIndex, displays)];
    if (window.destroyed || !display) return false;
    // Recorded before the move, because a window still waiting to be shown compares this id and
    // skips full screen on its old display if it has changed.
    screen.displayId = display.id;
    exitWindowPresentationMode(window);
    if (isMac) window.setContentBounds(display.bounds);
    else window.setBounds(display.bounds);
    // Full screen was left above so that the bounds could change, and is entered again after the
    // pause. If the window is destroyed meanwhile, enterWindowPresentationMode returns without
    // touching it.
    setTimeout(() => {
      enterWindowPresentationMode(shell, window, display, host.focusPrimaryHostWindow);
    }, SETTLE_MS);
    return true;
  }

  function moveScreenToDisplay(wanted: number) {
    const displays = system.displays();
    const displayIndex = clampIndex(wanted, displays);
    // Saved even while the TV is off, so that switching it on later opens it on this monitor.
    config.change({ screenDisplayIndex: displayIndex });
    const enabled = config.loadWindowsConfig().screenEnabled;
    if (enabled) {
      const window = screen.current();
      // Only a visible window can be moved. A hidden sound host is replaced instead:
      // createScreenWindow destroys it and opens a visible window.
      if (window && !screen.isHidden()) placeWindowOnDisplay(window, displayIndex);
      else screen.createScreenWindow(displayIndex);
    }
    rebuildMenu();
    logToFile(
      enabled
        ? `📺 Ekran TV przeniesiony na monitor ${displayIndex}`
        : `📺 Zapisano monitor TV (ekran wyłączony): ${displayIndex}`,
    );
    return { displayIndex, displayCount: displays.length };
  }

  function moveScreenToProjector({ display }: { display?: Display } = {}): ProjectorMove {
    const index = findBestProjectorDisplayIndex(system.displays(), display);
    // Null means fewer than two displays, or none that is not primary; nothing is saved or moved
    // then.
    if (index === null) return { ok: false, error: NO_PROJECTOR };
    const move = moveScreenToDisplay(index);
    globalThis.tramvelaTvShown = true;
    return { ok: true, ...move };
  }

  async function displayAdded(display: Display) {
    logToFile(`🖥 display-added: ${JSON.stringify(display.bounds)}`);
    const { autoMoveScreenOnDisplayAdded, screenEnabled } = config.loadWindowsConfig();
    if (!autoMoveScreenOnDisplayAdded || !screenEnabled) return;
    // The display list is read after this pause, so a monitor unplugged in the meantime is no
    // longer found by its id.
    await wait(PLUGGED_MS);
    const move = moveScreenToProjector({ display });
    if (move.ok) logToFile(`📺 Auto-przeniesienie TV na nowy monitor: ${move.displayIndex}`);
  }

  async function displayRemoved({ id }: Display) {
    logToFile('🖥 display-removed');
    const window = screen.current();
    const displays = system.displays();
    if (!window || screen.isHidden() || displays.length === 0) return;
    // The window's top-left corner tells which display it is on. If some other monitor was removed
    // and this corner still lies on a connected one, refreshing the menu is enough. Losing the
    // TV's own monitor forces the move below even if the system has already shifted the window.
    const corner = await window.getBounds();
    // System zwykle sam przerzuca okno z odłączonego ekranu, i to na wierzch okien gospodarza.
    if (id !== screen.displayId && displays.some((display) => contains(display, corner)))
      return rebuildMenu();
    // This also saves 0 as the TV's monitor, replacing the index of the display that is gone.
    moveScreenToDisplay(0);
    logToFile('📺 TV wrócił na główny monitor po odłączeniu projektora');
  }

  return {
    moveScreenToDisplay,
    moveScreenToProjector,
    setupDisplayHotplugHandlers() {
      system.on('display-added', (display) => void displayAdded(display));
      system.on('display-removed', (display) => void displayRemoved(display));
    },
  };
}
