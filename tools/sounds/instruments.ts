/** Instrumenty melodyczne: każdy z wysokości, długości i siły uderzenia robi jeden dźwięk. */
import { sampled } from './sampled.ts';
import { fade, filter, held, noise, RATE, type Recording, render, type Sound, sine } from './synth.ts';

/** Synteza. */
export type Voice = (frequency: number, seconds: number, force: number) => Sound;
/** `player` to kolejny muzyk w grupie. */
export type Instrument = (
  frequency: number,
  seconds: number,
  force: number,
  player: number,
) => Sound | Recording;

/** Dźwięk sztabki albo dzwonu: krotności, głośności i czasy zaniku kolejnych składowych. */
function struck(bar: {
  ratios: number[];
  levels: number[];
  decays: number[];
  thud: number;
  tremolo?: number;
}): Voice {
  return (frequency, _seconds, force) => {
    const scale = Math.min(2, (440 / frequency) ** 0.4);
    const knock = filter();
    const partials = bar.ratios
      .map((ratio, i) => ({
        pitch: ratio * frequency,
        level: (bar.levels[i] ?? 0) * (ratio > 1.5 ? 0.4 + 0.6 * force : 1),
        decay: (bar.decays[i] ?? 1) * scale,
      }))
      .filter(({ pitch }) => pitch < 16000);
    return render(Math.max(...bar.decays) * scale, (t) => {
      let value = 0;
      for (const partial of partials)
        value += sine(partial.pitch * t) * partial.level * fade(t, partial.decay);
      const shake = 1 - (bar.tremolo ?? 0) * (0.5 - 0.5 * Math.cos(2 * Math.PI * 5.3 * t));
      const thud = t < 0.03 ? knock(noise(), 900).low * bar.thud * fade(t, 0.03) : 0;
      return (value * shake + thud) * force * Math.min(1, t / 0.0015) * 0.5;
    });
  };
}

export const vibraphone = struck({
  ratios: [1, 4, 9.9],
  levels: [1, 0.22, 0.05],
  decays: [3.6, 1.1, 0.25],
  thud: 0.25,
  tremolo: 0.3,
});
export const marimba = struck({
  ratios: [1, 3.93, 9.2],
  levels: [1, 0.25, 0.1],
  decays: [1.1, 0.3, 0.08],
  thud: 0.6,
});
export const glockenspiel = struck({
  ratios: [1, 2.76, 5.4],
  levels: [1, 0.28, 0.12],
  decays: [2.6, 1, 0.4],
  thud: 0.1,
});
export const musicBox = struck({
  ratios: [1, 2, 3, 5.8],
  levels: [1, 0.18, 0.08, 0.14],
  decays: [2.2, 1.4, 0.9, 0.25],
  thud: 0.15,
});
export const bell = struck({
  ratios: [0.5, 1, 1.19, 1.5, 2, 2.51, 3.01, 4.17, 5.43, 6.79, 8.21, 9.9],
  levels: [0.25, 0.7, 0.45, 0.25, 0.8, 0.35, 0.35, 0.3, 0.25, 0.2, 0.14, 0.1],
  decays: [4.5, 4, 3, 2.2, 2.8, 1.6, 1.4, 1, 0.7, 0.5, 0.35, 0.25],
  thud: 0.5,
});

/** Elektryczne pianino: modulacja częstotliwości, jaśniejsza przy mocnym uderzeniu. */
export const electricPiano: Voice = (frequency, seconds, force) => {
  const ring = 4.5 * (220 / frequency) ** 0.35;
  const tine = frequency * 14 < 15000 ? 0.13 * force : 0;
  return render(seconds + 0.35, (t) => {
    const bark = (0.25 + 1.5 * force * force) * fade(t, 1.6);
    const body = sine(frequency * t + (bark * sine(frequency * t)) / (2 * Math.PI));
    const sparkle = tine * fade(t, 0.45) * sine(frequency * 14 * t);
    return (body + sparkle) * fade(t, ring) * held(t, seconds, 0.003, 0.25) * force * 0.5;
  });
};

/** Struna szarpnięta (Karplus i Strong), strojona co do ułamka próbki. */
export function plucked(options: { ring: number; tone: number; body: number }): Voice {
  return (frequency, seconds, force) => {
    const period = RATE / frequency;
    const damping = 0.5 - 0.38 * options.tone;
    const whole = Math.floor(period - damping - 0.2);
    const rest = period - damping - whole;
    const allpass = (1 - rest) / (1 + rest);
    const ring = options.ring * (220 / frequency) ** 0.5;
    const loss = 10 ** ((-3 * period) / (RATE * ring));
    const line = new Float32Array(whole);
    const soften = filter();
    for (let i = 0; i < whole; i++) line[i] = soften(noise(), 900 + 7000 * force * options.tone).low;
    const comb = Math.max(1, Math.round(whole * 0.18));
    const burst = line.map((value, i) => value - (line[(i + whole - comb) % whole] ?? 0));
    line.set(burst);
    const box = filter();
    let at = 0;
    let previous = 0;
    let before = 0;
    let after = 0;
    return render(seconds + 0.3, (t) => {
      const out = line[at] ?? 0;
      const soft = loss * ((1 - damping) * out + damping * previous);
      previous = out;
      after = allpass * (soft - after) + before;
      before = soft;
      line[at] = after;
      at = (at + 1) % whole;
      const wood = box(out, 230, 1.4).band * options.body;
      return (out + wood) * held(t, seconds, 0.001, 0.2) * force * 0.9;
    });
  };
}

/** Z syntezy, bo prawdziwa sekcja skubie struny za miękko, żeby tykać jak zegar. */
export const pizzicato = plucked({ ring: 0.75, tone: 0.3, body: 0.9 });

export const piano = sampled({ program: 0, level: -16, release: 0.15 });
export const guitar = sampled({ program: 25, level: -13, tilt: -1.5, release: 0.2 });
export const harp = sampled({ program: 46, level: -13.5, tilt: -1.5, release: 0.4 });
export const bass = sampled({ program: 32, level: -12.5, release: 0.12 });

export const strings = sampled({ program: 48, level: -15, release: 0.45 });
export const quickStrings = sampled({ program: 48, level: -13.5, release: 0.15 });

const trumpet = sampled({ program: 56, level: -12, release: 0.12 });
const trombone = sampled({ program: 57, level: -12, release: 0.12 });
export const brass: Instrument = (frequency, ...how) =>
  (frequency < 255 ? trombone : trumpet)(frequency, ...how);

export const accordion = sampled({ program: 21, level: -12, release: 0.07 });
export const organ = sampled({ program: 19, level: -12.5, release: 0.3 });
export const clarinet = sampled({ program: 71, level: -9.5, release: 0.08 });
