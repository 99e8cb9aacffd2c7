/** Kapela weselna: w czym gra melodie z list. Melodia zawsze stoi wyraźnie z przodu, bo sala ma ją poznać. */
import { clap, hat, kick, snare } from '../drums.ts';
import {
  accordion,
  bass,
  brass,
  clarinet,
  glockenspiel,
  guitar,
  harp,
  musicBox,
  piano,
  strings,
} from '../instruments.ts';
import type { Style } from './players.ts';

const polka: Style = (play) => {
  play.lead(0, accordion, { touch: 0.8, room: 0.2 });
  play.joins(-4, clarinet, { touch: 0.8, pan: 0.3 });
  play.chords(-10, guitar, '.x.x', { pan: -0.4, touch: 0.55, strum: 0.008 });
  play.chords(-12, accordion, '.x.x', { pan: 0.4, touch: 0.4 });
  play.bass(-5, bass, '1.5.', 1.3);
  play.drum(-10, kick, 'x.x.');
  play.drum(-13, snare, '.x.x', { room: 0.2 });
  play.drum(-22, hat, 'xoxoxoxo', { pan: 0.3 });
};

const march: Style = (play) => {
  play.lead(0, brass, { touch: 0.85, force: 0.9, width: 0.2, room: 0.3 });
  play.joins(-10, glockenspiel, { transpose: 12, pan: 0.3 });
  play.chords(-10, brass, '.x.x', { pan: -0.3, touch: 0.45, force: 0.6 });
  play.bass(-5, brass, '1.5.', 1.2);
  play.drum(-10, kick, 'x.x.');
  play.drum(-13, snare, 'x.oox.o.', { room: 0.25 });
};

const ballad: Style = (play) => {
  play.lead(0, clarinet, { touch: 0.9, room: 0.35 });
  play.lead(-5, piano, { room: 0.35 });
  play.chords(-10, guitar, '15851585', { pan: -0.35, touch: 1.5, transpose: -12 });
  play.chords(-10, strings, 'xx', { width: 0.6, room: 0.45 });
  play.bass(-6, bass, '11');
};

const waltz: Style = (play) => {
  play.lead(0, accordion, { touch: 0.85, room: 0.25 });
  play.joins(-4, brass, { touch: 0.85, pan: 0.25 });
  play.chords(-9, guitar, '.xx', { pan: -0.4, touch: 0.6, strum: 0.01 });
  play.chords(-13, piano, '.xx', { pan: 0.4, touch: 0.5 });
  play.bass(-5, bass, '1_.');
  play.drum(-11, kick, 'x..');
  play.drum(-17, clap, '.oo', { room: 0.25 });
};

const lullaby: Style = (play) => {
  play.lead(0, clarinet, { touch: 0.9, room: 0.4 });
  play.lead(-8, musicBox, { transpose: 12, room: 0.5, pan: 0.25 });
  play.chords(-9, harp, '158585', { pan: -0.35, touch: 1.5, transpose: -12, room: 0.4 });
  play.chords(-11, strings, 'x', { width: 0.6, room: 0.5 });
  play.bass(-7, bass, '1');
};

export const dances = {
  polka: { style: polka, meter: 4 },
  march: { style: march, meter: 4 },
  ballad: { style: ballad, meter: 4 },
  waltz: { style: waltz, meter: 3 },
  lullaby: { style: lullaby, meter: 3 },
};

export type DanceName = keyof typeof dances;
