/*
 * Draws a clock, a sound level meter and a logo that scales with the bass, and keeps them moving.
 * The lit templates only lay down elements with agreed class names; the run functions find those
 * classes in the container, so the markup has to be rendered before its engine starts. Each engine
 * hands back a Stop. The meter and the logo take their sound from withSound and reveal their
 * hidden notice when no microphone comes.
 */
import { html, type TemplateResult } from 'lit';
import { barPercent, createLevelMeter, fmtDb } from '../../../ui/common/sound-level.ts';
import { createPulse, readBassLevel } from '../../common/bass-pulse.ts';
import { everyFrame, type Stop, withSound } from './listening.ts';

/** Zegar, decybelomierz i pulsujące logo: jako slajd (`big`) albo z brzegu wizualizacji (`small`). */
export type Form = 'big' | 'small';

const UPDATE_MS = 100;
/** Tyle miernik dochodzi od ciszy do poziomu sali; wcześniejszy odczyt stałby minutę jako MIN. */
const SETTLE_MS = 700;
const HISTORY_MS = 60_000;

export const part = (container: Element, name: string) => container.querySelector(`.${name}`) as HTMLElement;

export const clockFace = (form: Form) =>
  html`<div class="clock ${form}"><span class="clock-time">00:00</span></div>`;

export function runClock(container: Element, showSeconds: boolean): Stop {
  const period = showSeconds ? 1000 : 60_000;
  let timer: number;
  (function tick() {
    part(container, 'clock-time').textContent = new Date().toLocaleTimeString('pl-PL', {
      hour: '2-digit',
      minute: '2-digit',
      second: showSeconds ? '2-digit' : undefined,
    });
    // Waits only for the rest of the current period, so ticks stay on the boundary and delays do
    // not add up: with seconds shown and 250 ms of the second gone, the next tick is due in 750
    // ms.
    timer = window.setTimeout(tick, period - (Date.now() % period));
  })();
  return () => clearTimeout(timer);
}

export const meterFace = (form: Form, note: string) => html`
  <div class="meter ${form}">
    <span class="db-max">MAX --</span><span class="db-value">-- dB</span><span class="db-min">MIN --</span>
    <div class="db-bar-wrap"><div class="db-bar"></div></div>
    <p class="db-no-mic" hidden>${note}</p>
  </div>`;

export function runDbmeter(container: Element): Stop {
  function measure(source: AudioNode) {
    const analyser = new AnalyserNode(source.context, { fftSize: 2048, smoothingTimeConstant: 0 });
    source.connect(analyser);
    const samples = new Float32Array(analyser.fftSize);
    const levelOf = createLevelMeter(source.context.sampleRate);
    let history: { level: number; at: number }[] = [];
    let shownAt = 0;
    const settledAt = performance.now() + SETTLE_MS;
    return everyFrame((now) => {
      analyser.getFloatTimeDomainData(samples);
      // The level is computed on each frame, even when nothing is redrawn; only the display below
      // is held to one update per 100 ms.
      const level = levelOf(samples);
      if (now - shownAt < UPDATE_MS) return;
      shownAt = now;
      part(container, 'db-value').textContent = fmtDb(level);
      part(container, 'db-bar').style.width = `${barPercent(level)}%`;
      if (now < settledAt) return;
      // Readings older than a minute drop out, so MIN and MAX cover a sliding window. The current
      // reading is already in the list, so Math.min and Math.max never get an empty one, which
      // would give Infinity.
      history = [...history.filter(({ at }) => at >= now - HISTORY_MS), { level, at: now }];
      const levels = history.map((entry) => entry.level);
      part(container, 'db-min').textContent = `MIN ${fmtDb(Math.min(...levels))}`;
      part(container, 'db-max').textContent = `MAX ${fmtDb(Math.max(...levels))}`;
    });
  }
  part(container, 'db-no-mic').hidden = true;
  return withSound(measure, () => part(container, 'db-no-mic').removeAttribute('hidden'));
}

export const NO_MICROPHONE = html`<b>Brak mikrofonu</b>`;

export const logoFace = (src: string, note: TemplateResult = NO_MICROPHONE) => html`
  <div class="logo">
    <img class="logo-img" alt="Logo" src=${src}>
    <p class="notice logo-no-mic" hidden>${note}</p>
  </div>`;

function createBeatAnalyser(source: AudioNode): AnalyserNode {
  const { context } = source;
  const analyser = new AnalyserNode(context, {
    fftSize: 2048,
    smoothingTimeConstant: 0.35,
    minDecibels: -90,
    maxDecibels: -10,
  });
  // Turns decibels into an amplitude factor: 10 ** (12 / 20) is about 3.98. In the byte spectrum,
  // -90 dB and below then reads 0, and -10 dB and above reads 255.
  source.connect(new GainNode(context, { gain: 10 ** (12 / 20) })).connect(analyser);
  return analyser;
}

export function runLogoBouncer(container: Element): Stop {
  const logo = part(container, 'logo-img');
  function bounce(source: AudioNode) {
    const analyser = createBeatAnalyser(source);
    const spectrum = new Uint8Array(analyser.frequencyBinCount);
    const pulse = createPulse();
    return everyFrame((now) => {
      analyser.getByteFrequencyData(spectrum);
      logo.style.transform = `scale(${pulse(readBassLevel(spectrum, source.context.sampleRate), now).toFixed(3)})`;
    });
  }
  part(container, 'logo-no-mic').hidden = true;
  return withSound(bounce, () => part(container, 'logo-no-mic').removeAttribute('hidden'));
}
