/** Zestaw pytań z poziomami, tak jak trzyma go edytor: w Milionerach i w Postaw na milion. */
import { clamp } from '../../core/common/numbers.ts';
import { listOf, readNumber, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';

export interface DraftQuestion {
  id: string;
  level: number;
  question: string;
  answers: string[];
  correct: number;
  explanation: string;
  /** Pola, których karta sama nie zna; wracają do pliku. */
  more: Record<string, unknown>;
}

export interface DraftSet {
  title: string;
  questions: DraftQuestion[];
  more: UnknownRecord;
}

const FOUR = [0, 1, 2, 3];

export const levelsUpTo = (top: number): number[] => Array.from({ length: top }, (_, index) => index + 1);

export function clean(entry: unknown, topLevel: number, newId: () => string): DraftQuestion {
  const { id, level, question, answers, correct, explanation, ...more } = readRecord(entry) ?? {};
  const given = listOf(answers).map((answer) => textOf(readRecord(answer)?.text ?? answer));
  // Asystenci AI lubią podać literę zamiast numeru; bez tego dobrą odpowiedzią byłoby zawsze A.
  const letter = textOf(correct).trim().toUpperCase();
  return {
    id: textOf(id) || newId(),
    level: clamp(Math.round(readNumber(level) ?? 1), 1, topLevel),
    question: textOf(question),
    answers: FOUR.map((index) => given[index] ?? ''),
    correct: FOUR.find((index) => index === readNumber(correct) || 'ABCD'[index] === letter) ?? 0,
    explanation: textOf(explanation),
    more,
  };
}

export const trimmed = ({ more, ...draft }: DraftQuestion) => ({
  ...more,
  ...draft,
  question: draft.question.trim(),
  answers: draft.answers.map((answer) => answer.trim()),
  explanation: draft.explanation.trim(),
});

export function problems({ question, answers }: DraftQuestion): boolean {
  const distinct = new Set(answers.map((answer) => answer.trim().toLowerCase()).filter(Boolean));
  return !question.trim() || distinct.size < FOUR.length;
}

export const countAtLevel = (questions: readonly { level: number }[], level: number): number =>
  questions.filter((question) => question.level === level).length;

export const missingLevels = (questions: readonly { level: number }[], topLevel: number): number[] =>
  levelsUpTo(topLevel).filter((level) => !countAtLevel(questions, level));

export const emptiestLevel = (questions: readonly DraftQuestion[], topLevel: number): number =>
  levelsUpTo(topLevel).reduce((best, level) =>
    countAtLevel(questions, level) < countAtLevel(questions, best) ? level : best,
  );

/** Czemu z takim zestawem nie da się zagrać; `undefined`, gdy się da. */
export function saveProblem(questions: readonly DraftQuestion[], topLevel: number): string | undefined {
  if (questions.length < topLevel)
    return `Do gry potrzeba co najmniej ${topLevel} pytań (jest ${questions.length}).`;
  const missing = missingLevels(questions, topLevel).join(', ');
  if (missing)
    return `Brakuje pytań na poziomach: ${missing}. Zmień poziom przy którymś pytaniu (liczba po lewej).`;
  const faulty = questions.flatMap((question, index) => (problems(question) ? `#${index + 1}` : []));
  return faulty.length
    ? `Uzupełnij pytania: ${faulty.slice(0, 8).join(', ')} (zaznaczone na czerwono).`
    : undefined;
}

/** Nazwa pliku z tytułu; zaczyna się od nazwy gry (`prefix`), chyba że tytuł już zaczyna się od `stem`. */
export function slug(title: string, prefix: string, stem = prefix): string {
  const plain = title.toLowerCase().normalize('NFD').replace(/\p{M}/gu, '').replace(/ł/g, 'l');
  const name =
    plain
      .replace(/[^a-z0-9]+/g, '_')
      .replace(/^_|_$/g, '')
      .slice(0, 50) || prefix;
  return name.startsWith(stem) ? name : `${prefix}_${name}`;
}
