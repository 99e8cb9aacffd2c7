import { listOf, recordOf, textOf, type UnknownRecord } from '../../../ui/common/question-cards.ts';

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
  if (data === null || data === undefined) throw new Error('Brak danych quizu');
  const file = recordOf(data) ?? {};
  const { questions, options, disableTimePoints, thanksScreen, filename: _name, ...rest } = file;
  const { text, image, ...thanksRest } = recordOf(thanksScreen) ?? {};
  const { disableTimePoints: oldFlag, ...optionsRest } = recordOf(options) ?? {};
  return {
    questions: listOf(Array.isArray(data) ? data : questions)
      .map(recordOf)
      .filter((question) => question !== undefined),
    disableTimePoints: Boolean(oldFlag) || disableTimePoints === true,
    thanksText: textOf(text),
    thanksImage: textOf(image),
    rest: { ...rest, ...filled('options', optionsRest), ...filled('thanksScreen', thanksRest) },
  };
}

const filled = (name: string, fields: UnknownRecord) => Object.keys(fields).length > 0 && { [name]: fields };
