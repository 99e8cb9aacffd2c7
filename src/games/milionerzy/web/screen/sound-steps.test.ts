/*
 * Checks the sound steps against a fake audio object and a hand-moved clock, feeding in states one
 * after another and comparing which loops are left running.
 */
import { expect, test } from 'vitest';
import type { Audio2 } from './audio.ts';
import { createSoundSteps } from './sound-steps.ts';

/**
 * The fake keeps music and clock as on/off flags, dropping volumes, and puts one-off effects in
 * one list. `clock.now` is read on each call, so a test can move time between states.
 */
function listen() {
  const loops = { music: false, clock: false };
  const effects: string[] = [];
  const clock = { now: 0 };
  const audio: Audio2 = {
    setVolume() {},
    play: (name) => effects.push(name),
    join: () => effects.push('join'),
    synth: (kind) => effects.push(kind),
    music: (on) => Object.assign(loops, { music: on }),
    clock: (on) => Object.assign(loops, { clock: on }),
    stopAll: () => Object.assign(loops, { music: false, clock: false }),
  };
  const steps = createSoundSteps(audio, () => clock.now);
  const calling = (phase: string, lastResult?: string) =>
    steps.soundSolo({ phase, lastResult, lifelinesUsed: ['phone'], phoneUntil: 30_000 } as never);
  return { ...steps, calling, loops, effects, clock };
}

// In `confirm` the clock must go on ticking, because that phase starts its own clock.
test.each([
  ['answering', { music: true, clock: false }],
  ['confirm', { music: true, clock: true }],
  ['gameover', { music: false, clock: false }],
])('koniec rozmowy z przyjacielem w fazie %s', (phase, after) => {
  const { calling, loops, effects, clock } = listen();
  calling('answering');
  expect(loops.clock).toBe(true);
  calling(phase, 'wrong');
  // One millisecond past the deadline, so the same state now counts as a finished call.
  clock.now = 30_001;
  calling(phase, 'wrong');
  expect(loops).toEqual(after);
  expect(effects.filter((effect) => effect === 'phone')).toHaveLength(1);
});

// Leaving the `mil` lifeline brings music back only while the question is still being asked.
test('zegar nie tyka w zapisach, a muzyka nie wraca po finale przerwanej rady teściowej', () => {
  const { calling, soundMulti, soundOno, loops } = listen();
  calling('confirm');
  soundMulti({ phase: 'lobby', players: [] } as never);
  expect(loops.clock).toBe(false);
  soundOno({ phase: 'question', number: 1, lifeline: { type: 'mil' } } as never);
  soundOno({ phase: 'final', number: 1, lifeline: null } as never);
  expect(loops).toEqual({ music: false, clock: false });
});
