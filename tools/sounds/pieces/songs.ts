/** Melodie do pytań muzycznych: stare i niczyje, opracowania nasze. */
import { type Band, band } from '../band.ts';
import { clap, crash, hat, kick, snare, timpani } from '../drums.ts';
import {
  accordion,
  bass,
  brass,
  clarinet,
  glockenspiel,
  guitar,
  musicBox,
  organ,
  pizzicato,
  strings,
} from '../instruments.ts';
import type { Piece } from '../piece.ts';

/** „Wlazł kotek na płotek": polska piosenka ludowa. */
const kitten =
  'g4 e4 e4 | f4 d4 d4 | c4:0.5 e4:0.5 g4:2 | -:3 | g4 e4 e4 | f4 d4 d4 | c4:0.5 e4:0.5 c4:2 | -:3';

/** Akompaniament na trzy: bas na raz, akord na dwa i trzy. */
function waltz(show: Band, at: number, transpose: number, loud: number, turn = 'g2 f3+g3+b3') {
  const bars = [
    'c3 e3+g3+c4',
    'g2 f3+g3+b3',
    'c3 e3+g3+c4',
    'e3 g3+b3+d4',
    'a2 e3+a3+c4',
    'd3 f3+a3+c4',
    'c3 e3+g3+c4',
    turn,
  ];
  bars.forEach((bar, i) => {
    const [low = '', chord = ''] = bar.split(' ');
    show.play(bass, `${low}:1.8`, { at: at + i * 3, gain: 0.46, room: 0.08, transpose: transpose - 12 });
    const strum = `- ${chord} ${chord}`;
    show.play(guitar, strum, {
      at: at + i * 3,
      gain: 0.23 * loud,
      pan: -0.35,
      strum: 0.01,
      touch: 0.6,
      transpose,
    });
    show.play(accordion, strum, { at: at + i * 3, gain: 0.22 * loud, pan: 0.35, touch: 0.45, transpose });
  });
}

const cat: Piece = {
  file: 'melodia-plotek',
  loudness: -16,
  hall: 1.5,
  kilobits: 128,
  play() {
    const show = band({ tempo: 172, beats: 104 });
    const wink = 'b4 d5 f#5';
    show.play(musicBox, kitten, { at: 0, gain: 0.6, pan: 0.1, room: 0.4, transpose: 12 });
    show.play(pizzicato, 'c3:3 g2:3 c3:3 e3:3 a2:3 d3:3 c3 g2 c3 g2 a2 b2', {
      at: 0,
      gain: 1.4,
      pan: -0.2,
      room: 0.25,
    });
    show.play(pizzicato, 'e4 - g4 | c5:3', { at: 9, gain: 0.9, pan: 0.4, room: 0.3 });

    waltz(show, 24, 0, 1);
    show.play(clarinet, kitten, {
      at: 24,
      gain: 0.46,
      pan: 0.08,
      room: 0.3,
      touch: 0.85,
      force: 0.75,
      transpose: 12,
    });
    show.play(accordion, '- g4+b4 g4+b4', { at: 33, gain: 0.3, pan: 0.3, touch: 0.5 });
    show.play(clarinet, 'e5:0.5 f5:0.5 f#5:0.5 g5:0.5 -', { at: 45, gain: 0.4, pan: 0.1, room: 0.3 });
    show.beat(hat, '.xx', { at: 24, step: 1, times: 8, gain: 1.1, pan: 0.3 });
    show.beat(kick, 'x..', { at: 24, step: 1, times: 8, gain: 0.5 });

    waltz(show, 48, 0, 1.15, 'a2 g3+c#4+e4');
    show.play(accordion, kitten, { at: 48, gain: 0.68, pan: 0.12, room: 0.25, touch: 0.8, transpose: 12 });
    show.play(strings, 'c5:3 b4:3 c5:3 b4:3 c5:3 a4:3 g4:3 a4 b4 c#5', {
      at: 48,
      gain: 0.3,
      width: 0.6,
      room: 0.4,
    });
    show.play(clarinet, wink, { at: 57, gain: 0.4, pan: -0.2, room: 0.3, touch: 0.5 });

    // Ostatnia zwrotka o ton wyżej, jak na każdym weselu.
    waltz(show, 72, 2, 1.25);
    show.play(brass, kitten, {
      at: 72,
      gain: 0.4,
      pan: 0,
      room: 0.3,
      touch: 0.85,
      force: 0.8,
      transpose: 14,
    });
    show.play(clarinet, kitten, { at: 72, gain: 0.35, pan: 0.25, room: 0.3, touch: 0.85, transpose: 26 });
    show.play(glockenspiel, kitten, { at: 72, gain: 0.16, pan: -0.3, room: 0.4, transpose: 26 });
    show.play(brass, wink, { at: 81, gain: 0.3, pan: 0.2, room: 0.3, touch: 0.4, transpose: 2 });
    for (const at of [48, 72]) {
      show.beat(kick, 'x..', { at, step: 1, times: 8, gain: 0.65 });
      show.beat(snare, '.ox', { at, step: 1, times: 8, gain: 1.1, room: 0.2 });
    }
    show.beat(clap, '.xx', { at: 72, step: 1, times: 7, gain: 1.3, room: 0.25 });
    show.beat(crash, 'o', { at: 72, gain: 0.6, room: 0.3 });

    const last = 'a4+d5+f#5:0.5 - -:0.5 d5+f#5+a5+d6:0.6';
    show.play(accordion, last, { at: 94, gain: 0.3, room: 0.35 });
    show.play(brass, last, { at: 94, gain: 0.25, room: 0.35, transpose: -12 });
    show.play(bass, 'a1:0.5 - -:0.5 d2:1', { at: 94, gain: 0.9 });
    show.beat(kick, 'x...x', { at: 94, gain: 0.7 });
    show.beat(crash, 'x', { at: 96, gain: 0.5, room: 0.3 });
    return show;
  },
};

/** Chór weselny z „Lohengrina" Richarda Wagnera (1850). */
const bridal = [
  'f4 bb4:0.75 bb4:0.25 bb4:2 | f4 c5:0.75 a4:0.25 bb4:2',
  'f4 bb4:0.75 eb5:0.25 eb5 d5:0.75 c5:0.25 | bb4 a4:0.75 bb4:0.25 c5:2',
  'f4 bb4:0.75 bb4:0.25 bb4:2 | f4 c5:0.75 a4:0.25 bb4:2',
].join(' | ');

const wedding: Piece = {
  file: 'melodia-uroczysta',
  loudness: -16,
  hall: 2.8,
  kilobits: 128,
  play() {
    const show = band({ tempo: 68, beats: 41 });
    const harmony = `
      d4+f4:4 | eb4+a4:2 d4+f4:2 | d4+f4:2 eb4+g4 d4+f4 | d4+g4 c4+f4 f4+a4:2 |
      d4+f4:4 | eb4+a4:2 d4+f4:2`;
    show.play(organ, bridal, { gain: 0.55, room: 0.5, touch: 0.9, force: 0.7 });
    show.play(organ, harmony, { gain: 0.3, pan: -0.2, room: 0.5, force: 0.6 });
    const feet = 'bb2:4 | f2:2 bb2:2 | bb2:2 eb3 d3 | g2 c3 f2:2 | bb2:4 | f2:2 bb2:2';
    show.play(organ, feet, { gain: 0.5, room: 0.4, transpose: -12 });
    show.play(strings, harmony, { at: 0, gain: 0.22, width: 0.6, room: 0.5, force: 0.5 });
    show.play(strings, bridal, { at: 0, gain: 0.24, width: 0.4, room: 0.5, transpose: 12 });
    show.beat(timpani(116.5), 'x', { at: 0, gain: 0.4, room: 0.4 });
    show.beat(timpani(87.3), 'oooooooo', { at: 22, step: 0.25, gain: 0.4, room: 0.4 });

    // Po ślubie wesele: ta sama melodia dwa razy szybciej, na polkę.
    const polka = bridal.replace(/[^\s|]+/g, (note) => {
      const [name, beats = '1'] = note.split(':');
      return `${name}:${Number(beats) / 2}`;
    });
    const start = 24;
    show.play(accordion, polka, { at: start, gain: 0.55, pan: 0.1, room: 0.2, touch: 0.8, transpose: 12 });
    show.play(clarinet, polka, { at: start, gain: 0.4, pan: 0.3, room: 0.25, touch: 0.8, transpose: 12 });
    const steps = 'bb bb f bb bb eb bb f bb bb f bb'.split(' ');
    const chords: Record<string, string> = { bb: 'f3+bb3+d4', f: 'f3+a3+eb4', eb: 'g3+bb3+eb4' };
    const fifths: Record<string, string> = { bb: 'f2', f: 'c3', eb: 'bb1' };
    steps.forEach((root, i) => {
      const where = { at: start + i, room: 0.15, touch: 0.7 };
      show.play(bass, `${root}2:0.5 ${fifths[root]}:0.5`, { ...where, gain: 0.6 });
      const chord = chords[root];
      show.play(accordion, `-:0.25 ${chord}:0.25 -:0.25 ${chord}:0.25`, { ...where, gain: 0.24, pan: -0.3 });
      show.play(guitar, `-:0.25 ${chord}:0.25 -:0.25 ${chord}:0.25`, { ...where, gain: 0.26, pan: -0.4 });
    });
    show.beat(kick, 'x.x.', { at: start, step: 0.25, times: 12, gain: 0.7 });
    show.beat(snare, '.x.x', { at: start, step: 0.25, times: 12, gain: 1.1, room: 0.2 });
    show.beat(hat, 'xoxo', { at: start, step: 0.25, times: 12, gain: 0.9, pan: 0.3 });
    show.beat(crash, 'x', { at: start, gain: 0.6, room: 0.3 });
    const last = 'f4+a4+eb5:0.25 f4+a4+eb5:0.25 f4+bb4+d5:0.5';
    show.play(accordion, last, { at: 36, gain: 0.32, touch: 0.8, room: 0.35, transpose: 12 });
    show.play(brass, last, { at: 36, gain: 0.3, touch: 0.8, room: 0.35 });
    show.play(bass, 'f2:0.25 f2:0.25 bb1:0.8', { at: 36, gain: 0.95 });
    show.beat(kick, 'xxx', { at: 36, step: 0.25, gain: 0.7 });
    show.beat(crash, 'x', { at: 36.5, gain: 0.6, room: 0.35 });
    return show;
  },
};

export const songs = [cat, wedding];
