/*
 * Decides which single screen the phone shows. The list is ordered by priority, and the first view
 * whose `fits` accepts the state and the phone's own data wins, so moving an entry changes what
 * covers what: a pending namesake question, for instance, is tried before the login.
 */
import { hncView, wyborczyView } from '../../../photo-voting/web/phone-entry.ts';
import { shipsView } from '../../../ships/web/quiz/phone-entry.ts';
import type { Phone, PhoneView, QuizState } from './phone.ts';
import { leaderboardView, podiumView, thanksView } from './views/closing-views.ts';
import { loginView } from './views/login.ts';
import { namesakeView } from './views/namesake-view.ts';
import { playoffView } from './views/playoff-view.ts';
import { questionView } from './views/question-view.ts';
import { resultsView } from './views/results-view.ts';
import { teamView } from './views/team-view.ts';
import { connectingView, waitingView } from './views/waiting-view.ts';

/** Ekrany telefonu. Rysuje pierwszy, który pasuje; ostatni pasuje zawsze. */
const VIEWS: readonly PhoneView[] = [
  connectingView,
  namesakeView,
  loginView,
  teamView,
  playoffView,
  hncView,
  wyborczyView,
  thanksView,
  podiumView,
  leaderboardView,
  shipsView,
  resultsView,
  questionView,
  waitingView,
];

/**
 * Runs for every view that has a `start`, whether or not it is ever drawn.
 */
export function startViews(me: Phone): void {
  for (const view of VIEWS) view.start?.(me);
}

export const viewFor = (state: QuizState, me: Phone): PhoneView =>
  VIEWS.find((view) => view.fits(state, me)) ?? waitingView;
