import { listOf, type UnknownRecord } from '../../../core/common/read.ts';
import { error, isBlank, warning } from './kinds/parts.ts';
import { kindOf } from './question-kinds.ts';

/** Uwaga do quizu, zanim opuści edytor. `index` -1: dotyczy całego quizu. */
export interface QuizValidationIssue {
  index: number;
  title: string;
  message: string;
}

export interface QuizValidation {
  errors: QuizValidationIssue[];
  warnings: QuizValidationIssue[];
}

type Finding = readonly [keyof QuizValidation, string];
export type Rule = (question: UnknownRecord, answers: readonly unknown[]) => (Finding | false)[];

export interface CheckOptions {
  /** Gry na zdjęcia układa tylko edytor na serwerze. */
  photoGames?: boolean;
  /** `false`: w tej grze nie ma zegara. */
  timed?: boolean;
  /** Rodzaje pytań spoza quizu. */
  ownRules?: ReadonlyMap<unknown, Rule>;
}

/** Żadna uwaga nie blokuje zapisu: błąd znaczy tylko, że pytanie nie zagra jak trzeba. */
export function validateQuizData(
  data: unknown,
  { photoGames = true, timed = true, ownRules }: CheckOptions = {},
): QuizValidation {
  const found: QuizValidation = { errors: [], warnings: [] };
  const questions = listOf((data as UnknownRecord | null | undefined)?.questions);
  if (questions.length === 0) {
    found.errors.push({ index: -1, title: 'Quiz', message: 'Brak pytań w quizie.' });
  }
  for (const [index, value] of questions.entries()) {
    const question = (value ?? {}) as UnknownRecord;
    const kind = kindOf(question.type);
    const isShown = photoGames || !kind?.card.photoText;
    const rule = ownRules?.get(question.type) ?? (isShown ? kind?.check : undefined);
    const hasTime = Number.parseInt(String(question.time), 10) > 0;
    const findings = [
      error(isBlank(question.question), 'Brak treści pytania.'),
      warning(timed && kind?.card.time !== 0 && !hasTime, 'Czas powinien być większy od 0.'),
      ...(rule?.(question, listOf(question.answers)) ?? []),
    ];
    for (const finding of findings) {
      if (finding) found[finding[0]].push({ index, title: `Pytanie ${index + 1}`, message: finding[1] });
    }
  }
  return found;
}
