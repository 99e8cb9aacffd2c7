import type { AnswerStore } from '../../../../ui/web/held-answer.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { forgetAll } from './memory.ts';

export type GivenAnswer = { index: number } | { value: number } | { text: string | string[] };

export interface AnswerMarks extends AnswerStore<GivenAnswer> {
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
  if (index !== '') return { index: Number(index) };
  try {
    return JSON.parse(memory.read(`${key}_typed`));
  } catch {
    return { text: '' };
  }
}

/** Odpowiedzi tego telefonu, także po odświeżeniu strony. */
export function createAnswerMarks(): AnswerMarks {
  const given = new Map<string, GivenAnswer>();

  function clear() {
    given.clear();
    forgetAll(MARK);
  }

  return {
    get: (question) => given.get(question) ?? stored(question),
    set(question, answer) {
      given.set(question, answer);
      memory.write(MARK + question, 'true');
      if ('index' in answer) memory.write(`${MARK}${question}_index`, String(answer.index));
      else memory.write(`${MARK}${question}_typed`, JSON.stringify(answer));
    },
    belongTo(loadStamp) {
      if (loadStamp === undefined || memory.read(LOAD) === String(loadStamp)) return;
      clear();
      memory.write(LOAD, String(loadStamp));
    },
    clear,
  };
}
