/*
 * Keeps the answers given on this phone in `memory`, one set of keys per question. A 'true' flag
 * under the question's key says that it was answered, and a second key holds the answer: `_index`
 * for a picked option, `_typed` with JSON for a number or text. Reading checks the flag first and
 * then prefers the index. A changed load stamp wipes every mark.
 */
import { memory } from '../../../../ui/web/memory.ts';

export type GivenAnswer = { index: number } | { value: number } | { text: string | string[] };

interface AnswerMarks {
  get(question: string): GivenAnswer | undefined;
  set(question: string, answer: GivenAnswer): void;
  remove(question: string): void;
  /** Po wczytaniu quizu na nowo te same pytania czekają na nowe odpowiedzi. */
  belongTo(loadStamp: number | undefined): void;
  clear(): void;
}

const MARK = 'venTorix_answered_';
const LOAD = 'venTorix_load';

function stored(question: string): GivenAnswer | undefined {
  const key = MARK + question;
  if (memory.read(key) !== 'true') return undefined;
  const index = memory.read(`${key}_index`);
  // A stored "0" is not the empty string, so the first option still counts as an answer.
  if (index !== '') return { index: Number(index) };
  return (memory.readJson(`${key}_typed`) as GivenAnswer | undefined) ?? { text: '' };
}

function clear() {
  for (const key of memory.keys()) if (key.startsWith(MARK)) memory.remove(key);
}

/** Odpowiedzi tego telefonu, także po odświeżeniu strony i w drugiej karcie. */
export const answerMarks: AnswerMarks = {
  get: stored,
  set(question, answer) {
    memory.write(MARK + question, 'true');
    if ('index' in answer) memory.write(`${MARK}${question}_index`, String(answer.index));
    else memory.writeJson(`${MARK}${question}_typed`, answer);
  },
  remove(question) {
    for (const end of ['', '_index', '_typed']) memory.remove(MARK + question + end);
  },
  belongTo(loadStamp) {
    // Without a stamp the marks stay as they are.
    if (loadStamp === undefined || memory.read(LOAD) === String(loadStamp)) return;
    clear();
    memory.write(LOAD, String(loadStamp));
  },
  clear,
};
