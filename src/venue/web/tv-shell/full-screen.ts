/*
 * Carries full-screen requests from framed pages up to the whole window and reports the result
 * back to every frame. Requests and reports both travel as `postMessage` within the same origin.
 */
import { isDesktopWindow } from '../../../core/common/desktop-token.ts';
import { fullScreenElement, goFullScreen, onFullScreenChange } from '../../../ui/web/full-screen.ts';
import type { Frame } from './frame.ts';

const inDesktopProgram =
  new URLSearchParams(location.search).get('deskhostShell') === '1' || isDesktopWindow(navigator.userAgent);

/** O pełny ekran prosi strona w ramce, a dostać może go tylko całe okno. */
export function relayFullScreen(frames: readonly Frame[]): void {
  function shellNotifyIframesFullscreen(active: boolean) {
    for (const { element } of frames) {
      element.contentWindow?.postMessage({ type: 'tramvela_shell_fullscreen', active }, location.origin);
    }
  }

  function shellRequestFullscreen() {
    // Tam oknem rządzi program.
    if (inDesktopProgram) shellNotifyIframesFullscreen(true);
    else void goFullScreen();
  }

  addEventListener('message', ({ origin, data }) => {
    // Messages from other origins are ignored.
    if (origin === location.origin && data?.type === 'tramvela_request_fullscreen') shellRequestFullscreen();
  });
  // Runs on entering and on leaving, so frames hear both true and false.
  onFullScreenChange(() => shellNotifyIframesFullscreen(fullScreenElement() !== undefined));
}
