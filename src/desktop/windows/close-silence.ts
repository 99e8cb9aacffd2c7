import { setTimeout as wait } from 'node:timers/promises';
import type { AppWindow } from '../runtime/runtime.ts';

const LIMIT_MS = 400;

/** Działa w stronie okna: bez tego dźwięk i mikrofon potrafią przeżyć okno, które zniknęło. */
export const STOP_MEDIA_JS = `(() => {
  const silence = (view, page) => {
    for (const hook of ['releaseTramvelaStage', 'stopTramvelaPlayback']) {
      try { view[hook]?.(); } catch {}
    }
    for (const media of page.querySelectorAll('video, audio')) {
      try {
        media.pause();
        media.muted = true;
        media.removeAttribute('src');
        media.src = '';
        media.load();
        media.remove();
      } catch {}
    }
  };
  silence(window, document);
  for (const frame of document.querySelectorAll('iframe')) {
    try { silence(frame.contentWindow, frame.contentDocument); } catch {}
    frame.src = 'about:blank';
  }
})()`;

/** Zamykane okno najpierw milknie, a strona, która wisi, nie zatrzyma go na dłużej niż chwilę. */
export function bindWindowCloseSilence(window: AppWindow, isQuitting: () => boolean) {
  let silenced = false;
  window.on('closing', (event) => {
    if (isQuitting() || silenced || window.destroyed) return;
    silenced = true;
    event.preventDefault();
    const stopped = window.page.run(STOP_MEDIA_JS, { asUser: true }).catch(() => {});
    void Promise.race([stopped, wait(LIMIT_MS)]).then(() => window.destroy());
  });
}
