/** Test zgodności: lekka bossa pod głos prowadzącego i przesadnie dramatyczne „To skomplikowane”. */
import { band } from '../band.ts';
import { crash, kick, shaker, snap, timpani } from '../drums.ts';
import {
  bass,
  brass,
  clarinet,
  electricPiano,
  guitar,
  pizzicato,
  strings,
  vibraphone,
} from '../instruments.ts';
import type { Piece } from '../piece.ts';

const CHORDS = {
  F: { low: ['f2', 'c2'], grip: 'a3+c4+e4+g4' },
  Dm: { low: ['d2', 'a1'], grip: 'f3+a3+c4+e4' },
  Gm: { low: ['g2', 'd2'], grip: 'f3+bb3+d4+a4' },
  C: { low: ['c2', 'g2'], grip: 'e3+bb3+d4+g4' },
  Am: { low: ['a1', 'e2'], grip: 'g3+c4+e4+a4' },
  D: { low: ['d2', 'a1'], grip: 'f#3+c4+d4+a4' },
  Bb: { low: ['bb1', 'f2'], grip: 'f3+a3+d4+f4' },
  Bbm: { low: ['bb1', 'f2'], grip: 'f3+g3+db4+f4' },
};
const BARS = [
  'F',
  'Dm',
  'Gm',
  'C',
  'Am',
  'D',
  'Gm',
  'C',
  'Bb',
  'Bbm',
  'Am',
  'D',
  'Gm',
  'C',
  'F',
  'C',
] as const;

/** Dwa głosy jak para: jeden pyta, drugi odpowiada, a w ostatnich taktach idą w tercjach. */
const HER = `-:0.5 a4:0.5 c5:0.5 e5:1.5 d5:0.5 c5:0.5 | a4:2 -:2 | -:4 | -:4
  -:0.5 c5:0.5 e5:0.5 g5:1.5 e5:0.5 c5:0.5 | d5:2 -:2 | -:4 | -:4
  d5:1.5 f5:0.5 a5:2 | g5:1.5 f5:0.5 db5:2 | -:4 | -:4
  d5:1.5 f5:0.5 d5 bb4 | e5:1.5 d5:0.5 c5 bb4 | a4:3 - | -:4`;
const HIM = `-:4 | -:4 | -:0.5 g4:0.5 bb4:0.5 d5:1.5 c5:0.5 bb4:0.5 | g4:2 -:2
  -:4 | -:4 | -:0.5 d5:0.5 bb4:0.5 a4:1.5 g4:0.5 f4:0.5 | e4:2 -:2
  -:4 | -:4 | c5:1.5 a4:0.5 e4:2 | f#4:1.5 a4:0.5 c5:2
  bb4:1.5 d5:0.5 bb4 g4 | c5:1.5 bb4:0.5 a4 g4 | f4:3 - | -:4`;

const loop: Piece = {
  file: '../zgodnosc/tlo',
  loop: true,
  loudness: -16,
  hall: 1.8,
  kilobits: 96,
  play() {
    const show = band({ tempo: 112, beats: BARS.length * 8, breath: 1 });
    [...BARS, ...BARS].forEach((name, bar) => {
      const { low, grip } = CHORDS[name];
      const at = bar * 4;
      const rhythm = bar % 2 === 0 ? `${grip} ${grip}:1.5 ${grip}:1.5` : `-:0.5 ${grip}:1.5 ${grip} ${grip}`;
      show.play(bass, `${low[0]}:1.5 ${low[0]}:0.5 ${low[1]}:1.5 ${low[1]}:0.5`, {
        at,
        gain: 0.28,
        room: 0.06,
      });
      show.play(guitar, rhythm, { at, gain: 0.24, pan: -0.3, touch: 0.7, strum: 0.012, force: 0.55 });
      if (bar < BARS.length) return;
      show.play(strings, `${grip}:4`, { at, gain: 0.16, width: 0.7, room: 0.5, force: 0.4 });
    });
    const secondTime = BARS.length * 4;
    show.play(vibraphone, HER, { gain: 0.3, pan: 0.35, room: 0.45 });
    show.play(electricPiano, HIM, { gain: 0.3, pan: -0.15, room: 0.35 });
    show.play(vibraphone, HER, { at: secondTime, gain: 0.3, pan: 0.35, room: 0.45 });
    show.play(clarinet, HIM, { at: secondTime, gain: 0.22, pan: -0.15, room: 0.35, force: 0.55 });
    show.beat(shaker, 'xooo', { times: BARS.length * 4, gain: 0.2, pan: 0.4 });
    show.beat(snap, 'o..o..o...o..o..', { times: BARS.length, gain: 0.25, pan: -0.2 });
    show.beat(kick, 'o..o', { times: BARS.length * 4, gain: 0.22 });
    return show;
  },
};

/** Trzy ciosy jak z telenoweli, a na końcu wzruszenie ramion. Mieści się w czasie, gdy stoi napis. */
const complicated: Piece = {
  file: 'to-skomplikowane',
  loudness: -14,
  hall: 1.4,
  play() {
    const show = band({ tempo: 120, beats: 6.6 });
    show.play(brass, 'g3+c4+eb4:0.7 f#3+b3+d4:0.7 a3+c4+eb4+f#4:2.6', {
      gain: 0.6,
      width: 0.5,
      force: 1,
      touch: 0.85,
    });
    show.play(bass, 'c2:0.7 b1:0.7 f#1:2.6', { gain: 0.7, force: 0.9 });
    show.play(strings, 'c5+eb5+f#5+a5:2.6', { at: 1.4, gain: 0.35, width: 0.7, room: 0.5, force: 0.9 });
    show.beat(timpani(65.4), 'xx', { step: 0.7, gain: 0.6, room: 0.4 });
    show.beat(timpani(92.5), 'xoooooooooox', { at: 1.4, step: 0.16, gain: 0.45, room: 0.4 });
    show.beat(crash, 'x', { at: 1.4, gain: 0.4 });
    show.play(pizzicato, 'g4:0.4 c#5:0.6', { at: 4.6, gain: 0.7, room: 0.4, force: 0.9 });
    return show;
  },
};

export const zgodnosc = [loop, complicated];
