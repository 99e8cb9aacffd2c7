/** Perkusja i szmery: każda funkcja daje jedno uderzenie o danej sile. */
import { midiKey, struck } from './sampled.ts';
import { fade, filter, noise, type Recording, render, type Sound, sine } from './synth.ts';

export type Drum = (force: number) => Sound | Recording;

export const kick = struck(36, 0.5, -18);
export const snare = struck(38, 0.5, -25);
export const hat = struck(42, 0.2, -32);
export const openHat = struck(46, 0.5, -27);
export const crash = struck(49, 2.6, -19);
export const ride = struck(51, 1.2, -30);

export const shaker: Drum = (force) => {
  const [high, steeper] = [filter(), filter()];
  return render(0.11, (t) => {
    const hiss = steeper(high(noise(), 5200).high, 5200).high;
    return hiss * Math.min(1, t / 0.022) * fade(t, 0.11) * force * 0.32;
  });
};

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

const TIMPANI = 47;
export const timpani = (frequency: number) => struck(midiKey(frequency), 1.9, -15, TIMPANI);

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
