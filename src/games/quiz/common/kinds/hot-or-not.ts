/*
 * Describes the poll between two pictures: its card, its remarks and its blank studio question.
 * Pictures live in `imageA` and `imageB` rather than in `media`, and a missing one is an error in
 * both checks, while missing labels raise just a warning, and in the editor alone.
 */
import type { Kind } from './kind.ts';
import { error, filled, isBlank, marked, USUAL_CLOCK, warning } from './parts.ts';

export const hotOrNot: Kind = {
  name: 'Hot or Not',
  colour: '#c2267a',
  legend: 'dwa obrazki, wybór A/B',
  editor: { button: 'HOT OR NOT', legend: 'dwa obrazki, wybór A lub B' },
  asksFor: 'poll',
  clock: USUAL_CLOCK,
  card: {
    time: 30,
    rows: 2,
    boxes: true,
    labels: ['Opcja A', 'Opcja B'],
    // `cardOf` sets `both` when the stored `correct` had two entries; then [0, 1] is written back,
    // otherwise `marked` supplies the choice.
    write: (card) => ({
      imageA: card.imageA.path.trim(),
      imageB: card.imageB.path.trim(),
      imageSmallA: card.imageA.small.trim(),
      imageSmallB: card.imageB.small.trim(),
      ...(card.both ? { correct: [0, 1] } : marked(card)),
    }),
  },
  check: ({ imageA, imageB }, answers) => [
    error(isBlank(imageA), 'Brak obrazka A.'),
    error(isBlank(imageB), 'Brak obrazka B.'),
    warning(filled(answers) < 2, 'Uzupełnij etykiety odpowiedzi A i B.'),
  ],
  studio: {
    label: 'Hot or Not',
    blank: () => ({ answers: ['Opcja A', 'Opcja B'], imageA: '', imageB: '' }),
    check: ({ imageA, imageB }) => [
      error(isBlank(imageA), 'Brak obrazka A.'),
      error(isBlank(imageB), 'Brak obrazka B.'),
    ],
  },
};
