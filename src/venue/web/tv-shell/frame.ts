import { attempt } from '../../../ui/web/attempt.ts';
import { isDrawn, putOnTv, type TvPlace } from '../../../ui/web/on-tv.ts';
import { log, logError } from './log.ts';
import { followSound } from './sound.ts';

declare global {
  interface Window {
    /** Strona w ramce oddaje mikrofon, grafikę i odtwarzacze, zanim zniknie. */
    releaseTramvelaStage?: () => void;
  }
}

/** Ramka z inną stroną. „Wczytana” jest od chwili, gdy dostała adres, choćby strona dopiero jechała. */
export interface Frame {
  readonly element: HTMLIFrameElement;
  readonly loaded: boolean;
  /** Sala już ją widzi. */
  readonly drawn: boolean;
  load(address: string): void;
  place(place: TvPlace): void;
  /** Salą gra gra muzyczna: tło i film tej strony milkną. */
  underMusic(on: boolean): void;
  release(): void;
  blank(): void;
}

const LOOK_MS = 16;
const LOAD_TIMEOUT_MS = 10_000;
const RETRY_MS = 1500;
/** Strona, która stoi, ale nie dostała stanu gry, pokazuje się taka, jaka jest. */
const LONGEST_DRAW_MS = 2000;

export function silence(media: HTMLMediaElement): void {
  media.pause();
  media.muted = true;
  media.srcObject = null;
  media.removeAttribute('src');
  media.load();
}

/** Sala widzi ramkę dopiero, gdy strona w niej się narysuje; strona błędu albo zawieszona wczytuje się od nowa. */
export function createFrame(
  id: string,
  address: string,
  ready: (page: Window) => void = () => {},
  drawn = () => {},
): Frame {
  const element = document.createElement('iframe');
  element.id = id;
  element.title = '';
  element.dataset.src = address;
  let wanted: string | undefined;
  let timer = 0;
  let isQuiet = false;
  let musicPlays = false;
  const followPage = followSound(() => (isQuiet ? 'nothing' : musicPlays ? 'effects' : 'all'));
  const syncSound = () => attempt(() => followPage(element.contentDocument));

  /** `replace`, bo wpis w historii trzymałby starą stronę i wracał do niej klawiszem „wstecz”. */
  const go = (to: string) => element.contentWindow?.location.replace(new URL(to, location.href));

  function leave() {
    clearInterval(timer);
    element.classList.remove('ready');
    attempt(() => go('about:blank'));
  }

  function load(to: string) {
    clearInterval(timer);
    wanted = to;
    const since = performance.now();
    // Przy szybkim powrocie w ramce stoi jeszcze poprzednia strona.
    const previous = element.contentDocument;
    go(to);
    timer = window.setInterval(() => {
      const state = element.contentDocument === previous ? 'coming' : stateOf(element);
      if (state === 'ready') {
        clearInterval(timer);
        log('wczytana', to);
        syncSound();
        attempt(() => ready(element.contentWindow as Window));
        awaitPicture(to);
      } else if (state === 'broken' || performance.now() - since > LOAD_TIMEOUT_MS) retry(to);
    }, LOOK_MS);
  }

  function awaitPicture(of: string) {
    const since = performance.now();
    timer = window.setInterval(() => {
      const page = element.contentDocument;
      if (!(page && isDrawn(page)) && performance.now() - since < LONGEST_DRAW_MS) return;
      clearInterval(timer);
      element.classList.add('ready');
      log('narysowana', of);
      drawn();
    }, LOOK_MS);
  }

  function retry(to: string) {
    logError('nie wczytała się, próbuję znowu', to);
    leave();
    timer = window.setTimeout(load, RETRY_MS, to);
  }

  // Strona potrafi odświeżyć się sama akurat wtedy, gdy serwer nie odpowiada.
  element.addEventListener('load', () => {
    if (wanted && stateOf(element) === 'broken') retry(wanted);
  });

  return {
    element,
    get loaded() {
      return wanted !== undefined;
    },
    get drawn() {
      return element.classList.contains('ready');
    },
    load,
    place(place) {
      putOnTv(element, place);
      isQuiet = place === 'leaving' || place === 'away';
      syncSound();
    },
    underMusic(on) {
      musicPlays = on;
      syncSound();
    },
    release() {
      attempt(() => element.contentWindow?.releaseTramvelaStage?.());
      attempt(() => {
        for (const media of element.contentDocument?.querySelectorAll<HTMLMediaElement>('video, audio') ?? [])
          attempt(() => {
            silence(media);
            media.remove();
          });
      });
    },
    blank() {
      wanted = undefined;
      leave();
    },
  };
}

function stateOf({ contentDocument: page }: HTMLIFrameElement): 'coming' | 'ready' | 'broken' {
  // Strona błędu przeglądarki jest obca, więc nie da się do niej zajrzeć.
  if (!page) return 'broken';
  if (page.URL === 'about:blank') return 'coming';
  const entries = (type: string) => page.defaultView?.performance.getEntriesByType(type) ?? [];
  const [visit] = entries('navigation') as PerformanceNavigationTiming[];
  if ((visit?.responseStatus ?? 0) >= 400) return 'broken';
  if (!visit?.domContentLoadedEventEnd) return 'coming';
  return (entries('resource') as PerformanceResourceTiming[]).some(isLostCode) ? 'broken' : 'ready';
}

/** Strona bez swojego skryptu albo stylu stoi, ale nic nie pokaże. */
const isLostCode = ({ name, responseStatus }: PerformanceResourceTiming) =>
  /\/assets\/.+\.(js|css)$/.test(name) && (responseStatus === 0 || responseStatus >= 400);
