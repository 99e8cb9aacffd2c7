/*
 * Generates predictable Milionerzy questions, one for each level, whose right answer follows from
 * the level number.
 */
import { LEVELS } from '../src/games/milionerzy/common/ladder.ts';

/** Na pytanie numer n dobra jest odpowiedź n mod 4. */
export const rightAt = (number: number) => number % 4;
/**
 * The next index, wrapping round, so it never equals `rightAt`: for question 3 the right answer is
 * 3 and the wrong one 0.
 */
export const wrongAt = (number: number) => (number + 1) % 4;

export const question = (level: number, name = 'Zagadka') => ({
  id: `${name}${level}`,
  level,
  question: `${name} ${level}?`,
  answers: ['Ala', 'Bolek', 'Celina', 'Darek'],
  correct: rightAt(level),
  explanation: `Ciekawostka ${level}`,
});

export const twelve = (name?: string) => LEVELS.map((level) => question(level, name));
