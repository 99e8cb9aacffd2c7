import type { QuizQuestion } from '../common/quiz-file.ts';
import type { QuizExtension } from './extension.ts';

/** Pytania, które są osobną grą (zdjęcia, statki). Gra każdego rodzaju jest jedna, a pytać o nią mogą quiz i Party. */
export interface GamesInQuestions {
  open(question: QuizQuestion): void;
  /** Pytanie wraca na ekran; od nowa zaczyna się tylko gra, którą zajęła tymczasem druga scena. */
  reopen(question: QuizQuestion): void;
  close(question: QuizQuestion, next: QuizQuestion | null): void;
}

export function createGamesInQuestions(extensions: readonly QuizExtension[]): GamesInQuestions {
  const played = new Map<QuizExtension, QuizQuestion>();

  function start(extension: QuizExtension, question: QuizQuestion) {
    played.set(extension, question);
    extension.open?.(question);
  }

  return {
    open(question) {
      for (const extension of extensions)
        if ((extension.questionType ?? question.type) === question.type) start(extension, question);
    },
    reopen(question) {
      for (const extension of extensions)
        if (extension.questionType === question.type && played.get(extension) !== question)
          start(extension, question);
    },
    close(question, next) {
      for (const extension of extensions) {
        if (played.get(extension) !== question) continue;
        played.delete(extension);
        extension.close?.(next);
      }
    },
  };
}
