/*
 * Turns loosely shaped records into typed questions and derives the default play order from them.
 * A record passes through cleanQuestion, which gives a complete question or null; cleanQuestions
 * drops the nulls, and questionsToSave also caps the list and makes the ids distinct.
 */
import { clamp } from '../../../core/common/numbers.ts';
import { readList, readNumber, readRecord, textOf } from '../../../core/common/read.ts';
import { cleanText } from '../../../core/common/teams.ts';

const MOST_QUESTIONS = 500;

export type QuestionType = 'kto' | 'liczba' | 'wybor';

export interface ZgodnoscQuestion {
  id: string;
  type: QuestionType;
  q: string;
  cat: string;
  /** Należy do kolejki, z którą gra zaczyna. */
  def: boolean;
  opts?: string[];
  unit?: string;
  tol?: number;
}

export interface ZgodnoscBankPayload {
  list: ZgodnoscQuestion[];
  own: boolean;
  warning: string;
}

export const newQuestionId = (): string => `w${Date.now().toString(36)}`;

/**
 * Takes a list or a single string, so 'Pies; Kot, Rybka' gives three options. Blanks go before the
 * cut to 12 and use up no slots.
 */
const cleanOptions = (opts: unknown) =>
  (readList(opts) ?? textOf(opts).split(/[,;\r\n]/))
    .map((option) => cleanText(option, 30))
    .filter(Boolean)
    .slice(0, 12);

export function cleanQuestion(given: unknown, position: number): ZgodnoscQuestion | null {
  const record = readRecord(given);
  const q = cleanText(record?.q || record?.question, 160);
  if (!record || !q) return null;
  // An unknown type falls back to kto, which needs no further fields.
  const type: QuestionType = record.type === 'liczba' || record.type === 'wybor' ? record.type : 'kto';
  // The position keeps generated ids apart when several records without an id are cleaned in the
  // same millisecond.
  const question = {
    id: cleanText(record.id, 40) || `${newQuestionId()}${position}`,
    type,
    q,
    cat: cleanText(record.cat, 40) || 'Własne',
    def: Boolean(record.def),
  };
  if (type === 'kto') return question;
  if (type === 'liczba') {
    const tol = clamp(readNumber(record.tol) ?? 0, 0, 1000);
    return { ...question, unit: cleanText(record.unit, 16), tol };
  }
  const opts = cleanOptions(record.opts);
  return opts.length < 2 ? null : { ...question, opts };
}

export const cleanQuestions = (records: readonly unknown[]): ZgodnoscQuestion[] =>
  records.flatMap((record, position) => cleanQuestion(record, position) ?? []);

export function questionsToSave(records: readonly unknown[]): ZgodnoscQuestion[] {
  const seen = new Set<string>();
  // Cleaning comes before the cut, so rejected records don't count towards the limit.
  return cleanQuestions(records)
    .slice(0, MOST_QUESTIONS)
    .map((question) => {
      let { id } = question;
      // Three questions with id a end up as a, ax and axx.
      while (seen.has(id)) id += 'x';
      seen.add(id);
      return { ...question, id };
    });
}

/** Co trzecie pytanie jest innego rodzaju, żeby sala nie słuchała w kółko „kto”. */
export function defaultOrder(bank: readonly ZgodnoscQuestion[]): string[] {
  const who = bank.filter(({ def, type }) => def && type === 'kto');
  const others = bank.filter(({ def, type }) => def && type !== 'kto');
  const order: ZgodnoscQuestion[] = [];
  // splice empties both lists, which ends the loop. Three kto (k1, k2, k3) and two others (o1, o2)
  // give k1 k2 o1 k3 o2.
  while (who.length + others.length > 0) order.push(...who.splice(0, 2), ...others.splice(0, 1));
  return order.map(({ id }) => id);
}
