/** Splot przez szybką transformatę Fouriera: pogłos całego utworu w jednym mnożeniu. */
import type { Sound } from './synth.ts';

/** W miejscu; `direction` −1 w przód, 1 z powrotem (bez dzielenia przez długość). */
function transform(real: Float64Array, imaginary: Float64Array, direction: 1 | -1): void {
  const size = real.length;
  for (let i = 1, j = 0; i < size; i++) {
    let bit = size >> 1;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i < j) {
      swap(real, i, j);
      swap(imaginary, i, j);
    }
  }
  for (let span = 2; span <= size; span <<= 1) {
    const half = span >> 1;
    const angle = (direction * 2 * Math.PI) / span;
    const cosines = new Float64Array(half).map((_, k) => Math.cos(angle * k));
    const sines = new Float64Array(half).map((_, k) => Math.sin(angle * k));
    for (let start = 0; start < size; start += span) {
      for (let k = 0; k < half; k++) {
        const a = start + k;
        const b = a + half;
        const c = cosines[k] as number;
        const s = sines[k] as number;
        const re = (real[b] as number) * c - (imaginary[b] as number) * s;
        const im = (real[b] as number) * s + (imaginary[b] as number) * c;
        real[b] = (real[a] as number) - re;
        imaginary[b] = (imaginary[a] as number) - im;
        real[a] = (real[a] as number) + re;
        imaginary[a] = (imaginary[a] as number) + im;
      }
    }
  }
}

function swap(values: Float64Array, i: number, j: number) {
  const kept = values[i] as number;
  values[i] = values[j] as number;
  values[j] = kept;
}

/** Jeden sygnał przez dwie odpowiedzi sali naraz: lewa jedzie w części rzeczywistej, prawa w urojonej. */
export function convolve(dry: Sound, room: { left: Sound; right: Sound }): { left: Sound; right: Sound } {
  const length = dry.length + room.left.length;
  const size = 2 ** Math.ceil(Math.log2(length));
  const padded = (sound: Sound) => {
    const values = new Float64Array(size);
    values.set(sound);
    return values;
  };
  const signal = [padded(dry), new Float64Array(size)] as const;
  const echo = [padded(room.left), padded(room.right)] as const;
  transform(...signal, -1);
  transform(...echo, -1);
  const real = new Float64Array(size);
  const imaginary = new Float64Array(size);
  for (let i = 0; i < size; i++) {
    const a = signal[0][i] as number;
    const b = signal[1][i] as number;
    const c = echo[0][i] as number;
    const d = echo[1][i] as number;
    real[i] = (a * c - b * d) / size;
    imaginary[i] = (a * d + b * c) / size;
  }
  transform(real, imaginary, 1);
  return {
    left: Float32Array.from(real.subarray(0, length)),
    right: Float32Array.from(imaginary.subarray(0, length)),
  };
}
