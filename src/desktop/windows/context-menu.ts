/*
 * Shows a native menu on right-click in a window's page, choosing one of two fixed item lists.
 */
import type { AppWindow, MenuItem } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';

const COPYING: MenuItem[] = [{ role: 'copy' }];
const EDITING: MenuItem[] = [
  { role: 'cut' },
  { role: 'copy' },
  { role: 'paste' },
  ...(process.platform === 'darwin' ? [{ role: 'pasteAsPlainText' } as const] : []),
  { separator: true },
  { role: 'selectAll' },
];

/** Bez tego menu prawy przycisk nie wklei nic do pola. */
export function attachWebContentsContextMenu({ runtime, logToFile }: Shell, window: AppWindow): void {
  window.page.on('context-menu', ({ x, y, editable, selection }) => {
    // An editable field wins over a selection, so text selected inside an input still gets the
    // full editing list. With neither, the list is empty and no menu opens.
    const items = editable ? EDITING : selection ? COPYING : [];
    if (!items.length) return;
    try {
      runtime.windows.popupMenu(window, items, { x, y });
    } catch (error) {
      logToFile(`context-menu: ${(error as Error).message}`);
    }
  });
}
