import { MAX_GOLDEN } from '../../../core/common/golden-list.ts';
import { parseJson, withoutJson } from '../../../core/common/json.ts';
import { listOf, readList, readRecord, textOf } from '../../../core/common/read.ts';

export interface FamiliadaAnswer {
  text: string;
  points: number;
}

export interface FamiliadaQuestion {
  question: string;
  answers: FamiliadaAnswer[];
}

/** Bank leży w pliku tak, jak go przysłano, więc każdy czyta go przez `shownQuestion`. */
export type FamiliadaBank = readonly unknown[];

export const FAMILIADA_GOLDEN_FILE = 'familiada-golden.json';
export const isGoldenFile = (name: string): boolean => name.toLowerCase() === FAMILIADA_GOLDEN_FILE;
/** W folderze banków leży też opis strony przycisków. */
export const isBank = (name: string): boolean => name !== 'buttons-manifest.json';
export const bankLabel = (name: string): string => (isGoldenFile(name) ? 'Złota lista' : withoutJson(name));

export function familiadaAnswerPointsValue(value: unknown): number {
  const points = typeof value === 'object' && value !== null ? Number.NaN : Number(value);
  return Number.isFinite(points) ? Math.max(0, Math.floor(points)) : 0;
}

/** Pytania z każdego kształtu, w jakim bank przychodzi z pliku albo od modelu. */
export function normalizeFamiliadaImportArray(parsed: unknown): FamiliadaBank {
  const record = readRecord(parsed);
  if (!record) return listOf(parsed);
  const list = readList(record.questions) ?? readList(record.data) ?? readList(record.items);
  if (list) return list;
  return typeof record.question === 'string' || readList(record.answers) ? [record] : [];
}

export const parseFamiliadaQuestionsFromJsonString = (text: string): FamiliadaBank =>
  normalizeFamiliadaImportArray(parseJson(text));

/** Sam tekst to odpowiedź za zero punktów. */
function shownAnswer(stored: unknown): FamiliadaAnswer {
  const record = readRecord(stored);
  return {
    text: textOf(record ? record.text : stored).trim(),
    points: familiadaAnswerPointsValue(record?.points),
  };
}

/** Puste odpowiedzi zostają na swoich miejscach, żeby panel i tablica liczyły wiersze tak samo. */
export function shownQuestion(stored: unknown): FamiliadaQuestion {
  const record = readRecord(stored);
  return { question: textOf(record?.question).trim(), answers: listOf(record?.answers).map(shownAnswer) };
}

export function normalizeFamiliadaQuestion(stored: unknown): FamiliadaQuestion {
  const { question, answers } = shownQuestion(stored);
  return { question, answers: answers.filter(({ text }) => text !== '') };
}

export const normalizeFamiliadaQuestionsList = (stored: unknown): FamiliadaQuestion[] =>
  listOf(stored)
    .map(normalizeFamiliadaQuestion)
    .filter(({ question, answers }) => question !== '' && answers.length > 0)
    .slice(0, MAX_GOLDEN);
