import { listOf, recordsOf, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { error, filled, isBlank } from '../../games/quiz/common/kinds/parts.ts';
import { kindOf } from '../../games/quiz/common/question-kinds.ts';
import type { QuizValidation, Rule } from '../../games/quiz/common/quiz-check.ts';
import { type AiMarks, answerText, questionText } from './questions.ts';

/** Pytania Party Quizu; rodzaje quizu mają swoje uwagi u siebie. */
const PARTY_RULES = new Map<string, Rule>([
  [
    'FAST_LIST',
    ({ fastListItems }) => [
      error(
        recordsOf(fastListItems).every(({ question }) => isBlank(question)),
        'Szybka lista: dodaj co najmniej jedno pytanie.',
      ),
    ],
  ],
  [
    'FAMILIADA',
    (_question, answers) => [error(filled(answers) < 1, 'Familiada wymaga co najmniej 1 odpowiedzi.')],
  ],
]);

export function validateStudioQuestions(questions: readonly UnknownRecord[]): QuizValidation {
  const result: QuizValidation = { errors: [], warnings: [] };
  for (const [index, question] of questions.entries()) {
    const type = textOf(question.type);
    const answers = listOf(question.answers).map((answer) => answerText(answer).trim());
    const rule = PARTY_RULES.get(type) ?? kindOf(type)?.studio.check;
    for (const finding of [
      error(isBlank(questionText(question)), 'Brak treści pytania.'),
      ...(rule?.(question, answers) ?? []),
    ]) {
      if (finding) result[finding[0]].push({ index, title: `Pytanie ${index + 1}`, message: finding[1] });
    }
  }
  return result;
}

/** Które teksty zmienił Test AI. */
export function reviewMarks(sent: UnknownRecord, reviewed: UnknownRecord): AiMarks | null {
  const before = listOf(sent.answers).map(answerText);
  const answers = listOf(reviewed.answers).map(
    (answer, place) => answerText(answer) !== (before[place] ?? ''),
  );
  const marks = {
    ...(questionText(sent) !== questionText(reviewed) && { question: true }),
    ...(textOf(sent.answer) !== textOf(reviewed.answer) && { answer: true }),
    ...(answers.includes(true) && { answers }),
  };
  return Object.keys(marks).length > 0 ? marks : null;
}
