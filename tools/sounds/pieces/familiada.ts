/** Dźwięki tablicy z żarówek: dęty temat w swingu i krótkie sygnały. */
import { type Band, band } from '../band.ts';
import { clap, crash, hat, kick, ride, snare, timpani } from '../drums.ts';
import {
  bass,
  brass,
  electricPiano,
  glockenspiel,
  type Instrument,
  strings,
  vibraphone,
} from '../instruments.ts';
import type { Piece } from '../piece.ts';
import { filter, held, render, saw } from '../synth.ts';

const file = (name: string) => `../familiada/sounds/${name}`;

const CALL =
  'c5:0.5 c5:0.5 -:0.5 a4:0.5 f5:1.5 d5:0.5 | c5:0.5 a4:0.5 c5 -:2 | d5:0.5 d5:0.5 -:0.5 bb4:0.5 g5:1.5 f5:0.5 | e5:0.5 d5:0.5 c5 -:2';
const ANSWER =
  'a4:0.5 c5:0.5 f5:0.5 a5:1.5 g5:0.5 f5:0.5 | d5 f5:0.5 d5:0.5 bb4:2 | c5:0.5 e5:0.5 bb5 g5:0.5 e5:0.5 c5 | f5:2 -:2';
const BRIDGE =
  'd5:1.5 f5:0.5 bb5:2 | a5:1.5 f5:0.5 c5:2 | b4:1.5 d5:0.5 g5 f5 | e5:0.5 e5:0.5 -:0.5 e5:0.5 g5 c5';

const BARS: Record<string, [chord: string, walk: string]> = {
  f: ['a3+c4+d4+f4', 'f2 a2 c3 a2'],
  dm: ['a3+d4+f4', 'd2 f2 a2 f#2'],
  gm: ['bb3+d4+f4', 'g2 bb2 d3 b2'],
  c: ['bb3+e4+g4', 'c3 bb2 g2 e2'],
  bb: ['bb3+d4+g4', 'bb1 d2 f2 bb1'],
  g: ['b3+d4+f4', 'g2 b2 d3 b2'],
};
const VERSE = 'f dm gm c f bb c f';

function theme(show: Band, tune: string, bars: string, at: number) {
  show.play(brass, tune, { at, gain: 0.8, width: 0.3, touch: 0.8, force: 0.85 });
  show.play(brass, tune, { at, gain: 0.35, pan: -0.3, touch: 0.8, transpose: -12 });
  show.play(glockenspiel, tune, { at, gain: 0.12, pan: 0.4, transpose: 12 });
  const names = bars.split(' ');
  for (const [bar, name] of names.entries()) {
    const [chord, walk] = BARS[name] ?? ['', ''];
    show.play(electricPiano, `${chord}:1.5 ${chord}:0.5 - ${chord}`, {
      at: at + bar * 4,
      gain: 0.22,
      pan: -0.4,
      touch: 0.6,
    });
    show.play(strings, `${chord}:4`, { at: at + bar * 4, gain: 0.14, width: 0.6, transpose: 12 });
    show.play(bass, walk, { at: at + bar * 4, gain: 0.6, room: 0.05, touch: 0.85 });
  }
  const times = names.length;
  show.beat(kick, 'x...x...', { at, times, gain: 0.6 });
  show.beat(snare, '..x...x.', { at, times, gain: 0.5 });
  show.beat(clap, '..x...x.', { at, times, gain: 0.25, pan: -0.2 });
  show.beat(ride, 'x.xox.xo', { at, times, gain: 0.7, pan: 0.35 });
  show.beat(crash, 'x', { at, gain: 0.5, pan: -0.3 });
}

function lastChord(show: Band, at: number, beats: number) {
  show.play(brass, `f3+c4+f4+a4+d5+f5:${beats}`, { at, gain: 0.5, width: 0.4, force: 0.95 });
  show.play(bass, `f2:${beats}`, { at, gain: 0.6, room: 0.05 });
  show.play(glockenspiel, 'f6:0.25 a6:0.25 c7:0.25 f7', { at, gain: 0.14, pan: 0.4 });
  show.beat(crash, 'x', { at, gain: 0.7 });
  show.beat(timpani(87.3), 'x', { at, gain: 0.5 });
}

const intro: Piece = {
  file: file('intro'),
  loudness: -14,
  play() {
    const show = band({ tempo: 152, beats: 44, swing: 0.62 });
    show.beat(timpani(65.4), 'oooooooooxoxxxxx', { step: 0.25, gain: 0.4 });
    show.play(brass, 'c4+g4 d4+bb4 eb4+b4 e4+c5', { gain: 0.5, width: 0.3, touch: 0.6 });
    theme(show, `${CALL} ${ANSWER}`, VERSE, 4);
    lastChord(show, 36, 4);
    return show;
  },
};

const outro: Piece = {
  file: file('outro'),
  loudness: -14,
  play() {
    const show = band({ tempo: 152, beats: 90, swing: 0.62 });
    theme(show, `${CALL} ${ANSWER}`, VERSE, 0);
    theme(show, BRIDGE, 'bb f g c', 32);
    theme(show, `${CALL} ${ANSWER}`, VERSE, 48);
    lastChord(show, 80, 6);
    return show;
  },
};

const jingle: Piece = {
  file: file('jingle'),
  loudness: -12,
  play() {
    const show = band({ tempo: 152, beats: 19, swing: 0.62 });
    theme(show, ANSWER.slice(0, ANSWER.lastIndexOf('|')), 'f bb c', 0);
    lastChord(show, 12, 3);
    return show;
  },
};

const winRound: Piece = {
  file: file('win_round'),
  loudness: -14,
  play() {
    const show = band({ tempo: 168, beats: 9 });
    show.play(brass, 'a3+c4:0.5 c4+f4:0.5 f4+a4:0.5 a4+c5 f4+a4:0.5', {
      gain: 0.6,
      width: 0.3,
      touch: 0.7,
      force: 0.9,
    });
    show.beat(snare, 'xoxoxxxxxxxx', { step: 0.25, gain: 0.35 });
    show.beat(hat, 'x.x.x.', { gain: 0.4 });
    lastChord(show, 3, 3);
    return show;
  },
};

const correct: Piece = {
  file: file('correct'),
  loudness: -15,
  hall: 1.1,
  play() {
    const show = band({ tempo: 200, beats: 5 });
    const run = 'c5:0.25 f5:0.25 a5:0.25 c6+f6:2';
    show.play(vibraphone, run, { gain: 0.7, force: 0.9 });
    show.play(glockenspiel, run, { gain: 0.35, pan: 0.3, transpose: 12 });
    return show;
  },
};

/** Dwie rozstrojone piły: dudnią jak brzęczyk. Telewizor nie gra basu, więc warczy głównie to, co nad nim. */
const buzzer: Instrument = (frequency, seconds) => {
  const [one, other, tone] = [saw(), saw(), filter()];
  return render(seconds + 0.06, (t) => {
    const sag = frequency * (1 - 0.06 * t);
    return tone(one(sag) + other(sag * 1.06), 3500).low * held(t, seconds, 0.005, 0.05) * 0.4;
  });
};

const bad: Piece = {
  file: file('bad'),
  loudness: -15,
  hall: 0.7,
  play() {
    const show = band({ tempo: 120, beats: 2.6 });
    show.play(buzzer, 'a2+eb3+a3+eb4:1.7', { room: 0.08 });
    return show;
  },
};

export const familiada = [intro, outro, jingle, winRound, correct, bad];
