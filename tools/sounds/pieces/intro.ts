/** Czołówka: swing z wibrafonem. Jej cztery pierwsze nuty (f b c d) wracają w całym programie. */
import { band } from '../band.ts';
import { crash, hat, kick, ride, shaker, snap, snare } from '../drums.ts';
import { bass, brass, clarinet, electricPiano, pizzicato, strings, vibraphone } from '../instruments.ts';
import type { Piece } from '../piece.ts';

const tune = `
  -:0.5 f4:0.5 bb4:0.5 c5:0.5 d5 f5 | d5:0.5 c5:0.5 bb4:2 g4:0.5 a4:0.5 |
  bb4 g4:0.5 bb4:0.5 c5 eb5 | d5:1.5 c5:0.5 -:2 |
  -:0.5 f4:0.5 bb4:0.5 c5:0.5 d5 f5 | f5 d5:0.5 b4:0.5 ab4 b4 |
  c5 d5:0.5 eb5:0.5 g5 eb5 | d5:1.5 c5:0.5 -:2 |
  g5:2 f5 d5 | gb5:2 eb5 c5 | f5:2 d5 c5 | d5:2 bb4 g4 |
  g4:0.5 bb4:0.5 c5:0.5 d5:0.5 e5 c5 | eb5 d5:0.5 c5:0.5 a4 c5 |
  bb4 - f5:0.5 eb5:0.5 d5:0.5 c5:0.5 | bb4:0.7 -:3.3`;

/** Z drugą trąbką pod spodem, a gdzie fortepian odpowiada, tam oddech. */
const trumpets = `
  -:0.5 f4+d4:0.5 bb4+f4:0.5 c5+g4:0.5 d5+bb4 f5+d5 | d5+bb4:0.5 c5+a4:0.5 bb4+f4:2 - |
  bb4+g4 g4+eb4:0.5 bb4+g4:0.5 c5+g4 eb5+c5 | d5+bb4:1.5 c5+a4:0.5 -:2 |
  -:0.5 f4+d4:0.5 bb4+f4:0.5 c5+a4:0.5 d5+a4 f5+d5 | f5+d5 d5+b4:0.5 b4+ab4:0.5 ab4+f4 b4+ab4 |
  c5+g4 d5+bb4:0.5 eb5+c5:0.5 g5+eb5 eb5+c5 | d5+bb4:1.5 c5+a4:0.5 -:2 |
  g5+eb5:2 f5+d5 d5+bb4 | gb5+eb5:2 eb5+c5 c5+gb4 | f5+d5:2 d5+a4 c5+a4 | d5+bb4:2 bb4+f4 g4+d4 |
  g4+e4:0.5 bb4+g4:0.5 c5+g4:0.5 d5+bb4:0.5 e5+c5 c5+g4 | eb5+c5 d5+bb4:0.5 c5+a4:0.5 a4+eb4 c5+a4 |
  bb4+f4 -:3 | -:4`;

/** Klarnet opowiada pierwszą połowę po swojemu, a do tematu wraca w drugiej. */
const solo = `
  f5:0.5 g5:0.5 f5:0.5 d5:0.5 bb4 d5:0.5 f5:0.5 | g5 f5:0.5 d5:0.5 bb4:1.5 c5:0.5 |
  eb5:0.5 d5:0.5 eb5:0.5 g5:0.5 bb5 g5 | a5:0.5 g5:0.5 eb5:0.5 c5:0.5 d5 - |
  f5:0.5 e5:0.5 f5:0.5 d5:0.5 a4 c5:0.5 d5:0.5 | f5:0.5 d5:0.5 b4:0.5 ab4:0.5 b4 d5 |
  eb5:0.5 f5:0.5 g5:0.5 bb5:0.5 d6 bb5 | a5:1.5 g5:0.5 f5 - |
  g5:2 f5 d5 | gb5:2 eb5 c5 | f5:2 d5 c5 | d5:2 bb4 g4 |
  g4:0.5 bb4:0.5 c5:0.5 d5:0.5 e5 g5 | a5:0.5 g5:0.5 f5:0.5 c5:0.5 a4 c5 |
  bb4 - f5:0.5 eb5:0.5 d5:0.5 c5:0.5 | bb4:0.7 -:3.3`;

const walk = `
  bb1 d2 f2 f#2 | g2 f2 d2 db2 | c2 eb2 g2 gb2 | f2 eb2 c2 c#2 |
  d2 f2 a2 ab2 | g2 b1 d2 db2 | c2 d2 eb2 e2 | f2 eb2 c2 d2 |
  eb2 g2 bb2 g2 | eb2 gb2 c3 eb2 | d2 f2 bb2 ab2 | g2 bb2 d2 db2 |
  c2 e2 g2 e2 | f2 eb2 c2 a1 | bb1 d2 f2 a1`;

const chords = [
  'd4+f4+g4+c5',
  'bb3+d4+f4+a4',
  'bb3+d4+eb4+g4',
  'a3+d4+eb4+g4',
  'a3+c4+d4+f4',
  'b3+d4+f4+ab4',
  'bb3+d4+eb4+g4',
  'a3+d4+eb4+g4',
  'bb3+d4+f4+g4',
  'bb3+c4+eb4+gb4',
  'a3+c4+d4+f4',
  'bb3+d4+f4+a4',
  'bb3+d4+e4+g4',
  'a3+d4+eb4+g4',
  'bb3+c4+d4+f4',
];

const CHORUS = 64;
const TURNS = [CHORUS, 2 * CHORUS];
const END = 3 * CHORUS - 4;

export const intro: Piece = {
  file: 'sfx/intro_loop',
  loop: true,
  loudness: -16,
  hall: 1.5,
  play() {
    // Sala słucha tego, dopóki schodzą się goście, więc każdą zwrotkę prowadzi kto inny.
    const show = band({ tempo: 118, beats: 3 * CHORUS, swing: 0.62 });
    const [second, third] = TURNS as [number, number];
    show.play(vibraphone, tune, { gain: 0.62, pan: 0.18, room: 0.3, force: 0.8 });
    show.play(pizzicato, tune, { gain: 0.5, pan: -0.2, transpose: -12, force: 0.8 });
    show.play(brass, trumpets, { at: second, gain: 0.4, pan: 0.12, room: 0.3, touch: 0.82, force: 0.75 });
    show.play(clarinet, solo, { at: third, gain: 0.42, pan: 0.1, room: 0.3, touch: 0.9, force: 0.75 });

    for (const at of [0, ...TURNS]) {
      const last = at === third;
      show.play(bass, `${walk} ${last ? '-:4' : 'bb1 g2 c2 f2'}`, { at, gain: 0.5, room: 0.06, touch: 0.92 });
      chords.forEach((chord, bar) => {
        const rhythm = bar % 2 ? `-:0.5 ${chord}:1 -:1 ${chord}:0.5 -:1` : `${chord}:1.5 ${chord}:0.5 -:2`;
        show.play(electricPiano, rhythm, {
          at: at + bar * 4,
          gain: 0.25,
          pan: -0.35,
          room: 0.2,
          force: 0.55,
        });
      });
      if (!last) {
        const turn = '-:0.5 bb3+d4+f4+g4:1 -:1 a3+d4+eb4+g4:0.5';
        show.play(electricPiano, turn, { at: at + 60, gain: 0.25, pan: -0.35, room: 0.2, force: 0.55 });
      }
      const held = chords.slice(8, 14).map((chord) => `${chord}:4`);
      show.play(strings, held.join(' '), { at: at + 32, gain: 0.26, width: 0.6, room: 0.35, force: 0.6 });
      show.beat(shaker, 'oxoxoxox', { at: at + 32, times: 7, gain: 1.2, pan: -0.5 });
    }

    // Między zdaniami odpowiada zawsze ktoś inny niż ten, kto prowadzi.
    const answer = 'f4+d4:0.5 g4+eb4:0.5 a4+f4:0.5 -:0.5';
    for (const at of [14, 30, second - 2])
      show.play(brass, answer, { at, gain: 0.26, pan: 0.45, room: 0.3, touch: 0.6 });
    const bells = { gain: 0.42, pan: -0.3, room: 0.4, force: 0.7 };
    for (const at of [14, 30])
      show.play(vibraphone, 'eb5:0.5 g5:0.5 a5:0.5 c6:0.5', { at: second + at, ...bells });
    show.play(vibraphone, 'f5:0.5 d5:0.5 bb4:0.5 d5:0.5 c5+f5:1.5', { at: second + 57, ...bells });
    show.play(clarinet, 'c5:0.5 d5:0.5 eb5:0.5 e5:0.5', { at: third - 2, gain: 0.42, pan: 0.1, room: 0.3 });
    for (const at of [15, 31])
      show.play(pizzicato, 'f4:0.5 a4:0.5', { at: third + at, gain: 0.6, pan: -0.3, room: 0.3 });
    // W ostatniej połowie temat niosą wszyscy.
    const theme = tune.split('|').slice(8, 14).join('|');
    show.play(vibraphone, theme, { at: third + 32, gain: 0.4, pan: 0.35, room: 0.35, force: 0.7 });
    show.play(brass, theme, { at: third + 32, gain: 0.2, pan: -0.3, transpose: -12, room: 0.3, force: 0.55 });

    const times = END / 4;
    show.beat(ride, 'x.xox.xo', { times, gain: 1.19, pan: 0.3 });
    show.beat(hat, '..x...x.', { times, gain: 0.8, pan: 0.25 });
    show.beat(kick, 'o...o..o', { times, gain: 0.55, room: 0.04 });
    show.beat(snap, '..x...x.', { times, gain: 1.7, pan: -0.1, room: 0.3 });
    for (const at of TURNS) {
      show.beat(snare, 'o.oxox', { at: at - 3, gain: 0.5, room: 0.2 });
      show.beat(crash, 'o', { at, gain: 0.4, pan: -0.2, room: 0.3 });
    }

    // Zamknięcie i oddech: dobre i wtedy, gdy czołówka gra raz, i wtedy, gdy zaczyna się od nowa.
    const close = { at: END, room: 0.35, touch: 0.6 };
    const ending = 'd4+f4+g4+c5:0.7 -:0.8 d4+f4+g4+c5:0.6';
    show.play(brass, ending, { ...close, gain: 0.28, pan: 0.3 });
    show.play(electricPiano, ending, { ...close, gain: 0.34, pan: -0.3 });
    show.play(bass, 'bb1:0.8 -:0.7 bb1:0.6', { ...close, gain: 0.5, room: 0.06 });
    show.beat(kick, 'x..x', { at: END, gain: 0.75 });
    show.beat(crash, 'o..o', { at: END, gain: 0.4, room: 0.3 });
    return show;
  },
};
