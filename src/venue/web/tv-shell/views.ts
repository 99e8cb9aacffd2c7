/*
 * Decides which framed page is seen, which ones stay loaded out of sight and which are blanked.
 * show() records the new mode, arrange() removes pages and sets visibility, then start() loads
 * what is needed; once the frame reports that it has painted, drawn() lets the previous view go
 * after the fade. The four remembered modes are shared by these steps, and each show() first
 * cancels both timers, so a late one cannot act on an old decision.
 */
import { type ScreenMode, stageAfter } from '../../../core/common/views.ts';
import type { TvPlace } from '../../../ui/web/on-tv.ts';
import type { TvPage } from '../../common/tv-pages.ts';
import { createFrame, type Frame } from './frame.ts';

declare global {
  interface Window {
    /** Ekran quizu odblokowuje dźwięk bez dotknięcia. */
    unlockQuizAudioElements?: () => void;
  }
}

export interface Views {
  frameOf(mode: ScreenMode): Frame | undefined;
  /** Gra na klawisze i pady, jeśli właśnie jest na telewizorze. */
  readonly arcade: Window | undefined;
  readonly frames: readonly Frame[];
  show(mode: ScreenMode): void;
  underMusic(on: boolean): void;
  /** Wszystkie strony znikają, a z nimi dźwięk i mikrofon. */
  clear(): void;
}

/** Nowa strona w tej samej chwili, w której znika stara, zostawia zawieszoną grafikę i czarny ekran. */
const SETTLE_MS = 120;

/** Tyle nowy widok wchodzi na poprzedni (`screen-controller.css`). */
const FADE_MS = 200;

export function createViews(area: HTMLElement, pages: readonly TvPage[]): Views {
  const framed = pages.map((page) => ({ page, frame: frameFor(page, () => drawn(page.mode)) }));
  for (const { page, frame } of framed) area.append(viewFor(page, frame));
  let current: ScreenMode | undefined;
  /** Przy czym jest sala, także gdy kamera pokazuje to z bliska. */
  let stage: ScreenMode | undefined;
  /** Gra albo pokaz, do którego telewizor może jeszcze wrócić spod zdjęć. */
  let kept: ScreenMode | undefined;
  /** Poprzedni widok: stoi bez dźwięku pod następnym, dopóki ten się nie narysuje. */
  let held: ScreenMode | undefined;
  let freshLoad = 0;
  let letGo = 0;

  const find = (mode: ScreenMode | undefined) => framed.find(({ page }) => page.mode === mode);

  function leaves({ mode, kind, arcade }: TvPage): boolean {
    if (mode === current || mode === held || kind === 'feed') return false;
    // Under the camera a quiz survives as the kept game, but a show or an arcade game leaves even
    // when it is the kept one.
    return kind === 'show' || arcade || mode !== kept;
  }

  function placeOf(mode: ScreenMode): TvPlace {
    if (mode === current) return 'shown';
    if (mode === held) return 'leaving';
    return mode === stage ? 'behind' : 'away';
  }

  function start({ page, frame }: (typeof framed)[number], again: boolean) {
    if (page.kind !== 'show') {
      if (!frame.loaded) frame.load(page.address);
      return;
    }
    // A show asked for twice keeps running unless its page has restarts. One that was only held
    // and is called back has `again` false, so it starts anew.
    if (frame.loaded && again && !page.restarts) return;
    // The old query is replaced: '/pokoj/prezentacja?stara=1' becomes '/pokoj/prezentacja?v=' plus
    // the time, a new address on each start.
    const fresh = () => frame.load(`${page.address.split('?')[0]}?v=${Date.now()}`);
    if (!frame.loaded) return fresh();
    frame.release();
    frame.blank();
    freshLoad = window.setTimeout(fresh, SETTLE_MS);
  }

  function arrange(before?: ScreenMode) {
    held = before;
    for (const { page, frame } of framed) {
      if (!frame.loaded || !leaves(page)) continue;
      if (page.kind === 'show') frame.release();
      frame.blank();
    }
    // Views are matched by id, so those without a frame, such as welcome, are switched here too.
    for (const view of area.querySelectorAll<HTMLElement>('.view')) {
      view.classList.toggle('held', view.id === `view-${held}`);
      view.hidden = view.id !== `view-${current}` && view.id !== `view-${held}`;
    }
    for (const { page, frame } of framed) frame.place(placeOf(page.mode));
  }

  function drawn(mode: ScreenMode) {
    // A page that paints after the host has moved on must not end the hold of the view now in use.
    if (mode !== current) return;
    clearTimeout(letGo);
    // The timer passes no argument, so arrange clears held and the previous page can leave.
    letGo = window.setTimeout(arrange, FADE_MS);
  }

  function show(mode: ScreenMode) {
    clearTimeout(freshLoad);
    clearTimeout(letGo);
    // Picks the last view really seen. If quiz gives way to familiada and then retro comes before
    // familiada has painted, quiz stays held. Welcome has no frame to report painting, so it is
    // named here.
    const before = find(current)?.frame.drawn || current === 'welcome' ? current : held;
    const again = mode === current;
    current = mode;
    stage = stageAfter(mode, stage);
    if (find(stage)?.page.kind !== 'feed') kept = stage;
    const next = find(mode);
    // A mode without a frame gives undefined, not false, so nothing is held beneath it.
    arrange(next?.frame.drawn === false && before !== mode ? before : undefined);
    if (next) start(next, again);
  }

  return {
    frameOf: (mode) => find(mode)?.frame,
    get arcade() {
      const playing = find(current);
      return (playing?.page.arcade && playing.frame.element.contentWindow) || undefined;
    },
    frames: framed.map(({ frame }) => frame),
    show,
    underMusic(on) {
      for (const { frame } of framed) frame.underMusic(on);
    },
    clear() {
      clearTimeout(freshLoad);
      clearTimeout(letGo);
      // The current mode is left in place; showing it again loads its blanked page anew.
      held = undefined;
      for (const { frame } of framed) {
        frame.release();
        frame.blank();
      }
    },
  };
}

const frameFor = ({ mode, address, arcade }: TvPage, drawn: () => void): Frame =>
  createFrame(
    `iframe-${mode}`,
    address,
    (page) => {
      page.unlockQuizAudioElements?.();
      if (arcade) page.focus();
    },
    drawn,
  );

function viewFor({ mode, box }: TvPage, { element }: Frame): HTMLElement {
  const view = document.createElement('section');
  view.id = `view-${mode}`;
  view.className = box ? 'view box' : 'view';
  view.hidden = true;
  view.append(element);
  return view;
}
