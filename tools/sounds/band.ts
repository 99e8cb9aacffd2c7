/** Zespół: zapis nutowy, tempo, rozstawienie na scenie i wysyłka do pogłosu. */
import type { Drum } from './drums.ts';
import type { Instrument } from './instruments.ts';
import { cents, chance, mix, RATE, type Recording, type Sound } from './synth.ts';

export interface Mix {
  left: Sound;
  right: Sound;
  /** To, co usłyszy pogłos. */
  room: Sound;
}

export interface Place {
  /** Ćwierćnuta, od której part się zaczyna. */
  at?: number;
  gain?: number;
  /** −1 lewa strona, 1 prawa. */
  pan?: number;
  /** Powyżej zera part grają dwie grupy, rozsunięte o tyle w obie strony. */
  width?: number;
  room?: number;
  force?: number;
  /** Jaka część nuty brzmi: 1 legato, 0,4 staccato. */
  touch?: number;
  transpose?: number;
  /** Odstęp między kolejnymi dźwiękami akordu, w sekundach. */
  strum?: number;
  /** Co tyle ćwierćnut siła rośnie i opada, jak oddech śpiewaka. */
  phrase?: number;
}

const SEMITONES: Record<string, number> = { c: 0, d: 2, e: 4, f: 5, g: 7, a: 9, b: 11 };

export function frequency(name: string): number {
  const [, letter = '', sign = '', octave = ''] = /^([a-g])([#b]?)(\d)$/.exec(name) ?? [];
  const step = SEMITONES[letter];
  if (step === undefined) throw new Error(`Nie znam nuty „${name}"`);
  const shift = sign === '#' ? 1 : sign === 'b' ? -1 : 0;
  return 440 * 2 ** ((step + shift - 9) / 12 + Number(octave) - 4);
}

/**
 * Zapis „g4 e4:2 c4+e4+g4:0.5 -": nuta albo akord, po dwukropku długość w ćwierćnutach
 * (domyślnie jedna), kreska to pauza, a „|" tylko pomaga czytać.
 */
export function notes(text: string): { pitches: number[]; beats: number }[] {
  const tokens = text.split(/\s+/).filter((token) => token !== '' && token !== '|');
  return tokens.map((token) => {
    const [names = '', beats = '1'] = token.split(':');
    return { pitches: names === '-' ? [] : names.split('+').map(frequency), beats: Number(beats) };
  });
}

export interface Time {
  tempo: number;
  beats: number;
  swing?: number;
  /** Ćwierćnuty ciszy na końcu pętli: przeglądarka potyka się na szwie. */
  breath?: number;
}

export function band(options: Time & { tail?: number }) {
  const last = options.breath ? options.beats - options.breath : Number.POSITIVE_INFINITY;
  const swing = options.swing ?? 0.5;
  const beat = 60 / options.tempo;
  const seconds = options.beats * beat;
  const length = Math.ceil((seconds + (options.tail ?? 6)) * RATE);
  const out: Mix = {
    left: new Float32Array(length),
    right: new Float32Array(length),
    room: new Float32Array(length),
  };

  function time(beats: number): number {
    const whole = Math.floor(beats);
    const part = beats - whole;
    const swung = part < 0.5 ? part * 2 * swing : swing + (part - 0.5) * 2 * (1 - swing);
    return (whole + swung) * beat;
  }

  function place(sound: Sound | Recording, start: number, pan: number, gain: number, room: number) {
    const { left, right, early } = 'left' in sound ? sound : { left: sound, right: sound, early: 0 };
    const at = Math.round((start - early) * RATE);
    const angle = ((pan + 1) * Math.PI) / 4;
    mix(out.left, left, at, gain * Math.cos(angle) * Math.SQRT2);
    mix(out.right, right, at, gain * Math.sin(angle) * Math.SQRT2);
    for (const side of [left, right]) mix(out.room, side, at, (gain * room) / 2);
  }

  return {
    out,
    seconds,

    play(instrument: Instrument, score: string, where: Place = {}) {
      const { at = 0, gain = 1, pan = 0, width = 0, room = 0.25, force = 0.7, touch = 0.95 } = where;
      const sides = width > 0 ? [pan - width, pan + width] : [pan];
      let now = at;
      for (const { pitches, beats } of notes(score)) {
        const start = time(now);
        // Długa nuta brzmi do końca także tam, gdzie krótkie są urwane.
        const part = beats < 2 ? touch : Math.max(touch, 0.95);
        const length = (time(Math.min(now + beats, last)) - start) * part;
        if (length <= 0) break;
        const swell = where.phrase
          ? 0.86 + 0.24 * Math.sin((Math.PI * ((now - at) % where.phrase)) / where.phrase)
          : 1;
        const accent = (now % 1 === 0 ? 1 : 0.88) * swell;
        pitches.forEach((pitch, i) => {
          for (const [player, side] of sides.entries()) {
            const late = chance.next() * 0.008 + i * (where.strum ?? 0.004);
            const power = Math.min(1, force * accent * (1 + chance.spread(0.07)));
            const sound = instrument(pitch * cents(100 * (where.transpose ?? 0)), length, power, player);
            place(sound, start + late, side, gain / sides.length ** 0.5, room);
          }
        });
        now += beats;
      }
      return now;
    },

    /** Rytm „x..o": x mocno, o lekko, każdy znak trwa `step` ćwierćnuty; powtarzany `times` razy. */
    beat(drum: Drum, pattern: string, where: Place & { step?: number; times?: number } = {}) {
      const { at = 0, gain = 1, pan = 0, room = 0.12, step = 0.5, times = 1 } = where;
      const steps = pattern.replace(/[\s|]/g, '').repeat(times);
      [...steps].forEach((sign, i) => {
        if (sign === '.' || at + i * step >= last) return;
        const force = (sign === 'x' ? 0.9 : 0.45) * (where.force ?? 1) * (1 + chance.spread(0.08));
        place(drum(Math.min(1, force)), time(at + i * step) + chance.next() * 0.004, pan, gain, room);
      });
    },
  };
}

export type Band = ReturnType<typeof band>;
