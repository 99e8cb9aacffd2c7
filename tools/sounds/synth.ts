/** Cegiełki dźwięku: próbki, oscylatory, filtry i obwiednie. */

export const RATE = 48000;

export type Sound = Float32Array;

/** Nagranie w stereo; `early` mówi, o ile sekund przed nutą trzeba je puścić. */
export interface Recording {
  left: Sound;
  right: Sound;
  early: number;
}

/** Los z ziarnem: ten sam utwór brzmi tak samo po każdym wygenerowaniu. */
export const chance = { seed: 1, next: random, spread: (width: number) => (random() * 2 - 1) * width };

function random(): number {
  chance.seed = (chance.seed + 0x6d2b79f5) | 0;
  let x = Math.imul(chance.seed ^ (chance.seed >>> 15), 1 | chance.seed);
  x = (x + Math.imul(x ^ (x >>> 7), 61 | x)) ^ x;
  return ((x ^ (x >>> 14)) >>> 0) / 4294967296;
}

export function render(seconds: number, sample: (t: number) => number): Sound {
  const sound = new Float32Array(Math.ceil(seconds * RATE));
  for (let i = 0; i < sound.length; i++) sound[i] = sample(i / RATE);
  return sound;
}

export const sine = (turns: number) => Math.sin(2 * Math.PI * turns);
export const cents = (value: number) => 2 ** (value / 1200);

/** Zanik, który po `time` sekundach jest o 60 dB cichszy. */
export const fade = (t: number, time: number) => Math.exp((-6.91 * t) / time);

/** Nuta trzymana: łagodny początek, pełny dźwięk przez `length`, potem wybrzmienie. */
export function held(t: number, length: number, attack: number, release: number): number {
  const rise = t < attack ? 0.5 - 0.5 * Math.cos((Math.PI * t) / attack) : 1;
  return t < length ? rise : rise * Math.exp((-5 * (t - length)) / release);
}

/** Piła bez zgrzytu aliasingu (PolyBLEP). */
export function saw(): (frequency: number) => number {
  let phase = random();
  return (frequency) => {
    const step = frequency / RATE;
    phase += step;
    if (phase >= 1) phase -= 1;
    let value = 2 * phase - 1;
    if (phase < step) {
      const x = phase / step;
      value -= x + x - x * x - 1;
    } else if (phase > 1 - step) {
      const x = (phase - 1) / step;
      value -= x * x + x + x + 1;
    }
    return value;
  };
}

/** Filtr stanu: jedno wejście, trzy pasma. `q` 0,7 nie podbija niczego. */
export function filter(): (input: number, cutoff: number, q?: number) => Bands {
  const bands: Bands = { low: 0, band: 0, high: 0 };
  let first = 0;
  let second = 0;
  let tuned = 0;
  let g = 0;
  return (input, cutoff, q = 0.7) => {
    if (cutoff !== tuned) g = Math.tan((Math.PI * Math.min(cutoff, RATE * 0.45)) / RATE);
    tuned = cutoff;
    const k = 1 / q;
    const high = (input - (g + k) * first - second) / (1 + g * (g + k));
    const band = g * high + first;
    const low = g * band + second;
    first = g * high + band;
    second = g * band + low;
    bands.low = low;
    bands.band = band * k;
    bands.high = high;
    return bands;
  };
}

interface Bands {
  low: number;
  band: number;
  high: number;
}

export const noise = () => random() * 2 - 1;

/** Dodaje `source` do `target` od próbki `at`; co wystaje poza koniec, przepada. */
export function mix(target: Sound, source: Sound, at: number, gain: number): void {
  const end = Math.min(source.length, target.length - at);
  for (let i = Math.max(0, -at); i < end; i++) {
    target[at + i] = (target[at + i] ?? 0) + (source[i] ?? 0) * gain;
  }
}
