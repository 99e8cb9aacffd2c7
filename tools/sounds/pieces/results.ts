/** Wyniki: ranking, podium z trzema fanfarami, podziękowanie. Wszystko w B-dur, bo gra jedno na drugim. */
import { band, type Place } from '../band.ts';
import { clap, crash, hat, kick, openHat, shaker, snare, swell, timpani } from '../drums.ts';
import {
  bass,
  bell,
  brass,
  clarinet,
  electricPiano,
  glockenspiel,
  harp,
  marimba,
  quickStrings,
  strings,
  vibraphone,
} from '../instruments.ts';
import type { Piece } from '../piece.ts';

const leaderboard: Piece = {
  file: 'sfx/leaderboard',
  // W Postaw na milion wraca w kółko, więc kończy się równo z taktem.
  loop: true,
  loudness: -16,
  hall: 1.2,
  play() {
    // Wiersze rankingu ruszają co sekundę: to dokładnie dwie ćwierćnuty.
    const show = band({ tempo: 120, beats: 32 });
    const tune = `
      f4:0.5 bb4:0.5 d5 f4:0.5 bb4:0.5 f5 | d5:0.5 f5:0.5 bb5 a5:0.5 f5:0.5 d5 |
      g4:0.5 bb4:0.5 eb5 g4:0.5 bb4:0.5 g5 | a4:0.5 c5:0.5 f5 eb5:0.5 c5:0.5 a4 |
      g4:0.5 bb4:0.5 d5 bb4:0.5 d5:0.5 g5 | eb5:0.5 g5:0.5 bb5 g5:0.5 eb5:0.5 c5 |
      f5:0.5 eb5:0.5 c5:0.5 a4:0.5 c5:0.5 eb5:0.5 f5:0.5 a5:0.5 | bb5 -:0.5 f5:0.5 bb4 -`;
    show.play(marimba, tune, { gain: 0.75, pan: 0.25, room: 0.2, force: 0.85 });
    show.play(glockenspiel, tune, { gain: 0.12, pan: -0.3, room: 0.35 });
    const roots = ['bb1', 'd2', 'eb2', 'f2', 'g2', 'eb2', 'f2'];
    const pump = roots.map((root) => `${root}:0.75 ${root}:0.25 -:0.5 ${root}:0.5 ${root}:0.5 -:0.5 ${root}`);
    show.play(bass, `${pump.join(' ')} bb1 -:0.5 f2:0.5 bb1 -`, { gain: 0.48, room: 0.05, touch: 0.8 });
    const chords = [
      'd4+f4+bb4',
      'd4+f4+bb4',
      'eb4+g4+bb4',
      'c4+f4+a4',
      'd4+g4+bb4',
      'eb4+g4+c5',
      'eb4+a4+c5',
    ];
    const stabs = chords.map((chord) => `-:0.5 ${chord}:0.5 - ${chord}:0.25 -:0.25 ${chord}:0.5 -`);
    const ending = 'd4+f4+bb4:0.5 - f4+a4+eb5:0.5 d4+f4+bb4:0.5 -:1.5';
    show.play(electricPiano, `${stabs.join(' ')} ${ending}`, {
      gain: 0.36,
      pan: -0.3,
      touch: 0.8,
      force: 0.7,
    });
    show.play(brass, ending, { at: 28, gain: 0.26, pan: 0.2, room: 0.3 });
    const pad = chords.map((chord) => `${chord}:4`).join(' ');
    show.play(strings, pad, { gain: 0.2, width: 0.6, room: 0.35, transpose: 12, force: 0.5 });
    show.beat(kick, `${'x.x.x.x.'.repeat(7)}x..xx...`, { gain: 0.7, room: 0.04 });
    show.beat(clap, `${'..x...x.'.repeat(7)}....x...`, { gain: 1.5, room: 0.2 });
    show.beat(openHat, '.o.o.o.o', { times: 7, gain: 1, pan: 0.3 });
    show.beat(shaker, 'xoxo', { step: 0.25, times: 28, gain: 1.2, pan: -0.4 });
    show.beat(crash, 'o', { gain: 0.5, room: 0.25 });
    return show;
  },
};

const podium: Piece = {
  file: 'sfx/podjum',
  loop: true,
  // Fanfary grają na wierzchu, z drugiego odtwarzacza; w teleturniejach ten sam plik jest fanfarą finału.
  loudness: -18,
  hall: 2.2,
  play() {
    // Fanfara, dwa razy osiem taktów marsza i ćwierćnuta oddechu, w której szew pętli nie przeszkadza.
    const show = band({ tempo: 104, beats: 73 });
    const call = `f4+d4:0.33 f4+d4:0.33 f4+d4:0.34 | bb4+f4+d4:1.5 c5+f4+eb4:0.5 d5+bb4+f4 f5+d5+bb4 | bb5+f5+d5:2.8`;
    fanfare(show, call, { gain: 0.75 });
    show.play(strings, 'bb3+d4+f4+bb4:4 d4+f4+bb4+d5:2.8', {
      at: 1,
      gain: 0.4,
      width: 0.6,
      room: 0.4,
      force: 0.8,
    });
    show.play(glockenspiel, 'bb5:0.25 d6:0.25 f6:0.25 bb6:2', { at: 5, gain: 0.3, pan: 0.35, room: 0.5 });
    show.play(bass, 'bb1:4 bb1:2.8', { at: 1, gain: 0.6, room: 0.1 });
    show.beat(snare, 'ooo', { step: 0.333, gain: 0.9, room: 0.3 });
    show.beat(timpani(116.5), 'x...x', { at: 1, step: 1, gain: 0.55, room: 0.3 });
    show.beat(crash, 'x...x', { at: 1, step: 1, gain: 0.6, room: 0.3 });
    // Pod spodem cały czas leży B, więc każda fanfara pasuje w każdej chwili.
    const chords = [
      'd4+f4+c5',
      'd4+f4+bb4',
      'eb4+g4+bb4',
      'd4+f4+bb4',
      'd4+g4+bb4',
      'eb4+g4+bb4',
      'c4+f4+a4',
      'd4+f4+bb4',
    ];
    for (const at of [8, 40]) {
      show.play(strings, chords.map((chord) => `${chord}:4`).join(' '), {
        at,
        gain: 0.27,
        width: 0.6,
        room: 0.4,
      });
      const motor = chords.map((chord) => {
        const [low = '', middle = '', high = ''] = chord.split('+');
        return `${low} ${high} ${middle} ${high} ${low} ${high} ${middle} ${high}`.replace(
          /(\S+)/g,
          '$1:0.5',
        );
      });
      show.play(quickStrings, motor.join(' '), {
        at,
        gain: 0.5,
        pan: -0.3,
        room: 0.3,
        touch: 0.5,
        force: 0.6,
      });
      show.play(harp, motor.join(' '), { at, gain: 0.7, pan: 0.4, room: 0.4, transpose: 12, force: 0.6 });
      const horn =
        'f3:1.5 f3:0.5 bb3:2 | c4 d4 f4:2 | g4:3 f4 | d4:4 | f3:1.5 f3:0.5 bb3:2 | c4 d4 g4:2 | f4:3 c4 | d4:4';
      show.play(brass, horn, { at, gain: 0.6, pan: 0.1, room: 0.45, force: 0.5 });
      show.play(bass, 'bb1:4 '.repeat(8), { at, gain: 0.9, room: 0.1 });
      show.beat(timpani(116.5), 'x.....oo', { at, times: 8, gain: 0.34, room: 0.3 });
      show.beat(snare, 'x..oo.ooxoo.oooo', { at, step: 0.25, times: 8, gain: 0.55, pan: -0.1, room: 0.3 });
      show.beat(crash, 'o', { at, gain: 0.4, room: 0.3 });
    }
    return show;
  },
};

type Show = ReturnType<typeof band>;

/** Wspólne dla fanfar: trąbki na środku, rogi oktawę niżej po bokach. */
function fanfare(show: Show, score: string, where: Place) {
  show.play(brass, score, { gain: 0.4, room: 0.34, touch: 0.9, force: 0.9, ...where });
  show.play(brass, score, {
    gain: 0.24,
    width: 0.5,
    room: 0.34,
    touch: 0.9,
    force: 0.6,
    ...where,
    transpose: -12,
  });
}

const third: Piece = {
  file: 'sfx/win_3',
  loudness: -15,
  hall: 2.2,
  play() {
    const show = band({ tempo: 120, beats: 7.4 });
    fanfare(show, 'f4+d4:0.33 f4+d4:0.33 f4+d4:0.34 g4+eb4+bb3:3', {});
    show.play(strings, 'bb3+eb4+g4:3.5', { at: 1, gain: 0.3, width: 0.6, room: 0.4 });
    show.play(glockenspiel, 'eb5:0.25 g5:0.25 bb5:0.25 eb6:2', { at: 1, gain: 0.25, pan: 0.3, room: 0.5 });
    show.beat(timpani(77.8), 'x', { at: 1, gain: 0.6, room: 0.3 });
    show.beat(crash, 'o', { at: 1, gain: 0.6, room: 0.3 });
    show.beat(snare, 'ooo', { step: 0.333, gain: 0.9, room: 0.3 });
    return show;
  },
};

const second: Piece = {
  file: 'sfx/win_2',
  loudness: -15,
  hall: 2.2,
  play() {
    const show = band({ tempo: 120, beats: 9.4 });
    fanfare(show, 'g4+eb4:0.33 g4+eb4:0.33 g4+eb4:0.34 a4+f4+c4:1.5 bb4+g4+d4:0.5 c5+a4+f4:3', {});
    show.play(strings, 'c4+f4+a4:2 c4+f4+a4+c5:3.5', { at: 1, gain: 0.3, width: 0.6, room: 0.4 });
    show.play(glockenspiel, 'f5:0.25 a5:0.25 c6:0.25 f6:2', { at: 3, gain: 0.25, pan: 0.3, room: 0.5 });
    show.play(harp, 'f4 a4 c5 f5 a5 c6 f6'.replace(/(\S+)/g, '$1:0.14'), {
      at: 3,
      gain: 0.5,
      pan: -0.4,
      room: 0.4,
    });
    show.beat(timpani(87.3), 'x...x', { at: 1, gain: 0.6, room: 0.3 });
    show.beat(crash, 'o...x', { at: 1, gain: 0.55, room: 0.3 });
    show.beat(snare, 'ooo', { step: 0.333, gain: 0.9, room: 0.3 });
    return show;
  },
};

const first: Piece = {
  file: 'sfx/win_1',
  loudness: -14,
  hall: 2.6,
  play() {
    const show = band({ tempo: 120, beats: 19 });
    const call = `
      f4+d4:0.33 f4+d4:0.33 f4+d4:0.34 | bb4+f4+d4:1.5 c5+f4+eb4:0.5 d5+bb4+f4 f5+d5+bb4 |
      g5+eb5+bb4:1.5 f5+d5+bb4:0.5 eb5+c5+g4 f5+c5+a4 | f5+d5+bb4:0.33 f5+d5+bb4:0.33 f5+d5+bb4:0.34 bb5+f5+d5:5`;
    fanfare(show, call, {});
    const pad = 'bb3+d4+f4:3 d4+f4+bb4 | eb4+g4+bb4:2 eb4+g4+c5 eb4+a4+c5 | d4+f4+bb4 d4+f4+bb4+d5:6';
    show.play(strings, pad, { at: 1, gain: 0.36, width: 0.6, room: 0.4, force: 0.8 });
    show.play(bass, 'bb1:2 d2 bb1 | eb2:2 c2 f2 | bb1 bb1:6', { at: 1, gain: 0.8 });
    const shower = 'bb5 f5 d6 bb5 f6 d6 bb6 f6 d6 bb5 f6 d6 bb6 f6 d6 bb6'.replace(/(\S+)/g, '$1:0.25');
    show.play(glockenspiel, shower, { at: 10, gain: 0.26, pan: 0.35, room: 0.5 });
    show.play(harp, shower, { at: 10, gain: 0.45, pan: -0.4, room: 0.4, transpose: -12 });
    show.play(bell, 'bb4:2 f5:2 bb5:3', { at: 10, gain: 0.2, pan: -0.2, room: 0.5 });
    show.beat(timpani(116.5), 'x.....x.', { at: 1, gain: 0.55, room: 0.3 });
    show.beat(timpani(77.8), 'x', { at: 5, gain: 0.55, room: 0.3 });
    show.beat(timpani(87.3), 'x', { at: 8, gain: 0.55, room: 0.3 });
    show.beat(timpani(116.5), 'x.......oooooxxx', { at: 10, step: 0.25, gain: 0.48, room: 0.3 });
    show.beat(snare, 'ooo', { step: 0.333, gain: 0.9, room: 0.3 });
    show.beat(snare, 'x..ooo..x..ooo..x..ooo..x.x.oooo', { at: 1, step: 0.25, gain: 0.75, room: 0.3 });
    show.beat(swell(0.9), 'x', { at: 8.2, gain: 0.5, room: 0.2 });
    show.beat(crash, 'x.......o', { at: 1, gain: 0.5, room: 0.3 });
    show.beat(crash, 'x...x', { at: 10, step: 1, gain: 0.65, room: 0.3 });
    return show;
  },
};

const thanks: Piece = {
  file: 'sfx/podziekowanie',
  loudness: -17,
  hall: 2.4,
  play() {
    const show = band({ tempo: 80, beats: 42 });
    const tune = `
      - f4 bb4 c5 | d5:3 c5 | bb4:2 g4 bb4 | c5:3 - |
      - bb4 c5 d5 | f5:3 d5 | g5:2 f5 eb5 | d5 c5:3 | bb4:4`;
    show.play(clarinet, tune, { gain: 0.5, pan: 0.1, room: 0.4, force: 0.6 });
    show.play(vibraphone, tune, { gain: 0.45, pan: 0.35, room: 0.45, transpose: 12, force: 0.5 });
    const chords = [
      'bb2 f3 d4 f4',
      'd3 a3 c4 f4',
      'eb3 bb3 d4 g4',
      'f3 c4 eb4 a4',
      'g3 bb3 d4 f4',
      'f3 a3 d4 f4',
      'eb3 bb3 d4 g4',
      'f3 bb3 c4 eb4',
      'bb2 f3 c4 d4',
    ];
    const rolling = chords.map((chord) => {
      const [a = '', b = '', c = '', d = ''] = chord.split(' ');
      return [a, b, c, d, c, b, c, d].map((note) => `${note}:0.5`).join(' ');
    });
    show.play(electricPiano, rolling.join(' '), { gain: 0.4, pan: -0.2, room: 0.3, force: 0.5, touch: 1.9 });
    const pad =
      'd4+f4+bb4 | c4+f4+a4 | d4+g4+bb4 | c4+f4+a4 | d4+f4+bb4 | d4+f4+a4 | eb4+g4+bb4 | eb4+f4+bb4 | d4+f4+bb4';
    const slow = pad.replace(/([a-g]\S+)/g, '$1:4');
    show.play(strings, slow, { gain: 0.22, width: 0.65, room: 0.45, force: 0.55 });
    show.play(bass, 'bb1 d2 eb2 f2 g2 f2 eb2 f2 bb1'.replace(/(\S+)/g, '$1:4'), { gain: 0.7, room: 0.1 });
    const farewell = 'f5:0.5 bb5:0.5 c6:0.5 d6:0.5 f6:2 bb6:3';
    show.play(vibraphone, farewell, { at: 33, gain: 0.34, pan: 0.3, room: 0.5 });
    show.play(harp, 'bb3 f4 bb4 c5 d5 f5 bb5'.replace(/(\S+)/g, '$1:0.25'), {
      at: 36,
      gain: 0.6,
      pan: -0.3,
      room: 0.45,
    });
    show.play(strings, 'bb3+f4+c5+d5:5', { at: 36, gain: 0.3, width: 0.65, room: 0.45, force: 0.5 });
    show.play(bass, 'bb1:5', { at: 36, gain: 0.7, room: 0.1 });
    show.beat(hat, '..o...o.', { at: 16, times: 4, gain: 0.8, pan: 0.3, room: 0.2 });
    show.beat(shaker, 'o.xo', { at: 16, step: 0.25, times: 16, gain: 1.1, pan: -0.35, room: 0.2 });
    show.beat(kick, 'o....o..', { at: 16, times: 4, gain: 0.5 });
    return show;
  },
};

export const results = [leaderboard, podium, third, second, first, thanks];
