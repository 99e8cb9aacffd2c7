import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { AppWindow } from '../runtime/runtime.ts';
import type { Projector, Shell, ShellWindows } from '../shell.ts';
import { createHostWindows, type HostWindows } from './host-windows.ts';
import { buildMenu } from './menu.ts';
import { createProjector, type Displays } from './projector.ts';
import { createScreenWindows, type ScreenWindow } from './screen-window.ts';
import { createWindowSwitcher, type WindowSwitcher } from './switching.ts';
import { createWindowsConfig } from './windows-config.ts';

export interface AllWindows extends ShellWindows, Projector {
  host: HostWindows;
  screen: ScreenWindow;
  projector: Displays;
}

/** Wszystkie okna programu i to, co je łączy: plik ustawień, menu i przełączanie. */
export function createShellWindows(
  shell: Shell,
  origin: string,
  attachContextMenu: (window: AppWindow) => void,
): AllWindows {
  const { runtime, logToFile } = shell;
  const { program, windows } = runtime;
  let appQuitting = false;
  let switcher: WindowSwitcher | undefined;
  program.on('before-quit', () => {
    appQuitting = true;
  });

  const config = createWindowsConfig(() => join(program.userDataDir, 'tramvela-windows.json'), logToFile);

  /** Zbudowany program trzyma skrypty stron obok siebie, spakowany: w folderze zasobów. */
  function resolvePreloadByName(name: string): string | undefined {
    const { resourcesDir, scriptDir } = program;
    return [
      ...(resourcesDir ? [join(resourcesDir, 'desktop')] : []),
      join(shell.appRoot, 'build', 'pages', 'desktop'),
      shell.appRoot,
      scriptDir,
    ]
      .map((folder) => join(folder, `${name}.js`))
      .find((path) => existsSync(path));
  }
  const resolvePreloadPath = () => resolvePreloadByName('preload-kolvator');

  function equip(window: AppWindow) {
    attachContextMenu(window);
    if (window !== screen.current() || !screen.isHidden()) switcher?.bindWindowSwitcherKeys(window);
  }

  const common = {
    shell,
    config,
    origin,
    isQuitting: () => appQuitting,
    equip,
    rebuildMenu: () => rebuildMenu(),
  };
  const host = createHostWindows({
    ...common,
    preload: resolvePreloadPath(),
    quit() {
      appQuitting = true;
      program.quit();
    },
    showScreen: () => void screen.setScreenEnabled(true),
  });
  const screen = createScreenWindows({
    ...common,
    preload: resolvePreloadByName('preload-screen'),
    focusPrimaryHostWindow: host.focusPrimaryHostWindow,
  });
  const projector = createProjector({ ...common, screen, host });
  const switching = createWindowSwitcher(host, screen, config, windows.focused);
  switcher = switching;

  /** Przed oknem wyboru trybu program nie ma własnego menu. */
  function rebuildMenu() {
    if (host.editorWindow()) buildMenu({ ...common, screen, host, projector, switcher: switching });
  }

  return {
    host,
    screen,
    projector,
    hostWindowForDialogs: host.hostWindowForDialogs,
    focusPrimaryHostWindow: host.focusPrimaryHostWindow,
    loadingWindow: host.loadingWindow,
    screenWindow: screen.current,
    isScreenHidden: screen.isHidden,
    setScreenEnabled: screen.setScreenEnabled,
    getScreenToggleStatus: screen.getScreenToggleStatus,
    loadWindowsConfig: config.loadWindowsConfig,
    saveWindowsConfig: config.saveWindowsConfig,
    moveScreenToProjector: projector.moveScreenToProjector,
    prepareDesktopSharePermission: projector.prepareDesktopSharePermission,
  };
}
