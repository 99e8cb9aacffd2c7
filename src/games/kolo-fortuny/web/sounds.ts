/*
 * Synthesises the wheel's sounds: short clicks while it turns, and a fanfare or a falling motif
 * when it stops.
 */
import { between } from '../../../core/common/chance.ts';
import { createShowAudio, type Tone } from '../../../ui/web/show-audio.ts';

/** Gęstsze stuki zlałyby się w brzęczenie. */
const CLICK_GAP_MS = 28;
const TRIAD = [523.25, 659.25, 783.99];

/**
 * The triad climbs at 0, 0.11 and 0.22 s, then at 0.36 s sounds as one chord with the octave on
 * top.
 */
const FANFARE: Tone[] = [
  ...TRIAD.map(
    (hertz, step): Tone => ({ hertz, at: step * 0.11, seconds: 0.22, level: 0.28, wave: 'triangle' }),
  ),
  ...[...TRIAD, 1046.5].map(
    (hertz): Tone => ({ hertz, at: 0.36, seconds: 0.9, level: 0.16, wave: 'triangle' }),
  ),
];
const BANKRUPT: Tone[] = [
  { hertz: 392, endHertz: 300, at: 0, seconds: 0.45 },
  { hertz: 349, endHertz: 260, at: 0.42, seconds: 0.45 },
  { hertz: 311, endHertz: 170, at: 0.84, seconds: 0.9 },
].map((glide) => ({ ...glide, level: 0.14, wave: 'sawtooth' }));

const audio = createShowAudio();
let lastClick = 0;

export const { setVolume } = audio;

/** `speed`: radiany na klatkę. */
export function click(speed: number): void {
  // A skipped click leaves `lastClick` alone, so the gap is counted from the last click that
  // played.
  if (performance.now() - lastClick < CLICK_GAP_MS) return;
  lastClick = performance.now();
  audio.synth([
    {
      hertz: between(1500, 1700),
      seconds: 0.035,
      level: 0.09 + Math.min(0.06, 0.02 * speed),
      wave: 'square',
    },
  ]);
}

/**
 * A field without `bust` counts as a prize and gets the fanfare.
 */
export const stopSound = (bust: boolean | undefined): void => audio.synth(bust ? BANKRUPT : FANFARE);
