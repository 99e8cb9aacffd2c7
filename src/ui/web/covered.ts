/** Gra, którą telewizor zasłonił zdjęciami, toczy się dalej bez dźwięku. */

const MARK = 'data-covered';

/** Pyta o to dźwięk, który nie ma odtwarzacza w stronie. */
export const isCovered = (): boolean => document.documentElement.hasAttribute(MARK);

/** Zdejmowany widok stoi, jaki był, aż sala zobaczy następny; zmianę stosuje dopiero potem. */
export function onceUncovered<State>(apply: (state: State) => void): (state: State) => void {
  let waiting: State | undefined;
  const go = () => {
    if (waiting === undefined || isCovered()) return;
    const state = waiting;
    waiting = undefined;
    apply(state);
  };
  new MutationObserver(go).observe(document.documentElement, { attributeFilter: [MARK] });
  return (state) => {
    waiting = state;
    go();
  };
}

function mute({ target }: Event) {
  (target as HTMLMediaElement).muted = true;
}

export function coverPage(page: Document | null, covered: boolean): void {
  if (!page) return;
  page.documentElement.toggleAttribute(MARK, covered);
  // Film z dźwiękiem ma tylko prezentacja, która spod zasłony już nie wraca.
  for (const media of page.querySelectorAll<HTMLMediaElement>(covered ? 'audio, video' : 'audio'))
    media.muted = covered;
  // Odtwarzacz może też powstać dopiero pod zasłoną.
  if (covered) page.addEventListener('play', mute, true);
  else page.removeEventListener('play', mute, true);
  for (const inner of page.querySelectorAll('iframe')) coverPage(inner.contentDocument, covered);
}

/** Krótszy dźwięk, np. kafelek samplera, ma zabrzmieć na muzyce. */
const LONGEST_EFFECT_S = 10;

/** Tykanie zegara jest długie i zapętlone, ale muzyką nie jest. */
export const isMusic = ({ duration, src }: HTMLMediaElement): boolean =>
  duration > LONGEST_EFFECT_S && !src.includes('clock_loop');

const hushed = new WeakSet<HTMLMediaElement>();

/** Ten sam odtwarzacz gra raz muzykę, a raz krótki efekt. */
function hush({ target }: { target: unknown }) {
  const media = target as HTMLMediaElement;
  if (!isMusic(media)) unhush(media);
  else if (!media.muted) {
    media.muted = true;
    hushed.add(media);
  }
}

function unhush(media: HTMLMediaElement) {
  if (hushed.delete(media)) media.muted = media.ownerDocument.documentElement.hasAttribute(MARK);
}

/** Pod utworem z gry muzycznej milkną muzyka i filmy strony, a jej efekty słychać dalej. */
export function yieldToMusic(page: Document | null, musicPlays: boolean): void {
  if (!page) return;
  for (const event of ['playing', 'volumechange']) {
    if (musicPlays) page.addEventListener(event, hush, true);
    else page.removeEventListener(event, hush, true);
  }
  for (const media of page.querySelectorAll<HTMLMediaElement>('audio, video')) {
    if (musicPlays) hush({ target: media });
    else unhush(media);
  }
}
