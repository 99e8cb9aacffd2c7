import type { ScreenMode } from '../../../core/common/views.ts';
import { markUnseen } from '../../../ui/web/unseen.ts';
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

/** Te widoki kończą grę. Kamera, pulpit i zdjęcia tylko ją na chwilę zasłaniają. */
const ENDS_GAME: readonly ScreenMode[] = ['welcome', 'prezentacja', 'dmx-show'];

export function createViews(stage: HTMLElement, pages: readonly TvPage[]): Views {
  const framed = pages.map((page) => ({ page, frame: frameFor(page, () => drawn(page.mode)) }));
  for (const { page, frame } of framed) stage.append(viewFor(page, frame));
  let current: ScreenMode | undefined;
  /** Poprzedni widok: stoi bez dźwięku pod następnym, dopóki ten się nie narysuje. */
  let held: ScreenMode | undefined;
  let freshLoad = 0;
  let letGo = 0;

  const find = (mode: ScreenMode | undefined) => framed.find(({ page }) => page.mode === mode);
  const endsGame = (mode: ScreenMode) => ENDS_GAME.includes(mode) || find(mode)?.page.kind === 'game';

  function leaves({ mode, kind, arcade }: TvPage): boolean {
    if (!current || mode === current || mode === held) return false;
    return kind === 'game' ? arcade || endsGame(current) : kind === 'show';
  }

  function start({ page, frame }: (typeof framed)[number], again: boolean) {
    if (page.kind !== 'show') {
      if (!frame.loaded) frame.load(page.address);
      return;
    }
    if (frame.loaded && again && !page.restarts) return;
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
    for (const view of stage.querySelectorAll<HTMLElement>('.view')) {
      view.classList.toggle('held', view.id === `view-${held}`);
      view.hidden = view.id !== `view-${current}` && view.id !== `view-${held}`;
    }
    const isFeed = find(current)?.page.kind === 'feed';
    for (const { page, frame } of framed) {
      const isBehind = page.kind === 'game' && page.mode !== current;
      // Kamera pokazuje grę, a zdjęcia stoją godzinę: pod nimi jej muzyka by tylko przeszkadzała.
      frame.mute(page.mode === held || (isBehind && isFeed));
      markUnseen(frame.element, isBehind);
    }
  }

  function drawn(mode: ScreenMode) {
    if (mode !== current) return;
    clearTimeout(letGo);
    letGo = window.setTimeout(arrange, FADE_MS);
  }

  function show(mode: ScreenMode) {
    clearTimeout(freshLoad);
    clearTimeout(letGo);
    const before = find(current)?.frame.drawn || current === 'welcome' ? current : held;
    const again = mode === current;
    current = mode;
    const next = find(mode);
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
