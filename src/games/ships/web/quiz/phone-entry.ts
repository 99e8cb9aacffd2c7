/*
 * Shows the ships board during a question scene with a game, loading its code on demand.
 */
import { isQuestionScene } from '../../../quiz/common/state.ts';
import { lateView } from '../../../quiz/web/vote/late-view.ts';

export const shipsView = lateView(
  { id: 'ships-screen', fits: ({ type, shipsGame }) => isQuestionScene(type) && Boolean(shipsGame) },
  () => import('./phone-board.ts'),
);
