import { withoutJson } from '../../../core/common/json.ts';
import { quizProgress } from '../../../games/quiz/common/progress.ts';
import { isQuestionScene } from '../../../games/quiz/common/state.ts';
import type { GameState, Panel } from './panel.ts';
import { followServer, placeOfControl } from './quiz-list.ts';
import { updateRanking } from './ranking.ts';

/** Quiz, który wczytał kto inny, przychodzi nazwany wielkimi literami. */
const isSameName = (one: string, other: string) => one.toUpperCase() === other.toUpperCase();

export const isChosen = ({ chosenFile, quiz }: Panel): boolean =>
  isSameName(withoutJson(chosenFile), quiz.name);

/** Nanosi jedną wiadomość `update_state`; rysowanie jest osobno i może objąć kilka naraz. */
export function applyGameState(panel: Panel, state: GameState): void {
  const { quiz } = panel;
  panel.currentGameState = state;
  panel.quiz = followServer(quiz, state);
  panel.ranking = updateRanking(panel.ranking, state);
  panel.imagesOnPhonesEnabled = state.sendImagesToPhones !== false;
  if (panel.quiz.questions !== quiz.questions) panel.questionControlOpen = false;
  const { covered: lostQuiz = quiz } = quiz;
  const isNewServer = state.loadStamp !== quiz.loadStamp;
  // Inny quiz wczytał drugi panel: złoto nie może proponować tego, który był wybrany tutaj.
  if (isNewServer && !isSameName(panel.quiz.name, quiz.name) && !isChosen(panel)) panel.chosenFile = '';
  if (panel.quiz.questions.length > 0) panel.lostQuiz = null;
  else if (isNewServer && lostQuiz.questions.length > 0) {
    Object.assign(panel, { lostQuiz, podiumOpen: false, introMusicActive: false });
  }

  if (isQuestionScene(state.type)) {
    panel.questionControlOpen = placeOfControl(panel.quiz) >= 0;
    if (panel.questionControlOpen) panel.podiumOpen = false;
  } else if (state.type === 'LEADERBOARD') {
    // Ten panel nie widział, jak pytanie się zaczęło, a też ma mieć „Następne”.
    if (placeOfControl(panel.quiz) > -1 && placeOfControl(panel.quiz) !== placeOfControl(quiz)) {
      panel.questionControlOpen = true;
    }
  } else if (state.type === 'PODIUM' || state.type === 'IDLE') {
    panel.questionControlOpen = false;
    if (state.type === 'PODIUM') panel.podiumOpen = true;
  } else if (state.type === 'THANKS' || state.type === 'INTRO' || state.type === 'LOGIN') {
    // Podziękowania, następny quiz albo reset; także z drugiego panelu.
    panel.podiumOpen = false;
  }
}

/** Sam kod sieci do gry nie prowadzi. */
export const codeOnTv = ({ currentGameState: state }: Panel): boolean =>
  !!state?.showLocalGameQR || !!(state?.tunnelUrl && state.showTunnelQR);

/** Ktoś ma punkty, a zwycięzców jeszcze nie było. */
export const isMidGame = (state: GameState | null): boolean => quizProgress(state ?? {}).pointsAtStake;
