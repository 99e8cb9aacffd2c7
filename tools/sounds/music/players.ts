/** Z melodii, akordów i stylu robi gotowe nagranie. */
import { checkBars, figure, inEighths, type Mixer, mixer } from '../arranging.ts';
import type { Band, Place } from '../band.ts';
import { crash, type Drum } from '../drums.ts';
import type { Instrument } from '../instruments.ts';

/** Wszystkie figury i rytmy są na jeden takt, a głośności w dB względem melodii. */
function players(desk: Mixer, tune: string, chords: string, meter: number) {
  const bars = chords.split(' ').length;
  return {
    process: desk.process,
    lead: (decibels: number, instrument: Instrument, where?: Place) =>
      desk.part(decibels, instrument, tune, where),
    /** Dołącza w połowie, żeby powtórka frazy rosła. */
    joins(decibels: number, instrument: Instrument, where?: Place) {
      const from = Math.floor(bars / 2);
      desk.part(decibels, instrument, tune.split('|').slice(from).join('|'), { ...where, at: from * meter });
    },
    bass: (decibels: number, instrument: Instrument, pattern: string, touch = 0.85) =>
      desk.part(decibels, instrument, figure(chords, pattern, 2, meter), { room: 0.02, touch }),
    chords: (decibels: number, instrument: Instrument, pattern: string, where?: Place) =>
      desk.part(decibels, instrument, figure(chords, pattern, 4, meter), where),
    drum: (decibels: number, drum: Drum, pattern: string, where?: Place) =>
      desk.track(decibels, (solo) =>
        solo.beat(drum, pattern, { step: meter / pattern.length, times: bars, room: 0.06, ...where }),
      ),
    /** Przejście na dwóch ostatnich ćwierćnutach co czwartego taktu. */
    fill: (decibels: number, drums: Drum[], pattern: string) =>
      desk.track(decibels, (solo) => {
        for (let end = bars * meter; end > 0; end -= 4 * meter) {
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
  /** `crash` kończy talerzem, `loop` nie zostawia miejsca na pogłos. */
  ending?: 'crash' | 'loop';
}

export function perform({ style, tempo, meter = 4, times = 1, ending, ...phrase }: Performance): Band {
  const tune = Array(times).fill(inEighths(phrase.tune)).join(' | ');
  const chords = Array(times).fill(phrase.chords).join(' ');
  checkBars(tune, chords, meter);
  const beats = chords.split(' ').length * meter;
  const desk = mixer({ tempo, beats: beats + (ending === 'loop' ? 0 : tempo / 50) });
  style(players(desk, tune, chords, meter));
  if (ending === 'crash') desk.track(-14, (solo) => solo.beat(crash, 'x', { at: beats, room: 0.4 }));
  return desk.show;
}
