import type { AppWindow, MenuItem, MenuRole } from '../runtime.ts';
import type { MenuNode } from './common/window-calls.ts';

const isMac = process.platform === 'darwin';

const ROLES: Readonly<Record<MenuRole, { label: string; shortcut?: string }>> = {
  undo: { label: 'Cofnij', shortcut: 'Mod+Z' },
  redo: { label: 'Ponów', shortcut: 'Mod+Shift+Z' },
  cut: { label: 'Wytnij', shortcut: 'Mod+X' },
  copy: { label: 'Kopiuj', shortcut: 'Mod+C' },
  paste: { label: 'Wklej', shortcut: 'Mod+V' },
  pasteAsPlainText: { label: 'Wklej bez formatowania', shortcut: 'Mod+Shift+V' },
  delete: { label: 'Usuń' },
  selectAll: { label: 'Zaznacz wszystko', shortcut: 'Mod+A' },
  minimize: { label: 'Minimalizuj', shortcut: isMac ? 'Mod+M' : undefined },
  bringAllToFront: { label: 'Umieść wszystko na wierzchu' },
};

export interface DrawnMenu {
  nodes: MenuNode[];
  /** Co robi pozycja o tym numerze. */
  commands: Map<number, (from: AppWindow) => void>;
  /** Skróty z menu działają w każdym oknie, także tam, gdzie paska nie widać. */
  shortcuts: Map<string, () => void>;
}

/** Menu jako dane dla okna, które je narysuje; numery zaczynają się od `firstId`. */
export function drawnMenu(
  menu: MenuItem[],
  runRole: (role: MenuRole, from: AppWindow) => void,
  firstId: number,
): DrawnMenu {
  const commands: DrawnMenu['commands'] = new Map();
  const shortcuts: DrawnMenu['shortcuts'] = new Map();
  const add = (run: (from: AppWindow) => void) => {
    const id = firstId + commands.size;
    commands.set(id, run);
    return id;
  };

  const draw = (item: MenuItem): MenuNode => {
    if ('separator' in item) return {};
    if ('submenu' in item) return { label: item.label, children: item.submenu.map(draw) };
    if ('role' in item) {
      // Skróty tych poleceń zna już przeglądarka.
      return {
        ...ROLES[item.role],
        label: item.label ?? ROLES[item.role].label,
        id: add((from) => runRole(item.role, from)),
      };
    }
    const { label, shortcut, kind = 'item', run } = item;
    let checked = kind === 'item' ? undefined : Boolean(item.checked);
    const node: MenuNode = { label, shortcut, checked };
    const choose = () => {
      if (kind === 'checkbox') {
        checked = !checked;
        node.checked = checked;
      }
      run(checked ?? true);
    };
    if (shortcut) shortcuts.set(shortcut, choose);
    return Object.assign(node, { id: add(choose) });
  };
  return { nodes: menu.map(draw), commands, shortcuts };
}
