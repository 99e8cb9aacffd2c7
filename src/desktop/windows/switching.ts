/*
 * Brings a program window to the front, either by kind or by stepping through the windows that are
 * present. Windows are looked up at the moment of each call, so a window opened or closed in
 * between needs no bookkeeping here. The keys bound to a window lead to the same stepping function
 * that callers get.
 */
import type { AppWindow } from '../runtime/runtime.ts';
import type { HostWindows } from './host-windows.ts';
import type { ScreenWindow } from './screen-window.ts';
import type { WindowsConfigFile } from './windows-config.ts';

export type SwitcherWindow = 'editor' | 'admin' | 'screen';

export interface WindowSwitcher {
  focusSwitcherWindow(kind: SwitcherWindow): void;
  cycleAppWindows(direction: 1 | -1): void;
  bindWindowSwitcherKeys(window: AppWindow): void;
}

export function createWindowSwitcher(
  host: HostWindows,
  screen: ScreenWindow,
  { loadWindowsConfig }: WindowsConfigFile,
  focused: () => AppWindow | null,
): WindowSwitcher {
  function raiseAppWindow(window: AppWindow | null) {
    window?.restore();
    window?.focus();
  }

  function cycleAppWindows(direction: 1 | -1) {
    const tv = screen.isHidden() ? null : screen.current();
    const windows = [host.editorWindow(), host.adminWindow(), tv].filter((window) => window !== null);
    // When focus is on none of the listed windows, indexOf gives -1 and the clamp treats the first
    // window as current.
    const current = Math.max(0, windows.indexOf(focused() as AppWindow));
    // Adding the length keeps a backward step from going negative: with three windows, (0 + 3 - 1)
    // % 3 is 2. With no windows the index is NaN, the lookup misses and nothing is raised.
    raiseAppWindow(windows[(current + windows.length + direction) % windows.length] ?? null);
  }

  return {
    focusSwitcherWindow(kind) {
      if (kind === 'admin') raiseAppWindow(host.openAdminWindow());
      else if (kind === 'screen') {
        // Enabling comes first because current() is read straight afterwards and should see the
        // result.
        screen.setScreenEnabled(true);
        raiseAppWindow(screen.current());
      } else raiseAppWindow(host.createEditorWindow(loadWindowsConfig().adminDisplayIndex));
    },
    cycleAppWindows,
    bindWindowSwitcherKeys(window) {
      if (process.platform !== 'darwin') return;
      window.page.catchKeys(['Mod+Tab'], () => cycleAppWindows(1));
      window.page.catchKeys(['Mod+Shift+Tab'], () => cycleAppWindows(-1));
    },
  };
}
