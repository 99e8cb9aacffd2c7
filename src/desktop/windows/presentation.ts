import { setTimeout as wait } from 'node:timers/promises';
import type { AppWindow, Display } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';

const isMac = process.platform === 'darwin';
const FOCUS_BACK_MS = 80;

/** Okno TV na całym ekranie, a klawiatura zostaje przy laptopie: na rzutniku nikt nie kliknie zgody systemu. */
export function enterWindowPresentationMode(
  { runtime, logToFile }: Shell,
  window: AppWindow,
  display: Display | undefined,
  focusPrimaryHostWindow: () => void,
) {
  if (!display || window.destroyed) return;
  window.setShadow(false);
  if (isMac) {
    window.setContentBounds(display.bounds);
    window.setSimpleFullScreen(true);
  } else {
    window.setBounds(display.bounds);
    window.setFullScreen(true);
  }
  window.blur();
  // Odpowiedź o miejscu przychodzi po wykonaniu poleceń, więc laptop wychodzi na wierzch jako ostatni.
  void window.getBounds().then(async () => {
    await wait(FOCUS_BACK_MS);
    focusPrimaryHostWindow();
    const bounds = await window.getBounds();
    const landed = runtime.system.displayMatching(bounds)?.id ?? '?';
    logToFile(`📺 Tryb prezentacji na ekranie ${landed}, cel ${display.id}, okno ${JSON.stringify(bounds)}`);
  });
}

export function exitWindowPresentationMode(window: AppWindow) {
  if (window.isFullScreen()) window.setFullScreen(false);
  if (window.isSimpleFullScreen()) window.setSimpleFullScreen(false);
}
