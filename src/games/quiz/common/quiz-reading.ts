/*
 * Turns quiz data of uncertain shape into the fields the editor shows, and gathers the other
 * top-level, option and end-screen fields in `rest`, so that saving can put them back.
 */
import { listOf, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';

export interface ReadQuiz {
  questions: UnknownRecord[];
  disableTimePoints: boolean;
  thanksText: string;
  thanksImage: string;
  /** Pola pliku, których edytor nie pokazuje. */
  rest: UnknownRecord;
}

/** Quiz z serwera, z pliku, z pakietu albo wklejony. */
export function readQuiz(data: unknown): ReadQuiz {
  // Only null and undefined throw; other unusable data, such as the number 5, reads as a quiz with
  // no questions.
  if (data === null || data === undefined) throw new Error('Brak danych quizu');
  const file = readRecord(data) ?? {};
  const { questions, options, disableTimePoints, thanksScreen, filename: _name, ...rest } = file;
  const { text, image, ...thanksRest } = readRecord(thanksScreen) ?? {};
  const { disableTimePoints: oldFlag, ...optionsRest } = readRecord(options) ?? {};
  return {
    questions: listOf(Array.isArray(data) ? data : questions)
      .map(readRecord)
      .filter((question) => question !== undefined),
    disableTimePoints: Boolean(oldFlag) || disableTimePoints === true,
    thanksText: textOf(text),
    thanksImage: textOf(image),
    rest: { ...rest, ...filled('options', optionsRest), ...filled('thanksScreen', thanksRest) },
  };
}

/**
 * Gives `false` for an empty record; spreading that adds nothing, so no empty `options` appears in
 * `rest`.
 */
const filled = (name: string, fields: UnknownRecord) => Object.keys(fields).length > 0 && { [name]: fields };
