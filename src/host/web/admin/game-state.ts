import { isQuestionScene } from '../../../games/quiz/common/state.ts';
import type { GameState, Panel } from './panel.ts';
import { fileOf } from './quiz-list.ts';
import { updateRanking } from './ranking.ts';

/** Nanosi jedną wiadomość `update_state`; rysowanie jest osobno i może objąć kilka naraz. */
export function applyGameState(panel: Panel, state: GameState): void {
  const before = panel.currentGameState ?? {};
  panel.currentGameState = state;
  panel.ranking = updateRanking(panel.ranking, state);
  panel.imagesOnPhonesEnabled = state.sendImagesToPhones !== false;
  if (state.type !== 'PODIUM') panel.podiumClosed = false;
  // Inny quiz wczytał drugi panel: złoto nie może proponować tego, który był wybrany tutaj.
  if (state.loadStamp !== before.loadStamp && state.quizTitle !== before.quizTitle && !isChosen(panel))
    panel.chosenFile = '';
  if (state.questions?.length) panel.lostGame = null;
  else if (before.questions?.length) Object.assign(panel, { lostGame: before, introMusicActive: false });
}

/** Nowa lista zdejmuje wybór; po restarcie serwera wybiera quiz, który trwał. */
export function applyFiles(panel: Panel, files: readonly string[]): void {
  panel.files = files;
  panel.chosenFile = (panel.lostGame && fileOf(panel, panel.lostGame)) ?? '';
}

export const isChosen = (panel: Panel): boolean =>
  panel.chosenFile === fileOf(panel, panel.currentGameState ?? {});

/** Sterowanie pytaniem i podium mają własny pulpit. Na telewizorze stoi jedno z nich, więc złoto jest jedno. */
export const controlsQuestion = ({ type, activeQuestionIndex = -1 }: GameState): boolean =>
  activeQuestionIndex >= 0 && (isQuestionScene(type) || type === 'LEADERBOARD');

export const controlsPodium = ({ currentGameState, podiumClosed }: Panel): boolean =>
  currentGameState?.type === 'PODIUM' && !podiumClosed;

/** Sam kod sieci do gry nie prowadzi. */
export const codeOnTv = ({ currentGameState: state }: Panel): boolean =>
  !!state?.showLocalGameQR || !!(state?.tunnelUrl && state.showTunnelQR);
