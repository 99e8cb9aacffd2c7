/*
 * Gives the game's screen its sounds: recorded effects, short synthesised tones and two loops,
 * music and a clock. All of them go through one show audio object, so volume is set in a single
 * place. The winning fanfare is the exception among effects: its stop function is kept, so that
 * music and stopAll can cut it short.
 */
import { createShowAudio, type Tone } from '../../../../ui/web/show-audio.ts';

const EFFECTS = {
  question: '/uploads/sfx/question_open.mp3',
  correct: '/uploads/sfx/correct_answer.mp3',
  wrong: '/familiada/sounds/bad.mp3',
  win: '/uploads/sfx/podjum.mp3',
  walk: '/uploads/sfx/win_3.mp3',
  fifty: '/uploads/sfx/win_2.mp3',
  audience: '/uploads/sfx/stats_show.mp3',
};

/**
 * The answers run starts a note every 0.12 s and each lasts 0.09 s, so four separate notes begin
 * at 0, 0.12, 0.24 and 0.36 s. The phone tones have no start offset and sound together.
 */
const TONES = {
  answers: [520, 610, 700, 790].map(
    (hertz, step): Tone => ({ hertz, at: step * 0.12, seconds: 0.09, level: 0.18, wave: 'triangle' }),
  ),
  lock: [
    { hertz: 110, endHertz: 55, seconds: 0.6, level: 0.6 },
    { hertz: 220, endHertz: 110, seconds: 0.35, level: 0.25, wave: 'triangle' },
  ],
  phone: [440, 480].map((hertz) => ({ hertz, seconds: 0.35, level: 0.2 })),
} satisfies Record<string, Tone[]>;

export interface Audio2 {
  setVolume(volume: unknown): void;
  play(name: keyof typeof EFFECTS, level?: number): void;
  join(level: number): void;
  synth(kind: keyof typeof TONES): void;
  music(on: boolean, level?: number): void;
  clock(on: boolean, level?: number): void;
  /** Krótkie efekty, które już ruszyły, wybrzmiewają. */
  stopAll(): void;
}

export function createAudio2(): Audio2 {
  const audio = createShowAudio();
  const music = audio.loop('/milionerzy/sounds/tlo.mp3', 0.35);
  const clock = audio.loop('/uploads/sfx/clock_loop.mp3', 0.5, { rewinds: true });
  /** Fanfara trwa pół minuty, a prowadzący może już zaczynać następną grę. */
  let hushWin = () => {};
  return {
    setVolume: audio.setVolume,
    play(name, level) {
      const hush = audio.play(EFFECTS[name], level);
      // Just the fanfare's stop function is stored; for other effects it is dropped, so they play
      // to their end.
      if (name === 'win') hushWin = hush;
    },
    join: audio.join,
    synth: (kind) => audio.synth(TONES[kind]),
    music(on, level) {
      // Runs for both on and off, before the loop changes, so a fanfare never overlaps newly
      // started music. Until a win has been played it does nothing.
      hushWin();
      if (on) music.on(level);
      else music.off();
    },
    clock: (on, level) => (on ? clock.on(level) : clock.off()),
    stopAll() {
      hushWin();
      music.off();
      clock.off();
    },
  };
}
