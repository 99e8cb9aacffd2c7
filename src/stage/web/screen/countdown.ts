/*
 * Counts down on one face at a time, with an alarm tune while it runs and a bell at zero. The
 * running timer and the mark of the slide that reached zero are shared by all the methods. That
 * mark makes run show 0:00 for the same slide until forgetZero clears it.
 */
import { html } from 'lit';
import { minutesAndSeconds } from '../../../core/common/polish.ts';
import { type Form, part } from './gauges.ts';
import { dropSound, musicPlays, playSound } from './sounds.ts';

export const countdownFace = (form: Form) =>
  html`<div class="countdown ${form}"><span class="countdown-time">0:00</span></div>`;

/** Na ekranie biegnie najwyżej jedno odliczanie; nowe zastępuje poprzednie. */
export interface Countdown {
  /** Rusza od pełnego czasu, a bez `playing` tylko go pokazuje. `elapsed` minęło, zanim ekran się wczytał. */
  run(face: Element, minutes: unknown, playing: boolean, slide: number, elapsed?: number): void;
  /** Pełny czas, nawet gdy odliczanie już doszło do zera. */
  reset(face: Element, minutes: unknown): void;
  /**
   * Ignored when another face is counting, so leaving an old slide cannot break the new countdown.
   */
  stop(face: Element): void;
  /** Razem z dzwonem. */
  stopAll(): void;
  forgetZero(): void;
}

/**
 * Missing, zero or unreadable minutes become 3, and anything below 1 becomes 1: 0.2 gives 60 000
 * ms.
 */
const lengthMs = (minutes: unknown) => Math.max(1, Number(minutes) || 3) * 60_000;

/**
 * Seconds are rounded up, so 200 ms left still reads 0:01 and zero appears only at the end.
 */
function show(face: Element, ms: number) {
  const seconds = Math.max(0, Math.ceil(ms / 1000));
  part(face, 'countdown-time').textContent = minutesAndSeconds(seconds);
  face.classList.toggle('countdown-zero', seconds === 0);
}

export function createCountdown(): Countdown {
  let running: { face: Element; timer: number } | undefined;
  let countdownReachedZeroIndex = -1;

  function halt() {
    clearInterval(running?.timer);
    running = undefined;
    dropSound('countdown-alarm');
  }

  function run(face: Element, minutes: unknown, playing: boolean, slide: number, elapsed = 0) {
    if (countdownReachedZeroIndex === slide) return show(face, 0);
    halt();
    const remaining = lengthMs(minutes) - elapsed;
    show(face, remaining);
    if (!playing || remaining <= 0) return;
    if (!musicPlays()) playSound('countdown-alarm', '/uploads/sfx/podziekowanie.mp3', true);
    // Counting to a fixed end keeps late ticks from adding up to a delay.
    const countdownEndTime = Date.now() + remaining;
    const timer = window.setInterval(() => {
      const left = countdownEndTime - Date.now();
      show(face, left);
      if (left > 0) return;
      halt();
      countdownReachedZeroIndex = slide;
      playSound('countdown-bell', '/sfx/undertakers-bell.mp3', false);
    }, 200);
    running = { face, timer };
  }

  return {
    run,
    reset(face, minutes) {
      halt();
      show(face, lengthMs(minutes));
    },
    stop(face) {
      if (running?.face === face) halt();
    },
    stopAll() {
      halt();
      dropSound('countdown-bell');
    },
    forgetZero() {
      countdownReachedZeroIndex = -1;
    },
  };
}
