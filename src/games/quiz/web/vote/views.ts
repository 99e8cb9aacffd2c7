import { leaderboardView, podiumView, thanksView } from './closing-views.ts';
import { loginView } from './login.ts';
import type { Phone, PhoneView, QuizState } from './phone.ts';
import { playoffView } from './playoff-view.ts';
import { questionView } from './question-view.ts';
import { resultsView } from './results-view.ts';
import { teamView } from './team-view.ts';
import { connectingView, waitingView } from './waiting-view.ts';

/** Ekrany telefonu. Rysuje pierwszy, który pasuje; ostatni pasuje zawsze. */
const VIEWS: readonly PhoneView[] = [
  connectingView,
  loginView,
  teamView,
  playoffView,
  thanksView,
  podiumView,
  leaderboardView,
  resultsView,
  questionView,
  waitingView,
];

export const viewFor = (state: QuizState, me: Phone): PhoneView =>
  VIEWS.find((view) => view.fits(state, me)) ?? waitingView;
