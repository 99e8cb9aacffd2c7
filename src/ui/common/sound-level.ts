/*
 * Turns raw samples into an A-weighted sound level and formats it as text or as a bar width. Three
 * second-order filter sections are built for the sampling rate, and each sample runs through them
 * in turn. The meter then smooths the squared result and converts it to decibels, keeping its
 * state between calls.
 */
import { clamp } from '../../core/common/numbers.ts';
import { withComma } from '../../core/common/polish.ts';

/** Poziom dźwięku w dB(A) ze stałą czasową „fast” (IEC 61672). */

export interface Section {
  b0: number;
  b1: number;
  b2: number;
  a1: number;
  a2: number;
}

/** Współczynniki przy s², s i 1. */
type Analogue = readonly [number, number, number];

/**
 * Added to the decibels of the mean square, so a mean square of 1 reads 100.
 */
const SPL_AT_FULL_SCALE = 100;
const DB_MIN = 30;
const DB_MAX = 120;

/**
 * Bilinear transform: s becomes 2·fs·(1 − z⁻¹)/(1 + z⁻¹). Everything is divided by a0, which is
 * therefore 1 and not stored.
 */
export function bilinearSOS(over: Analogue, under: Analogue, fs: number): Section {
  const k = 2 * fs;
  const digital = ([s2, s1, s0]: Analogue) =>
    [s0 + s1 * k + s2 * k * k, 2 * s0 - 2 * s2 * k * k, s0 - s1 * k + s2 * k * k] as const;
  const [b0, b1, b2] = digital(over);
  const [a0, a1, a2] = digital(under);
  return { b0: b0 / a0, b1: b1 / a0, b2: b2 / a0, a1: a1 / a0, a2: a2 / a0 };
}

/**
 * Length of the complex response at omega radians per sample; the 1 stands for the normalised a0.
 */
function gainAt({ b0, b1, b2, a1, a2 }: Section, omega: number): number {
  const size = (c0: number, c1: number, c2: number) =>
    Math.hypot(
      c0 + c1 * Math.cos(omega) + c2 * Math.cos(2 * omega),
      c1 * Math.sin(omega) + c2 * Math.sin(2 * omega),
    );
  return size(b0, b1, b2) / size(1, a1, a2);
}

export function aWeightingSOS(fs: number): Section[] {
  const [w1 = 0, w2 = 0, w3 = 0, w4 = 0] = [20.598997, 107.65265, 737.86223, 12194.217].map(
    (hz) => 2 * Math.PI * hz,
  );
  const first = bilinearSOS([1, 0, 0], [1, 2 * w1, w1 * w1], fs);
  const rest = [
    bilinearSOS([1, 0, 0], [1, 2 * w4, w4 * w4], fs),
    bilinearSOS([0, 0, 1], [1, w2 + w3, w2 * w3], fs),
  ];
  // Gains of chained sections multiply, so scaling the numerator of the first one alone brings the
  // whole chain to gain 1 at 1 kHz.
  const at1kHz = [first, ...rest].reduce(
    (gain, section) => gain * gainAt(section, (2 * Math.PI * 1000) / fs),
    1,
  );
  return [{ ...first, b0: first.b0 / at1kHz, b1: first.b1 / at1kHz, b2: first.b2 / at1kHz }, ...rest];
}

/** Oddaje funkcję, która bierze kolejne próbki i mówi, ile teraz jest decybeli. */
export function createLevelMeter(
  fs: number,
  floorDb = Number.NEGATIVE_INFINITY,
): (samples: Iterable<number>) => number {
  // Each meter owns its filter memory, so successive calls must continue one stream; another
  // stream needs its own meter.
  const filters = aWeightingSOS(fs).map((section) => ({ ...section, x1: 0, x2: 0, y1: 0, y2: 0 }));
  const alpha = 1 - Math.exp(-1 / (0.125 * fs));
  let meanSquare = 1e-8;
  return (samples) => {
    for (let x of samples) {
      for (const f of filters) {
        const y = f.b0 * x + f.b1 * f.x1 + f.b2 * f.x2 - f.a1 * f.y1 - f.a2 * f.y2;
        // The older value moves first, otherwise x1 would be lost before x2 receives it.
        f.x2 = f.x1;
        f.x1 = x;
        f.y2 = f.y1;
        f.y1 = y;
        // The output of one section is the input of the next.
        x = y;
      }
      meanSquare += alpha * (x * x - meanSquare);
    }
    // The inner limit keeps the logarithm finite in silence: 1e-12 gives -120 + 100 = -20 dB,
    // unless floorDb is higher.
    return Math.max(floorDb, 10 * Math.log10(Math.max(meanSquare, 1e-12)) + SPL_AT_FULL_SCALE);
  };
}

export const fmtDb = (level: number): string => `${withComma(level, 1)} dB`;

/**
 * A level of 75 dB gives (75 − 30) / 90, so 50%; levels outside 30–120 stop at the ends.
 */
export const barPercent = (level: number): number =>
  clamp(((level - DB_MIN) / (DB_MAX - DB_MIN)) * 100, 0, 100);
