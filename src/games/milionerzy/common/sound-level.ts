/** Poziom dźwięku w dB(A): krzywa A z IEC 61672 i szybkie uśrednianie, jak w mierniku hałasu. */

const FAST_SECONDS = 0.125;
const FULL_SCALE_DB = 100;
/** Szum własny mikrofonu. */
const FLOOR_DB = 30;

/** Współczynniki przy s², s i 1, a po przekształceniu przy 1, z⁻¹ i z⁻². */
type Quadratic = [number, number, number];

const omega = (hertz: number) => 2 * Math.PI * hertz;
const poles = (first: number, second: number): Quadratic => [
  1,
  omega(first) + omega(second),
  omega(first) * omega(second),
];

const A_CURVE: [Quadratic, Quadratic][] = [
  [[1, 0, 0], poles(20.598997, 20.598997)],
  [[1, 0, 0], poles(12194.217, 12194.217)],
  [[0, 0, 1], poles(107.65265, 737.86223)],
];

function bilinear([s2, s1, s0]: Quadratic, sampleRate: number): Quadratic {
  const k = 2 * sampleRate;
  return [s2 * k * k + s1 * k + s0, 2 * (s0 - s2 * k * k), s2 * k * k - s1 * k + s0];
}

const magnitude = ([c0, c1, c2]: Quadratic, angle: number) =>
  Math.hypot(
    c0 + c1 * Math.cos(angle) + c2 * Math.cos(2 * angle),
    c1 * Math.sin(angle) + c2 * Math.sin(2 * angle),
  );

/** Każda sekcja przepuszcza 1 kHz bez zmiany, więc cały filtr też. */
function section(numerator: Quadratic, denominator: Quadratic, sampleRate: number) {
  const b = bilinear(numerator, sampleRate);
  const a = bilinear(denominator, sampleRate);
  const kilohertz = omega(1000) / sampleRate;
  const gain = magnitude(a, kilohertz) / magnitude(b, kilohertz);
  let [x1, x2, y1, y2] = [0, 0, 0, 0];
  return (x: number) => {
    const y = (gain * (b[0] * x + b[1] * x1 + b[2] * x2) - a[1] * y1 - a[2] * y2) / a[0];
    x2 = x1;
    x1 = x;
    y2 = y1;
    y1 = y;
    return y;
  };
}

/** Miernik pamięta poprzednie próbki; każde wywołanie dokłada nowe i oddaje poziom. */
export function createSoundLevel(sampleRate: number): (samples: Float32Array) => number {
  const sections = A_CURVE.map(([numerator, denominator]) => section(numerator, denominator, sampleRate));
  const alpha = 1 - Math.exp(-1 / (sampleRate * FAST_SECONDS));
  let meanSquare = 1e-8;
  return (samples) => {
    for (let sample of samples) {
      for (const filter of sections) sample = filter(sample);
      meanSquare += alpha * (sample * sample - meanSquare);
    }
    return Math.max(FLOOR_DB, 10 * Math.log10(Math.max(meanSquare, 1e-12)) + FULL_SCALE_DB);
  };
}
