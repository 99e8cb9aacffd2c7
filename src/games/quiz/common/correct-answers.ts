import type { QuizQuestion } from './quiz-file.ts';

/** Osobno od punktów, bo czytają to też telefony, a te mają mało pobierać. */
export function correctAnswers({ correct }: Pick<QuizQuestion, 'correct'>): readonly number[] {
  if (Array.isArray(correct)) return correct;
  return correct === undefined || correct === null || correct === -1 ? [] : [correct];
}
