import './aiming-pad.css';
import { html, nothing, render } from 'lit';
import { cellName, LETTERS } from '../../../../ui/common/ships-board.ts';
import {
  cellFromPoint,
  type PadCell,
  type PadSample,
  padSize,
  pickFromCollection,
  SAMPLE_MEMORY_MS,
} from '../../common/pad-aim.ts';
import { seaBoard } from './sea.ts';

export interface PadOptions {
  /** Pad wypełnia go w całości, więc wysokość daje mu strona. */
  host: HTMLElement | null | undefined;
  getSize?(): number;
  isShot?(r: number, c: number): { hit: boolean } | null | undefined;
  onAim?(r: number, c: number): void;
  onFire?(r: number, c: number): void;
  /** Gest skończył się bez strzału. */
  onIdle?(): void;
  showLabels?: boolean;
}

export interface Pad {
  refresh(): void;
  destroy(): void;
}

/** Palec jest celownikiem: przesuwany celuje, oderwany strzela. */
function create({ host, getSize, isShot, onAim, onFire, onIdle, showLabels = false }: PadOptions): Pad {
  if (!host) return { refresh() {}, destroy() {} };
  const pad = host;
  const listeners = new AbortController();
  const size = () => padSize(getSize?.() ?? 8);
  let sticky: PadCell | undefined;
  let samples: PadSample[] = [];
  let pointing = false;
  let reported = '';

  function cell(r: number, c: number) {
    const shot = isShot?.(r, c);
    const aimed = sticky?.r === r && sticky.c === c;
    return { look: `${shot ? (shot.hit ? 'hit' : 'miss') : ''} ${aimed ? 'aimed' : ''}` };
  }

  function paint() {
    if (listeners.signal.aborted) return;
    const board = seaBoard({
      size: size(),
      labels: showLabels,
      cell,
      aim: { row: sticky?.r, col: sticky?.c },
    });
    render(
      html`
        <p class="ships-pad-hint muted">Przytrzymaj i przesuń — puszczasz = strzał</p>
        <div class="ships-pad-area">${board}</div>
        <p class="ships-pad-target">Cel: ${sticky ? cellName(sticky.r, sticky.c) : '—'}</p>`,
      pad,
    );
  }

  function follow(event: PointerEvent) {
    if (!pointing) return;
    const water = pad.querySelector('.sea-water')?.getBoundingClientRect();
    const found = cellFromPoint({ x: event.clientX, y: event.clientY }, water, size(), sticky);
    if (!found) return;
    event.preventDefault();
    const time = performance.now();
    sticky = found;
    samples = [...samples.filter((sample) => time - sample.time <= SAMPLE_MEMORY_MS), { ...found, time }];
    if (reported === `${found.r}_${found.c}`) return;
    reported = `${found.r}_${found.c}`;
    paint();
    onAim?.(found.r, found.c);
  }

  function press(event: PointerEvent) {
    if (event.pointerType === 'mouse' && event.button !== 0) return;
    pointing = true;
    samples = [];
    reported = '';
    try {
      pad.setPointerCapture(event.pointerId);
    } catch {
      // Bez przechwycenia pad działa, dopóki palec jest nad nim.
    }
    follow(event);
  }

  function release(event: PointerEvent) {
    if (!pointing) return;
    pointing = false;
    sticky = pickFromCollection(samples, performance.now()) ?? sticky;
    samples = [];
    paint();
    if (!sticky || isShot?.(sticky.r, sticky.c)) {
      onIdle?.();
      return;
    }
    event.preventDefault();
    onFire?.(sticky.r, sticky.c);
  }

  function cancel() {
    pointing = false;
    samples = [];
    sticky = undefined;
    paint();
    onIdle?.();
  }

  const { signal } = listeners;
  pad.classList.add('ships-pad');
  pad.addEventListener('pointerdown', press, { signal });
  pad.addEventListener('pointermove', follow, { signal });
  pad.addEventListener('pointerup', release, { signal });
  pad.addEventListener('pointercancel', cancel, { signal });
  paint();
  return {
    refresh: paint,
    destroy() {
      listeners.abort();
      render(nothing, pad);
    },
  };
}

export const TramvelaShipsPadAim = { create, LETTERS };
