/*
 * Builds the application menu from the connected displays and the saved settings, and ties its
 * items to the host windows, the TV screen, the projector and the window switcher. The result is a
 * snapshot: monitor lists and check marks are worked out once per call, so code that changes
 * displays or settings calls buildMenu again to refresh them. Items look up their target window
 * when clicked, which lets the menu outlive any one window.
 */
import type { MenuItem } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import type { HostWindows } from './host-windows.ts';
import { clampIndex, clampRectToWorkArea } from './placement.ts';
import type { Projector } from './projector.ts';
import type { ScreenWindow } from './screen-window.ts';
import type { WindowSwitcher } from './switching.ts';
import type { WindowsConfigFile } from './windows-config.ts';

export interface MenuNeeds {
  shell: Shell;
  config: WindowsConfigFile;
  screen: ScreenWindow;
  host: HostWindows;
  projector: Projector;
  switcher: WindowSwitcher;
}

const isMac = process.platform === 'darwin';
const SEPARATOR = { separator: true } as const;

/** Składa i zakłada całe menu od nowa, z tego, co teraz mówią ekrany i plik ustawień. */
export function buildMenu(needs: MenuNeeds) {
  const { shell, config, screen, host, projector, switcher } = needs;
  const { origin } = shell;
  const { windows, system } = shell.runtime;
  // Labels, check marks and moveEditor share this one array, so an index means the same monitor in
  // all three until the next rebuild.
  const displays = system.displays();
  const { screenDisplayIndex, adminDisplayIndex, autoMoveScreenOnDisplayAdded, screenEnabled } =
    config.loadWindowsConfig();

  // One radio item per display, passing its position in the list to `choose`. The saved index is
  // clamped before comparing, so an entry stays checked after a monitor is gone: a saved 2 with
  // two displays marks index 1.
  const displayList = (chosen: number, choose: (index: number) => void): MenuItem[] =>
    displays.map(({ bounds: { width, height } }, index) => ({
      label: `${width}×${height}${index === 0 ? ' (główny)' : ''}`,
      kind: 'radio',
      checked: index === clampIndex(chosen, displays),
      run: () => choose(index),
    }));

  // The choice is saved first, so it holds for the next opening even when the window is closed
  // now. The rebuild at the end moves the radio mark.
  async function moveEditor(index: number) {
    config.change({ adminDisplayIndex: index });
    const editor = host.editorWindow();
    const display = displays[index];
    if (editor && display) {
      const { width, height } = await editor.getBounds();
      const { x, y } = display.workArea;
      // The window keeps its size but goes to the top-left corner of the target's work area; the
      // clamp shrinks it if that monitor is smaller.
      editor.setBounds(clampRectToWorkArea({ x, y, width, height }, display));
    }
    buildMenu(needs);
  }

  function moveToProjector() {
    // A successful move already rebuilds the menu inside the projector code, so only a refusal
    // needs handling here, by showing its reason.
    const move = projector.moveScreenToProjector();
    if (move.ok) return;
    void system.messageBox({
      title: 'Tramvela Quiz',
      message: move.error,
      window: host.hostWindowForDialogs(),
    });
  }

  const tramvela: MenuItem[] = [
    {
      label: 'Monitor ekranu prezentacji',
      submenu: displayList(screenDisplayIndex, projector.moveScreenToDisplay),
    },
    {
      label: 'Monitor wyboru trybu',
      submenu: displayList(adminDisplayIndex, (index) => void moveEditor(index)),
    },
    SEPARATOR,
    { label: 'Przenieś ekran TV na projektor', shortcut: 'Mod+Shift+P', run: moveToProjector },
    {
      label: 'Automatycznie przenieś TV przy podłączeniu projektora',
      kind: 'checkbox',
      checked: autoMoveScreenOnDisplayAdded,
      // Saving is enough: the setting is read afresh each time a display is added.
      run: (checked) => config.change({ autoMoveScreenOnDisplayAdded: checked }),
    },
    SEPARATOR,
    { label: 'Ekran TV włączony', kind: 'checkbox', checked: screenEnabled, run: screen.setScreenEnabled },
    { label: 'Otwórz panel admin', run: host.openAdminWindow },
    {
      label: 'Otwórz DevTools (ekran)',
      shortcut: 'F12',
      // The screen's window comes first, and that may be the hidden sound host. The mode-choice
      // window is used when there is none.
      run: () => (screen.current() ?? host.editorWindow())?.page.openDevTools(),
    },
    {
      label: 'Otwórz wybór trybu (start)',
      // Does nothing when the mode-choice window is closed; it is not opened from here.
      run: () => host.editorWindow()?.page.load(`${origin}/start.html`),
    },
    {
      label: 'Otwórz edytor prezentacji',
      run() {
        host.editorWindow()?.page.load(`${origin}/editor-prezentacja.html`);
        host.editorWindow()?.focus();
      },
    },
    SEPARATOR,
    { label: 'Zamknij', shortcut: isMac ? 'Mod+Q' : 'Alt+F4', run: host.endProgram },
  ];

  const editing: MenuItem[] = [
    { role: 'undo' },
    { role: 'redo' },
    SEPARATOR,
    { role: 'cut' },
    { role: 'copy' },
    { role: 'paste' },
    ...(isMac ? [{ role: 'pasteAsPlainText' } as const] : []),
    { role: 'delete' },
    SEPARATOR,
    { role: 'selectAll' },
  ];

  // Spread into the window list on macOS only. The argument is the direction: 1 for next, -1 for
  // previous.
  const cycling: MenuItem[] = [
    { label: 'Następne okno', shortcut: 'Mod+Tab', run: () => switcher.cycleAppWindows(1) },
    { label: 'Poprzednie okno', shortcut: 'Mod+Shift+Tab', run: () => switcher.cycleAppWindows(-1) },
    SEPARATOR,
  ];
  const windowList: MenuItem[] = [
    { label: 'Wybór trybu', shortcut: 'Mod+1', run: () => switcher.focusSwitcherWindow('editor') },
    { label: 'Panel admin', shortcut: 'Mod+2', run: () => switcher.focusSwitcherWindow('admin') },
    { label: 'Ekran TV', shortcut: 'Mod+3', run: () => switcher.focusSwitcherWindow('screen') },
    SEPARATOR,
    ...(isMac ? cycling : []),
    { role: 'minimize' },
    ...(isMac ? [{ role: 'bringAllToFront' } as const] : []),
  ];

  windows.setMenu([
    { label: 'Tramvela', submenu: tramvela },
    { label: 'Edycja', submenu: editing },
    { label: 'Okna', submenu: windowList },
  ]);
}
