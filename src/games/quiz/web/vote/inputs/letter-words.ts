/*
 * Checks typed words against the drawn letters and words the message for the player. Each word
 * gets at most one error, and the list of errors then decides which message is shown.
 */
import { TramvelaLetterWord } from '../../../common/letter-word.ts';

export type WordError = 'empty' | 'charset' | 'prefix';

export function letterWordValidationError(word: string, letter: string): WordError | undefined {
  // The order matters: an empty word is reported as empty, and the first letter is checked only
  // after the characters pass.
  if (!word.trim()) return 'empty';
  if (!TramvelaLetterWord.onlyPlEnLetters(word)) return 'charset';
  return TramvelaLetterWord.startsWithLetter(word.trim(), letter) ? undefined : 'prefix';
}

const ORDER = ['Pierwszy', 'Drugi'];

/** Co poprawić w słowach na wylosowane litery; pusty tekst, gdy wszystko się zgadza. */
export function letterWordsProblem(words: readonly string[], letters: readonly string[]): string {
  // A missing word counts as empty, and each empty word gets the message about its first letter.
  const errors = letters.map((letter, index) => letterWordValidationError(words[index] ?? '', letter));
  if (errors.includes('charset')) {
    return 'Dozwolone są tylko litery polskie i angielskie oraz opcjonalnie apostrof lub myślnik w wyrazie (bez cyfr i emoji).';
  }
  const [letter = ''] = letters;
  if (letters.length === 1 && errors[0]) {
    return `Wyraz musi zaczynać się na literę ${letter.toUpperCase()} (polska forma, np. Ł przy L, też jest OK).`;
  }
  return letters
    .map((wanted, index) =>
      errors[index] ? `${ORDER[index]} wyraz musi zaczynać się na literę ${wanted.toUpperCase()}.` : '',
    )
    .filter(Boolean)
    .join(' ');
}
