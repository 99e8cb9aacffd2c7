/** Tło teleturniejów o milion: puls i długie akordy, bez melodii, która wchodziłaby prowadzącemu w słowo. */
import { band } from '../band.ts';
import { kick, timpani } from '../drums.ts';
import { bass, harp, strings, vibraphone } from '../instruments.ts';
import type { Piece } from '../piece.ts';

const CHORDS = [
  { root: 'e2', pad: 'e3+b3+f#4+g4', drops: 'e4 b4 g4 f#5' },
  { root: 'e2', pad: 'e3+c4+e4+a4', drops: 'e4 c5 a4 b4' },
  { root: 'c2', pad: 'g3+b3+e4+f#4', drops: 'g4 b4 e5 f#4' },
  { root: 'a1', pad: 'a3+c4+e4+b4', drops: 'a4 e5 c5 b4' },
  { root: 'f2', pad: 'f3+c4+e4+a4', drops: 'f4 c5 a4 e5' },
  { root: 'b1', pad: 'f#3+b3+e4+a4', drops: 'f#4 b4 e5 d#5' },
];
const CHORD_BEATS = 8;

export const suspense: Piece = {
  file: '../milionerzy/sounds/tlo',
  loop: true,
  loudness: -18,
  hall: 2.6,
  kilobits: 96,
  play() {
    const show = band({ tempo: 76, beats: CHORDS.length * CHORD_BEATS, breath: 1 });
    CHORDS.forEach(({ root, pad, drops }, index) => {
      const at = index * CHORD_BEATS;
      show.play(strings, `${pad}:${CHORD_BEATS}`, { at, gain: 0.5, width: 0.7, room: 0.5, force: 0.45 });
      show.play(bass, `${root}:0.5 `.repeat(CHORD_BEATS * 2).trim(), {
        at,
        gain: 0.4,
        room: 0.08,
        force: 0.55,
      });
      show.play(harp, `${drops} ${drops}`, { at, gain: 0.2, pan: -0.35, room: 0.5, force: 0.5 });
      show.play(vibraphone, `${drops.split(' ').pop()}:3`, {
        at: at + 4.5,
        gain: 0.12,
        pan: 0.45,
        room: 0.7,
      });
    });
    show.beat(kick, 'xo......', { step: 0.25, times: CHORDS.length * 4, gain: 0.4 });
    show.beat(timpani(82.4), 'x', { step: 24, times: 2, gain: 0.3, room: 0.5 });
    return show;
  },
};
