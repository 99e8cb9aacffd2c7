/*
 * Connects pages and windows with the system's own dialogs, menus and screen sources. The two open
 * functions serve page calls registered by answerPickerCalls and can be called directly with any
 * parent window. The context menu is attached window by window, and the capture handler is
 * registered once for the runtime's pages.
 */
import type { AppWindow, MenuItem, Runtime, ScreenSource } from './runtime/runtime.ts';
import type { Shell, ShellWindows } from './shell.ts';

const AUDIO = { name: 'Audio', extensions: ['mp3', 'wav', 'm4a', 'ogg', 'aac', 'flac'] };

/**
 * The chooser returns a list; the first entry is used, and an empty list becomes null.
 */
export const openAudioFile = async ({ system }: Runtime, window: AppWindow | null): Promise<string | null> =>
  (await system.chooseFile({ filter: AUDIO, window }))[0] ?? null;

export const openDirectory = async ({ system }: Runtime, window: AppWindow | null): Promise<string | null> =>
  (await system.chooseFolder({ window }))[0] ?? null;

/** Strony z listami utworów pytają o plik na dysku zamiast wysyłać jego kopię. */
export function answerPickerCalls(runtime: Runtime): void {
  // The window whose page made the call becomes the dialog's parent.
  runtime.pages.answer('kolvator-open-file', (window) => openAudioFile(runtime, window));
  runtime.pages.answer('kolvator-open-directory', (window) => openDirectory(runtime, window));
}

/** Bez tego menu prawy przycisk nie wklei nic do pola. */
export function attachWebContentsContextMenu({ runtime, logToFile }: Shell, window: AppWindow): void {
  window.page.on('context-menu', ({ x, y, editable, selection }) => {
    // An editable field wins over a selection, so selected text inside a field gets the full
    // editing menu. With neither, no menu opens.
    const items = editable ? EDITING : selection ? COPYING : [];
    if (!items.length) return;
    try {
      runtime.windows.popupMenu(window, items, { x, y });
    } catch (error) {
      logToFile(`context-menu: ${(error as Error).message}`);
    }
  });
}

/**
 * Declared below its user, which works because the handler reads it only when a menu is requested,
 * after the module has loaded.
 */
const COPYING: MenuItem[] = [{ role: 'copy' }];
const EDITING: MenuItem[] = [
  { role: 'cut' },
  { role: 'copy' },
  { role: 'paste' },
  ...(process.platform === 'darwin' ? [{ role: 'pasteAsPlainText' } as const] : []),
  { separator: true },
  { role: 'selectAll' },
];

type SharingWindows = Pick<ShellWindows, 'focusPrimaryHostWindow' | 'screenWindow'>;

export function answerDisplayCapture(shell: Shell, windows: SharingWindows): void {
  const { runtime, logToFile } = shell;
  try {
    runtime.pages.onDisplayCapture(() =>
      pickDesktopShareSource(shell, windows).catch((error: Error) => {
        logToFile(`desktop-share handler: ${error.message}`);
        return null;
      }),
    );
  } catch (error) {
    logToFile(`desktop-share handler: ${(error as Error).message}`);
  }
}

/** Ekran laptopa, a nie ten, na którym stoi TV: inaczej TV pokazywałby sam siebie. */
export async function pickDesktopShareSource(
  { runtime: { system }, logToFile }: Shell,
  windows: SharingWindows,
): Promise<ScreenSource | null> {
  // Pytania systemu o zgodę mają stanąć na laptopie, nie na rzutniku.
  windows.focusPrimaryHostWindow();
  const sources = await system.screenSources();
  const tv = windows.screenWindow();
  // Stays empty when there is no TV window or no display matches its bounds, and the first source
  // is then used.
  const tvDisplay = tv && system.displayMatching(await tv.getBounds())?.id;
  // With the TV on display B and sources A and B, A is chosen. If B is the only source, nothing
  // matches and the fallback picks B.
  const other = tvDisplay && sources.find(({ displayId }) => displayId && displayId !== tvDisplay);
  const chosen = other || sources[0];
  if (!chosen) return null;
  logToFile(`[Tramvela] desktop-share: ${chosen.name} display_id=${chosen.displayId}`);
  return chosen;
}
