/*
 * Draws the results of the current question under the same head as the question screen, with the
 * body chosen by phoneKind. It carries the same id as the question view, and the state type
 * decides between them.
 */
import { html, nothing } from 'lit';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import { phoneKind } from '../kinds.ts';
import type { PhoneView } from '../phone.ts';
import { eliminated, questionHead } from './question-view.ts';

export const resultsView: PhoneView = {
  id: 'voting-screen',
  fits: ({ type, activeQuestion }) => type === 'GAME_STATS' && Boolean(activeQuestion),
  draw(state, me) {
    const question = state.activeQuestion as QuizQuestion;
    return html`
      ${questionHead(question, state, me)}
      ${phoneKind(question).results(question, state, me)}
      ${me.playerEliminated ? eliminated : nothing}`;
  },
};
