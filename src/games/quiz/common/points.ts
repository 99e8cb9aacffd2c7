import { correctAnswers } from './correct-answers.ts';
import { playersAround, type QuizGame, type QuizPlayer, seatedPlayers } from './game.ts';
import { kindOf, questionSeconds } from './question-kinds.ts';
import type { QuizQuestion } from './quiz-file.ts';
import type { TeamLetter } from './state.ts';

const FULL_POINTS = 100;
/** Miejsca od pierwszego; dalsze dostają po 50. */
const SPEEDRUN_POINTS = [1000, 900, 800, 700, 600, 500, 400, 300, 200, 100];

type Options = { disableTimePoints: boolean };

/** Premia 0 do 100. Kolejność działań ma znaczenie: ułamki dwójkowe dają tu 57, a nie 58. */
export function calcTimeBonus(
  question: Pick<QuizQuestion, 'type' | 'time'>,
  responseTime: number,
  { disableTimePoints }: Options,
): number {
  if (disableTimePoints) return 0;
  const seconds = questionSeconds(question);
  return Math.floor((Math.max(0, seconds - responseTime) / seconds) * 100);
}

export function calculatePoints(
  question: QuizQuestion,
  answerIndex: number,
  responseTime: number,
  options: Options,
): { points: number; isCorrect: boolean } {
  const correct = correctAnswers(question);
  const isCorrect = correct.includes(answerIndex);
  if (question.speedrun) return { points: 0, isCorrect };
  // Sonda: każdy głos jest dobry.
  if (correct.length === 0 && kindOf(question.type)?.asksFor === 'poll') {
    return { points: FULL_POINTS, isCorrect: true };
  }
  return { points: isCorrect ? FULL_POINTS + calcTimeBonus(question, responseTime, options) : 0, isCorrect };
}

/** Punkty mniejszej drużyny liczą się tyle razy, ile razy jest mniejsza, także gdy część sali dopiero wraca. */
export function getTeamBalanceMultiplier(game: QuizGame, team: TeamLetter | null): number {
  if (!game.state.teamBattleMode || !team) return 1;
  const { A, B } = teamSizes(playersAround(game));
  const ratio = Math.max(A, B) / Math.min(A, B);
  if (A === 0 || B === 0 || ratio <= 1) return 1;
  return team === (A <= B ? 'A' : 'B') ? ratio : 1;
}

export function teamSizes(players: Iterable<QuizPlayer>): Record<TeamLetter, number> {
  const sizes = { A: 0, B: 0 };
  for (const { team } of players) if (team) sizes[team]++;
  return sizes;
}

/**
 * Dodaje punkty graczowi i jego drużynie; ujemne zabiera. `counted`: o ile zmienia się liczba zaliczonych odpowiedzi.
 * W Party punkty mają drużyny przy scenie, a gość zachowuje te z quizu.
 */
export function givePoints(game: QuizGame, player: QuizPlayer, points: number, counted = 0): void {
  if (game.scene === 'party') return;
  player.score += points;
  player.correctAnswersCount += counted;
  if (game.state.teamBattleMode && player.team) {
    game.state.teams[player.team].score += points * getTeamBalanceMultiplier(game, player.team);
  }
}

/** Ci, którym trzeba wysłać nowy wynik; `null`, gdy nie było czego rozliczać. */
type Paid = QuizPlayer[] | null;

export function applySpeedrunScoring(game: QuizGame): Paid {
  const queue = game.state.speedrunQueue;
  if (queue.length === 0) return null;
  game.state.speedrunQueue = [];
  const seated = new Map(seatedPlayers(game).map((player) => [player.socketId, player]));
  const paid: QuizPlayer[] = [];
  for (const { socketId } of queue.sort((one, other) => one.responseTime - other.responseTime)) {
    const points = SPEEDRUN_POINTS[game.speedrunPlaces] ?? 50;
    // Miejsce gracza, który wyszedł, i tak jest zajęte.
    game.speedrunPlaces++;
    const player = seated.get(socketId);
    if (!player) continue;
    givePoints(game, player, points, 1);
    paid.push(player);
  }
  return paid;
}

export function estimationPoints(value: number, correctValue: number): number {
  const distance = Math.abs(value - correctValue);
  const scale = Math.max(Math.abs(correctValue), 1);
  return Math.max(0, Math.round(100 * (1 - (2 * distance) / scale)));
}

export function applyEstimationScoring(game: QuizGame): Paid {
  const question = game.state.activeQuestion;
  const asksForNumber = question && kindOf(question.type)?.asksFor === 'number';
  const correctValue = asksForNumber ? estimationTarget(question) : null;
  if (!question || correctValue === null || game.estimationScored) return null;
  game.estimationScored = true;
  const paid: QuizPlayer[] = [];
  for (const player of seatedPlayers(game)) {
    const value = player.answers.get(question.id);
    if (typeof value !== 'number' || player.settled.has(question.id)) continue;
    const points = estimationPoints(value, correctValue);
    givePoints(game, player, points, points > 0 ? 1 : 0);
    player.settled.add(question.id);
    paid.push(player);
  }
  return paid;
}

/** Plik może mieć liczbę zapisaną jako tekst. */
export function estimationTarget({ correctValue }: Pick<QuizQuestion, 'correctValue'>): number | null {
  const target = Number.parseFloat(String(correctValue));
  return Number.isFinite(target) ? target : null;
}

/** Kto nie odpowiedział na czas, odpada z zerem. Zwraca tych, którzy właśnie odpadli. */
export function checkEliminationNoAnswer(game: QuizGame): QuizPlayer[] {
  const { state, players } = game;
  const question = state.activeQuestion;
  if (!question?.elimination || state.timeLeft !== 0) return [];
  const silent = [...players.values()].filter(
    (player) => !player.eliminated && !player.answers.has(question.id),
  );
  for (const player of silent) eliminate(game, player);
  return silent;
}

export function eliminate({ scene }: QuizGame, player: QuizPlayer): void {
  if (scene === 'party') return;
  player.eliminated = true;
  player.score = 0;
}
