/** Z melodii, akordów i stylu robi gotowe nagranie. */
import { checkBars, figure, inEighths, inKey, type Mixer, mixer } from '../arranging.ts';
import type { Band, Place } from '../band.ts';
import { crash, type Drum } from '../drums.ts';
import type { Instrument } from '../instruments.ts';

/** Wszystkie figury i rytmy są na jeden takt, a głośności w dB względem melodii. */
function players(desk: Mixer, { tune, chords, meter, lift, closes }: Score) {
  const bars = chords.split(' ');
  const opening = bars.filter((bar) => bar === '-').length;
  const sung = (where: Place = {}) => ({
    phrase: 4 * meter,
    ...where,
    transpose: lift + (where.transpose ?? 0),
  });

  /** Ostatni takt to już nie figura, tylko akordy trzymane do końca. */
  function accompany(pattern: string, held: string, octave: number) {
    if (!closes) return figure(chords, pattern, octave, meter);
    const last = (bars.at(-1) ?? '').split(',');
    const closing = last.map((chord, i) => (chord === last[i - 1] ? '_' : held)).join('');
    return `${figure(bars.slice(0, -1).join(' '), pattern, octave, meter)} ${figure(last.join(), closing, octave, meter)}`;
  }

  return {
    process: desk.process,
    lead: (decibels: number, instrument: Instrument, where?: Place) =>
      desk.part(decibels, instrument, tune, sung(where)),
    /** Dołącza w połowie, żeby powtórka frazy rosła. */
    joins(decibels: number, instrument: Instrument, where?: Place) {
      const from = Math.floor(bars.length / 2);
      const rest = tune.split('|').slice(from).join('|');
      desk.part(decibels, instrument, rest, { ...sung(where), at: from * meter });
    },
    bass: (decibels: number, instrument: Instrument, pattern: string, touch = 0.85) =>
      desk.part(decibels, instrument, accompany(pattern, '1', 2), { room: 0.02, touch }),
    chords: (decibels: number, instrument: Instrument, pattern: string, where?: Place) =>
      desk.part(decibels, instrument, accompany(pattern, 'x', 4), where),
    drum: (decibels: number, drum: Drum, pattern: string, where?: Place) =>
      desk.track(decibels, (solo) => {
        const times = bars.length - opening - (closes ? 1 : 0);
        const rhythm = pattern.repeat(times) + (closes ? 'x' : '');
        solo.beat(drum, rhythm, { at: opening * meter, step: meter / pattern.length, room: 0.06, ...where });
      }),
    /** Przejście na dwóch ostatnich ćwierćnutach co czwartego taktu. */
    fill: (decibels: number, drums: Drum[], pattern: string) =>
      desk.track(decibels, (solo) => {
        for (let end = bars.length * meter; end > 0; end -= 4 * meter) {
          drums.forEach((drum, i) => {
            const share = 2 / drums.length;
            solo.beat(drum, pattern, { at: end - 2 + i * share, step: share / pattern.length, room: 0.3 });
          });
        }
      }),
  };
}

export type Style = (play: ReturnType<typeof players>) => void;

export interface Performance {
  style: Style;
  tempo: number;
  chords: string;
  /** W ósemkach. */
  tune: string;
  meter?: number;
  times?: number;
  /** O ile półtonów wyżej zagrać całość. */
  key?: number;
  /** Oktawy między melodią a zapisem. */
  octaves?: number;
  /** `chord` trzyma ostatni akord, `crash` dodaje po nim talerz, `loop` kończy oddechem zamiast pogłosu. */
  ending?: 'chord' | 'crash' | 'loop';
}

interface Score {
  tune: string;
  chords: string;
  meter: number;
  lift: number;
  closes: boolean;
}

export function perform(piece: Performance): Band {
  const { style, tempo, meter = 4, times = 1, key = 0, octaves = 0, ending } = piece;
  const tune = Array(times).fill(inEighths(piece.tune)).join(' | ');
  const chords = Array(times).fill(inKey(piece.chords, key)).join(' ');
  checkBars(tune, chords, meter);
  const beats = chords.split(' ').length * meter;
  const desk = mixer(ending === 'loop' ? { tempo, beats, breath: 1 } : { tempo, beats: beats + tempo / 50 });
  style(players(desk, { tune, chords, meter, lift: key + 12 * octaves, closes: ending === 'chord' }));
  if (ending === 'crash') desk.track(-14, (solo) => solo.beat(crash, 'x', { at: beats, room: 0.4 }));
  return desk.show;
}
