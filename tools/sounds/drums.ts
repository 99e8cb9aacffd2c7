/** Perkusja i szmery: każda funkcja daje jedno uderzenie o danej sile. */
import { chance, fade, filter, noise, render, type Sound, sine } from './synth.ts';

export type Drum = (force: number) => Sound;

export const kick: Drum = (force) =>
  render(0.32, (t) => {
    const turns = 48 * t + (95 * (1 - Math.exp(-t * 38))) / 38;
    return Math.tanh(sine(turns) * 1.4) * fade(t, 0.42) * Math.min(1, t / 0.001) * force * 0.85;
  });

function brushed(options: { body: number; cutoff: number; length: number; level: number }): Drum {
  return (force) => {
    const low = filter();
    const high = filter();
    return render(options.length, (t) => {
      const wires = low(high(noise(), 900).high, options.cutoff * (0.6 + 0.4 * force)).low;
      const skin = (sine(186 * t) + 0.6 * sine(331 * t)) * options.body * fade(t, 0.13);
      return (wires * fade(t, options.length) + skin) * Math.min(1, t / 0.002) * force * options.level;
    });
  };
}

export const snare = brushed({ body: 0.55, cutoff: 8500, length: 0.26, level: 0.5 });

function shaken(options: { from: number; attack: number; length: number; level: number }): Drum {
  return (force) => {
    const high = filter();
    const steeper = filter();
    return render(options.length, (t) => {
      const hiss = steeper(high(noise(), options.from).high, options.from).high;
      return hiss * Math.min(1, t / options.attack) * fade(t, options.length) * force * options.level;
    });
  };
}

export const hat = shaken({ from: 7200, attack: 0.001, length: 0.09, level: 0.4 });
export const openHat = shaken({ from: 6600, attack: 0.001, length: 0.34, level: 0.34 });
export const shaker = shaken({ from: 5200, attack: 0.022, length: 0.11, level: 0.32 });

/** Talerz: szum przeplatany nieharmonicznymi tonami metalu. */
function cymbal(length: number, level: number): Drum {
  return (force) => {
    const tones = Array.from({ length: 14 }, () => 2600 + chance.next() * 7400);
    const high = filter();
    return render(length, (t) => {
      let metal = 0;
      for (const tone of tones) metal += sine(tone * t + 0.4 * sine(tone * 0.713 * t));
      const wash = high(noise() * 1.1 + metal * 0.16, 2800 + 2600 * Math.min(1, t)).high;
      return wash * (0.45 * fade(t, 0.35) + 0.55 * fade(t, length)) * Math.min(1, t / 0.002) * force * level;
    });
  };
}

export const crash = cymbal(2.6, 0.34);
export const ride = cymbal(0.55, 0.14);

/** Talerz od tyłu: napięcie, które rośnie i urywa się na akcencie. */
export const swell =
  (seconds: number): Drum =>
  (force) => {
    const high = filter();
    const low = filter();
    return render(seconds, (t) => {
      const rise = (t / seconds) ** 2.6;
      const air = low(high(noise(), 500 + 2600 * rise).high, 1800 + 8500 * rise).low;
      return air * rise * Math.min(1, (seconds - t) / 0.02) * force * 0.32;
    });
  };

export const clap: Drum = (force) => {
  const body = filter();
  const air = filter();
  return render(0.28, (t) => {
    const hands = t < 0.03 ? fade(t % 0.0105, 0.022) : fade(t - 0.03, 0.2) * 0.85;
    const value = noise();
    return (body(value, 1350, 1.6).band + air(value, 2600).high * 0.25) * hands * force * 0.6;
  });
};

export const snap: Drum = (force) => {
  const body = filter();
  const ping = filter();
  return render(0.16, (t) => {
    const value = noise();
    const first = t < 0.012 ? 0.25 * fade(t, 0.02) : fade(t - 0.012, 0.09);
    return (body(value, 2150, 3).band + ping(value, 1150, 4).band * 0.5) * first * force * 0.9;
  });
};

/** Stuk zegara: drewniana skrzynka, raz wyżej, raz niżej. */
export const clockwork =
  (pitch: number): Drum =>
  (force) => {
    const click = filter();
    return render(0.16, (t) => {
      const wood = sine(pitch * t) * fade(t, 0.075) + 0.5 * sine(pitch * 2.58 * t) * fade(t, 0.03);
      const gear = click(noise(), 3400, 1.2).band * fade(t, 0.016) * 0.7;
      return (wood + gear) * Math.min(1, t / 0.0007) * force * 0.5;
    });
  };

/** Kocioł strojony: błona drga w krotnościach, które ucho składa w jeden ton. */
export const timpani =
  (frequency: number): Drum =>
  (force) => {
    const stick = filter();
    const ratios = [1, 1.5, 1.98, 2.44];
    return render(1.9, (t) => {
      let skin = 0;
      for (const ratio of ratios) skin += (sine(frequency * ratio * t) / ratio ** 1.8) * fade(t, 1.9 / ratio);
      const hit = stick(noise(), 500 + 900 * force).low * fade(t, 0.07) * 0.6;
      return (skin + hit) * Math.min(1, t / 0.003) * force * 0.5;
    });
  };

/** Fala na brzegu: przypływa, rozbija się i odpływa. */
export const wave =
  (seconds: number): Drum =>
  (force) => {
    const low = filter();
    const high = filter();
    return render(seconds, (t) => {
      const x = t / seconds;
      const swellUp = Math.sin(Math.PI * x ** 0.7) ** 2;
      return high(low(noise(), 350 + 2400 * swellUp).low, 160).high * swellUp * force * 0.5;
    });
  };
