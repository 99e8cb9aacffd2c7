import { withoutJson } from '../../../core/common/json.ts';
import { clamp } from '../../../core/common/numbers.ts';
import { countedQuestions } from '../../../core/common/polish.ts';
import {
  listOf,
  readList,
  readNumber,
  readRecord,
  textOf,
  type UnknownRecord,
} from '../../../core/common/read.ts';

export const GAME_TITLE = 'Postaw na milion';
/** Tyle pytań ma gra, tyle poziomów zestaw i co najmniej tyle pytań musi w nim być. */
export const ROUNDS = 8;
const MOST_ANSWERS = 4;

/** `level` 0 znaczy: bez poziomu. */
export interface PlayQuestion {
  question: string;
  answers: string[];
  correct: number;
  category: string;
  level: number;
  explanation: string;
}

export interface PnmQuestion extends PlayQuestion {
  id: string;
}

export interface PnmSet {
  title: string;
  currencyLabel: string;
  questions: PnmQuestion[];
}

export interface PnmLoadedSet {
  title: string;
  file: string;
  questions: PlayQuestion[];
  maxLevel: number;
}

export interface PnmFileEntry {
  file: string;
  own: boolean;
}

export const cleanText = (value: unknown, longest: number): string =>
  textOf(value).replace(/\s+/g, ' ').trim().slice(0, longest);

/** Zestaw z dłuższą drabinką, np. z Milionerów, ściska się do ośmiu rund. */
export const roundOfLevel = (level: number, top: number): number =>
  clamp(top > ROUNDS ? Math.ceil((level * ROUNDS) / top) : level, 1, ROUNDS);

export const titleOf = (content: unknown, file: string): string =>
  textOf(readRecord(content)?.title) || withoutJson(file);

export function questionsOf(content: unknown): readonly unknown[] {
  const set = readRecord(content);
  return readList(content) ?? readList(set?.questions) ?? listOf(set?.pytania);
}

function correctIndex(correct: unknown): number {
  const text = textOf(correct).trim();
  if (correct === null || (typeof correct === 'string' && !text)) return 0;
  const number = readNumber(correct);
  if (number !== undefined && Number.isInteger(number)) return number;
  return ['A', 'B', 'C', 'D'].indexOf(text.toUpperCase());
}

export function normQuestion(value: unknown): PlayQuestion | undefined {
  const record = readRecord(value);
  if (!record) return undefined;
  const first = (fields: string[], longest: number) =>
    fields.map((field) => cleanText(record[field], longest)).find(Boolean) ?? '';
  const question = first(['question', 'text', 'pytanie'], 400);
  const all = listOf(record.answers).map((answer) => cleanText(readRecord(answer)?.text ?? answer, 160));
  const answers = all.slice(0, MOST_ANSWERS);
  const correct = correctIndex(record.correct);
  // Pytanie z dobrą odpowiedzią za czwartą też odpada: po ucięciu nie miałoby żadnej.
  if (!question || all.length < 2 || all.includes('') || answers[correct] === undefined) return undefined;
  return {
    question,
    answers,
    correct,
    category: first(['category', 'kategoria'], 40),
    level: readNumber(record.level) ?? 0,
    explanation: first(['explanation', 'wyjasnienie'], 300),
  };
}

/** Rzuca błąd ze zdaniem dla gospodarza. */
export function playableSet(content: unknown, file: string): PnmLoadedSet {
  const questions = questionsOf(content).flatMap((each) => normQuestion(each) ?? []);
  if (questions.length < ROUNDS) {
    throw new Error(`Za mało pytań w zestawie (${questions.length}) — potrzeba co najmniej ${ROUNDS}`);
  }
  const maxLevel = questions.reduce((top, { level }) => Math.max(top, level), 0);
  return { title: cleanText(titleOf(content, file), 80), file, questions, maxLevel };
}

const storedQuestion = (record: UnknownRecord): PnmQuestion => ({
  id: textOf(record.id),
  level: clamp(Math.round(readNumber(record.level) ?? 1), 1, ROUNDS),
  category: textOf(record.category).trim().slice(0, 40),
  question: textOf(record.question).trim(),
  answers: listOf(record.answers)
    .slice(0, MOST_ANSWERS)
    .map((answer) => textOf(answer).trim()),
  correct: clamp(Math.round(readNumber(record.correct) ?? 0), 0, MOST_ANSWERS - 1),
  explanation: textOf(record.explanation).trim(),
});

/** To, co przysłał edytor, jako treść pliku. Rzuca błąd ze zdaniem dla gospodarza. */
export function storedSet(data: unknown): PnmSet {
  const sent = readRecord(data);
  const questions = listOf(sent?.questions)
    .map((each) => storedQuestion(readRecord(each) ?? {}))
    .filter(({ question, answers }) => question && answers.filter(Boolean).length === MOST_ANSWERS);
  if (questions.length < ROUNDS) {
    throw new Error(`Za mało poprawnych pytań (${questions.length}) — potrzeba co najmniej ${ROUNDS}`);
  }
  return { title: (textOf(sent?.title) || GAME_TITLE).slice(0, 80), currencyLabel: 'zł', questions };
}

export function defaultFile(listing: readonly PnmFileEntry[]): string | undefined {
  const files = listing.map(({ file }) => file);
  const named = (pattern: RegExp) => files.find((file) => pattern.test(file));
  return named(/postaw-na-milion-100/i) ?? named(/przyklad|demo/i) ?? files[0];
}

/** „Postaw na milion — 100 pytań” liczbę ma już w tytule. */
export function withCount(title: string, questions: number, ending: (count: string) => string): string {
  const count = countedQuestions(questions);
  return title.endsWith(count) ? title : title + ending(count);
}
