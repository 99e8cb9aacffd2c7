/*
 * Defines a two-answer poll with a picture by adding a picture warning to the shared vote rules.
 */
import { listOf } from '../../../../core/common/read.ts';
import type { Kind } from './kind.ts';
import {
  blankVote,
  hasPicture,
  isBlank,
  studioVote,
  USUAL_CLOCK,
  VOTE_CARD,
  vote,
  warning,
} from './parts.ts';

export const voteImg: Kind = {
  name: 'Foto Głos',
  colour: '#0a7a8f',
  legend: 'głosowanie z obrazkiem',
  editor: { name: 'Foto głos' },
  asksFor: 'poll',
  clock: USUAL_CLOCK,
  card: VOTE_CARD,
  check: (question, answers) => [
    ...vote(question, answers),
    warning(!hasPicture(question), 'Brak obrazka dla pytania (Foto głos).'),
  ],
  studio: {
    label: '📋 Ankieta A/B ze zdjęciem (100 pkt za udział)',
    blank: blankVote,
    // One picture anywhere is enough: the warning needs a question without one and answerImages
    // with nothing but blanks, which an empty list also satisfies.
    check: (question, answers) => [
      ...studioVote(question, answers),
      warning(
        !hasPicture(question) && listOf(question.answerImages).every(isBlank),
        'Brak zdjęcia przy ankiecie.',
      ),
    ],
  },
};
