import { wrote } from './audience.ts';
import { type QuizGame, type QuizPlayer, seatedPlayers } from './game.ts';
import { givePoints } from './points.ts';
import { kindOf } from './question-kinds.ts';
import type { QuizPlayoff } from './state.ts';

const WORD_POINTS = 100;
/** Tyle głosów na TAK ratuje słowo; remis już nie. */
const SAVED_FROM = 0.51;

/** Dogrywka o słowo z chmury. Kto je wpisał, gra o punkty, które już za nie ma. */
export function startPlayoff(game: QuizGame, word: string): QuizPlayoff {
  const question = game.state.activeQuestion;
  const authors =
    question && kindOf(question.type)?.asksFor === 'words'
      ? [...game.players.values()].filter(({ answers }) => wrote(answers.get(question.id), word))
      : [];
  const playoff: QuizPlayoff = {
    active: true,
    word,
    question: `Czy ${word} rozkręca duvadoę?`,
    options: ['TAK', 'NIE'],
    stats: { A: 0, B: 0 },
    voted: [],
    submitters: authors.map(({ socketId, nick }) => ({ socketId, nick, points: WORD_POINTS })),
  };
  game.state.playoff = playoff;
  return playoff;
}

/** `false`, gdy ten głos się nie liczy. */
export function votePlayoff({ state: { playoff } }: QuizGame, socketId: string, index: unknown): boolean {
  if (!playoff || playoff.voted.includes(socketId) || (index !== 0 && index !== 1)) return false;
  playoff.voted.push(socketId);
  playoff.stats[index === 0 ? 'A' : 'B']++;
  return true;
}

/** Kończy dogrywkę. Zwraca tych, którym przepadły punkty, albo `null`, gdy nikt o nie nie grał. */
export function endPlayoff(game: QuizGame): QuizPlayer[] | null {
  const { playoff, activeQuestion } = game.state;
  game.state.playoff = null;
  if (!playoff || !activeQuestion || playoff.submitters.length === 0) return null;
  const votes = playoff.stats.A + playoff.stats.B;
  if (votes === 0 || playoff.stats.A / votes >= SAVED_FROM) return [];

  const losers: QuizPlayer[] = [];
  for (const { socketId, points } of playoff.submitters) {
    const player = seatedPlayers(game).find((each) => each.socketId === socketId);
    // Za jedną odpowiedź punkty przepadają raz, choćby o słowo grano ponownie.
    if (!player || player.settled.has(activeQuestion.id)) continue;
    player.settled.add(activeQuestion.id);
    givePoints(game, player, -Math.min(points, player.score), player.correctAnswersCount > 0 ? -1 : 0);
    losers.push(player);
  }
  return losers;
}
