/** Aranżacja z melodii i symboli akordów, ze stołem mikserskim, który sam równa ścieżki. */
import { type Band, band, notes, type Place, type Time } from './band.ts';
import type { Instrument } from './instruments.ts';
import { filter, mix, RATE, type Sound } from './synth.ts';

const NAMES = ['c', 'c#', 'd', 'eb', 'e', 'f', 'f#', 'g', 'ab', 'a', 'bb', 'b'];

/** Długości liczone w ósemkach: „c4 d4:2" to ósemka i ćwierćnuta. */
export const inEighths = (score: string) =>
  score.replace(/[^\s|]+/g, (note) => {
    const [name, eighths = '1'] = note.split(':');
    return `${name}:${Number(eighths) / 2}`;
  });

const beatsOf = (score: string) => notes(score).reduce((sum, { beats }) => sum + beats, 0);

/** Takt o złej długości rozjechałby melodię z akompaniamentem, więc zatrzymuje generowanie. */
export function checkBars(score: string, chords: string, meter: number): void {
  const bars = score.split('|');
  const wrong = bars.find((bar) => Math.abs(beatsOf(bar) - meter) > 0.01);
  if (wrong !== undefined) throw new Error(`Takt „${wrong}" nie ma ${meter} ćwierćnut`);
  if (bars.length !== chords.split(' ').length) throw new Error(`Akordy „${chords}" nie pasują do taktów`);
}

/** Te same akordy o `steps` półtonów wyżej. */
export const inKey = (chords: string, steps: number) =>
  chords.replace(/[A-G][#b]?/g, (root) => {
    const name = NAMES[(NAMES.indexOf(root.toLowerCase()) + steps + 12) % 12] ?? '';
    return name.charAt(0).toUpperCase() + name.slice(1);
  });

/** Dźwięki znaku figury: „x" to cały akord w jednej oktawie, cyfra to stopień nad prymą. */
function tones(symbol: string, sign: string, octave: number): string {
  const [, letter = '', minor, seventh] = /^([A-G][#b]?)(m)?(7)?$/.exec(symbol) ?? [];
  const root = NAMES.indexOf(letter.toLowerCase());
  if (root < 0) throw new Error(`Nie znam akordu „${symbol}"`);
  const third = minor ? 3 : 4;
  const name = (step: number) => `${NAMES[(step + 12) % 12]}${octave + Math.floor(step / 12)}`;
  if (sign === 'x') {
    const steps = [0, third, 7, ...(seventh ? [10] : [])];
    return steps.map((step) => name(((root + step + 5) % 12) - 5)).join('+');
  }
  const degree = { 1: 0, 3: third, 5: 7, 6: minor ? 10 : 9, 7: 10, 8: 12 }[sign];
  if (degree === undefined) throw new Error(`Nie znam stopnia „${sign}"`);
  return name((root > 4 ? root - 12 : root) + degree);
}

/**
 * Figura na jeden takt, np. „1_x.5_x.", rozpisana na akordy „C F,G7" (przecinek dzieli takt po równo).
 * Kropka to pauza, podkreślnik przedłuża dźwięk. Kreska zamiast akordu to takt bez akompaniamentu.
 */
export function figure(chords: string, pattern: string, octave: number, meter = 4): string {
  const step = meter / pattern.length;
  const bar = (symbols: string[]) =>
    [...pattern.matchAll(/([^_])_*/g)].map(({ 0: whole, 1: sign = '.', index }) => {
      const symbol = symbols[Math.floor((index * symbols.length) / pattern.length)] ?? '';
      return `${sign === '.' || symbol === '-' ? '-' : tones(symbol, sign, octave)}:${whole.length * step}`;
    });
  return chords
    .split(' ')
    .flatMap((symbols) => bar(symbols.split(',')))
    .join(' ');
}

/** Moc ścieżki wtedy, gdy gra; najniższy bas liczy się słabiej, jak dla ucha. */
function power({ left, right }: Band['out']): number {
  const ear = filter();
  const heard = left.map((value, i) => ear(value + (right[i] ?? 0), 55, 0.5).high);
  const size = RATE * 0.4;
  const mean = (values: Sound | number[]) => {
    let sum = 0;
    for (const value of values) sum += value;
    return sum / values.length;
  };
  const blocks = Array.from({ length: Math.floor(heard.length / size) }, (_, i) =>
    mean(heard.subarray(i * size, (i + 1) * size).map((value) => value * value)),
  );
  const loudest = Math.max(...blocks);
  return Math.sqrt(mean(blocks.filter((block) => block > loudest / 30)));
}

export function mixer(options: Time) {
  const empty = () => band({ ...options, tail: 0.5 });
  const show = empty();

  /** Ścieżka o `decibels` cichsza od melodii, bez względu na to, jak głośny jest sam instrument. */
  function track(decibels: number, play: (solo: Band) => unknown) {
    const solo = empty();
    play(solo);
    const gain = (0.15 * 10 ** (decibels / 20)) / power(solo.out);
    if (!Number.isFinite(gain)) throw new Error('Ścieżka nic nie gra');
    for (const side of ['left', 'right', 'room'] as const) mix(show.out[side], solo.out[side], 0, gain);
  }

  return {
    show,
    track,
    part(decibels: number, instrument: Instrument, score: string, where: Place = {}) {
      track(decibels, (solo) => solo.play(instrument, score, where));
    },
    /** Przepuszcza wszystko, co dotąd zagrano, przez efekt; każdy kanał dostaje własny. */
    process(effect: () => (value: number, beats: number) => number) {
      for (const side of Object.values(show.out) as Sound[]) {
        const shape = effect();
        side.set(side.map((value, i) => shape(value, (i / RATE / 60) * options.tempo)));
      }
    },
  };
}

export type Mixer = ReturnType<typeof mixer>;
