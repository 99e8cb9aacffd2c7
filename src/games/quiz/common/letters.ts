import { TramvelaLetterWord } from './letter-word.ts';

/** Bez q, v, x i y: na te litery nie ma czego wpisać. */
export const LETTER_POOL = 'abcdefghijklmnoprstuwz';

/** Litery dla każdego połączenia. W małej grupie stałe dla telefonu, w dużej losowe. */
export function dealLetters(
  socketIds: readonly string[],
  letterCount: number,
  random: () => number,
): Record<string, string[]> {
  const drawn = socketIds.length > LETTER_POOL.length;
  const letter = (socketId: string, place: number) =>
    LETTER_POOL[
      drawn
        ? Math.floor(random() * LETTER_POOL.length)
        : (socketId.charCodeAt(0) + place) % LETTER_POOL.length
    ] ?? 'a';
  return Object.fromEntries(
    socketIds.map((id) => [id, Array.from({ length: letterCount }, (_, place) => letter(id, place))]),
  );
}

/** Słowa na podane litery albo `null`, gdy któreś nie pasuje: wtedy wolno wysłać jeszcze raz. */
export function wordsForLetters(
  text: string | readonly string[] | undefined,
  letters: readonly string[],
): string[] | null {
  if (text === undefined) return null;
  if (letters.length === 1 && typeof text !== 'string') return null;
  const parts = typeof text !== 'string' ? text : letters.length > 1 ? text.split(',') : [text];
  const words = parts
    .map((part) => part.trim())
    .filter(Boolean)
    .slice(0, letters.length);
  const fits =
    words.length === letters.length &&
    words.every(
      (word, place) =>
        TramvelaLetterWord.onlyPlEnLetters(word) && TramvelaLetterWord.startsWithLetter(word, letters[place]),
    );
  return fits ? words : null;
}
