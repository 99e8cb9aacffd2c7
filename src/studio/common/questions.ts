import { listOf, readNumber, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { withAutoPoints } from '../../games/familiada/common/auto-points.ts';
import type { FamiliadaAnswer } from '../../games/familiada/common/bank.ts';
import { KINDS, kindOf, kindsFrom, type QuestionType } from '../../games/quiz/common/question-kinds.ts';
import { WYBORCZY_MUSIC } from '../../ui/common/question-cards.ts';

export type Mode = 'familiada' | 'party' | 'quiz';

/** Co zmienił ostatni Test AI. */
export interface AiMarks {
  question?: boolean;
  answer?: boolean;
  answers?: boolean[];
}

/** Pytanie tak, jak przyszło od modelu albo z pliku: karty zmieniają je w miejscu i nie gubią obcych pól. */
export interface Question {
  [field: string]: unknown;
  _ai?: AiMarks | null;
  _imgOpen?: string;
  _imgHint?: string;
  _imgBusy?: boolean;
  _imgBusyField?: string;
}

export interface FastItem {
  question: string;
  answer: string;
}

const partyLabels = (...types: QuestionType[]) =>
  Object.fromEntries(types.map((type) => [type, KINDS[type].studio.partyLabel ?? KINDS[type].studio.label]));

export const MODE_INFO: Record<Mode, { name: string; types: Record<string, string> }> = {
  familiada: { name: 'Familiada', types: { FAMILIADA: '🎤 Familiada' } },
  party: {
    name: 'Party Quiz',
    types: {
      ...partyLabels('QUIZ', 'MUSIC', 'ESTIMATION', 'OPEN', 'LETTER'),
      FAST_LIST: '⚡ Szybka lista',
      FAMILIADA: '🎤 Familiada',
      ...partyLabels('SHIPS', 'VOTE'),
    },
  },
  quiz: {
    name: 'Quiz',
    types: Object.fromEntries(
      kindsFrom('QUIZ', 'VOTE', 'VOTE_IMG', 'WYBORCZY').map(([type, { studio }]) => [type, studio.label]),
    ),
  },
};

export const modeTypes = (mode: Mode): [type: string, label: string][] =>
  Object.entries(MODE_INFO[mode].types);

export function withoutMarks(question: UnknownRecord): Record<string, unknown> {
  const { _ai, _imgOpen, _imgHint, _imgBusy, _imgBusyField, ...rest } = question;
  return rest;
}

export const questionText = ({ question, q }: UnknownRecord): string => textOf(question ?? q);
export const questionKey = (question: UnknownRecord): string => questionText(question).trim().toLowerCase();

export function effectiveType(question: UnknownRecord, mode: Mode): string {
  const type = textOf(question.type).toUpperCase();
  if (!type) return mode === 'familiada' ? 'FAMILIADA' : 'QUIZ';
  return ['SINGLE', 'ABCD', 'MULTI'].includes(type) ? 'QUIZ' : type;
}

export const isScored = (question: UnknownRecord, mode: Mode): boolean =>
  question.type ? question.type === 'FAMILIADA' : mode === 'familiada';

/** Ankieta z Familiady albo z banku: nie ma ani rodzaju, ani dobrej odpowiedzi. */
export const isSurvey = ({ type, correct }: UnknownRecord): boolean => !type && (correct ?? -1) === -1;

export const hasQuestionPoints = (type: string): boolean =>
  type === 'FAST_LIST' || kindOf(type)?.card.ownPoints === true;

export function defaultQuestionPoints(type: string, mode: Mode): number {
  if (type === 'FAST_LIST') return 5;
  return mode === 'quiz' ? 100 : 10;
}

export const defaultTime = (type: string): number => kindOf(type)?.card.time ?? 30;

/** Bez własnych punktów liczą się domyślne, więc takie pytanie ma ich nie mieć także w pliku. */
export function ensureQuestionPoints(question: Question, mode: Mode): Question {
  const hasOwn = (readNumber(question.points) ?? 0) > 0;
  if (!hasOwn && hasQuestionPoints(effectiveType(question, mode))) delete question.points;
  return question;
}

const emptyItem = (): FastItem => ({ question: '', answer: '' });

function blankFields(type: string, points: number): Question {
  if (type === 'FAMILIADA') return { answers: Array.from({ length: 5 }, () => ({ text: '', points: 0 })) };
  if (type === 'FAST_LIST') {
    return { points, fastListItems: [emptyItem(), emptyItem()], bgMusic: WYBORCZY_MUSIC };
  }
  return (kindOf(type) ?? KINDS.QUIZ).studio.blank(points);
}

export function blankQuestion(mode: Mode, asked?: string): Question {
  const type = effectiveType({ type: asked }, mode);
  const fields = blankFields(type, defaultQuestionPoints(type, mode));
  // W Party o punktach mówi zestaw, dopóki gospodarz nie wpisze ich przy pytaniu.
  if (mode === 'party') delete fields.points;
  return { ...((mode !== 'familiada' || type !== 'FAMILIADA') && { type }), question: '', ...fields };
}

export function answerText(answer: unknown): string {
  const record = readRecord(answer);
  return textOf(record ? (record.text ?? record.answer) : answer);
}

export const scoredAnswer = (answer: unknown): FamiliadaAnswer => ({
  text: answerText(answer),
  points: readNumber(readRecord(answer)?.points) ?? 0,
});

export function ensureFastItems(question: Question): FastItem[] {
  const given = listOf(question.fastListItems).length > 0 ? question.fastListItems : question.items;
  const items = listOf(given).map((entry) => {
    const item = readRecord(entry) ?? { question: entry };
    return { ...item, question: questionText(item), answer: textOf(item.answer ?? item.a) };
  });
  const kept = items.length > 0 ? items : [emptyItem(), emptyItem()];
  question.fastListItems = kept;
  return kept;
}

/**
 * Doprowadza odpowiedzi do postaci, którą pokazuje karta, i oddaje listę jej wierszy. Ankieta, obejrzana tylko
 * w innym trybie, nie gubi punktów.
 */
export function ensureAnswers(question: Question, mode: Mode): unknown[] {
  const answers: unknown[] = listOf(question.answers).map((answer) =>
    isScored(question, mode) || (!question.type && readRecord(answer))
      ? scoredAnswer(answer)
      : answerText(answer),
  );
  question.answers = answers;
  return question.type === 'FAST_LIST' ? ensureFastItems(question) : answers;
}

export function splitPoints(question: Question): void {
  question.answers = withAutoPoints(listOf(question.answers).map(answerText));
}

export function addAnswer(question: Question, mode: Mode): void {
  const rows = ensureAnswers(question, mode);
  if (question.type === 'FAST_LIST') rows.push(emptyItem());
  else rows.push(isScored(question, mode) ? { text: '', points: 0 } : '');
}

/** Zostawia wiersze o podanych numerach, w tej kolejności. Znaczki idą za swoimi odpowiedziami. */
export function rearrangeAnswers(question: Question, mode: Mode, order: readonly number[]): void {
  const rows = ensureAnswers(question, mode);
  const kept = order.map((place) => rows[place]);
  question[question.type === 'FAST_LIST' ? 'fastListItems' : 'answers'] = kept;
  const { correct, _ai: marks } = question;
  if (typeof correct === 'number') question.correct = order.indexOf(correct);
  if (Array.isArray(correct))
    question.correct = correct.map((old) => order.indexOf(old)).filter((now) => now >= 0);
  if (marks?.answers) marks.answers = order.map((place) => marks.answers?.[place] ?? false);
}

export interface ScoredQuestion {
  type?: string;
  question: string;
  answers: FamiliadaAnswer[];
}

export function toScoredQuestion(question: UnknownRecord, mode: Mode): ScoredQuestion {
  const answers = listOf(question.answers)
    .map(scoredAnswer)
    .map(({ text, points }) => ({ text: text.trim(), points }))
    .filter(({ text }) => text !== '');
  return {
    ...(mode === 'party' && { type: 'FAMILIADA' }),
    question: questionText(question).trim(),
    answers: answers.some(({ points }) => points !== 0) ? answers : withAutoPoints(answers.map(answerText)),
  };
}
