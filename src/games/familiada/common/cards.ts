/*
 * Converts questions between their stored form and the editor's form, and checks the editor's
 * cards before saving. `cardOf` opens a stored question for editing, `questionOf` turns the card
 * back into numbers and trimmed text, and `validateBeforeSave` lists problems without changing
 * anything. Conversion is lenient where validation is strict, so run the check on the cards,
 * before blank rows are dropped.
 */
import { type FamiliadaQuestion, shownQuestion } from './bank.ts';

/** Pytanie w edytorze: punkty są tekstem z pola, dopóki nikt ich nie sprawdzi. */
export interface QuestionCard {
  question: string;
  answers: readonly { text: string; points: string }[];
}

/**
 * The numbers count from 1, as in the messages. `aNum` is set only for faults in one answer, and
 * neither is set when there are no questions at all.
 */
export interface CardError {
  type: 'empty_question' | 'no_answers' | 'empty_answer' | 'invalid_points' | 'no_questions';
  qNum?: number;
  aNum?: number;
  msg: string;
}

export function cardOf(stored?: unknown): QuestionCard {
  const { question, answers } = shownQuestion(stored);
  // A question without answers opens with one blank row, so there is something to type into.
  const rows = answers.length > 0 ? answers : [{ text: '', points: 40 }];
  return { question, answers: rows.map(({ text, points }) => ({ text, points: String(points) })) };
}

/**
 * Reads the leading whole number: "12.7" gives 12, while an empty field and "-5" both give 0.
 */
export const parseAnswerPointsInput = (typed: string): number => Math.max(0, Number.parseInt(typed, 10) || 0);

export const questionOf = ({ question, answers }: QuestionCard): FamiliadaQuestion => ({
  question: question.trim(),
  answers: answers
    .map(({ text, points }) => ({ text: text.trim(), points: parseAnswerPointsInput(points) }))
    .filter(({ text }) => text !== ''),
});

export function validateBeforeSave(cards: readonly QuestionCard[]): CardError[] {
  if (cards.length === 0) return [{ type: 'no_questions', msg: 'Brak pytań' }];
  const errors: CardError[] = [];
  for (const [place, { question, answers }] of cards.entries()) {
    const qNum = place + 1;
    if (question.trim() === '')
      errors.push({ type: 'empty_question', qNum, msg: `Pytanie ${qNum}: brak treści pytania` });
    if (answers.length === 0)
      errors.push({ type: 'no_answers', qNum, msg: `Pytanie ${qNum}: brak odpowiedzi` });
    for (const [row, { text, points }] of answers.entries()) {
      const aNum = row + 1;
      const fail = (type: CardError['type'], what: string) =>
        errors.push({ type, qNum, aNum, msg: `Pytanie ${qNum}, odp. ${aNum}: ${what}` });
      if (text.trim() === '') fail('empty_answer', 'pusta treść odpowiedzi');
      // The negated comparison also catches NaN, so an empty field fails along with "-1", while
      // "0" passes.
      if (!(Number.parseInt(points, 10) >= 0)) fail('invalid_points', 'brak lub nieprawidłowe punkty');
    }
  }
  return errors;
}
