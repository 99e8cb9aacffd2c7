/** Odgłosy do samplera, których nie da się zapisać nutami. */
import type { Drum } from '../drums.ts';
import { cents, chance, fade, filter, held, mix, noise, RATE, render, saw, sine } from '../synth.ts';

/** Ton, którego wysokość płynie; faza się sumuje, więc nic nie pstryka. */
function glide(): (frequency: number) => number {
  // Phase is counted in turns and moves on once per call, so the returned function must be called
  // exactly once per sample. An extra call would raise the pitch.
  let turns = 0;
  return (frequency) => {
    turns += frequency / RATE;
    return sine(turns);
  };
}

/** Kilkanaście osób, każda z własnym tempem i własnymi dłońmi; milkną po kolei. */
export const applause =
  (seconds: number): Drum =>
  () => {
    const crowd = new Float32Array(seconds * RATE);
    for (let person = 0; person < 18; person++) {
      const hands = 800 + chance.next() * 1900;
      const pace = 0.19 + chance.next() * 0.12;
      // With draws from 0 to 1, a 4 s applause loses its people between 2.4 s and 3.8 s, so it
      // thins out before the buffer ends.
      const until = seconds * (0.6 + 0.35 * chance.next());
      const near = 0.3 + 0.7 * chance.next() ** 2;
      for (let at = chance.next() * 0.4; at < until; at += pace * (1 + chance.spread(0.12))) {
        const palm = filter();
        const pitch = hands * (1 + chance.spread(0.12));
        const clap = render(0.06, (t) => palm(noise(), pitch, 1.8).band * fade(t, 0.055));
        // Claps keep their full weight until 0.7 s before this person stops, then sink towards 0.3
        // of it.
        mix(crowd, clap, Math.round(at * RATE), near * Math.min(1, 0.3 + until - at));
      }
    }
    return crowd;
  };

/** Gwizd na palcach: w górę i z powrotem. */
export const whistle: Drum = (force) => {
  const lips = glide();
  const pitch = 1700 + chance.next() * 500;
  return render(0.9, (t) => {
    // The arch goes from 0 to 1 and back over exactly the rendered 0.9 s. Rendering longer without
    // changing the divisor would make it negative, and the fractional powers below would give NaN.
    const arch = Math.sin((Math.PI * t) / 0.9);
    return (lips(pitch + 900 * arch ** 0.6) + noise() * 0.06) * arch ** 0.5 * force * 0.1;
  });
};

/** Cztery półtony w dół z tłumikiem; ostatni trzęsie się i opada. */
export const sadTrombone: Drum = () => {
  const [lips, mute, bore] = [saw(), filter(), filter()];
  return render(3.4, (t) => {
    // Notes start every 0.52 s, and the cap at 3 lets the fourth ring on. At t = 2 the step is 3
    // and since is 0.44.
    const step = Math.min(3, Math.floor(t / 0.52));
    const since = t - step * 0.52;
    const last = step === 3;
    const shake = last ? sine(5.5 * since) * Math.min(1, since / 0.4) : 0;
    const droop = last ? 110 * Math.max(0, since - 1.1) : 0;
    const buzz = lips(293.7 * cents(-100 * step - 70 * fade(since, 0.3) + 35 * shake - droop));
    // On the first three notes the mute opens and closes again. On the last one the 0.5 stops the
    // sine at its peak, so the mute stays open and only wobbles with the vibrato.
    const open = Math.sin(Math.PI * Math.min(last ? 0.5 : 1, since / 0.52)) ** 2 * (1 + 0.35 * shake);
    const muted = bore(mute(buzz, 380 + 1000 * open, 3).low, 2800).low;
    return muted * held(since, last ? 1.55 : 0.42, 0.03, last ? 0.25 : 0.08) * 0.4;
  });
};

/** Kilka pił tuż obok siebie, przesterowanych: brzęczyk albo trąbka na gaz. */
function horn(pitches: number[], seconds: number, scoop: number, cutoff: number): Drum {
  return () => {
    // The oscillators are made inside the drum, so a new hit does not inherit the phase of the
    // previous one.
    const reeds = pitches.map((pitch) => ({ pitch, wave: saw() }));
    const bell = filter();
    return render(seconds + 0.1, (t) => {
      let value = 0;
      for (const { pitch, wave } of reeds) value += wave(pitch * cents(-scoop * fade(t, 0.2)));
      // Saturation keeps the sum between -1 and 1 before the filter, however many reeds are added.
      return bell(Math.tanh(value * 1.5), cutoff, 1.5).low * held(t, seconds, 0.008, 0.05) * 0.4;
    });
  };
}

export const buzzer = (seconds: number) => horn([104, 110, 156, 208, 311], seconds, 0, 4200);
export const airHorn = (seconds: number) => horn([466, 470, 587], seconds, 260, 4200);

export const gong: Drum = () => {
  // Mode 0 sounds near 82 Hz with level 1, while mode 10 sounds near 660 Hz with level 0.25 and
  // needs 0.104 s to bloom. The blooms must stay above zero, because t / bloom at t = 0 would
  // otherwise be NaN.
  const modes = Array.from({ length: 40 }, (_, i) => ({
    pitch: 82 * (1 + i * 0.43) ** 1.25 * (1 + chance.spread(0.03)),
    level: 1 / (1 + i * 0.3),
    // Wysokie składowe gongu rozkwitają dopiero po uderzeniu.
    bloom: 0.004 + i * 0.01,
  }));
  return render(5, (t) => {
    let value = 0;
    for (const { pitch, level, bloom } of modes) value += sine(pitch * t) * level * Math.min(1, t / bloom);
    return value * fade(t, 8) * 0.15;
  });
};

export const cricket =
  (pitch: number): Drum =>
  (force) =>
    render(0.14, (t) => sine(pitch * t) * Math.max(0, sine(t / 0.035)) * force * 0.3);

export const spring: Drum = () => {
  const [coil, mouth] = [saw(), filter()];
  return render(1.2, (t) => {
    const swing = sine(13 * t) * fade(t, 2.4);
    const buzz = coil((95 + 130 * Math.min(1, t / 0.35)) * (1 + 0.22 * swing));
    return mouth(buzz, 900 + 600 * swing, 5).low * fade(t, 2) * held(t, 1, 0.003, 0.15) * 0.4;
  });
};

/** Płyta szarpnięta w tył i w przód, aż igła wyskoczy z rowka. */
export const scratch: Drum = () => {
  const [groove, needle] = [saw(), filter()];
  return render(0.62, (t) => {
    // The two pulls last 0.16 s and 0.46 s, which together fill the 0.62 s. Speed is zero where
    // they meet, and Math.abs keeps the square root below from receiving a negative number.
    const speed = Math.abs(
      t < 0.16 ? Math.sin((Math.PI * t) / 0.16) * 0.6 : Math.sin((Math.PI * (t - 0.16)) / 0.46),
    );
    const music = groove(60 + 900 * speed * (1 + noise() * 0.5)) + noise() * 0.6;
    return needle(music, 350 + 2600 * speed, 2).band * Math.sqrt(speed);
  });
};

export const bleep: Drum = () => render(0.95, (t) => sine(1000 * t) * held(t, 0.9, 0.004, 0.02) * 0.3);

export const siren: Drum = () => {
  const wail = glide();
  // The pitch swings between 640 and 1320 Hz about every 1.2 s, starting at the bottom.
  return render(
    3.6,
    (t) => Math.tanh(wail(980 - 340 * Math.cos(t * 5.2)) * 2.5) * held(t, 3.2, 0.03, 0.3) * 0.3,
  );
};

export const glass: Drum = (force) =>
  render(1.6, (t) => {
    // Two tones 4 Hz apart beat four times a second.
    const rim = (sine(1870 * t) + sine(1874 * t)) * fade(t, 1.6) + sine(4630 * t) * fade(t, 0.6);
    return (rim + 0.5 * sine(8350 * t) * fade(t, 0.2)) * Math.min(1, t / 0.0005) * force * 0.2;
  });

export const whoosh: Drum = () => {
  const air = filter();
  return render(1, (t) => {
    // The pass is closest at 0.35 s. It drives both loudness and filter: 0.19 s later near is
    // about 0.37 and the filter has dropped from 3500 to about 1480.
    const near = Math.exp(-(((t - 0.35) / 0.19) ** 2));
    return air(noise(), 300 + 3200 * near, 1.6).band * near;
  });
};
