export type Wave = 'square' | 'triangle' | 'sawtooth' | 'sine' | 'noise';

export interface RetroToneOptions {
  type?: Wave;
  f?: number;
  /** Częstotliwość, do której ton zjeżdża. */
  f1?: number;
  dur?: number;
  vol?: number;
  /** Przez jaką część czasu ton trzyma pełną głośność. */
  hold?: number;
  delay?: number;
  filter?: 'bandpass' | 'lowpass';
  q?: number;
}

/** Numer MIDI (0 to pauza) i długość w sekundach. */
export type Note = readonly [number, number];
export type TuneOptions = Pick<RetroToneOptions, 'type' | 'vol' | 'delay'>;

export function tuneTones(notes: readonly Note[], options: TuneOptions = {}): RetroToneOptions[] {
  const { type = 'square', vol = 0.35 } = options;
  let next = options.delay ?? 0;
  return notes.flatMap(([note, length]) => {
    const delay = next;
    next += length;
    if (!note) return [];
    return { type, vol, delay, f: 440 * 2 ** ((note - 69) / 12), dur: 0.95 * length, hold: 0.7 };
  });
}

const even = (length: number, ...notes: number[]): Note[] => notes.map((note) => [note, length]);
const rumble = (f: number, f1: number, dur: number, vol: number): RetroToneOptions => ({
  type: 'noise',
  filter: 'lowpass',
  f,
  f1,
  dur,
  vol,
});
const MARCH = [98, 92, 87, 82];

export const SOUNDS = {
  blip: () => [{ f: 880, dur: 0.05, vol: 0.3 }],
  move: () => [{ f: 330, dur: 0.035, vol: 0.18 }],
  rotate: () => [{ f: 520, f1: 700, dur: 0.05, vol: 0.22 }],
  select: () => [
    { f: 660, dur: 0.05, vol: 0.3 },
    { f: 990, dur: 0.07, vol: 0.3, delay: 0.05 },
  ],
  place: () => [{ type: 'triangle', f: 300, f1: 140, dur: 0.12, vol: 0.6 }],
  shoot: () => [{ f: 1200, f1: 300, dur: 0.12, vol: 0.22 }],
  laser: () => [{ type: 'sawtooth', f: 1800, f1: 200, dur: 0.16, vol: 0.18 }],
  hit: () => [{ type: 'noise', f: 2500, f1: 500, dur: 0.12, vol: 0.5 }],
  bounce: () => [{ f: 440, dur: 0.04, vol: 0.25 }],
  wall: () => [{ f: 220, dur: 0.04, vol: 0.2 }],
  brick: () => [{ f: 660 + Math.random() * 200, dur: 0.05, vol: 0.25 }],
  explode: () => [rumble(1200, 60, 0.5, 0.9), { type: 'triangle', f: 120, f1: 40, dur: 0.4, vol: 0.5 }],
  crash: () => [rumble(900, 50, 0.8, 1), { type: 'sawtooth', f: 200, f1: 30, dur: 0.6, vol: 0.35 }],
  pickup: () => tuneTones([...even(0.05, 76, 79), [84, 0.08]], { vol: 0.3 }),
  powerup: () => tuneTones([...even(0.05, 60, 64, 67, 72, 76), [79, 0.1]], { vol: 0.28 }),
  eat: () => [{ f: 600, f1: 1200, dur: 0.07, vol: 0.28 }],
  line: () => tuneTones([...even(0.06, 72, 76, 79), [84, 0.14]], { vol: 0.3 }),
  lose: () => [{ f: 400, f1: 90, dur: 0.6, vol: 0.4, hold: 0.8 }],
  step: (count = 0) => [{ type: 'triangle', f: MARCH[count & 3], dur: 0.08, vol: 0.6 }],
  ufo: () => [{ f: 900, f1: 1300, dur: 0.12, vol: 0.12 }],
  tick: () => [{ f: 1000, dur: 0.03, vol: 0.2 }],
  count: () => [{ f: 523, dur: 0.14, vol: 0.35, hold: 0.8 }],
  go: () => [{ f: 1046, dur: 0.35, vol: 0.4, hold: 0.8 }],
  jump: () => [{ f: 220, f1: 880, dur: 0.18, vol: 0.35 }],
  land: () => [rumble(600, 150, 0.25, 0.7), { type: 'triangle', f: 110, f1: 60, dur: 0.15, vol: 0.5 }],
  cheer: () => [
    { type: 'noise', f: 1800, q: 0.4, dur: 1.4, vol: 0.35, hold: 0.4 },
    ...tuneTones([...even(0.1, 72, 76, 79), [84, 0.3]], { vol: 0.25, delay: 0.1 }),
  ],
  start: () => tuneTones([...even(0.08, 60, 64, 67), [72, 0.16]], { vol: 0.3 }),
  win: () => tuneTones([...even(0.1, 67, 72, 76), [79, 0.2], [76, 0.1], [79, 0.35]], { vol: 0.32 }),
  gameover: () => [
    ...tuneTones([...even(0.18, 67, 66, 65), [64, 0.5]], { type: 'triangle', vol: 0.3 }),
    ...tuneTones([...even(0.18, 55, 54, 53), [52, 0.5]], { vol: 0.2 }),
  ],
  draw: () => tuneTones([...even(0.12, 64, 64), [60, 0.25]], { type: 'triangle', vol: 0.28 }),
} satisfies Record<string, (argument?: number) => RetroToneOptions[]>;

export type SoundName = keyof typeof SOUNDS;

/** Tyle syntezatora widzą reguły gier. */
export interface Speaker {
  play(name: SoundName, argument?: number): void;
  tone(options: RetroToneOptions): void;
  /** Zaczyna albo przestraja dźwięk ciągły; poziom 0 go wycisza. */
  loop(id: string, kind: Wave, level: number, frequency?: number): void;
  stopAll(): void;
}

export const SILENCE: Speaker = { play() {}, tone() {}, loop() {}, stopAll() {} };
