/*
 * Creates the program's windows and ties them together through shared callbacks. The host windows,
 * the screen, the projector and the switcher are built in that order, because later ones take
 * earlier ones as arguments. The callbacks reach the other way: equip and rebuildMenu read objects
 * that are created after they are handed out, so they work only once construction has passed those
 * lines.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { pageScriptsFolder } from '../places.ts';
import type { AppWindow } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import { bindWindowCloseSilence } from './close-silence.ts';
import { attachWebContentsContextMenu } from './context-menu.ts';
import { createHostWindows, type HostWindows } from './host-windows.ts';
import { buildMenu } from './menu.ts';
import { createProjector, type Projector } from './projector.ts';
import { createScreenWindows, type ScreenWindow } from './screen-window.ts';
import { createWindowSwitcher } from './switching.ts';
import { createWindowsConfig, type WindowsConfigFile } from './windows-config.ts';

export interface AllWindows {
  host: HostWindows;
  screen: ScreenWindow;
  projector: Projector;
  config: WindowsConfigFile;
}

/** Wszystkie okna programu i to, co je łączy: plik ustawień, menu i przełączanie. */
export function createShellWindows(shell: Shell): AllWindows {
  const { program, windows } = shell.runtime;
  const config = createWindowsConfig(join(program.userDataDir, 'tramvela-windows.json'), shell.logToFile);
  let appQuitting = false;
  program.on('before-quit', () => {
    appQuitting = true;
  });
  // Passed as a function because the flag changes later; a plain boolean would stay false for
  // good.
  const isQuitting = () => appQuitting;

  const common = { shell, config, isQuitting, equip, rebuildMenu };
  const host = createHostWindows({
    ...common,
    preload: resolvePreloadPath(shell),
    // screen is declared further down, which is fine as long as this runs after
    // createScreenWindows has returned.
    showScreen: () => void screen.setScreenEnabled(true),
  });
  const screen = createScreenWindows({
    ...common,
    preload: resolvePreloadByName(shell, 'preload-screen'),
    focusPrimaryHostWindow: host.focusPrimaryHostWindow,
  });
  const projector = createProjector({ shell, config, screen, host, rebuildMenu });
  const switcher = createWindowSwitcher(host, screen, config, windows.focused);

  function equip(window: AppWindow) {
    bindWindowCloseSilence(window, isQuitting);
    attachWebContentsContextMenu(shell, window);
    // The screen window gets no switching keys while it is hidden; other windows get them
    // regardless.
    if (window !== screen.current() || !screen.isHidden()) switcher.bindWindowSwitcherKeys(window);
  }

  /** Przed oknem wyboru trybu program nie ma własnego menu. */
  function rebuildMenu() {
    // The editor window serves as the sign that a mode has been chosen, so earlier calls do
    // nothing.
    if (host.editorWindow()) buildMenu({ shell, config, screen, host, projector, switcher });
  }

  return { host, screen, projector, config };
}

const resolvePreloadPath = (shell: Shell) => resolvePreloadByName(shell, 'preload-kolvator');

/** Zbudowany program trzyma skrypty stron obok siebie, spakowany: w folderze zasobów. */
function resolvePreloadByName({ runtime, appRoot }: Shell, name: string): string | undefined {
  // The folders are tried in order and the first existing file wins, so a script in the resources
  // folder takes precedence over one beside the sources. When none exists the result is undefined.
  const { resourcesDir, scriptDir } = runtime.program;
  return [
    ...(resourcesDir ? [join(resourcesDir, 'desktop')] : []),
    pageScriptsFolder(appRoot),
    appRoot,
    scriptDir,
  ]
    .map((folder) => join(folder, `${name}.js`))
    .find((path) => existsSync(path));
}
