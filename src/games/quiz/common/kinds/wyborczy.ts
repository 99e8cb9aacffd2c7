/*
 * Defines a game about rating photos, with captions and music on the card and no answer rows. Both
 * checks demand two photos.
 */
import { WYBORCZY_MUSIC } from '../../../../ui/common/question-cards.ts';
import type { Kind } from './kind.ts';
import { blankPhotos, error, photoCount, writtenPhotos } from './parts.ts';

export const wyborczy: Kind = {
  name: '👑 Wyborczy',
  colour: 'linear-gradient(90deg, #8f6400, #b5830a)',
  asksFor: 'game',
  clock: { seconds: 15, startsAtOnce: false, endsByTimer: false },
  card: {
    time: 15,
    rows: 0,
    boxes: false,
    photoText: 'label',
    // Photos with an empty url are left out, so two rows with one address are written as a single
    // photo.
    write: (card) => ({ bgMusic: card.bgMusic.trim(), photos: writtenPhotos(card, 'label'), correct: -1 }),
  },
  check: (question) => [error(photoCount(question) < 2, 'Wyborczy wymaga co najmniej 2 zdjęć.')],
  studio: {
    label: '👑 Wyborczy (oceny zdjęć 1–10)',
    blank: () => ({ ...blankPhotos(), bgMusic: WYBORCZY_MUSIC, speedrun: false, elimination: false }),
    check: (question) => [error(photoCount(question) < 2, 'Wyborczy: dodaj co najmniej 2 zdjęcia.')],
  },
};
