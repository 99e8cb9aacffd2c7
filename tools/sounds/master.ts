/** Od nut do pliku: pogłos, zapętlenie, wyrównanie głośności i zapis do MP3. */
import { spawnSync } from 'node:child_process';
import type { Mix } from './band.ts';
import { convolve } from './fourier.ts';
import { chance, fade, filter, mix, noise, RATE, render, type Sound } from './synth.ts';

interface Stereo {
  left: Sound;
  right: Sound;
}

/** Najwyższa próbka: przy 0,8 ekrany TV nie muszą pliku ani ściszać, ani wzmacniać. */
const CEILING = 0.77;

/** Sala: kilka wczesnych odbić, potem gęsty ogon, w którym góra gaśnie przed dołem. */
function hall(seconds: number): Stereo {
  const side = () => {
    const split = filter();
    const tail = render(seconds * 1.1, (t) => {
      const { low, high } = split(noise(), 1800);
      const rise = Math.min(1, Math.max(0, (t - 0.016) / 0.03));
      return rise * (low * fade(t, seconds) + high * 0.5 * fade(t, seconds * 0.45)) * 0.026;
    });
    for (let i = 0; i < 9; i++) {
      const at = Math.round((0.011 + 0.009 * i + chance.next() * 0.006) * RATE);
      tail[at] = (tail[at] ?? 0) + (0.32 * 0.78 ** i + 0.02) * (i % 2 ? -1 : 1);
    }
    return tail;
  };
  return { left: side(), right: side() };
}

export function finish(played: Mix, options: { seconds: number; loop: boolean; hall: number }): Stereo {
  const echo = convolve(played.room, hall(options.hall));
  const length = Math.round(options.seconds * RATE);
  const side = (dry: Sound, wet: Sound) => {
    const whole = new Float32Array(length);
    for (const sound of [dry, wet]) mix(whole, sound, 0, 1);
    // Niżej głośniki telewizora i tak milczą, a ogranicznik by się na tym dławił.
    const trim = filter();
    return whole.map((value) => trim(value, 45).high);
  };
  const mixed = { left: side(played.left, echo.left), right: side(played.right, echo.right) };
  soften(mixed, options.loop ? 0.2 : 0.6);
  return mixed;
}

/** Miękkie brzegi: nie pstryknie ani zadęcie ucięte na początku, ani pogłos na końcu. */
function soften({ left, right }: Stereo, seconds: number) {
  const [start, ending] = [RATE * 0.002, Math.min(left.length, RATE * seconds)];
  const rise = (part: number) => 0.5 - 0.5 * Math.cos(Math.PI * Math.min(1, part));
  for (const side of [left, right]) {
    side.set(side.map((value, i) => value * rise(i / start) * rise((side.length - 1 - i) / ending)));
  }
}

/** Ogranicznik, który widzi szczyt 25 ms wcześniej i ścisza łagodnie, także przez szew pętli. */
function limit({ left, right }: Stereo, gain: number): Stereo {
  const block = 48;
  const count = Math.ceil(left.length / block);
  const needed = new Float32Array(count).map((_, i) => {
    let peak = 0;
    for (let at = i * block; at < Math.min(left.length, (i + 1) * block); at++) {
      peak = Math.max(peak, Math.abs(left[at] ?? 0), Math.abs(right[at] ?? 0));
    }
    return Math.min(1, CEILING / (peak * gain || 1));
  });
  const around = (values: Sound, i: number, reach: number) =>
    Array.from({ length: 2 * reach + 1 }, (_, k) => values[(i + k - reach + count) % count] ?? 1);
  const lowest = needed.map((_, i) => Math.min(...around(needed, i, 25)));
  const smooth = lowest.map((_, i) => around(lowest, i, 24).reduce((sum, value) => sum + value, 0) / 49);
  const side = (sound: Sound) =>
    sound.map((value, at) => {
      const i = Math.floor(at / block);
      const part = (at % block) / block;
      const now = smooth[i] ?? 1;
      return value * gain * (now + ((smooth[(i + 1) % count] ?? now) - now) * part);
    });
  return { left: side(left), right: side(right) };
}

function interleaved({ left, right }: Stereo): Buffer {
  const samples = new Float32Array(left.length * 2);
  left.forEach((value, i) => {
    samples[2 * i] = value;
    samples[2 * i + 1] = right[i] ?? 0;
  });
  return Buffer.from(samples.buffer);
}

function ffmpeg(sound: Stereo, output: string[]): string {
  const input = ['-f', 'f32le', '-ar', String(RATE), '-ac', '2', '-i', 'pipe:0'];
  const run = spawnSync('ffmpeg', ['-hide_banner', '-y', ...input, ...output], {
    input: interleaved(sound),
    encoding: 'utf8',
    maxBuffer: 1 << 26,
  });
  if (run.status !== 0) throw new Error(`ffmpeg: ${run.error?.message ?? run.stderr}`);
  return run.stderr;
}

/** Głośność całości w LUFS, tak jak mierzą ją nadawcy. */
export function loudness(sound: Stereo): number {
  const report = ffmpeg(sound, ['-af', 'ebur128', '-f', 'null', '-']);
  const found = [...report.matchAll(/I:\s+(-?[\d.]+) LUFS/g)].at(-1)?.[1];
  if (found === undefined) throw new Error('ffmpeg nie podał głośności');
  return Number(found);
}

/** Ogranicznik odbiera trochę głośności, więc do celu dochodzimy w kilku krokach. */
export function level(sound: Stereo, target: number): Stereo {
  let gain = 1;
  let result = limit(sound, gain);
  for (let step = 0; step < 4; step++) {
    const missing = target - loudness(result);
    if (Math.abs(missing) < 0.2) break;
    gain *= 10 ** (missing / 20);
    result = limit(sound, gain);
  }
  return result;
}

export function save(sound: Stereo, file: string, kilobits: number): void {
  ffmpeg(sound, ['-map_metadata', '-1', '-c:a', 'libmp3lame', '-b:a', `${kilobits}k`, file]);
}
