/*
 * Reads quizzes from a folder of JSON files and brings them to one shape. loadQuestions checks the
 * name, reads the file, drops entries that are not records and gives the remaining questions
 * distinct ids. Unusable content comes back as an empty quiz, which callers recognise by its empty
 * question list.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { readList, readRecord } from '../../../core/common/read.ts';
import { readJson } from '../../../core/server/storage/json-file.ts';
import type { QuizQuestion, QuizThanksScreen } from '../common/quiz-file.ts';

export interface StoredQuiz {
  questions: QuizQuestion[];
  options: { disableTimePoints?: boolean };
  thanksScreen: QuizThanksScreen | null;
}

const noQuiz = (): StoredQuiz => ({ questions: [], options: {}, thanksScreen: null });

export function getQuizFiles(quizzesDir: string): string[] {
  try {
    return readdirSync(quizzesDir).filter((name) => /\.json$/i.test(name));
  } catch (error) {
    console.warn('⚠️ Nie można odczytać listy quizów:', (error as Error).message);
    return [];
  }
}

/** Plik bez pytań, uszkodzony albo spoza folderu quizów daje pustą listę. */
export function loadQuestions(quizzesDir: string, fileName: string, now: number): StoredQuiz {
  // The name must be a single path segment, so '../first-steps.json' is refused before the disk is
  // read.
  if (!/^[^/\\]+\.json$/i.test(fileName)) return noQuiz();
  const stored = readJson(join(quizzesDir, fileName));
  const file = readRecord(stored);
  // Two layouts are accepted: a bare array of questions, or an object that also carries options
  // and a thanks screen.
  const list = readList(file ? file.questions : stored);
  if (!list) return noQuiz();
  return {
    questions: withIds(
      list.filter((entry): entry is QuizQuestion => readRecord(entry) !== undefined),
      now,
    ),
    options: { disableTimePoints: Boolean(file?.disableTimePoints) },
    thanksScreen: (readRecord(file?.thanksScreen) as QuizThanksScreen | undefined) ?? null,
  };
}

/** Odpowiedzi są pod numerami pytań, więc dwa pytania nie mogą mieć tego samego. */
function withIds(questions: QuizQuestion[], now: number): QuizQuestion[] {
  const taken = new Set<string>();
  return questions.map((question, position) => {
    // With now = 5, ids 'a', 'a' become 'a', 'q_5_1'; a missing id is filled the same way.
    const id = question.id && !taken.has(question.id) ? question.id : `q_${now}_${position}`;
    taken.add(id);
    return { ...question, id };
  });
}
