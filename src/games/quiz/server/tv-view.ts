/*
 * Describes the quiz as a TV view: a fresh entry sets two scene flags, a resumed one leaves the
 * game untouched, and `entered` sends the state out.
 */
import type { TvView } from '../../../core/server/views/tv-view.ts';
import { change } from '../common/game.ts';
import type { Quiz } from './quiz.ts';

export const quizView = ({ game, broadcastStateImmediate }: Quiz): TvView => ({
  mode: 'quiz',
  gameMode: 'quiz',
  guestPage: { url: '/vote.html', name: 'Tramvela Quiz' },
  enter(resume) {
    if (!resume) change(game, { showZarazZaczynamy: false, showPlayersWithQR: true });
  },
  entered: broadcastStateImmediate,
});
