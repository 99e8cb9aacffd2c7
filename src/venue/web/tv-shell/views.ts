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

/** Te widoki kończą grę. Kamera, pulpit i zdjęcia tylko ją na chwilę zasłaniają. */
const ENDS_GAME: readonly ScreenMode[] = ['welcome', 'prezentacja', 'dmx-show'];

export function createViews(stage: HTMLElement, pages: readonly TvPage[]): Views {
  const framed = pages.map((page) => ({ page, frame: frameFor(page) }));
  for (const { page, frame } of framed) stage.append(viewFor(page, frame));
  let current: ScreenMode | undefined;
  let freshLoad = 0;

  const endsGame = (mode: ScreenMode) =>
    ENDS_GAME.includes(mode) || pages.some((page) => page.mode === mode && page.kind === 'game');

  function leaves({ kind, arcade }: TvPage, next: ScreenMode): boolean {
    if (kind === 'game') return arcade || endsGame(next);
    return kind === 'show';
  }

  function start({ page, frame }: (typeof framed)[number]) {
    if (page.kind !== 'show') {
      if (!frame.loaded) frame.load(page.address);
      return;
    }
    if (frame.loaded && current === page.mode && !page.restarts) return;
    const fresh = () => frame.load(`${page.address.split('?')[0]}?v=${Date.now()}`);
    if (!frame.loaded) return fresh();
    frame.release();
    frame.blank();
    freshLoad = window.setTimeout(fresh, SETTLE_MS);
  }

  function show(mode: ScreenMode) {
    clearTimeout(freshLoad);
    for (const { page, frame } of framed) {
      if (page.mode === mode || !frame.loaded || !leaves(page, mode)) continue;
      if (page.kind === 'show') frame.release();
      frame.blank();
    }
    for (const view of stage.querySelectorAll<HTMLElement>('.view')) view.hidden = view.id !== `view-${mode}`;
    const next = framed.find(({ page }) => page.mode === mode);
    // Kamera pokazuje grę, a zdjęcia stoją godzinę: pod nimi jej muzyka by tylko przeszkadzała.
    for (const { page, frame } of framed) frame.mute(page.kind === 'game' && next?.page.kind === 'feed');
    for (const { page, frame } of framed)
      markUnseen(frame.element, page.kind === 'game' && page.mode !== mode);
    if (next) start(next);
    current = mode;
  }

  return {
    frameOf: (mode) => framed.find(({ page }) => page.mode === mode)?.frame,
    get arcade() {
      const playing = framed.find(({ page, frame }) => page.arcade && frame.loaded);
      return playing?.frame.element.contentWindow ?? undefined;
    },
    frames: framed.map(({ frame }) => frame),
    show,
    underMusic(on) {
      for (const { frame } of framed) frame.underMusic(on);
    },
    clear() {
      clearTimeout(freshLoad);
      for (const { frame } of framed) {
        frame.release();
        frame.blank();
      }
    },
  };
}

const frameFor = ({ mode, address, arcade }: TvPage): Frame =>
  createFrame(`iframe-${mode}`, address, (page) => {
    page.unlockQuizAudioElements?.();
    if (arcade) page.focus();
  });

function viewFor({ mode, box }: TvPage, { element }: Frame): HTMLElement {
  const view = document.createElement('section');
  view.id = `view-${mode}`;
  view.className = box ? 'view box' : 'view';
  view.hidden = true;
  view.append(element);
  return view;
}
