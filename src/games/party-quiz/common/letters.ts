import type { Chance } from '../../../core/common/chance.ts';
import { LETTER_POOL } from '../../quiz/common/letters.ts';

const REMEMBERED = 24;

/** `gap`: ile losowań temu litera padła ostatni raz. */
export function partyLetterRepeatWeight(gap: number): number {
  if (gap <= 5) return 0;
  return gap <= 10 ? 0.1 : Math.min(1, 0.1 + (0.9 * (gap - 9)) / 10);
}

/** Oddaje dzieje losowań z nową literą na końcu. */
export function pickRandomPartyLetter(recent: readonly string[], chance: Chance): string[] {
  const letters = [...LETTER_POOL.toUpperCase()]
    .map((letter) => {
      const last = recent.lastIndexOf(letter);
      return { letter, weight: partyLetterRepeatWeight(last < 0 ? 99 : recent.length - last) };
    })
    .filter(({ weight }) => weight > 0);
  let left = chance() * letters.reduce((sum, { weight }) => sum + weight, 0);
  const drawn = letters.find(({ weight }) => {
    left -= weight;
    return left <= 0;
  });
  return [...recent, (drawn ?? letters[letters.length - 1])?.letter ?? 'Z'].slice(-REMEMBERED);
}
