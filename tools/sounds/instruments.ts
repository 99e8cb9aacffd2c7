/** Instrumenty melodyczne: każdy z wysokości, długości i siły uderzenia robi jeden dźwięk. */
import { cents, chance, fade, filter, held, noise, RATE, render, type Sound, saw, sine } from './synth.ts';

export type Instrument = (frequency: number, seconds: number, force: number) => Sound;

/** Dźwięk sztabki albo dzwonu: krotności, głośności i czasy zaniku kolejnych składowych. */
function struck(bar: {
  ratios: number[];
  levels: number[];
  decays: number[];
  thud: number;
  tremolo?: number;
}): Instrument {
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
  ratios: [0.5, 1, 1.19, 1.5, 2, 2.51, 3.01, 4.17],
  levels: [0.35, 1, 0.45, 0.22, 0.5, 0.2, 0.18, 0.12],
  decays: [4.5, 4, 3, 2.2, 2.4, 1.2, 1, 0.6],
  thud: 0.1,
});

/** Elektryczne pianino: modulacja częstotliwości, jaśniejsza przy mocnym uderzeniu. */
export const electricPiano: Instrument = (frequency, seconds, force) => {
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
function plucked(options: { ring: number; tone: number; body: number }): Instrument {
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

export const guitar = plucked({ ring: 3.2, tone: 0.55, body: 0.6 });
export const harp = plucked({ ring: 4, tone: 0.4, body: 0.25 });
export const pizzicato = plucked({ ring: 0.75, tone: 0.3, body: 0.9 });

/** Kontrabas: pierwsze składowe gasną wolno, wyższe szybko. */
export const bass: Instrument = (frequency, seconds, force) => {
  const finger = filter();
  return render(seconds + 0.15, (t) => {
    let value = 0;
    const pitch = frequency * (t + 0.0006 * (1 - fade(t, 0.14)));
    for (let k = 1; k <= 7; k++) value += (sine(pitch * k) / k ** 1.15) * fade(t, 3.2 / k ** 0.9);
    const touch = t < 0.04 ? finger(noise(), 1200).low * fade(t, 0.04) * 0.5 : 0;
    return Math.tanh((value + touch) * 0.9) * held(t, seconds, 0.006, 0.12) * force * 0.75;
  });
};

/** Kilka rozstrojonych pił naraz; `shape` mówi, jak jasny jest dźwięk w danej chwili. */
function section(options: {
  players: number;
  detune: number;
  attack: number;
  release: number;
  vibrato: number;
  level: number;
  cutoff: (frequency: number, t: number, force: number) => number;
}): Instrument {
  return (frequency, seconds, force) => {
    const players = Array.from({ length: options.players }, (_, i) => ({
      wave: saw(),
      tune: cents(options.detune * ((2 * i) / (options.players - 1) - 1) + chance.spread(1)),
      pace: 5 + chance.spread(0.6),
      phase: chance.next(),
    }));
    const tone = filter();
    const steeper = filter();
    return render(seconds + options.release * 1.4, (t) => {
      const depth = options.vibrato * Math.min(1, Math.max(0, (t - 0.18) / 0.4));
      let value = 0;
      for (const player of players) {
        const bend = 1 + (depth * sine(player.pace * t + player.phase)) / 100;
        value += player.wave(frequency * player.tune * bend);
      }
      const cutoff = options.cutoff(frequency, t, force);
      const soft = steeper(tone(value / Math.sqrt(options.players), cutoff).low, cutoff * 1.6).low;
      return soft * held(t, seconds, options.attack, options.release) * force * options.level;
    });
  };
}

export const strings = section({
  players: 6,
  detune: 11,
  attack: 0.22,
  release: 0.55,
  vibrato: 0.35,
  level: 0.42,
  cutoff: (frequency, t, force) => 700 + frequency * 1.6 + 1500 * force * Math.min(1, t / 0.5),
});

export const quickStrings = section({
  players: 5,
  detune: 9,
  attack: 0.02,
  release: 0.18,
  vibrato: 0.2,
  level: 0.45,
  cutoff: (frequency, t, force) => 900 + frequency * 1.5 + 3200 * force * fade(t, 0.9),
});

/** Blacha: ton otwiera się razem z zadęciem, stąd jej „wa". */
export const brass = section({
  players: 3,
  detune: 6,
  attack: 0.035,
  release: 0.16,
  vibrato: 0.3,
  level: 0.5,
  cutoff: (frequency, t, force) => {
    const breath = Math.min(1, t / 0.07) * (0.62 + 0.38 * fade(t, 1.2));
    return frequency * (1.1 + 5.5 * force * breath) + 350;
  },
});

/** Akordeon: dwa stroiki odrobinę obok siebie dudnią jak na weselu. */
export const accordion: Instrument = (frequency, seconds, force) => {
  const reeds = [-4, 5, -1200].map((shift) => ({
    base: saw(),
    octave: saw(),
    pitch: frequency * cents(shift),
    level: shift < -1000 ? 0.35 : 1,
  }));
  const tone = filter();
  const box = filter();
  return render(seconds + 0.1, (t) => {
    let value = 0;
    for (const { base, octave, pitch, level } of reeds) {
      value += (base(pitch) - 0.55 * octave(pitch * 2)) * level;
    }
    const air = 0.92 + 0.08 * sine(4.6 * t);
    const open = tone(value, 1500 + 2600 * force).low;
    return (open + box(open, 900, 0.9).band * 0.4) * air * held(t, seconds, 0.028, 0.07) * force * 0.26;
  });
};

/** Organy kościelne: piszczałki w oktawach i kwintach, z cichym zadęciem na początku. */
export const organ: Instrument = (frequency, seconds, force) => {
  const levels = [1, 0.6, 0.22, 0.3, 0, 0.1, 0, 0.1];
  const pipes = [{ pitch: frequency / 2, level: 0.5 }].concat(
    levels.map((level, i) => ({ pitch: frequency * (i + 1) * cents(chance.spread(2.5)), level })),
  );
  const chiff = filter();
  return render(seconds + 0.25, (t) => {
    let value = 0;
    for (const pipe of pipes) value += sine(pipe.pitch * t) * pipe.level;
    const breath = t < 0.08 ? chiff(noise(), frequency * 3, 3).band * 0.25 * fade(t, 0.08) : 0;
    return (value + breath) * held(t, seconds, 0.05, 0.2) * force * 0.28;
  });
};

/** Klarnet: same nieparzyste składowe i trochę powietrza. */
export const clarinet: Instrument = (frequency, seconds, force) => {
  const air = filter();
  return render(seconds + 0.12, (t) => {
    const sway = (0.0011 * Math.min(1, Math.max(0, (t - 0.2) / 0.3)) * sine(5.1 * t) * frequency) / 5.1;
    const scoop = 0.0005 * frequency * fade(t, 0.2);
    let value = 0;
    for (let k = 1; k <= 11 && k * frequency < 14000; k += 2) {
      value += (sine((frequency * t + sway + scoop) * k) / k ** (2.1 - 0.7 * force)) * (k === 1 ? 1 : 0.9);
      value += (sine((frequency * t + sway) * (k + 1)) / (k + 1) ** 2) * 0.12;
    }
    const breath = air(noise(), frequency * 2.5, 1).band * 0.02;
    return (value + breath) * held(t, seconds, 0.03, 0.08) * force * 0.5;
  });
};
