/** Dźwięki pytania: otwarcie i liczby zawisają na dominancie, dobra odpowiedź je rozwiązuje. */
import { band } from '../band.ts';
import { clap, clockwork, crash, kick, shaker, snare, swell, timpani } from '../drums.ts';
import {
  bass,
  bell,
  brass,
  electricPiano,
  glockenspiel,
  harp,
  marimba,
  pizzicato,
  quickStrings,
  strings,
  vibraphone,
} from '../instruments.ts';
import type { Piece } from '../piece.ts';

const opening: Piece = {
  file: 'sfx/question_open',
  loudness: -15,
  hall: 2,
  play() {
    const show = band({ tempo: 120, beats: 5.6 });
    const glissando = 'c4 eb4 f4 g4 bb4 c5 eb5 f5'.replace(/(\S+)/g, '$1:0.125');
    show.beat(swell(0.5), 'x', { gain: 0.5, room: 0.2 });
    show.play(harp, glissando, { gain: 0.6, pan: -0.25, room: 0.35, force: 0.75 });
    show.play(quickStrings, 'eb4+g4+bb4+c5:2.5', { at: 1, gain: 0.32, width: 0.5, room: 0.35 });
    show.play(brass, 'f3+c4+eb4:0.6', { at: 1, gain: 0.3, pan: 0.2, room: 0.3, force: 0.75 });
    show.play(electricPiano, 'eb4+g4+bb4+c5:3', { at: 1, gain: 0.3, room: 0.3 });
    show.play(bass, 'f1+f2:3', { at: 1, gain: 0.7 });
    show.play(vibraphone, 'f5:0.5 bb5:0.5 c6:2', { at: 1.5, gain: 0.5, pan: 0.25, room: 0.4 });
    show.beat(timpani(87.3), 'x', { at: 1, gain: 0.5, room: 0.3 });
    show.beat(crash, 'o', { at: 1, gain: 0.5, room: 0.3 });
    return show;
  },
};

const clock: Piece = {
  file: 'sfx/clock_loop',
  loop: true,
  // Ekran gra zegar na jednej piątej głośności, więc sam plik jest gęsty i głośny.
  loudness: -13,
  hall: 1.2,
  play() {
    const show = band({ tempo: 120, beats: 32, breath: 0.5 });
    const figures = [
      'g3 d4 bb3 d4 g3 d4 bb3 d4',
      'g3 d4 bb3 d4 a3 d4 bb3 d4',
      'g3 eb4 bb3 eb4 g3 eb4 bb3 eb4',
      'g3 eb4 c4 eb4 g3 eb4 c4 eb4',
      'g3 d4 bb3 d4 g3 d4 bb3 d4',
      'f3 d4 bb3 d4 f3 d4 bb3 d4',
      'eb3 c4 a3 c4 eb3 c4 a3 c4',
      'd3 c4 f#3 c4 d3 c4 f#3 a3',
    ].join(' ');
    const eighths = figures.replace(/(\S+)/g, '$1:0.5');
    show.play(pizzicato, eighths, { gain: 1.05, pan: -0.3, room: 0.2, force: 0.75 });
    show.play(marimba, eighths, { gain: 0.42, pan: 0.3, room: 0.2, force: 0.6 });
    const roots = ['g2', 'g2', 'eb2', 'c2', 'g2', 'f2', 'eb2', 'd2'];
    show.play(bass, roots.map((root) => `${root}:0.5 ${root}:1.5 -:1.5 ${root}:0.5`).join(' '), {
      gain: 0.6,
    });
    const pad = `d4+g4+bb4:8 | eb4+g4+bb4:4 eb4+g4+c5:4 | d4+g4+bb4:4 d4+f4+bb4:4 | c4+eb4+a4:4 c4+f#4+a4:4`;
    show.play(strings, pad, { gain: 0.24, width: 0.6, room: 0.4, force: 0.5 });
    show.play(glockenspiel, 'd6:0.5 eb6:0.5 d6:1 -:14 d6:0.5 c6:0.5 a5:1', {
      at: 12,
      gain: 0.2,
      pan: 0.5,
      room: 0.5,
    });
    show.beat(clockwork(1320), 'x.x.', { step: 1, times: 8, gain: 1.25, pan: 0.12 });
    show.beat(clockwork(990), '.x.x', { step: 1, times: 8, gain: 1.25, pan: -0.12 });
    show.beat(shaker, 'o.xo', { step: 0.25, times: 32, gain: 1.5, pan: 0.45 });
    show.beat(kick, 'x..o', { step: 0.5, times: 16, gain: 0.4, room: 0.05 });
    return show;
  },
};

const numbers: Piece = {
  file: 'sfx/stats_show',
  loudness: -15,
  hall: 1.6,
  play() {
    const show = band({ tempo: 126, beats: 7.5 });
    const run = 'bb4 c5 d5 eb5 f5 g5 a5'.replace(/(\S+)/g, '$1:0.25');
    show.play(marimba, run, { gain: 0.65, pan: 0.25, room: 0.25, force: 0.85 });
    show.play(pizzicato, run, { gain: 1.2, pan: -0.25, room: 0.25, transpose: -12 });
    show.beat(snare, 'oooooxx', { step: 0.25, gain: 0.75, room: 0.2 });
    const hits = 'g4+bb4+eb5:0.5 a4+c5+eb5+g5:2.2';
    show.play(brass, hits, { at: 1.75, gain: 0.34, pan: 0.15, room: 0.3, touch: 0.85, force: 0.8 });
    show.play(quickStrings, hits, { at: 1.75, gain: 0.32, width: 0.55, room: 0.35 });
    show.play(bass, 'eb2:0.5 f2:2.4', { at: 1.75, gain: 0.85 });
    show.play(vibraphone, 'eb6:0.25 d6:0.25 c6:0.25 a5:2', { at: 2.75, gain: 0.4, pan: 0.3, room: 0.45 });
    show.beat(kick, 'xx', { at: 1.75, gain: 0.7 });
    show.beat(crash, 'o', { at: 2.25, gain: 0.55, room: 0.3 });
    return show;
  },
};

const correct: Piece = {
  file: 'sfx/correct_answer',
  loudness: -14,
  hall: 1.9,
  play() {
    const show = band({ tempo: 138, beats: 8.4 });
    const call = 'f4+d4:0.5 bb4+f4:0.5 c5+f4:0.5 d5+bb4+f4:0.5 f5+d5+bb4:2.6';
    show.play(brass, call, { gain: 0.42, pan: 0.12, room: 0.32, touch: 0.85, force: 0.88 });
    show.play(quickStrings, 'bb3+d4+f4+bb4:3', { at: 2, gain: 0.27, width: 0.6, room: 0.35, force: 0.85 });
    show.play(strings, 'f4+c5+d5:4', { at: 2, gain: 0.2, width: 0.6, room: 0.4 });
    show.play(bass, 'f2:0.5 -:0.5 f2:0.5 a2:0.5 bb1:3', { gain: 0.9 });
    const sparkle = 'bb5 c6 d6 f6 bb6'.replace(/(\S+)/g, '$1:0.25');
    show.play(glockenspiel, sparkle, { at: 2, gain: 0.34, pan: 0.35, room: 0.5 });
    show.play(bell, 'bb5:2', { at: 2, gain: 0.16, pan: -0.3, room: 0.5 });
    show.play(harp, sparkle, { at: 2, gain: 0.5, pan: -0.4, room: 0.4, transpose: -12 });
    show.beat(kick, 'x.x.x', { gain: 0.75 });
    show.beat(clap, '....x.x.x', { gain: 1.3, room: 0.3 });
    show.beat(crash, 'x', { at: 2, gain: 0.6, room: 0.3 });
    show.beat(timpani(116.5), 'x', { at: 2, gain: 0.5, room: 0.25 });
    return show;
  },
};

/** Cofnięte punkty: krótko i w dół, bo prowadzący zaraz mówi dalej. */
const wrong: Piece = {
  file: 'sfx/wrong_answer',
  loudness: -16,
  hall: 1.2,
  play() {
    const show = band({ tempo: 138, beats: 4.2 });
    show.play(brass, 'bb3+f4:0.5 a3+e4:0.5 ab3+eb4:1.6', {
      gain: 0.6,
      pan: 0.12,
      room: 0.25,
      touch: 0.85,
      force: 0.95,
    });
    show.play(marimba, 'f5:0.5 e5:0.5 eb5:1', { gain: 0.6, pan: -0.25, room: 0.25, force: 0.7 });
    show.play(bass, 'bb1:0.5 a1:0.5 ab1:1.8', { gain: 0.4 });
    show.beat(timpani(103.8), 'x', { at: 1, gain: 0.3, room: 0.25 });
    return show;
  },
};

export const question = [opening, clock, numbers, correct, wrong];
