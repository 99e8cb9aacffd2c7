/** Klasycy na imprezie: Mozart, Beethoven, Offenbach i Strauss, wszyscy dawno niczyi. */
import { type Band, band, type Place } from '../band.ts';
import { clap, crash, hat, kick, openHat, snap, snare, timpani } from '../drums.ts';
import {
  accordion,
  bass,
  brass,
  clarinet,
  electricPiano,
  glockenspiel,
  guitar,
  harp,
  type Instrument,
  marimba,
  musicBox,
  pizzicato,
  quickStrings,
  strings,
} from '../instruments.ts';
import type { Piece } from '../piece.ts';

/**
 * The notes are passed as a function, so building the list of pieces does not yet compose
 * anything.
 */
const song = (file: string, play: () => Band, hall = 1.6): Piece => ({
  file,
  loudness: -16,
  hall,
  kilobits: 112,
  play,
});

/** Wszystkie nuty tak samo krótkie: „4 b4 a4" z długością 0,25 to „b4:0.25 a4:0.25". */
const each = (beats: number, names: string) => names.replace(/([a-g-][#b]?\d?)(?=\s|$)/g, `$1:${beats}`);

/** Bas i akord na zmianę; `chords` to kolejne „bas akord", każdy na `beats` ćwierćnut. */
function accompany(
  show: Band,
  at: number,
  chords: string[],
  beats: number,
  chop: Instrument,
  where: Place = {},
) {
  chords.forEach((pair, i) => {
    // A pair splits at its space, so 'c3 e3+g3+c4' gives the bass c3 and the chord e3+g3+c4. The
    // notes of a chord therefore have to be joined with plus signs.
    const [low = '', chord = ''] = pair.split(' ');
    const start = at + i * beats;
    // Three beats mean a waltz: a rest, then the chord twice. Other values put the chord on the
    // second half of each beat, so 2 gives rest, chord, rest, chord in halves. The concat, repeat
    // and trim chain belongs to this second case alone.
    const upbeats =
      beats === 3 ? `- ${chord} ${chord}` : `-:0.5 ${chord}:0.5`.concat(' ').repeat(beats).trim();
    // In a waltz the bass holds for two beats of the three. Otherwise it sounds for 0.6 of a beat
    // and rests for 0.4, which adds up to a full beat and keeps it in step with the chop.
    show.play(bass, beats === 3 ? `${low}:2` : `${low}:0.6 -:0.4`.concat(' ').repeat(beats).trim(), {
      at: start,
      gain: 0.42,
      room: 0.08,
    });
    // The caller's settings come last and so replace the defaults, as with a different gain.
    show.play(chop, upbeats, { at: start, gain: 0.26, pan: -0.35, touch: 0.6, strum: 0.008, ...where });
  });
}

const cancan = song('melodia-kankan', () => {
  const show = band({ tempo: 152, beats: 51 });
  const eighths = (names: string) => each(0.5, names);
  const first = `c4:2 ${eighths('d4 f4 e4 d4')} | g4 g4 ${eighths('g4 a4 e4 f4')} | d4 d4 ${eighths('d4 f4 e4 d4')}`;
  // Two halves of 16 beats, which differ in their fourth bar: the first runs down the scale, the
  // second closes on c4.
  const tune = `${first} | ${eighths('c4 c5 b4 a4 g4 f4 e4 d4')} | ${first} | ${eighths('c4 g4 d4 e4')} c4 -`;
  const half = ['c3 e3+g3+c4', 'g2 f3+g3+b3', 'c3 e3+g3+c4', 'c3 e3+g3+c4', 'g2 f3+g3+b3', 'g2 f3+g3+b3'];
  // Sixteen chords of two beats cover the 32 beats of the tune, and the slices at 8 below cut it
  // at the same halfway point.
  const chords = [...half, 'c3 e3+g3+c4', 'g2 f3+g3+b3', ...half, 'g2 f3+g3+b3', 'c3 e3+g3+c4'];
  show.play(pizzicato, tune, { gain: 1.1, transpose: 12, room: 0.25 });
  show.play(clarinet, tune, { gain: 0.3, pan: 0.25, transpose: 12, room: 0.25, touch: 0.6 });
  accompany(show, 0, chords.slice(0, 8), 2, guitar);
  accompany(show, 16, chords.slice(8), 2, accordion);
  // Dropping four bars leaves the second half, 16 beats long, which returns at beat 32 with a
  // fuller band.
  const again = tune.split('|').slice(4).join('|');
  show.play(brass, again, { at: 32, gain: 0.42, transpose: 12, room: 0.3, touch: 0.75, force: 0.85 });
  show.play(glockenspiel, again, { at: 32, gain: 0.2, pan: 0.3, transpose: 24, room: 0.35 });
  show.play(quickStrings, again, { at: 32, gain: 0.3, width: 0.5, transpose: 12, room: 0.3 });
  accompany(show, 32, chords.slice(8), 2, accordion, { gain: 0.32 });
  show.beat(kick, 'x.x.', { at: 16, times: 16, gain: 0.6 });
  show.beat(snare, '.x.x', { at: 16, times: 16, gain: 0.8, room: 0.2 });
  show.beat(clap, '..x.', { at: 32, times: 8, gain: 1.2, room: 0.25 });
  show.beat(crash, 'x', { at: 32, gain: 0.6, room: 0.3 });
  // Beat 46 is where the final c4 falls: 32, plus three bars, plus two beats of eighths.
  show.beat(crash, 'x', { at: 46, gain: 0.6, room: 0.3 });
  return show;
});

const joy = song(
  'melodia-radosc',
  () => {
    const show = band({ tempo: 126, beats: 52 });
    const line = 'e4 e4 f4 g4 | g4 f4 e4 d4 | c4 c4 d4 e4';
    const verse = `${line} | e4:1.5 d4:0.5 d4:2 | ${line} | d4:1.5 c4:0.5 c4:2`;
    const middle = `d4 d4 e4 c4 | d4 e4:0.5 f4:0.5 e4 c4 | d4 e4:0.5 f4:0.5 e4 d4 | c4 d4 g3:2 | ${line} | d4:1.5 c4:0.5 c4:2`;
    // Just the first four bars are played here, 16 beats, matching the eight two-beat bass notes
    // below. The full band takes over at beat 16.
    show.play(musicBox, verse.split('|').slice(0, 4).join('|'), { gain: 0.7, transpose: 12, room: 0.4 });
    show.play(pizzicato, 'c3:2 g3:2 c3:2 g2:2 a2:2 c3:2 g2:2 g2:2', { gain: 1.2, pan: -0.2, room: 0.3 });
    const turn = ['g2 f3+g3+b3', 'c3 e3+g3+c4', 'g2 f3+g3+b3', 'g2 d3+g3+b3'];
    const close = ['c3 e3+g3+c4', 'g2 f3+g3+b3', 'a2 e3+a3+c4', 'c3 e3+g3+c4'];
    // Eight chords of four beats last from beat 16 to 48, as long as the middle section they
    // carry.
    accompany(show, 16, [...turn, ...close], 4, electricPiano, { gain: 0.34 });
    show.play(brass, middle, { at: 16, gain: 0.42, transpose: 12, room: 0.35, force: 0.8 });
    show.play(strings, middle, { at: 16, gain: 0.3, width: 0.6, transpose: 12, room: 0.4 });
    // Eight quarter-beat strokes take two beats, so the roll starting at 14 runs straight into the
    // entry at 16.
    show.beat(timpani(98), 'oooooxxx', { at: 14, step: 0.25, gain: 0.5, room: 0.3 });
    show.beat(kick, 'x.x.x.x.', { at: 16, times: 8, gain: 0.6 });
    show.beat(clap, '..x...x.', { at: 16, times: 8, gain: 1.3, room: 0.25 });
    show.beat(openHat, '.o.o.o.o', { at: 16, times: 8, gain: 0.9, pan: 0.3 });
    show.beat(crash, 'x', { at: 16, gain: 0.6, room: 0.3 });
    // Two half-beat pickups start at 47, so the long chord lands on 48 together with the crash.
    show.play(brass, 'e5+g4+c4:0.5 e5+g4+c4:0.5 g5+e5+c5:2.5', { at: 47, gain: 0.34, room: 0.4 });
    show.play(bass, 'c2:0.5 c2:0.5 c2:2.5', { at: 47, gain: 0.9 });
    show.beat(crash, 'x', { at: 48, gain: 0.7, room: 0.35 });
    return show;
  },
  2.2,
);

const elise = song('melodia-eliza', () => {
  const show = band({ tempo: 144, beats: 53 });
  const rock = each(0.5, 'e5 d#5 e5 b4 d5 c5');
  // The last bar is left half full, 1.5 beats out of 3, because the verse finishes it differently
  // each time.
  const head = `${rock} | a4 -:0.5 ${each(0.5, 'c4 e4 a4')} | b4 -:0.5`;
  const verse = `${each(0.5, 'e5 d#5')} | ${head} ${each(0.5, 'e4 g#4 b4')} | c5 -:0.5 ${each(0.5, 'e4 e5 d#5')} |
    ${head} ${each(0.5, 'e4 c5 b4')} | a4:2`;
  // The melody opens with a one-beat pickup, so bars start at 1, 4, 7 and so on. These positions
  // are the bars where the tune pauses on a long note. The second of each three, at 7 and 19, gets
  // the E chord and the others A.
  const left = [4, 7, 10, 16, 19, 22].map((at, i) => ({ at, notes: i % 3 === 1 ? 'e2 e3 g#3' : 'a2 e3 a3' }));
  for (const { at, notes } of left) {
    show.play(harp, each(0.5, notes), { at, gain: 0.8, pan: -0.25, room: 0.35 });
    // The second verse starts at beat 25, so adding 25 keeps the left hand under the same melody
    // notes.
    show.play(electricPiano, each(0.5, notes), { at: at + 25, gain: 0.5, pan: -0.25, room: 0.25 });
    show.play(bass, `${notes.split(' ')[0]}:2.4`, { at: at + 25, gain: 0.7, room: 0.08 });
  }
  show.play(electricPiano, verse, { gain: 0.75, room: 0.4, touch: 1.3, force: 0.6 });
  // Druga zwrotka schodzi do klubu.
  show.play(marimba, verse, { at: 25, gain: 0.75, pan: 0.2, room: 0.25, force: 0.85 });
  show.play(clarinet, verse, { at: 25, gain: 0.34, room: 0.3, touch: 0.9 });
  // Chords change where the left hand does: 29, 32, 35, 41, 44 and 47. The six-beat chord spans
  // the bar from 38, in which the left hand has no figure.
  show.play(strings, 'a3+c4+e4:3 e3+g#3+b3:3 a3+c4+e4:6 a3+c4+e4:3 e3+g#3+b3:3 a3+c4+e4:4', {
    at: 29,
    gain: 0.3,
    width: 0.6,
    room: 0.4,
  });
  // The drums wait for beat 26, because beat 25 is the pickup of the second verse. Eight bars of
  // three beats take them to 50.
  show.beat(kick, 'x..', { at: 26, step: 1, times: 8, gain: 0.6 });
  show.beat(snap, '.xx', { at: 26, step: 1, times: 8, gain: 1.6, pan: -0.2, room: 0.3 });
  show.beat(hat, 'xoxoxo', { at: 26, times: 8, gain: 0.7, pan: 0.3 });
  return show;
});

const turkish = song('melodia-marsz', () => {
  const show = band({ tempo: 126, beats: 37 });
  const quick = (names: string) => each(0.25, names);
  // The four quick notes before the first bar line fill one beat as a pickup, which is why the
  // accompaniment below starts at 1 and not at 0.
  const rise = `${quick('b4 a4 g#4 a4')} | c5:0.5 -:0.5 ${quick('d5 c5 b4 c5')} | e5:0.5 -:0.5 ${quick('f5 e5 d#5 e5')} |
    ${quick('b5 a5 g#5 a5 b5 a5 g#5 a5')} | c6`;
  const fall = `${each(0.5, 'a5 c6')} | ${each(0.5, 'b5 a5 g5 a5')} | ${each(0.5, 'b5 a5 g5 a5')} | ${each(0.5, 'b5 a5 g5 f#5')} | e5`;
  const tune = `${rise} ${fall}`;
  const a = 'a2 e3+a3+c4';
  const e = 'e2 e3+g3+b3';
  const chords = [a, a, a, a, e, e, 'b2 d#3+a3+b3', e];
  show.play(pizzicato, tune, { gain: 1.2, room: 0.25 });
  show.play(musicBox, tune, { gain: 0.3, pan: 0.3, room: 0.35 });
  accompany(show, 1, chords, 2, guitar);
  // The tune lasts 16 beats, so its repeat begins with the pickup on 16 and the band joins on the
  // downbeat at 17.
  show.play(clarinet, tune, { at: 16, gain: 0.4, room: 0.25, touch: 0.75 });
  show.play(accordion, tune, { at: 16, gain: 0.42, pan: 0.2, room: 0.25, touch: 0.75 });
  show.play(glockenspiel, tune, { at: 16, gain: 0.14, pan: -0.3, room: 0.35, transpose: 12 });
  accompany(show, 17, chords, 2, accordion, { gain: 0.22 });
  show.beat(kick, 'x.x.', { at: 17, times: 8, gain: 0.7 });
  show.beat(snare, 'x.ooxooo', { at: 17, step: 0.25, times: 8, gain: 0.6, room: 0.2 });
  // With one-beat steps this single pattern covers the whole 16-beat repeat, striking at 17, 21,
  // 25 and 29.
  show.beat(crash, 'o...o...o...o...', { at: 17, step: 1, gain: 0.4, room: 0.3 });
  // The first chord has g4, the last g#4, so the march turns from minor to major at the end. The
  // final chord falls on beat 34, with the crash.
  show.play(brass, 'e4+g4+b4:0.5 -:0.5 e4+g#4+b4+e5:1', { at: 33, gain: 0.36, room: 0.35 });
  show.play(bass, 'e2:0.5 -:0.5 e2:1', { at: 33, gain: 0.9 });
  show.beat(crash, 'x', { at: 34, gain: 0.6, room: 0.3 });
  return show;
});

const danube = song(
  'melodia-walc',
  () => {
    const show = band({ tempo: 168, beats: 102 });
    const call = 'd4 f#4 a4 | a4:2';
    const low = 'c#4 e4 b4 | b4:2';
    const high = 'd4 f#4 a4 | d5:2';
    // After the pickup there are six blocks of 12 beats, and their long rests leave room for the
    // replies. The closing phrase brings the melody to 96 beats.
    const melody = `d4 | ${call} - | -:2 - | -:2 d4 | ${call} - | -:2 - | -:2 c#4 | ${low} - | -:2 - | -:2 c#4 | ${low} - | -:2 - | -:2 d4 |
      ${high} - | -:2 - | -:2 d4 | ${high} - | -:2 - | -:2 e4 | e4 g4 b4 | b4:3 | b4 g#4 a4 | f#5:3 | f#5 d5 f#4 | f#4:2 e4 | b4:2 a4 | d4:2`;
    // Odpowiedź wysoko: dwie pary krótkich nut po każdym zawołaniu.
    const replies = ['a5 f#5', 'a5 g5', 'b5 g5', 'b5 f#5', 'd6 a5', 'd6 b5'];
    replies.forEach((pair, i) => {
      const [first = '', second = ''] = pair.split(' ');
      const score = `${first} ${first} - ${second} ${second}`;
      // The first call ends at beat 6 and the next pickup comes at 12. A reply takes five beats,
      // so it fits the gap, and the following ones repeat at the same 12-beat distance.
      const at = 6 + i * 12;
      show.play(pizzicato, score, { at, gain: 1.1, pan: 0.3, room: 0.35 });
      show.play(clarinet, score, { at, gain: 0.24, pan: 0.3, room: 0.35, touch: 0.45 });
      // The glockenspiel joins the last two replies, at beats 54 and 66, once the drums have come
      // in.
      if (i > 3) show.play(glockenspiel, score, { at, gain: 0.16, pan: -0.3, room: 0.4 });
    });
    show.play(strings, melody, { gain: 0.62, width: 0.3, room: 0.4, force: 0.8 });
    show.play(brass, melody, { gain: 0.28, pan: -0.1, room: 0.4, force: 0.5, transpose: -12 });
    const d = 'd3 f#3+a3+d4';
    const a = 'a2 e3+g3+c#4';
    const g = 'g2 d3+g3+b3';
    const bars = [
      d,
      d,
      d,
      d,
      d,
      d,
      a,
      a,
      a,
      a,
      a,
      a,
      a,
      a,
      d,
      d,
      d,
      d,
      d,
      d,
      d,
      d,
      g,
      g,
      g,
      g,
      'a2 f#3+a3+d4',
      d,
      d,
      a,
      a,
      d,
    ];
    accompany(show, 1, bars, 3, guitar);
    // Beat 49 is one pickup beat plus 16 bars of three, so the slice at 16 picks the chords
    // already sounding in the guitar. Change both numbers together.
    accompany(show, 49, bars.slice(16), 3, accordion, { gain: 0.16, pan: 0.35 });
    // Fifteen bars of drums end at beat 94, leaving the last of the 16 remaining bars without
    // them.
    show.beat(kick, 'x..', { at: 49, step: 1, times: 15, gain: 0.45 });
    show.beat(hat, '.oo', { at: 49, step: 1, times: 15, gain: 1, pan: 0.3 });
    show.beat(crash, 'o', { at: 49, gain: 0.5, room: 0.3 });
    return show;
  },
  2.2,
);

const night = song('melodia-nocna', () => {
  const show = band({ tempo: 132, beats: 35 });
  const call = `g4 -:0.5 d4:0.5 g4 -:0.5 d4:0.5 | ${each(0.5, 'g4 d4 g4 b4')} d5 -`;
  const answer = `c5 -:0.5 a4:0.5 c5 -:0.5 a4:0.5 | ${each(0.5, 'c5 a4 f#4 a4')} d4 -`;
  const tune = `${call} | ${answer}`;
  // Call and answer take 8 beats apiece. The first pass has just strings in two octaves; beat 16
  // starts the same 16 beats again with brass, a higher octave, chords and drums.
  show.play(quickStrings, tune, { gain: 0.6, width: 0.4, room: 0.3, force: 0.9, touch: 0.8 });
  show.play(quickStrings, tune, { gain: 0.5, width: 0.5, room: 0.3, transpose: -12, touch: 0.8 });
  show.play(brass, tune, { at: 16, gain: 0.4, room: 0.3, force: 0.85, touch: 0.7 });
  show.play(quickStrings, tune, { at: 16, gain: 0.5, width: 0.5, room: 0.3, transpose: 12, touch: 0.8 });
  const chords = ['g2 d3+g3+b3', 'g2 d3+g3+b3', 'd2 f#3+a3+c4', 'd2 f#3+a3+c4'];
  // Four chords of four beats follow the shape of the tune: two bars of G under the call, two of D
  // under the answer.
  accompany(show, 16, chords, 4, electricPiano, { gain: 0.36 });
  show.beat(kick, 'x.x.x.x.', { at: 16, times: 4, gain: 0.7 });
  show.beat(clap, '..x...x.', { at: 16, times: 4, gain: 1.3, room: 0.25 });
  show.beat(openHat, '.o.o.o.o', { at: 16, times: 4, gain: 1, pan: 0.3 });
  show.beat(crash, 'x', { at: 16, gain: 0.6, room: 0.3 });
  // The repeat ends at beat 32, where brass, strings, bass and crash strike the closing G chord
  // together. The band runs to 35, which leaves time after the 1.5-beat chord.
  show.play(brass, 'b3+d4+g4:1.5', { at: 32, gain: 0.42, room: 0.35 });
  show.play(quickStrings, 'g4+b4+d5+g5:1.5', { at: 32, gain: 0.35, width: 0.5, room: 0.35 });
  show.play(bass, 'g1:1.5', { at: 32, gain: 0.9 });
  show.beat(crash, 'x', { at: 32, gain: 0.6, room: 0.3 });
  return show;
});

export const classics = [cancan, joy, elise, turkish, danube, night];
