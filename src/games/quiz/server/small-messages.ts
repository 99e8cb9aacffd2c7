import { atMostEvery } from '../../../core/server/broadcast.ts';
import type { Core } from '../../../core/server/core.ts';
import type { QuizGame, QuizPlayer } from '../common/game.ts';
import { isQuestionScene } from '../common/state.ts';
import { PHONES_ROOM } from './phones.ts';

/** Małe wiadomości, które nie czekają na cały stan. */
export interface SmallMessages {
  updateUsersCount(): void;
  sendPlayerScore(player: QuizPlayer): void;
  sendStats(): void;
  sendTeamScores(): void;
}

/**
 * Każda idzie do wszystkich, a 500 odpowiedzi w sekundę razy 500 telefonów zatyka serwer na kilkanaście
 * sekund i zajmuje całe Wi-Fi. Pojedyncza odpowiedź i tak dociera od razu.
 */
export const SMALL_MESSAGE_GAP_MS = 200;

export function createSmallMessages(
  { io }: Core,
  { state, players }: QuizGame,
  gameOnScreen: () => QuizGame,
): SmallMessages {
  const count = atMostEvery(SMALL_MESSAGE_GAP_MS, () => io.emit('users_count', players.size));
  const stats = atMostEvery(SMALL_MESSAGE_GAP_MS, () => io.emit('stats_update', gameOnScreen().state.stats));
  const teams = atMostEvery(SMALL_MESSAGE_GAP_MS, () => {
    // W czasie pytania telefon nie rysuje punktów drużyn, a zmienia je każda odpowiedź.
    const readers = isQuestionScene(gameOnScreen().state.type) ? io.except(PHONES_ROOM) : io;
    readers.emit('update_team_scores', state.teams);
  });
  return {
    updateUsersCount: count.request,
    sendPlayerScore: ({ socketId, score, correctAnswersCount }) =>
      io.to(socketId).emit('player_score_update', { score, correctCount: correctAnswersCount }),
    sendStats: stats.request,
    sendTeamScores: teams.request,
  };
}
