/*
 * Draws a caption in a container, either as text split into characters or as a stack of layers in
 * 3D, and keeps it moving. apply merges the state with the defaults, sets the CSS variables,
 * renders, fits the size to the screen and starts the frame loop if none runs. The loop reads the
 * last applied state, so new speeds take effect without a restart. Hiding the caption or the page
 * stops the loop and empties the container, and the remembered state brings it back.
 */
import './napis2.css';
import { html, nothing, render } from 'lit';
import { clamp } from '../../../core/common/numbers.ts';

import { defaultNapis2, NAPIS2_FONTS, type Napis2State, PRESETS } from '../../common/napis2.ts';
import { splitText } from './split-text.ts';

export interface Napis2Renderer {
  /** Pole, którego brak, bierze wartość domyślną, a nie poprzednią. */
  apply(state: Partial<Napis2State>): void;
  destroy(): void;
}

const FRAME_MS = 32;
const LEAST_FIT = 0.3;

/**
 * An empty line gets a hard space so that it keeps its height.
 */
const linesOf = (text: string) => text.split('\n').map((line) => line || '\u00a0');

/** Warstwy stoją po obu stronach płaszczyzny napisu; pierwsza jest z przodu. */
function layered({ text, zDepth, zLayers, zPersp, zFade }: Napis2State) {
  // With zLayers 4 and zDepth 1 the layers stand at 0.5, 0.25, 0 and -0.25em; with zFade their
  // opacities are 1, 0.375, 0.25 and 0.125.
  function layer(_: unknown, place: number) {
    const behind = place / zLayers;
    const opacity = zFade && place > 0 ? (1 - behind) / 2 : 1;
    return html`<span aria-hidden=${place > 0} style="transform: translateZ(${zDepth * (0.5 - behind)}em); opacity: ${opacity}">${linesOf(text).join('\n')}</span>`;
  }
  return html`<div class="napis2-z" style="perspective: ${zPersp}px"><div>${Array.from({ length: zLayers }, layer)}</div></div>`;
}

function splitLine(line: string): HTMLElement {
  const element = Object.assign(document.createElement('span'), { className: 'napis2-line' });
  splitText(element, line, 'chars');
  return element;
}

export function mount(container: HTMLElement): Napis2Renderer {
  const listeners = new AbortController();
  let last = defaultNapis2();
  let split = { text: '', lines: [] as HTMLElement[] };
  let loop: { frame: number; started: number; drawn: number } | undefined;

  function perCharacter({ text, preset }: Napis2State) {
    // The same elements are reused until the text changes, so a new colour or speed doesn't
    // rebuild the characters.
    if (split.text !== text) split = { text, lines: linesOf(text).map(splitLine) };
    return html`<h1 class="napis2-sp preset-${preset in PRESETS ? preset : 'fala'}">${split.lines}</h1>`;
  }

  function move(now: number) {
    if (!loop) return;
    loop.frame = requestAnimationFrame(move);
    // A frame's timestamp can be earlier than the performance.now() taken when the loop started.
    // The next frame is already booked, so returning here only skips a drawing.
    if (now < loop.started || now - loop.drawn < FRAME_MS) return;
    loop.drawn = now;
    const seconds = (now - loop.started) / 1000;
    const layers = container.querySelector<HTMLElement>('.napis2-z > div');
    // Without layers this is the split caption, which gets only a growing phase for its CSS.
    if (!layers) return container.style.setProperty('--sp-phase', (seconds * last.spSpeed).toFixed(3));
    const tilt = Math.cos(seconds * last.zSpeed * 0.82) * last.zSwayY;
    const swing = Math.sin(seconds * last.zSpeed) * last.zSwayX;
    layers.style.transform = `rotateX(${tilt.toFixed(2)}deg) rotateY(${swing.toFixed(2)}deg)`;
  }

  /** Łamie się między słowami; słowo szersze od ekranu i za wysoki napis maleją. */
  function fitScreen() {
    const caption = container.querySelector<HTMLElement>('.napis2-z, .napis2-sp');
    if (!caption) return;
    const pieces = [...caption.querySelectorAll<HTMLElement>('.word, .napis2-z span:first-child')];
    const room = container.clientWidth * 0.82;
    const sticksOut = () =>
      caption.offsetHeight > container.clientHeight * 0.88 ||
      pieces.some(({ offsetWidth }) => offsetWidth > room);
    // Tries 1, 0.95, 0.9 and so on until the caption fits; if it never does, the last size tried,
    // close to the lower limit, stays.
    for (let scale = 1; scale > LEAST_FIT; scale -= 0.05) {
      container.style.setProperty('--napis2-fit', String(scale));
      if (!sticksOut()) break;
    }
  }

  function stop() {
    if (loop) cancelAnimationFrame(loop.frame);
    loop = undefined;
    container.dataset.napis2Running = '0';
    render(nothing, container);
  }

  function apply(state: Partial<Napis2State>) {
    // Remembered before the visibility check, so a state that arrives while the page is hidden
    // appears when it returns.
    last = { ...defaultNapis2(), ...state };
    const { visible, text, fontIndex, position, model } = last;
    container.hidden = !visible || text.trim() === '';
    if (container.hidden || document.hidden) return stop();
    const look = {
      '--napis2-size': last.fontSize,
      '--napis2-txt': last.color,
      '--napis2-font': NAPIS2_FONTS[clamp(fontIndex, 0, NAPIS2_FONTS.length - 1)]?.family,
      '--sp-amp': last.spAmp,
      '--sp-speed': last.spSpeed,
      '--sp-stagger': last.spStagger,
    };
    for (const [name, value] of Object.entries(look)) container.style.setProperty(name, String(value));
    const caption = model === 'splitting' ? perCharacter(last) : layered(last);
    render(html`<div class="napis2-tv pos-${position}">${caption}</div>`, container);
    // Has to follow the render, because it measures the elements just placed.
    fitScreen();
    // A running loop is kept, so the movement doesn't jump back to its start with each change.
    loop ??= { frame: requestAnimationFrame(move), started: performance.now(), drawn: 0 };
    container.dataset.napis2Running = '1';
  }

  const { signal } = listeners;
  // One handler serves both directions: apply stops on a hidden page and draws again on a visible
  // one.
  document.addEventListener('visibilitychange', () => apply(last), { signal });
  addEventListener('pagehide', stop, { signal });
  // Krój, który dopiero się wczytał, ma inną szerokość.
  document.fonts.addEventListener('loadingdone', fitScreen, { signal });
  apply(last);
  return {
    apply,
    destroy() {
      // Listeners go first, so no later page event can draw the caption again.
      listeners.abort();
      stop();
    },
  };
}
