const isMac = /mac/i.test(navigator.platform);

/** Zapis jak w menu: "Mod+Shift+P", "F12", "Mod+Tab". */
export function shortcutOf({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): string {
  const [mod, other] = isMac ? [metaKey, ctrlKey] : [ctrlKey, metaKey];
  const name = key.length === 1 ? key.toUpperCase() : key;
  return [mod && 'Mod', other && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', name]
    .filter(Boolean)
    .join('+');
}

/** Jak skróty pisze ten system. */
export const shownShortcut = (shortcut: string) =>
  isMac
    ? shortcut.replace('Mod', '⌘').replace('Shift', '⇧').replace('Alt', '⌥').replaceAll('+', '')
    : shortcut.replace('Mod', 'Ctrl');
