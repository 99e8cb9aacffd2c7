/*
 * Describes the photo championship kind, which has no answer rows and runs as a game of its own.
 * Its card stores photos with their `desc` texts, and both checks turn the same photo count into
 * an error unless `isBracket` accepts it.
 */
import type { Kind } from './kind.ts';
import { blankPhotos, error, isBracket, photoCount, writtenPhotos } from './parts.ts';

export const hnc: Kind = {
  name: 'Hot or Not Champion',
  editor: { button: '🏆 Hot or Not Champ.' },
  asksFor: 'game',
  // Czas liczą mistrzostwa, dla każdego pojedynku osobno.
  clock: { seconds: 0, startsAtOnce: false, endsByTimer: false },
  card: {
    time: 15,
    rows: 0,
    boxes: false,
    photoText: 'desc',
    // No photo is the right answer in advance, so `correct` is written as -1, which
    // `correctAnswers` turns into an empty list.
    write: (card) => ({ photos: writtenPhotos(card, 'desc'), correct: -1 }),
  },
  check(question) {
    const count = photoCount(question);
    return [error(!isBracket(count), `HNC wymaga dokładnie 4, 8 lub 16 zdjęć (jest: ${count}).`)];
  },
  studio: {
    label: '🏆 Champion',
    blank: blankPhotos,
    check(question) {
      const count = photoCount(question);
      return [error(!isBracket(count), `Champion wymaga dokładnie 4, 8 albo 16 zdjęć (jest: ${count}).`)];
    },
  },
};
