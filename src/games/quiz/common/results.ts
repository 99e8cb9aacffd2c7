/*
 * Builds the final standings from the state of the game. `calculateLeaderboard` first reduces the
 * seated players to one per nick, then sorts, cuts and maps them to rows. `podiumWinners` takes
 * the top of that list, or ranks the two teams in team mode.
 */
import { correctAnswers } from './correct-answers.ts';
import { type QuizGame, type QuizPlayer, seatedPlayers } from './game.ts';
import { kindOf } from './question-kinds.ts';
import type { LeaderboardEntry, PodiumTeamEntry } from './state.ts';

const SHOWN = 10;
const ON_PODIUM = 3;

/** Dziesięciu najlepszych, po jednym wierszu na nick, także ci, którzy wyszli z punktami. */
export function calculateLeaderboard(game: QuizGame): LeaderboardEntry[] {
  const { state, players } = game;
  // Polls and open kinds are left out, so both sides of the fraction count the same questions.
  const asked = state.questions.filter(({ type }) => kindOf(type)?.asksFor === 'choice');
  const isHere = (player: QuizPlayer) => players.has(player.socketId);
  const best = new Map<string, QuizPlayer>();
  for (const player of seatedPlayers(game)) {
    const kept = best.get(player.nick);
    // A connected player beats a disconnected one with the same nick, even 200 against 900. If
    // both are present or both gone, the higher score wins and a tie keeps the earlier.
    const replaces = !kept || (isHere(player) === isHere(kept) ? player.score > kept.score : isHere(player));
    // `Map` zostawia nickowi jego dawne miejsce, a od miejsca zależy kolejność przy remisie.
    if (replaces) best.set(player.nick, player);
  }
  // The sort is stable, so equal scores keep the order of the map.
  return [...best.values()]
    .sort((one, other) => other.score - one.score)
    .slice(0, SHOWN)
    .map(({ nick, score, correctAnswersCount, answers }) => ({
      nick,
      score,
      correctCount: correctAnswersCount,
      totalQuestions: asked.length,
      rightOfTotal: asked.filter((question) =>
        correctAnswers(question).some((right) => right === answers.get(question.id)),
      ).length,
    }));
}

export function podiumWinners(game: QuizGame): (LeaderboardEntry | PodiumTeamEntry)[] {
  const { teamBattleMode, teams } = game.state;
  if (!teamBattleMode) return calculateLeaderboard(game).slice(0, ON_PODIUM);
  // Both teams are returned even at 0 points, and a tie leaves A first.
  return [
    { name: teams.A.name || 'Team A', score: teams.A.score },
    { name: teams.B.name || 'Team B', score: teams.B.score },
  ].sort((one, other) => other.score - one.score);
}
