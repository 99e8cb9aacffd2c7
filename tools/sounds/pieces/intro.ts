/** Czołówka: swing z wibrafonem. Jej cztery pierwsze nuty (f b c d) wracają w całym programie. */
import { band } from '../band.ts';
import { crash, hat, kick, ride, shaker, snap } from '../drums.ts';
import { bass, brass, electricPiano, pizzicato, strings, vibraphone } from '../instruments.ts';
import type { Piece } from '../piece.ts';

const tune = `
  -:0.5 f4:0.5 bb4:0.5 c5:0.5 d5 f5 | d5:0.5 c5:0.5 bb4:2 g4:0.5 a4:0.5 |
  bb4 g4:0.5 bb4:0.5 c5 eb5 | d5:1.5 c5:0.5 -:2 |
  -:0.5 f4:0.5 bb4:0.5 c5:0.5 d5 f5 | f5 d5:0.5 b4:0.5 ab4 b4 |
  c5 d5:0.5 eb5:0.5 g5 eb5 | d5:1.5 c5:0.5 -:2 |
  g5:2 f5 d5 | gb5:2 eb5 c5 | f5:2 d5 c5 | d5:2 bb4 g4 |
  g4:0.5 bb4:0.5 c5:0.5 d5:0.5 e5 c5 | eb5 d5:0.5 c5:0.5 a4 c5 |
  bb4 - f5:0.5 eb5:0.5 d5:0.5 c5:0.5 | bb4:0.7 -:3.3`;

const walk = `
  bb1 d2 f2 f#2 | g2 f2 d2 db2 | c2 eb2 g2 gb2 | f2 eb2 c2 c#2 |
  d2 f2 a2 ab2 | g2 b1 d2 db2 | c2 d2 eb2 e2 | f2 eb2 c2 d2 |
  eb2 g2 bb2 g2 | eb2 gb2 c3 eb2 | d2 f2 bb2 ab2 | g2 bb2 d2 db2 |
  c2 e2 g2 e2 | f2 eb2 c2 a1 | bb1 d2 f2 a1 | bb1:0.8 -:3.2`;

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

export const intro: Piece = {
  file: 'sfx/intro_loop',
  loop: true,
  loudness: -16,
  hall: 1.5,
  play() {
    const show = band({ tempo: 118, beats: 64, swing: 0.62 });
    show.play(vibraphone, tune, { gain: 0.62, pan: 0.18, room: 0.3, force: 0.8 });
    show.play(pizzicato, tune, { gain: 0.5, pan: -0.2, transpose: -12, force: 0.8 });
    show.play(bass, walk, { gain: 0.5, room: 0.06, touch: 0.92 });
    chords.forEach((chord, bar) => {
      const rhythm = bar % 2 ? `-:0.5 ${chord}:1 -:1 ${chord}:0.5 -:1` : `${chord}:1.5 ${chord}:0.5 -:2`;
      show.play(electricPiano, rhythm, { at: bar * 4, gain: 0.25, pan: -0.35, room: 0.2, force: 0.55 });
    });
    const held = chords.slice(8, 14).map((chord) => `${chord}:4`);
    show.play(strings, held.join(' '), { at: 32, gain: 0.26, width: 0.6, room: 0.35, force: 0.6 });
    const answer = 'f4+d4:0.5 g4+eb4:0.5 a4+f4:0.5 -:0.5';
    for (const at of [14, 30]) show.play(brass, answer, { at, gain: 0.26, pan: 0.45, room: 0.3, touch: 0.6 });
    show.beat(ride, 'x.xox.xo', { times: 15, gain: 0.75, pan: 0.3 });
    show.beat(hat, '..x...x.', { times: 15, gain: 0.5, pan: 0.25 });
    show.beat(kick, 'o...o..o', { times: 15, gain: 0.55, room: 0.04 });
    show.beat(snap, '..x...x.', { times: 15, gain: 1.7, pan: -0.1, room: 0.3 });
    show.beat(shaker, 'oxoxoxox', { at: 32, times: 7, gain: 1.2, pan: -0.5 });
    // Zamknięcie i oddech: dobre i wtedy, gdy czołówka gra raz, i wtedy, gdy zaczyna się od nowa.
    const close = { at: 60, room: 0.35, touch: 0.6 };
    show.play(brass, 'd4+f4+g4+c5:0.7', { ...close, gain: 0.28, pan: 0.3 });
    show.play(electricPiano, 'd4+f4+g4+c5:0.9', { ...close, gain: 0.34, pan: -0.3 });
    show.beat(kick, 'x', { at: 60, gain: 0.75 });
    show.beat(crash, 'o', { at: 60, gain: 0.45, room: 0.3 });
    return show;
  },
};
