/** Strona na telewizorze pyta tu, czy sala ją widzi i słyszy, i mówi, że ma już co pokazać. */

/**
 * Co telewizor robi ze stroną w ramce; pisze to tylko on, na samej ramce:
 * - `shown`: jest na ekranie;
 * - `leaving`: stoi tam jeszcze, już cicha, dopóki nie narysuje się następny widok;
 * - `behind`: gra za kamerą albo pulpitem, które pokazują ją z bliska, więc ją słychać;
 * - `away`: czeka po cichu, aż telewizor do niej wróci.
 */
export type TvPlace = 'shown' | 'leaving' | 'behind' | 'away';

const PLACE = 'data-tv';

export const putOnTv = (frame: HTMLIFrameElement, place: TvPlace): void => frame.setAttribute(PLACE, place);

/** Ramki, w których stoi strona, od najbliższej; na telefonie i w osobnym oknie może nie być żadnej. */
function framesAround(page: Window): Element[] {
  const frame = page.frameElement;
  return frame ? [frame, ...framesAround(page.parent)] : [];
}
const isIn = (...places: TvPlace[]) =>
  framesAround(window).some((frame) => places.some((place) => frame.getAttribute(PLACE) === place));

/** Kogo sala nie widzi, ten nie trzyma mikrofonu. */
export const isSeen = (): boolean => !isIn('behind', 'away');

/** Pyta o to dźwięk, który nie ma odtwarzacza w stronie: te ucisza sam telewizor. */
export const isHeard = (): boolean => !isIn('leaving', 'away');

const listeners = new Set<() => void>();
let isWatching = false;

function watchFrames() {
  if (isWatching) return;
  isWatching = true;
  const watch = new MutationObserver(() => {
    for (const tell of [...listeners]) tell();
  });
  for (const frame of framesAround(window)) watch.observe(frame, { attributeFilter: [PLACE] });
  // Ramka zostaje na telewizorze cały wieczór i trzymałaby w pamięci każdą stronę, która w niej była.
  addEventListener('pagehide', () => watch.disconnect());
}

export function onTvChange(changed: () => void): () => void {
  watchFrames();
  listeners.add(changed);
  return () => void listeners.delete(changed);
}

/** `start` oddaje to, czym się go zatrzymuje; rusza od nowa, ilekroć sala znowu widzi stronę. */
export function whileSeen(start: () => () => void): () => void {
  let stop: (() => void) | undefined;
  function pause() {
    stop?.();
    stop = undefined;
  }
  function follow() {
    if (!isSeen()) pause();
    else stop ??= start();
  }
  const forget = onTvChange(follow);
  follow();
  return () => {
    forget();
    pause();
  };
}

/** Zdejmowany widok stoi, jaki był; `act` poczeka, aż sala zobaczy następny. */
export function onceGone(act: () => void): void {
  const follow = () => {
    if (isIn('leaving')) return;
    forget();
    act();
  };
  const forget = onTvChange(follow);
  follow();
}

const DRAWN = 'data-drawn';

/** Do tej chwili sala ogląda poprzedni widok. Napisy czekają na swój krój, żeby nie zmieniały się jej na oczach. */
export const markDrawn = (): void =>
  void document.fonts.ready.then(() => document.documentElement.setAttribute(DRAWN, ''));

export const isDrawn = (page: Document): boolean => page.documentElement.hasAttribute(DRAWN);
