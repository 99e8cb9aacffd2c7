import {
  fullScreenElement,
  goFullScreen,
  onFullScreenChange,
  outerFullScreen,
} from '../../../../ui/web/full-screen.ts';
import { createKeepAwake } from '../../../../ui/web/keep-awake.ts';

/** Okno albo ramka, w której stoi ekran quizu. */

export const inFrame: boolean = window.parent !== window;

/** Ekran w ramce programu na telewizorze: bez przycisków, a trybem gry rządzi program. */
export const inTvShell: boolean = ['1', 'true'].includes(
  new URLSearchParams(location.search).get('tvShell') ?? '',
);

const HOST_PAGES = 'a[href^="/admin.html"], a[href^="/editor.html"], a[href^="/ai-editor.html"]';

const linkUnder = ({ target }: Event, selector: string) =>
  target instanceof Element ? target.closest(selector) : null;

/** Pierwsze dotknięcie strony; odnośnik do stron gospodarza ma się po prostu otworzyć. */
export function onFirstTouch(touched: () => void): void {
  const listen = (event: Event) => {
    if (linkUnder(event, HOST_PAGES)) return;
    removeEventListener('click', listen);
    removeEventListener('touchstart', listen);
    touched();
  };
  addEventListener('click', listen, { passive: true });
  addEventListener('touchstart', listen, { passive: true });
}

const keepAwake = createKeepAwake();

export function requestWakeLock(): void {
  keepAwake.on();
}

/** W ramce pełnym ekranem rządzi program na telewizorze. */
export function fillScreen(): void {
  if (!inFrame) void goFullScreen();
  requestWakeLock();
}

let shellSaysFull = false;

/** Na pełnym ekranie patrzy sala, więc przyciski gospodarza znikają (`screen.css`). */
function markFullScreen() {
  const own = fullScreenElement() !== undefined;
  document.documentElement.classList.toggle('full-screen', own || outerFullScreen() || shellSaysFull);
  if (own) requestWakeLock();
}

export function settleInWindow(): void {
  if (inTvShell) {
    window.__tramvelaTvShell = true;
    document.documentElement.classList.add('tramvela-tv-shell');
  }
  requestWakeLock();
  markFullScreen();
  onFullScreenChange(markFullScreen);
  addEventListener('message', ({ origin, data }) => {
    if (data?.type !== 'tramvela_shell_fullscreen' || ![location.origin, 'null'].includes(origin)) return;
    shellSaysFull = data.active === true;
    markFullScreen();
  });
  addEventListener('click', (event) => {
    if (!inFrame || !linkUnder(event, 'a[href="/start.html"]')) return;
    event.preventDefault();
    window.parent.postMessage({ type: 'tramvea-embed-minimize' }, '*');
  });
}

declare global {
  interface Window {
    __tramvelaTvShell?: boolean;
  }
}
