/*
 * Gets permission to capture the screen and picks which screen is shared.
 * prepareDesktopSharePermission brings the host window forward and tries a capture there, so the
 * question appears before sharing starts. answerDisplayCapture registers the handler for later
 * capture requests, which pickDesktopShareSource answers with one source or null.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { ensureMacScreenCapturePermission } from './mac/screen-permission.ts';
import type { ScreenSource } from './runtime/runtime.ts';
import type { Shell } from './shell.ts';
import type { HostWindows } from './windows/host-windows.ts';
import type { AllWindows } from './windows/windows.ts';

/**
 * Runs as text inside the page. The tracks are stopped at once because only the yes or no matters,
 * and a page without mediaDevices yields undefined.
 */
const TRY_CAPTURE = `navigator.mediaDevices?.getDisplayMedia({ video: true, audio: false }).then(
  (stream) => { for (const track of stream.getTracks()) track.stop(); return true; },
  () => false,
)`;

/** Najpierw o obraz prosi strona laptopa, więc pytanie systemu staje tam, gdzie ktoś je kliknie. */
export async function prepareDesktopSharePermission(shell: Shell, host: HostWindows) {
  const { logToFile } = shell;
  host.focusPrimaryHostWindow();
  const window = host.hostWindowForDialogs();
  if (!window) return { ok: false, error: 'Brak okna głównego.' };
  if (process.platform === 'darwin') {
    try {
      // On macOS this result is final; only a thrown error falls through to the trial capture
      // below.
      return await ensureMacScreenCapturePermission(shell, window);
    } catch (error) {
      logToFile(`⚠️ Zgoda na nagrywanie ekranu: ${(error as Error).message}`);
    }
  }
  await wait(120);
  try {
    // Browsers require a user gesture for getDisplayMedia, hence asUser. Comparing with true turns
    // an undefined result into a refusal.
    const ok = (await window.page.run(TRY_CAPTURE, { asUser: true })) === true;
    logToFile(`[Tramvela] prepare-desktop-share ok=${ok}`);
    return { ok };
  } catch (error) {
    const { message } = error as Error;
    logToFile(`[Tramvela] prepare-desktop-share: ${message}`);
    return { ok: false, error: message };
  }
}

export function answerDisplayCapture(shell: Shell, windows: AllWindows): void {
  const { runtime, logToFile } = shell;
  // The try covers a failing registration, while the inner catch covers each later request and
  // answers it with null.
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
  { host, screen }: AllWindows,
): Promise<ScreenSource | null> {
  // Pytania systemu o zgodę mają stanąć na laptopie, nie na rzutniku.
  host.focusPrimaryHostWindow();
  const sources = await system.screenSources();
  const tv = screen.current();
  const tvDisplay = tv && system.displayMatching(await tv.getBounds())?.id;
  // Sources with a blank displayId are skipped, since they cannot be told apart from the TV.
  const other = tvDisplay && sources.find(({ displayId }) => displayId && displayId !== tvDisplay);
  const chosen = other || sources[0];
  if (!chosen) return null;
  logToFile(`[Tramvela] desktop-share: ${chosen.name} display_id=${chosen.displayId}`);
  return chosen;
}
