/** Po dwa brzmienia na dekadę: ta sama melodia z akordami zagra w każdym z nich. */
import { clap, hat, kick, openHat, ride, shaker, snap, snare } from '../drums.ts';
import * as electric from '../electric.ts';
import {
  bass,
  brass,
  electricPiano,
  glockenspiel,
  marimba,
  musicBox,
  piano,
  pizzicato,
  quickStrings,
  strings,
} from '../instruments.ts';
import { filter } from '../synth.ts';
import type { Style } from './players.ts';

/** Stara taśma: bez dołu i góry, lekko przesterowana. */
function tape() {
  const [low, high] = [filter(), filter()];
  // Lows are cut before the saturation so that they do not drive it, and highs after it, which
  // also softens the overtones it adds. Quiet values pass almost unchanged, while 1 comes out of
  // the saturation as about 0.48.
  return (value: number) => low(Math.tanh(high(value, 95).high * 2) / 2, 5200).low;
}

/** Wszystko przysiada pod stopą, jak w klubowym kompresorze. */
const pumping = () => (value: number, beats: number) => {
  const since = beats % 1;
  // Gain is 0.2 on the beat, about 0.48 a quarter of the way through and 1 from the middle. The
  // last 0.02 of a beat brings it back down, so there is no jump when the next one starts.
  return value * (0.2 + 0.8 * Math.min(1, since / 0.5, (1 - since) / 0.02) ** 1.5);
};

export const twist: Style = (play) => {
  play.lead(0, electric.twang, { room: 0.6, transpose: -12 });
  // The joining part enters at the middle bar, so a tune of 16 bars in four gets it from beat 32.
  // An at given here would be overwritten by joins.
  play.joins(-6, electric.comboOrgan, { room: 0.3, touch: 0.8 });
  // The organ shares its rhythm with the snare and clap below, so change the three patterns
  // together.
  play.chords(-9, electric.comboOrgan, '..xx..x.', { touch: 0.6 });
  play.bass(-3, bass, '1_3_5_65');
  play.drum(-9, kick, 'x...x...');
  play.drum(-7, snare, '..xx..x.', { room: 0.35 });
  play.drum(-12, clap, '..xx..x.', { room: 0.4 });
  play.drum(-15, ride, 'xoxoxoxo');
  play.fill(-8, [snare], 'ooxoxxxx');
  // The function itself is handed over, not its result, because a call to tape creates a fresh
  // pair of filters with their own state.
  play.process(tape);
};

export const dooWop: Style = (play) => {
  play.lead(0, electric.twang, { room: 0.7 });
  play.joins(-7, strings, { room: 0.5 });
  // A pattern is stretched over one bar whatever its length. Twelve characters in a bar of four
  // give triplets, which still line up with the four-character snare below.
  play.chords(-7, piano, 'xxxxxxxxxxxx', { touch: 0.6 });
  play.chords(-7, electric.choir, 'x', { width: 0.1, room: 0.6 });
  play.bass(-3, bass, '1____13__5_5');
  play.drum(-10, kick, 'x....xx.....');
  play.drum(-9, snare, '.x.x', { room: 0.7 });
  play.drum(-16, ride, 'xooxooxooxoo');
  play.process(tape);
};

export const disco: Style = (play) => {
  play.lead(0, quickStrings, { width: 0.5, room: 0.35, force: 0.9 });
  play.joins(-6, quickStrings, { transpose: 12, width: 0.7, room: 0.4 });
  play.chords(-8, electric.wahGuitar, 'x.xx.xx_x.xx.xx_', { pan: -0.5, touch: 0.7 });
  play.chords(-10, electricPiano, 'x__x____', { pan: 0.4 });
  play.chords(-9, brass, '......x.', { touch: 0.6, force: 0.95, pan: 0.3 });
  play.bass(-1, bass, '18181818', 0.7);
  play.drum(-4, kick, 'xxxx');
  play.drum(-9, snare, '.x.x');
  // Eight characters make half-beat steps, so the open hat falls midway between the four kicks.
  play.drum(-13, openHat, '.x.x.x.x', { pan: 0.25 });
  play.drum(-19, electric.tambourine, 'xoooxoooxoooxooo', { pan: -0.3 });
};

export const funk: Style = (play) => {
  play.lead(0, brass, { touch: 0.7, force: 0.95, room: 0.15, width: 0.3 });
  // The same line an octave lower thickens the brass. The transposition is added to the key and
  // octave shift of the whole piece, not used instead of it.
  play.lead(-6, brass, { touch: 0.7, transpose: -12, room: 0.1 });
  play.chords(-5, electric.wahGuitar, 'x_xxx_.xx_xx.xx_', { pan: -0.5, room: 0.08 });
  play.chords(-8, electric.clavinet, '1.81.7.81.5.78.5', {
    pan: 0.5,
    transpose: -12,
    touch: 0.6,
    room: 0.05,
  });
  play.bass(-1, bass, '1__1..8..71.5.78', 0.75);
  play.drum(-5, kick, 'x..x..x...x.....');
  // The x strokes land on the second and fourth beats, with the o strokes scattered around them.
  play.drum(-7, snare, '....x..o.o..x..o');
  play.drum(-17, hat, 'xoxoxoxoxoxoxoxo', { pan: 0.25 });
};

/**
 * Order matters here: a fill plays the drums from first to last, so the toms tumble from 220 down
 * to 92. Both synthPop and powerBallad use this list, so a change affects the two styles.
 */
const toms = [220, 165, 123, 92].map(electric.synthTom);

export const synthPop: Style = (play) => {
  play.lead(0, electric.synthBrass, { width: 0.5, room: 0.4, touch: 0.85 });
  play.joins(-10, glockenspiel, { transpose: 12, room: 0.5 });
  play.chords(-9, electric.pad, 'x', { width: 0.8, room: 0.5 });
  play.chords(-12, electric.softPluck, '1585158515851585', { pan: 0.5, room: 0.4, transpose: 12 });
  play.bass(-3, electric.synthBass, '1.111.811.111.81', 0.7);
  play.drum(-5, kick, 'x...xx..');
  play.drum(-3, electric.gatedSnare, '.x.x', { room: 0.3 });
  play.drum(-19, hat, 'xoxoxoxo');
  // Four toms share the last two beats, half a beat apiece. With two hits per tom that makes eight
  // hits, a quarter of a beat apart.
  play.fill(-3, toms, 'xx');
};

export const powerBallad: Style = (play) => {
  play.lead(0, electric.synthBrass, { width: 0.4, room: 0.6 });
  play.lead(-9, musicBox, { transpose: 12, room: 0.6 });
  play.chords(-5, electricPiano, '15853585', { width: 0.7, room: 0.5, touch: 1.8, force: 0.95 });
  play.chords(-8, electric.pad, 'x', { width: 0.8, room: 0.6 });
  play.bass(-4, electric.synthBass, '11111111');
  play.drum(-6, kick, 'x..xx...');
  play.drum(-2, electric.gatedSnare, '.x.x', { room: 0.55 });
  play.fill(-2, toms, 'xx');
};

export const eurodance: Style = (play) => {
  play.lead(0, electric.raveLead, { width: 0.3, touch: 0.6, room: 0.25 });
  // A quieter copy of the lead, three quarters of a beat late and off to one side, works as an
  // echo.
  play.lead(-11, electric.raveLead, { at: 0.75, pan: 0.7, touch: 0.5 });
  play.chords(0, piano, 'x_.x_.x_..x_.x_.', { force: 1, width: 0.4, strum: 0 });
  play.chords(-13, electric.choir, 'x', { width: 0.7, room: 0.5, transpose: 12 });
  play.bass(-3, electric.organBass, '..1.1.1...1.8.1.', 0.8);
  play.drum(-2, electric.danceKick, 'xxxx');
  play.drum(-10, clap, '.x.x', { room: 0.2 });
  play.drum(-11, openHat, '.x.x.x.x');
  play.fill(-9, [snare], 'ooooxxxx');
};

export const discoPolo: Style = (play) => {
  play.lead(0, electric.keyboardLead, { touch: 0.8, room: 0.3 });
  play.joins(-8, glockenspiel, { transpose: 12 });
  // The chords take the same offbeats as the open hat, in the gaps between the kicks.
  play.chords(-7, electric.raveLead, '.x.x.x.x', { touch: 0.45, pan: -0.3, strum: 0 });
  play.chords(-14, strings, 'x', { width: 0.6 });
  play.bass(-3, electric.synthBass, '18181818', 0.55);
  play.drum(-3, electric.danceKick, 'xxxx');
  play.drum(-9, clap, '..x...xx');
  play.drum(-13, openHat, '.x.x.x.x');
  play.fill(-9, [snare], 'x.xxx.xx');
};

/** Filtr, który na początku utworu otwiera się przez dwa takty. */
const opening = () => {
  const sweep = filter();
  // The cutoff grows by a constant ratio per beat: 600 at the start, about 3290 after four beats
  // and 18000 from the eighth on. Eight beats are two bars only when the bar has four.
  return (value: number, beats: number) => sweep(value, 600 * 30 ** Math.min(1, beats / 8), 1.4).low;
};

export const handsUp: Style = (play) => {
  play.lead(2, electric.supersaw, { width: 0.7, touch: 0.7, room: 0.35 });
  play.lead(-5, electric.supersaw, { transpose: 12, width: 0.9, touch: 0.6, room: 0.4 });
  play.chords(-2, electric.supersaw, 'xx.xx.xxxx.xx.xx', {
    width: 0.9,
    touch: 0.55,
    room: 0.3,
    transpose: 12,
  });
  // Both basses play between the kicks, at the half beat, which is also where the pumping gain has
  // come back to 1.
  play.bass(-4, electric.supersaw, '.1.1.1.1');
  play.bass(-10, electric.subBass, '.1.1.1.1');
  play.process(pumping);
  play.process(opening);
  play.drum(-4, electric.danceKick, 'xxxx');
  play.drum(-7, clap, '.x.x', { room: 0.3 });
  play.drum(-12, hat, 'xoxxxoxxxoxxxoxx');
};

export const popPunk: Style = (play) => {
  play.lead(0, electric.leadGuitar, { room: 0.2, touch: 1 });
  play.joins(-5, electric.leadGuitar, { transpose: 12, pan: 0.3, room: 0.3 });
  play.chords(-4, electric.powerChord, '11111111', { transpose: -12, width: 0.8, touch: 0.9, room: 0.08 });
  play.bass(-5, bass, '11111111');
  play.drum(-6, kick, 'x..xx...');
  play.drum(-5, snare, '..x...x.', { room: 0.15 });
  play.drum(-11, openHat, 'xoxoxoxo', { pan: 0.25 });
  play.fill(-7, [snare], 'xxxxxxxx');
};

export const clubRnb: Style = (play) => {
  play.lead(0, pizzicato, { force: 1, room: 0.12 });
  play.joins(-5, electric.keyboardLead, { transpose: 12, touch: 0.5, room: 0.15 });
  play.chords(-5, quickStrings, 'x..x..x.........', { width: 0.6, touch: 0.8, room: 0.1, force: 1 });
  // Bass notes start on steps 0, 3, 6 and 10, the same steps as the kick below. Moving one without
  // the other would pull them apart.
  play.bass(-2, electric.subBass, '1_.1_.1_..1_....');
  play.drum(-4, electric.danceKick, 'x..x..x...x.....');
  play.drum(-5, clap, '.x.x');
  play.drum(-12, snap, '.......x.x....xx', { pan: -0.4 });
  play.drum(-17, shaker, 'x.xox.xox.xox.xo', { pan: 0.4 });
};

export const tropical: Style = (play) => {
  play.lead(0, electric.vocalChop, { touch: 0.7, room: 0.45 });
  play.lead(-5, marimba, { room: 0.4 });
  // Notes start on steps 0, 3, 6, 8, 11 and 14, that is in groups of 3, 3 and 2 twice per bar. The
  // bass below repeats this rhythm exactly.
  play.chords(-3, electric.softPluck, 'x_.x_.x_x_.x_.x_', { width: 0.7, room: 0.45, strum: 0 });
  play.chords(-10, electric.pad, 'x', { width: 0.9, room: 0.6 });
  play.process(pumping);
  play.bass(-3, electric.subBass, '1_.1_.1_1_.1_.1_');
  play.drum(-4, kick, 'xxxx');
  play.drum(-10, snap, '...x..x....x..x.', { room: 0.4 });
  play.drum(-19, shaker, 'ooxoooxoooxoooxo', { pan: 0.4 });
};

/**
 * Drums shared by trap and dubstep; it adds no melody, chords or bass, so the calling style has to
 * bring its own.
 */
const halfTime: Style = (play) => {
  play.drum(-5, electric.danceKick, 'x.....x.......x.');
  play.drum(-5, clap, '..x.', { room: 0.25 });
  // These 32 characters still cover a single bar, so in a bar of four a step is an eighth of a
  // beat, not a second bar of sixteenths.
  play.drum(-13, hat, 'x...x...x...x.x.x...x...oooox.x.', { pan: 0.2 });
};

export const trap: Style = (play) => {
  play.lead(-2, musicBox, { room: 0.6 });
  play.joins(-3, electric.vocalChop, { touch: 0.6, room: 0.5 });
  play.chords(-13, electric.pad, 'x', { width: 0.9, room: 0.6 });
  play.bass(1, electric.subBass, '1_____1_____8_1_', 0.95);
  halfTime(play);
};

export const dubstep: Style = (play) => {
  play.lead(-3, electric.vocalChop, { touch: 0.7, room: 0.5 });
  // The two wobbles divide the bar: this one takes the first half and the next one, at twice the
  // rate, answers in the second. Their rests must stay complementary or the two will overlap.
  play.bass(0, electric.wobble(14 / 3), '1___....');
  play.bass(0, electric.wobble(28 / 3), '....1_8_');
  play.bass(-5, electric.subBass, '1');
  halfTime(play);
};
