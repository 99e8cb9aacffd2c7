/** Prawdziwe instrumenty: fluidsynth nagrywa z banku brzmień pojedyncze nuty, a gra z nich nasz zespół. */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Drum } from './drums.ts';
import type { Instrument } from './instruments.ts';
import { filter, held, RATE, type Recording, type Sound } from './synth.ts';

const SOUND_FONT = '/usr/share/sounds/sf3/MuseScore_General.sf3';
const DRUMS = 9;

interface Note {
  channel: number;
  program: number;
  key: number;
  /** Z jaką siłą uderzyć: zmienia barwę, bo głośność równa `level`. */
  velocity: number;
  /** Drugi muzyk gra próbkę sąsiedniego klawisza zniżoną o pół tonu, więc nie dubluje pierwszego co do fali. */
  borrowed: boolean;
}

const wanted = new Map<string, Note & { seconds: number }>();
const recorded = new Map<string, Recording>();

/** Na próbie każda nuta jest krótkim stukiem: zespół i tak zagra od nowa, gdy będą nagrania. */
const knock = new Float32Array(RATE / 100).map((_, i) => Math.sin(i / 10));
const REHEARSAL: Recording = { left: knock, right: knock, early: 0 };

function recording(note: Note, seconds: number): Recording {
  const name = Object.values(note).join();
  const found = recorded.get(name);
  if (found && found.left.length >= seconds * RATE) return found;
  wanted.set(name, { ...note, seconds: Math.max(Math.ceil(seconds), wanted.get(name)?.seconds ?? 0) });
  return REHEARSAL;
}

/** Gra dwa razy: na próbie zbiera potrzebne nuty, potem je nagrywa i gra naprawdę. */
export function withInstruments<Music>(play: () => Music): Music {
  const rehearsal = play();
  if (wanted.size === 0) return rehearsal;
  record();
  const music = play();
  if (wanted.size > 0) throw new Error('Na próbie zespół grał inne nuty');
  return music;
}

/** Długość w zapisie MIDI: po siedem bitów, najstarsze najpierw. */
function midiLength(value: number): number[] {
  const high = value >> 7;
  return [...(high ? midiLength(high).map((byte) => byte | 128) : []), value & 127];
}

/** Nuty jedna po drugiej, z tysiącem tyknięć na sekundę. */
function midi(notes: { note: Note; start: number; end: number }[]): Buffer {
  let now = 0;
  const event = (at: number, ...bytes: number[]) => {
    const wait = midiLength(Math.round(at * 1000) - now);
    now = Math.round(at * 1000);
    return [...wait, ...bytes];
  };
  const track = [0, 0xff, 0x51, 3, 0x0f, 0x42, 0x40];
  for (const { note, start, end } of notes) {
    const { channel, program, key, velocity, borrowed } = note;
    track.push(...event(start, 0xc0 | channel, program));
    track.push(...event(start, 0xe0 | channel, 0, borrowed ? 32 : 64));
    track.push(...event(start, 0x90 | channel, key + (borrowed ? 1 : 0), velocity));
    track.push(...event(end, 0xb0 | channel, 120, 0));
  }
  track.push(...event((notes.at(-1)?.end ?? 0) + 0.1, 0xff, 0x2f, 0));
  const header = Buffer.from('MThd\0\0\0\x06\0\0\0\x01\x03\xe8MTrk0000', 'latin1');
  header.writeUInt32BE(track.length, header.length - 4);
  return Buffer.concat([header, Buffer.from(track)]);
}

function record() {
  let now = 0;
  const notes = [...wanted].map(([name, { seconds, ...note }]) => {
    const start = now;
    // Co 4 ms, bo fluidsynth liczy po 64 próbki: nuta brzmi tak samo, w której chwili by ją nagrać.
    now = Math.ceil((start + seconds + 0.02) * 250) / 250;
    return { name, note, start, end: now - 0.01 };
  });
  const folder = mkdtempSync(join(tmpdir(), 'nuty-'));
  const [score, tape] = [join(folder, 'nuty.mid'), join(folder, 'nuty.raw')];
  try {
    writeFileSync(score, midi(notes));
    const dry = ['-ni', '-R0', '-C0', '-g0.6', `-r${RATE}`, '-osynth.dynamic-sample-loading=1'];
    const run = spawnSync('fluidsynth', [...dry, '-Ofloat', '-Traw', `-F${tape}`, SOUND_FONT, score], {
      encoding: 'utf8',
    });
    if (run.status !== 0) throw new Error(`fluidsynth: ${run.error?.message ?? run.stderr}`);
    const { buffer, byteOffset, length } = readFileSync(tape);
    const samples = new Float32Array(buffer, byteOffset, length / 4);
    for (const { name, start, end } of notes) {
      const frames = samples.subarray(Math.round(start * RATE) * 2, Math.round(end * RATE) * 2);
      const side = (offset: number) =>
        new Float32Array(frames.length / 2).map((_, i) => frames[2 * i + offset] ?? 0);
      recorded.set(name, level(side(0), side(1)));
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
  wanted.clear();
}

/** Każde nagranie dostaje moc 1 i znak, od kiedy naprawdę brzmi: smyczek mówi dopiero po 100 ms. */
function level(left: Sound, right: Sound): Recording {
  const ear = filter();
  const power = left.map((value, i) => ear((value + (right[i] ?? 0)) / 2, 55, 0.5).high ** 2);
  const mean = (from: number, to: number) =>
    power.subarray(from, to).reduce((sum, value) => sum + value, 0) / (to - from);
  const block = RATE / 200;
  const blocks = Array.from({ length: 60 }, (_, i) => mean(i * block, (i + 1) * block));
  const speaks = blocks.findIndex((value) => value > Math.max(...blocks) / 4);
  const early = Math.min(0.12, Math.max(0, speaks - 2) / 200);
  const from = Math.round(early * RATE);
  const loud = Math.sqrt(mean(from, Math.min(power.length, from + RATE * 0.3)));
  if (!(loud > 0)) throw new Error('Bank brzmień nie ma tej nuty');
  const even = (side: Sound) => side.map((value) => value / loud);
  return { left: even(left), right: even(right), early };
}

export const midiKey = (frequency: number) => Math.round(69 + 12 * Math.log2(frequency / 440));
const strength = (force: number) => Math.min(127, Math.round((30 + 97 * force) / 16) * 16);
const decibels = (value: number) => 10 ** (value / 20);

function cut({ left, right, early }: Recording, seconds: number, release: number, gain: number): Recording {
  const end = Math.round((early + seconds + release * 1.4) * RATE);
  const shape = (side: Sound) =>
    side.subarray(0, end).map((value, i) => value * gain * held(i / RATE, early + seconds, 0, release));
  return { left: shape(left), right: shape(right), early };
}

/** `level` to moc dźwięku c4 w dB, `tilt` jej zmiana na oktawę, `release` wybrzmienie w sekundach. */
export function sampled(options: {
  program: number;
  level: number;
  tilt?: number;
  release: number;
}): Instrument {
  const { program, level, tilt = 0, release } = options;
  return (frequency, seconds, force, player = 0) => {
    const key = midiKey(frequency);
    const note = { channel: 0, program, key, velocity: strength(force), borrowed: player > 0 };
    const take = recording(note, seconds + release * 1.4 + 0.15);
    return cut(take, seconds, release, force * decibels(level + (tilt * (key - 60)) / 12));
  };
}

export const struck =
  (key: number, seconds: number, level: number, program = -1): Drum =>
  (force) => {
    const kit = program < 0;
    const place = { channel: kit ? DRUMS : 0, program: kit ? 0 : program, key };
    const take = recording({ ...place, velocity: strength(force), borrowed: false }, seconds + 0.3);
    return cut(take, seconds, 0.1, force * decibels(level));
  };

export function checkTools(): void {
  const missing = ['ffmpeg', 'fluidsynth'].filter((tool) => spawnSync(tool, ['--version']).error);
  if (!existsSync(SOUND_FONT)) missing.push('musescore-general-soundfont');
  if (missing.length === 0) return;
  console.error(`Do dźwięków brakuje: ${missing.join(', ')}.\nW Debianie: apt install ${missing.join(' ')}`);
  process.exit(1);
}
