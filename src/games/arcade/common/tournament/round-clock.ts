/*
 * Measures a round's playing time and how long one team has been left alone, then decides when the
 * round ends and what the clock shows.
 */
import { minutesAndSeconds } from '../../../../core/common/polish.ts';
import type { Round } from './rounds.ts';
import type { Teams } from './teams.ts';

export interface RoundClock {
  playT: number;
  /** Sekundy, przez które w grze jest tylko jedna drużyna. */
  soloT: number;
}

const HURRY_SECONDS = 30;

export function runClock(clock: RoundClock, dt: number, { overtime }: Round, alive?: Teams<boolean>): void {
  clock.playT += dt;
  // Solo time must be unbroken: it returns to 0 as soon as both teams are in or both are out.
  clock.soloT = overtime && alive && alive.blue !== alive.red ? clock.soloT + dt : 0;
}

/**
 * Whichever comes first ends the round; without overtime only the limit counts.
 */
export const isTimeUp = ({ playT, soloT }: RoundClock, { limit, overtime }: Round): boolean =>
  playT >= limit || (overtime !== undefined && soloT >= overtime);

export function clockFace({ playT, soloT }: RoundClock, round: Round): { text: string; hurry: boolean } {
  // Rounding up keeps 0 off the display until the time is gone: 15 s of overtime with 3.2 s used
  // shows 12.
  const whole = (seconds: number) => Math.max(0, Math.ceil(seconds));
  if (round.overtime && soloT > 0)
    return { text: `· ostatnie ${whole(round.overtime - soloT)} s`, hurry: true };
  const left = round.limit - playT;
  return { text: `· ${minutesAndSeconds(whole(left))}`, hurry: left < HURRY_SECONDS };
}
