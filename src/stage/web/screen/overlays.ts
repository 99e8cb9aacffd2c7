/*
 * Puts one overlay at a time over a visualization and shows or hides the presentation photo. The
 * overlay keeps the host's wanted state apart from the type that is drawn: take only stores the
 * state, and applyLiveOverlay brings the layer in line with it. Hiding leaves the stored state
 * alone, so the same overlay returns on the next apply.
 */
import { html, nothing, render } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { styleMap } from 'lit/directives/style-map.js';
import { byId } from '../../../ui/web/dom.ts';
import {
  isLogoOverlay,
  type LiveOverlayState,
  NO_OVERLAY,
  type PresentationPhoto,
} from '../../common/live-overlay.ts';
import { type Countdown, countdownFace } from './countdown.ts';
import type { LogoUrl } from './frames.ts';
import { clockFace, logoFace, meterFace, part, runClock, runDbmeter, runLogoBouncer } from './gauges.ts';
import type { Stop } from './listening.ts';

/** Nakładka gospodarza; leży tylko na wizualizacjach. */
export interface LiveOverlay {
  take(state: LiveOverlayState): void;
  /** Odliczanie rusza przy tym od nowa; reszta zostaje w biegu, jeśli rodzaj się nie zmienił. */
  applyLiveOverlay(playing: boolean, slide: number, elapsed?: number): void;
  refreshLogo(): void;
  hide(): void;
}

const KNOWN = ['none', 'clock', 'countdown', 'db', 'logo', 'logo-bouncer'];
const PULSE_DELAY_MS = 350;

export function createLiveOverlay(layer: HTMLElement, countdown: Countdown, logoUrl: LogoUrl): LiveOverlay {
  let state = NO_OVERLAY;
  let drawn = 'none';
  let stopEngine: Stop | undefined;

  function face() {
    if (drawn === 'clock') return clockFace('small');
    if (drawn === 'countdown') return countdownFace('big');
    if (drawn === 'db') return meterFace('big', 'Brak mikrofonu');
    if (!isLogoOverlay(drawn)) return nothing;
    const look = { '--dim': state.backdropDim / 100, '--size': `${state.logoSize}%` };
    return html`<div class="backdrop" style=${styleMap(look)}>${logoFace(logoUrl(state.logoUrl))}</div>`;
  }
  // Keyed by type: a new type gets fresh elements, while a redraw of the same type keeps the ones
  // a running engine is working on.
  const draw = () => void render(keyed(drawn, face()), layer);

  function startEngine(): Stop | undefined {
    if (drawn === 'clock') return runClock(layer, true);
    if (drawn === 'db') return runDbmeter(layer);
    if (drawn === 'countdown') return () => countdown.stop(part(layer, 'countdown'));
    if (drawn !== 'logo-bouncer') return undefined;
    const timer = setTimeout(() => {
      // Once the delay is over, the stop that cancelled the timer is replaced by the one that
      // stops the bouncer, so switchTo ends whichever is pending.
      stopEngine = runLogoBouncer(layer);
    }, PULSE_DELAY_MS);
    return () => clearTimeout(timer);
  }

  function switchTo(type: string) {
    // The same type is only redrawn, which picks up a new dim or logo size without restarting the
    // engine. An unknown type leaves the current overlay in place.
    if (type === drawn || !KNOWN.includes(type)) return draw();
    // The old engine stops before the redraw because stopping a countdown still looks up its
    // element in the layer.
    stopEngine?.();
    drawn = type;
    draw();
    stopEngine = startEngine();
  }

  return {
    take(next) {
      state = next;
    },
    applyLiveOverlay(playing, slide, elapsed) {
      switchTo(state.type);
      if (drawn === 'countdown')
        countdown.run(part(layer, 'countdown'), state.countdownMinutes, playing, slide, elapsed);
    },
    refreshLogo: draw,
    hide: () => switchTo('none'),
  };
}

export function applyPrezPhoto({ url, rotation, visible }: PresentationPhoto): void {
  const picture = byId<HTMLImageElement>('prez-photo-img');
  byId('prez-photo-layer').hidden = !visible;
  picture.classList.toggle('sideways', rotation % 180 === 90);
  // A quarter turn swaps width and height: 90 and 270 both leave 90 here, while 0 and 180 leave 0.
  picture.style.rotate = visible ? `${rotation}deg` : '';
  if (!visible) picture.removeAttribute('src');
  else if (picture.getAttribute('src') !== url) picture.src = url;
}
