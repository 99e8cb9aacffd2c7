import type { Speaker } from '../kit/sounds.ts';

/** Szum nart na najeździe, wiatru w locie i śniegu na wybiegu. */
export function skiSound(sfx: Speaker, phase: string, speed = 0): void {
  if (phase === 'inrun') sfx.loop('ski', 'noise', Math.min(0.45, speed / 55), 300 + 30 * speed);
  else if (phase === 'flight') sfx.loop('ski', 'noise', 0.22 + Math.min(0.2, speed / 140), 900 + 25 * speed);
  else if (phase === 'outrun') sfx.loop('ski', 'noise', Math.min(0.35, speed / 60), 250 + 20 * speed);
  else sfx.loop('ski', 'noise', 0);
}

export function landingSound(sfx: Speaker, fell: boolean, metres: number): void {
  sfx.play(fell ? 'crash' : 'land');
  if (!fell && metres >= 120) sfx.play('cheer');
}
