/** Gra czeka w swojej ramce pod zdjęciami albo kamerą. Nikt jej nie widzi, więc nie trzyma mikrofonu. */

const MARK = 'data-unseen';
const CHANGED = 'tramvela-unseen';

/** Znak stoi na ramce, a nie w stronie, więc zna go też strona, która wczyta się dopiero pod zasłoną. */
export function isUnseen(page: Window = window): boolean {
  const frame = page.frameElement;
  return frame !== null && (frame.hasAttribute(MARK) || isUnseen(page.parent));
}

function announce({ contentDocument: page }: HTMLIFrameElement) {
  page?.dispatchEvent(new Event(CHANGED));
  page?.querySelectorAll('iframe').forEach(announce);
}

export function markUnseen(frame: HTMLIFrameElement, unseen: boolean): void {
  if (frame.hasAttribute(MARK) === unseen) return;
  frame.toggleAttribute(MARK, unseen);
  announce(frame);
}

export function onSeenChange(changed: () => void): () => void {
  document.addEventListener(CHANGED, changed);
  return () => document.removeEventListener(CHANGED, changed);
}

/** `start` oddaje to, czym się go zatrzymuje; rusza od nowa po każdym odsłonięciu strony. */
export function whileSeen(start: () => () => void): () => void {
  let stop: (() => void) | undefined;
  function pause() {
    stop?.();
    stop = undefined;
  }
  function follow() {
    if (isUnseen()) pause();
    else stop ??= start();
  }
  const forget = onSeenChange(follow);
  follow();
  return () => {
    forget();
    pause();
  };
}
