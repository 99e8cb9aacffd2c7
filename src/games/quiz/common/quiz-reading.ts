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
  const thanks = recordOf(thanksScreen);
  return {
    questions: listOf(Array.isArray(data) ? data : questions)
      .map(recordOf)
      .filter((question) => question !== undefined),
    disableTimePoints: Boolean(recordOf(options)?.disableTimePoints) || disableTimePoints === true,
    thanksText: textOf(thanks?.text),
    thanksImage: textOf(thanks?.image),
    rest,
  };
}
