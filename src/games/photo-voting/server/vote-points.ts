/*
 * Pays 10 points to the player behind a socket in the game on screen, then sends the new score,
 * plus team scores in team battles.
 */
import { givePoints } from '../../quiz/common/points.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';

const POINTS_PER_VOTE = 10;

/** Głosować może każdy; punkty dostaje tylko gracz quizu. */
export function payForVote(quiz: Quiz, socketId: string): void {
  const player = quiz.game.players.get(socketId);
  if (!player) return;
  givePoints(quiz.onScreen().game, player, POINTS_PER_VOTE);
  quiz.sendPlayerScore(player);
  if (quiz.game.state.teamBattleMode && player.team) quiz.sendTeamScores();
}
