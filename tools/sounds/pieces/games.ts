/** Tła gier, które toczą się na ekranie quizu: bitwa morska i głosowanie na zdjęcia. */
import { band } from '../band.ts';
import { kick, ride, shaker, snap, timpani, wave } from '../drums.ts';
import { accordion, bass, electricPiano, guitar, strings, vibraphone } from '../instruments.ts';
import type { Piece } from '../piece.ts';

const sea: Piece = {
  file: 'sfx/seabattle',
  loop: true,
  loudness: -19,
  hall: 1.8,
  play() {
    // Takt na sześć ósemek: „ćwierćnutą" zapisu jest tu jedna ósemka.
    const show = band({ tempo: 246, beats: 96, breath: 1.5 });
    const tune = `
      d4:2 d4 f4:2 a4 | g4:2 e4 c4:3 | d4:2 e4 f4:2 g4 | a4:5 - |
      d5:2 c5 a4:2 f4 | g4:2 e4 c4:3 | d4:2 f4 e4:2 c4 | d4:5 - |
      a4:2 a4 c5:2 a4 | g4:2 g4 c5:3 | a4:2 f4 d4:2 f4 | e4:3 a4:3 |
      c5:2 c5 a4:2 f4 | g4:2 a4 g4:2 e4 | f4:2 d4 e4:2 c#4 | d4:5 -`;
    show.play(accordion, tune, { gain: 0.68, pan: 0.15, room: 0.3, touch: 0.88, force: 0.65 });
    const chords: Record<string, string> = {
      dm: 'd3+a3+d4+f4',
      c: 'c3+g3+c4+e4',
      am: 'a2+e3+a3+c4',
      f: 'f3+a3+c4+f4',
      a: 'a2+e3+a3+c#4',
    };
    const halves = 'dm dm c c dm dm am am dm dm c c dm am dm dm f f c c dm dm am am f f c c dm a dm dm'.split(
      ' ',
    );
    halves.forEach((name, i) => {
      const chord = chords[name] ?? '';
      show.play(guitar, `${chord}:2 ${chord}`, {
        at: i * 3,
        gain: 0.24,
        pan: -0.4,
        room: 0.2,
        strum: 0.014,
        force: 0.6,
      });
      const root = chord.split('+')[0] ?? '';
      const fifth = i % 2 ? 7 : 0;
      show.play(bass, `${root}:2.6`, { at: i * 3, gain: 0.52, room: 0.06, transpose: fifth - 12 });
    });
    const pad = `
      d4+f4+a4:6 c4+e4+g4:6 | d4+f4+a4:6 c4+e4+a4:6 | d4+f4+a4:6 c4+e4+g4:6 | d4+f4+a4:3 c4+e4+a4:3 d4+f4+a4:6 |
      f4+a4+c5:6 e4+g4+c5:6 | d4+f4+a4:6 c4+e4+a4:6 | f4+a4+c5:6 e4+g4+c5:6 | d4+f4+a4:3 c#4+e4+a4:3 d4+f4+a4:6`;
    show.play(strings, pad, { gain: 0.32, width: 0.6, room: 0.4, force: 0.45 });
    show.beat(timpani(73.4), 'x.....', { step: 1, times: 16, gain: 0.3, room: 0.3 });
    show.beat(kick, '...x..', { step: 1, times: 16, gain: 0.4 });
    show.beat(shaker, 'xoxxoo', { step: 1, times: 16, gain: 1.3, pan: 0.4 });
    show.beat(wave(5.6), 'x', { at: 4, gain: 0.14, pan: -0.5, room: 0.2 });
    show.beat(wave(6.4), 'x', { at: 36, gain: 0.14, pan: 0.5, room: 0.2 });
    show.beat(wave(5.2), 'x', { at: 70, gain: 0.14, pan: -0.2, room: 0.2 });
    return show;
  },
};

const gallery: Piece = {
  file: 'sfx/tlowyborcze',
  loop: true,
  loudness: -19,
  hall: 1.6,
  play() {
    const show = band({ tempo: 126, beats: 64, breath: 1 });
    const chords = [
      'a3+c4+e4+g4',
      'a3+c4+e4+g4',
      'bb3+d4+f4+a4',
      'bb3+e4+a4',
      'a3+c4+e4+g4',
      'c4+f#4+b4',
      'bb3+d4+f4+a4',
      'bb3+d4+e4+a4',
      'd4+f4+a4+c5',
      'db4+f4+g4+bb4',
      'c4+e4+g4+a4',
      'c4+f#4+b4',
      'bb3+d4+f4+a4',
      'bb3+d4+e4+a4',
      'a3+c4+d4+g4',
      'bb3+d4+e4+a4',
    ];
    const roots = [
      'f2',
      'f2',
      'g2',
      'c2',
      'a2',
      'd2',
      'g2',
      'c2',
      'bb1',
      'eb2',
      'a1',
      'd2',
      'g2',
      'c2',
      'f2',
      'c2',
    ];
    chords.forEach((chord, bar) => {
      const rhythm =
        bar % 2 ? `-:0.5 ${chord} ${chord} ${chord}:1.5` : `${chord}:1.5 ${chord} -:0.5 ${chord}:1`;
      show.play(guitar, rhythm, {
        at: bar * 4,
        gain: 0.42,
        pan: -0.35,
        room: 0.2,
        strum: 0.009,
        force: 0.5,
        touch: 0.8,
      });
      const root = roots[bar] ?? '';
      show.play(bass, `${root}:1.5 ${root}:0.5`, { at: bar * 4, gain: 0.5, room: 0.06 });
      show.play(bass, `${root}:1.5 ${root}:0.5`, { at: bar * 4 + 2, gain: 0.45, room: 0.06, transpose: 7 });
    });
    const tune = `
      -:0.5 c5:1.5 a4:0.5 c5:1.5 | e5:3 - | d5:1.5 f5:1 d5:1.5 | c#5:1.5 d5:0.5 e5:2 |
      -:0.5 c5:1.5 a4:0.5 e5:1.5 | c5:1.5 b4:0.5 a4:2 | bb4:1.5 d5:1 f5:1.5 | e5:3 - |
      f5:1.5 d5:1 a4:1.5 | g4:1.5 bb4:0.5 db5:2 | c5:1.5 e5:1 g5:1.5 | f#5:1.5 e5:0.5 c5:2 |
      bb4:1.5 a4:0.5 bb4 d5 | c5:1.5 bb4:0.5 a4 g4 | a4:3 - | -:4`;
    show.play(vibraphone, tune, { gain: 0.85, pan: 0.2, room: 0.35, force: 0.6 });
    const soft = chords.slice(8).map((chord) => `${chord}:4`);
    show.play(strings, soft.join(' '), { at: 32, gain: 0.18, width: 0.6, room: 0.4, force: 0.5 });
    show.play(electricPiano, 'c5+e5:1 -:3 d5+f5:1 -:3', { at: 4, gain: 0.2, pan: 0.5, room: 0.4 });
    show.beat(shaker, 'xoxo', { step: 0.25, times: 64, gain: 1.2, pan: 0.4 });
    show.beat(snap, 'x..x..x...x..x..', { times: 8, gain: 1.4, pan: -0.2, room: 0.3 });
    show.beat(ride, 'x.x.', { times: 32, gain: 0.6, pan: 0.3 });
    show.beat(kick, 'o..oo..o', { times: 16, gain: 0.5 });
    return show;
  },
};

// Pod tą nazwą szuka morza wbudowana plansza gry solo.
export const games = [sea, { ...sea, file: '1772484404387-seabattle' }, gallery];
