import type { AppWindow, MenuRole, Windows } from '../runtime.ts';
import type { OwnCalls } from './calls.ts';
import type { WindowConfig } from './common/window-calls.ts';
import { drawnMenu } from './menu-nodes.ts';
import type { OwnWindow } from './window.ts';
import type { WindowsSetup } from './windows.ts';

interface Controls extends Pick<Windows, 'setMenu' | 'popupMenu'> {
  own: OwnCalls;
  /** Zmienia ustawienia otwartej strony; następna zapyta o nie sama. */
  configure(window: OwnWindow): void;
}

/** Numery poleceń menu podręcznego nie mieszają się z tymi z paska. */
const FIRST_POPUP_ID = 1_000_000;

/** Menu, skróty i reszta tego, co gospodarz robi w oknie, a o czym mówi skrypt strony. */
export function createControls(
  windows: ReadonlySet<OwnWindow>,
  setup: Pick<WindowsSetup, 'ownOrigin' | 'log' | 'mayCapture'>,
): Controls {
  let menu = drawnMenu([], runRole, 1);
  let popup = menu;

  function runRole(role: MenuRole, from: AppWindow) {
    if (role === 'minimize') from.minimize();
    else if (role === 'bringAllToFront') for (const { window } of windows) window.raise();
    else from.page.edit(role);
  }

  function configFor({ inside, options }: OwnWindow): WindowConfig {
    const { keys, opens } = inside.catches();
    return { menuBar: options.menuBar ? menu.nodes : null, keys: [...keys, ...menu.shortcuts.keys()], opens };
  }

  function configure(window: OwnWindow) {
    const [own, config] = [setup.ownOrigin, configFor(window)].map((value) => JSON.stringify(value));
    const expression = `location.origin === ${own} && tramvelaWindow.configure(${config})`;
    // Strona, która się właśnie wczytuje, zapyta sama.
    window
      .link()
      ?.session.send('Runtime.evaluate', { expression })
      .catch(() => {});
  }

  function refreshMenuBars() {
    for (const window of windows) if (window.options.menuBar) configure(window);
  }

  return {
    configure,
    setMenu(items) {
      menu = drawnMenu(items, runRole, 1);
      for (const window of windows) configure(window);
    },
    popupMenu(window, items, at) {
      popup = drawnMenu(items, runRole, FIRST_POPUP_ID);
      window.page
        .run(`tramvelaWindow.popup(${JSON.stringify(popup.nodes)}, ${JSON.stringify(at)})`)
        .catch((error: Error) => setup.log(`⚠️ Menu: ${error.message}`));
    },
    own: {
      'okno:config': configFor,
      'okno:key': ({ inside }, shortcut) => {
        if (!inside.pressed(shortcut)) menu.shortcuts.get(shortcut)?.();
        refreshMenuBars();
      },
      'okno:menu': ({ window }, id) => {
        (menu.commands.get(id) ?? popup.commands.get(id))?.(window);
        refreshMenuBars();
      },
      'okno:open': ({ inside }, address) => void inside.opened(address),
      'okno:focus': (window, focused) => {
        window.focused = focused;
        if (!focused || window.options.modal) return;
        // Przeglądarka nie zna okien modalnych: pytanie samo wraca nad swojego rodzica, a gdy go nie ma, nad każde okno.
        const isAbove = ({ options: { modal, parent } }: OwnWindow) =>
          modal && (parent === window.window || parent?.destroyed);
        [...windows].find(isAbove)?.window.focus();
      },
      'okno:resized': (window) => window.resized(),
      'okno:leaving': (window, bounds) => window.leaving(bounds),
      'okno:context-menu': ({ inside }, context) => inside.emit('context-menu', context),
      'okno:capture': async ({ window }) => {
        if (!(await setup.mayCapture())) return false;
        // O obraz ekranu wolno prosić tylko tuż po kliknięciu, a to było na laptopie albo w telefonie.
        await window.page.run('0', { asUser: true });
        return true;
      },
    },
  };
}
