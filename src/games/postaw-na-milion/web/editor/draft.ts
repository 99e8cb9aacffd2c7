/*
 * Turns question files of various shapes into editor drafts. cleanAll finds the highest level in
 * the file, and draftOf uses it to fit each question into the game's rounds. Values the game
 * itself would read take part, so the editor and the game agree on the right answer.
 */
import { listOf, readNumber, readRecord, textOf, type UnknownRecord } from '../../../../core/common/read.ts';
import { clean, type DraftQuestion, type DraftSet } from '../../../../ui/common/level-set.ts';
import { normQuestion, ROUNDS, roundOfLevel } from '../../common/set.ts';

export const categoryOf = ({ more }: DraftQuestion) => textOf(more.category).trim();
/**
 * A missing or unreadable level counts as 0.
 */
const levelOf = (record: UnknownRecord) => Math.round(readNumber(record.level) ?? 0);

export function draftOf(record: UnknownRecord, top: number, newId: () => string): DraftQuestion {
  // Gra rozumie też literę w `correct` i polskie nazwy pól; bez tego zapis zmieniłby dobrą odpowiedź na A.
  const played = normQuestion(record);
  const entry = {
    ...record,
    level: roundOfLevel(levelOf(record), top),
    correct: played?.correct ?? record.correct,
    question: record.question || played?.question,
    explanation: record.explanation || played?.explanation,
  };
  return { ...clean(entry, ROUNDS, newId), more: { category: textOf(record.category || record.kategoria) } };
}

export function cleanAll(file: UnknownRecord, newId: () => string): DraftSet {
  const records = listOf(file.questions ?? file.pool).map((entry) => readRecord(entry) ?? {});
  // The file sets its own scale: with 12 as the highest level, levels 2 and 3 both land in round
  // 2. An empty file gives 0.
  const top = Math.max(0, ...records.map(levelOf));
  return {
    title: textOf(file.title),
    questions: records.map((record) => draftOf(record, top, newId)),
    more: {},
  };
}
