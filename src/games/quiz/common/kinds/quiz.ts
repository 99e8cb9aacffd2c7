/*
 * Defines the choice question with four answer rows and an optional picture. Both checks share the
 * errors of choice, but the studio one does not warn about blank rows.
 */
import type { Kind } from './kind.ts';
import { choice, choiceOf, hasPicture, marked, USUAL_CLOCK, warning } from './parts.ts';

export const quiz: Kind = {
  name: 'QUIZ',
  colour: '#2563d9',
  legend: 'pytanie z poprawną odpowiedzią',
  editor: {
    button: 'QUIZ (Wielokrotny)',
    name: 'Quiz',
    legend: 'pytanie z poprawną odpowiedzią (wielokrotny wybór)',
  },
  asksFor: 'choice',
  clock: USUAL_CLOCK,
  card: { time: 30, rows: 4, boxes: true, media: 'image', ownPoints: true, write: marked },
  check: (question, answers) => [
    ...choiceOf(4)(question, answers),
    warning(!hasPicture(question), 'Brak obrazka (opcjonalnie).'),
  ],
  studio: {
    label: 'QUIZ',
    partyLabel: '🅰️ QUIZ',
    // Answer 0 starts out marked, so a fresh question has one error, too few answers.
    blank: (points) => ({ answers: ['', '', '', ''], correct: 0, media: '', points }),
    check: (question, answers) => [
      ...choice(question, answers),
      warning(!hasPicture(question), 'Brak obrazka (opcjonalnie).'),
    ],
  },
};
