/*
 * Decides whether an answer is accepted and applies what follows from it. takeAnswer turns down
 * late, repeated or eliminated players, then branches on what the kind of question asks for:
 * words, a number or a choice. Accepted answers are stored in player.answers under the question
 * id; that record blocks a second try and also shows who is still being waited for.
 */
import { isOut, type QuizAnswer, type QuizGame, type QuizPlayer, secondsSinceStart } from './game.ts';
import { wordsForLetters } from './letters.ts';
import { calculatePoints, eliminate, givePoints } from './points.ts';
import { kindOf } from './question-kinds.ts';
import type { QuizQuestion } from './quiz-file.ts';
import { ANSWER_LETTERS } from './state.ts';

/** Odpowiedź z telefonu po odczytaniu pól: każde nadaje się do użycia albo go nie ma. */
export interface GivenAnswer {
  index?: number;
  value?: number;
  text?: string | string[];
}

/** Co po odpowiedzi wysłać od razu; stan i tak idzie do wszystkich. */
export interface AnswerNews {
  stats?: boolean;
  teams?: boolean;
  player?: boolean;
}

/** Liczy się pierwsza odpowiedź, którą da się przyjąć; `null` znaczy, że tej nie przyjęto. */
export function takeAnswer(
  game: QuizGame,
  player: QuizPlayer,
  given: GivenAnswer,
  now: number,
): AnswerNews | null {
  const question = game.state.activeQuestion;
  // Tests for the key and not for the value, so a stored answer of 0 also counts as given.
  if (!question || isOut(game, player) || player.answers.has(question.id)) return null;
  if (game.state.showCorrect || game.correctWasShown) return null;
  // A kind that is not found gives undefined here and falls through to the default branch as a
  // choice.
  switch (kindOf(question.type)?.asksFor) {
    case 'game':
      return null;
    case 'words':
      return takeWords(game, player, question, wordsOf(game, player, question, given));
    // No points are given at this step. The empty object means accepted with nothing extra to
    // send, unlike null, which means refused.
    case 'number':
      if (given.value === undefined) return null;
      player.answers.set(question.id, given.value);
      return {};
    default:
      return given.index === undefined ? null : takeChoice(game, player, question, given.index, now);
  }
}

function wordsOf(game: QuizGame, player: QuizPlayer, question: QuizQuestion, given: GivenAnswer): QuizAnswer {
  if (question.type === 'LETTER') return letterAnswer(game, player, question, given);
  return typeof given.text === 'string' ? given.text.trim() : '';
}

function letterAnswer(
  { state: { letterGame } }: QuizGame,
  player: QuizPlayer,
  question: QuizQuestion,
  given: GivenAnswer,
): QuizAnswer {
  // Letters count just when the letter game belongs to this question and has an entry for the
  // player's socket. Otherwise the answer is empty, and takeWords refuses it.
  const letters = letterGame?.questionId === question.id && letterGame.playerLetters[player.socketId];
  if (!letters) return '';
  const words = wordsForLetters(given.text, letters) ?? [];
  // A single letter stores one string, several letters store a list. Without a match these are ''
  // or [], both of length 0.
  return letters.length === 1 ? (words[0] ?? '') : words;
}

/** Słownika nie ma: każde słowo jest warte tyle samo. */
function takeWords(
  game: QuizGame,
  player: QuizPlayer,
  question: QuizQuestion,
  words: QuizAnswer,
): AnswerNews | null {
  // Covers the empty string and the empty list alike. Nothing is stored, so the player can still
  // try again.
  if (typeof words !== 'number' && words.length === 0) return null;
  player.answers.set(question.id, words);
  givePoints(game, player, 100, 1);
  return { teams: true, player: true };
}

function takeChoice(
  game: QuizGame,
  player: QuizPlayer,
  question: QuizQuestion,
  index: number,
  now: number,
): AnswerNews {
  const { state } = game;
  const responseTime = secondsSinceStart(game, now);
  player.answers.set(question.id, index);
  const letter = ANSWER_LETTERS[index];
  // The counter starts from 0 when the letter has none. An index without a letter adds nothing to
  // the statistics.
  if (letter) state.stats[letter] = (state.stats[letter] ?? 0) + 1;

  const { points, isCorrect } = calculatePoints(question, index, responseTime, state.quizOptions);
  // Elimination comes before speedrun and before the points: on such a question a wrong answer
  // puts the player out and returns without givePoints.
  if (question.elimination && !isCorrect) {
    eliminate(game, player);
    return { stats: true, teams: true, player: true };
  }
  // A correct speedrun answer is queued with its time and earns nothing yet; a wrong one goes on
  // to givePoints below.
  if (question.speedrun && isCorrect) {
    state.speedrunQueue.push({ socketId: player.socketId, responseTime });
    return { stats: true };
  }
  givePoints(game, player, points, isCorrect ? 1 : 0);
  return { stats: true, teams: !question.speedrun, player: true };
}

/** Kto odpadł, głosuje jeszcze na zdjęcia, ale na pytanie już nie odpowie. */
export const isSilent = (
  game: Parameters<typeof isOut>[0],
  question: QuizQuestion,
  player: QuizPlayer,
): boolean => !player.answers.has(question.id) && !isOut(game, player);

/** `awaited`: gracze, na których pytanie czeka. */
export function haveAllParticipatingPlayersAnswered(game: QuizGame, awaited: readonly QuizPlayer[]): boolean {
  // The length check matters because some returns false for an empty list, which would report that
  // everybody has answered when nobody is awaited.
  const { activeQuestion } = game.state;
  return (
    activeQuestion !== null &&
    awaited.length > 0 &&
    !awaited.some((player) => isSilent(game, activeQuestion, player))
  );
}
