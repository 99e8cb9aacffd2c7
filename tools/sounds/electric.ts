/** Instrumenty na prąd, po których poznaje się dekadę: od gitary z tremolo po basy z komputera. */
import type { Drum } from './drums.ts';
import { plucked, type Voice } from './instruments.ts';
import { cents, chance, fade, filter, held, noise, RATE, render, saw, sine } from './synth.ts';

/** Piły przez filtr z rezonansem; z `hollow` robi się z nich prostokąt. */
function analog(options: {
  voices?: number;
  detune?: number;
  hollow?: boolean;
  attack?: number;
  release?: number;
  ring?: number;
  vibrato?: number;
  q?: number;
  cutoff: (frequency: number, t: number) => number;
}): Voice {
  const { voices = 1, detune = 0, attack = 0.004, release = 0.07, ring = 60, vibrato = 0 } = options;
  return (frequency, seconds, force) => {
    const waves = Array.from({ length: voices }, (_, i) => ({
      wave: options.hollow ? square() : saw(),
      tune: voices > 1 ? cents(detune * ((2 * i) / (voices - 1) - 1) + chance.spread(1)) : 1,
    }));
    const tone = filter();
    return render(seconds + release * 1.4, (t) => {
      const bend = 1 + (vibrato / 100) * Math.min(1, t / 0.3) * sine(5.8 * t);
      let value = 0;
      for (const { wave, tune } of waves) value += wave(frequency * tune * bend);
      const shaped = tone(value / Math.sqrt(voices), options.cutoff(frequency, t), options.q).low;
      return shaped * fade(t, ring) * held(t, seconds, attack, release) * force * 0.4;
    });
  };
}

/** Prostokąt o zboczach zaokrąglonych na tyle, żeby nie zgrzytał. */
function square(): (frequency: number) => number {
  let turns = 0;
  return (frequency) => {
    turns += frequency / RATE;
    return Math.tanh((sine(turns) * 4000) / frequency);
  };
}

export const comboOrgan = analog({ voices: 2, detune: 3, hollow: true, vibrato: 0.9, cutoff: () => 3200 });
export const clavinet = analog({
  hollow: true,
  ring: 0.9,
  q: 3,
  cutoff: (_, t) => 900 + 3800 * fade(t, 0.4),
});
export const synthBass = analog({ q: 2, cutoff: (pitch, t) => pitch * 3 + 2200 * fade(t, 0.35) });
export const synthBrass = analog({
  voices: 3,
  detune: 12,
  attack: 0.015,
  release: 0.18,
  q: 1.3,
  cutoff: (pitch, t) => pitch * 2 + 5200 * Math.min(1, t / 0.05) * (0.45 + 0.55 * fade(t, 1.2)),
});
export const pad = analog({ voices: 4, detune: 15, attack: 0.2, release: 0.5, cutoff: () => 2400 });
export const keyboardLead = analog({ voices: 2, detune: 6, hollow: true, vibrato: 0.7, cutoff: () => 7000 });
export const raveLead = analog({
  voices: 3,
  detune: 22,
  q: 2.5,
  cutoff: (_, t) => 2200 + 7000 * fade(t, 0.7),
});
export const supersaw = analog({ voices: 7, detune: 34, release: 0.12, cutoff: () => 11000 });
export const softPluck = analog({
  voices: 2,
  detune: 7,
  hollow: true,
  ring: 1.1,
  release: 0.2,
  cutoff: (pitch, t) => pitch * 1.3 + 4200 * fade(t, 0.22),
});

/** Bas, którego filtr otwiera się `pace` razy na sekundę. */
export function wobble(pace: number): Voice {
  const cutoff = (_: number, t: number) => 140 + 2800 * sine((pace * t) / 2) ** 4;
  const clean = analog({ voices: 3, detune: 25, q: 4, cutoff });
  return (frequency, seconds, force) => clean(frequency, seconds, force).map((value) => Math.tanh(value * 6));
}

export const subBass: Voice = (frequency, seconds, force) =>
  render(seconds + 0.1, (t) => {
    const turns = frequency * (t + 0.012 * (1 - fade(t, 0.12)));
    return Math.tanh(sine(turns) * 2.2) * fade(t, 5) * held(t, seconds, 0.003, 0.06) * force;
  });

/** Organy z dyskoteki: suche, z uderzeniem na początku. */
export const organBass: Voice = (frequency, seconds, force) =>
  render(seconds + 0.06, (t) => {
    const pipe = (order: number) => sine(order * frequency * t);
    const pipes = pipe(1) + 0.9 * pipe(2) + 0.6 * pipe(3) + 0.5 * pipe(4) + 1.2 * pipe(6) * fade(t, 0.12);
    return Math.tanh(pipes * 0.7) * held(t, seconds, 0.002, 0.05) * force;
  });

const string = plucked({ ring: 3.2, tone: 0.55, body: 0.6 });

/** Gitara przez lampowy wzmacniacz z tremolo. */
export const twang: Voice = (frequency, seconds, force) =>
  string(frequency, seconds, 1).map(
    (value, i) => Math.tanh(value * 7) * (0.75 + 0.25 * sine((7 * i) / RATE + 0.25)) * force,
  );

/** Przesterowany wzmacniacz; z `power` warczą w nim naraz pryma i kwinta. */
const driven =
  (power: boolean): Voice =>
  (frequency, seconds, force) => {
    const cabinet = filter();
    const fifth = power ? string(frequency * 1.5, seconds, 1) : undefined;
    return string(frequency, seconds, 1).map((value, i) => {
      const loud = Math.tanh((value + (fifth?.[i] ?? 0)) * 14);
      return cabinet(loud, 4800).low * held(i / RATE, seconds, 0.002, 0.08) * force;
    });
  };
export const leadGuitar = driven(false);
export const powerChord = driven(true);

export const wahGuitar: Voice = (frequency, seconds, force) => {
  const pedal = filter();
  return string(frequency, seconds, 1).map((value, i) => {
    const open = Math.sin(Math.PI * Math.min(1, i / RATE / (seconds + 0.08))) ** 2;
    return pedal(Math.tanh(value * 6), 420 + 1700 * open, 4).band * force;
  });
};

/** Samogłoska z dwóch formantów; `scoop` to podjazd do dźwięku w centach. */
function vowel(first: number, second: number, attack: number, scoop: number): Voice {
  return (frequency, seconds, force) => {
    const cords = saw();
    const [low, high, chest] = [filter(), filter(), filter()];
    const pace = 5.2 + chance.spread(0.5);
    return render(seconds + attack * 2 + 0.03, (t) => {
      const buzz = cords(frequency * cents(14 * sine(pace * t) - scoop * fade(t, 0.2))) + noise() * 0.05;
      const mouth = low(buzz, first, 4).band + 0.7 * high(buzz, second, 6).band + 0.2 * chest(buzz, 500).low;
      return mouth * held(t, seconds, attack, attack + 0.02) * force;
    });
  };
}

export const choir = vowel(650, 1080, 0.12, 20);
export const vocalChop = vowel(850, 1900, 0.008, 250);

export const danceKick: Drum = (force) =>
  render(0.3, (t) => {
    const turns = 52 * t + (260 * (1 - Math.exp(-t * 55))) / 55;
    return Math.tanh(sine(turns) * 2.5 * fade(t, 0.6)) * held(t, 0.18, 0.0006, 0.1) * force;
  });

/** Werbel z pogłosem uciętym bramką. */
export const gatedSnare: Drum = (force) => {
  const [low, high] = [filter(), filter()];
  return render(0.33, (t) => {
    const wash = low(high(noise(), 280).high, 6000).low * (0.5 + 0.5 * fade(t, 0.2));
    const skin = sine(170 * t + 1.5 * (1 - fade(t, 0.1))) * fade(t, 0.3);
    return (wash + skin) * held(t, 0.27, 0.001, 0.04) * force * 0.6;
  });
};

export const synthTom =
  (pitch: number): Drum =>
  (force) =>
    render(0.45, (t) => {
      const skin = sine(pitch * (t + 0.11 * (1 - fade(t, 0.6))));
      return (skin * fade(t, 0.6) + noise() * 0.3 * fade(t, 0.15)) * held(t, 0.35, 0.001, 0.08) * force;
    });

export const tambourine: Drum = (force) => {
  const [first, second] = [filter(), filter()];
  return render(0.2, (t) => {
    const jingles = noise() * (0.7 + 0.3 * sine(55 * t));
    return (first(jingles, 6800, 9).band + second(jingles, 9700, 9).band) * fade(t, 0.25) * force;
  });
};
