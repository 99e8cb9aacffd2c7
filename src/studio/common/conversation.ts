import { readRecord, recordsOf, textOf, type UnknownRecord } from '../../core/common/read.ts';
import type { Turn } from '../../ui/common/ai-import.ts';
import * as envelopes from './envelopes.ts';
import { withoutMarks } from './questions.ts';
import { MAX_SOURCE_CHARS } from './quote.ts';

export type ImportMode = 'quiz' | 'party' | 'familiada' | 'milionerzy';
export type ImportKind = 'test' | 'refine' | 'first';

export interface Conversation {
  mode: ImportMode;
  kind: ImportKind;
  sourceText: string;
  fileName: string;
  history: Turn[];
  currentQuestions: UnknownRecord[];
}

export interface ImportRequest {
  mode: unknown;
  sourceText: string;
  fileName: string;
  history: readonly unknown[];
  currentQuestions: readonly unknown[];
  review: boolean;
}

const REFINE_SOURCE_CHARS = 40_000;
const MAX_PROMPT_CHARS = 170_000;

export const questionsForModel = (questions: readonly UnknownRecord[]) => questions.map(withoutMarks);

function turnOf(entry: unknown): Turn[] {
  const { role, text } = readRecord(entry) ?? {};
  return textOf(text).trim() ? [{ role: role === 'model' ? 'model' : 'user', text: textOf(text) }] : [];
}

/** Rzuca błąd, gdy nie ma o co pytać: lepiej przed zapłatą niż po niej. */
export function readConversation(request: ImportRequest): Conversation {
  const mode =
    (['party', 'familiada', 'milionerzy'] as const).find((each) => each === request.mode) ?? 'quiz';
  const sourceText = request.sourceText.trim();
  const history = request.history.flatMap(turnOf);
  const currentQuestions = recordsOf(request.currentQuestions);
  const isRefine = currentQuestions.length > 0 && history.some(({ role }) => role === 'user');
  const kind = request.review ? 'test' : isRefine ? 'refine' : 'first';
  if (kind === 'test' && currentQuestions.length === 0) throw new Error('Nie ma pytań do sprawdzenia.');
  if (kind === 'first' && !sourceText && history.length === 0)
    throw new Error('Wklej tekst albo wrzuć plik.');
  return { mode, kind, sourceText, fileName: request.fileName, history, currentQuestions };
}

function envelopeFor({ mode, kind }: Conversation): string {
  const isLadder = mode === 'milionerzy';
  if (kind === 'test') return isLadder ? `${envelopes.TEST}\n\n${envelopes.MILIONERZY_TEST}` : envelopes.TEST;
  if (kind === 'refine')
    return isLadder ? `${envelopes.REFINE}\n${envelopes.MILIONERZY_REFINE}` : envelopes.REFINE;
  return isLadder ? envelopes.MILIONERZY : envelopes.GENERAL;
}

const user = (text: string): Turn => ({ role: 'user', text });
const model = (text: string): Turn => ({ role: 'model', text });
const compact = (value: object) => JSON.stringify(value).slice(0, MAX_SOURCE_CHARS);

function turnsOf({ mode, kind, sourceText, fileName, history, currentQuestions }: Conversation): Turn[] {
  const questions = questionsForModel(currentQuestions);
  if (kind === 'test') {
    const request = 'Sprawdź język tego zestawu, zaproponuj poprawki i oddaj pełną listę "questions".';
    return [user(`${request}\n\n${compact({ mode, questions })}`)];
  }
  if (kind === 'refine') {
    const addition = 'To źródło jest tylko dodatkiem. Użyj go, gdy polecenie się do niego odwołuje:';
    return [
      user(`Ten zestaw jest już otwarty w edytorze. Pracuj na tych pytaniach.\n\n${compact({ questions })}`),
      model('Widzę otwarty zestaw i czekam na polecenie.'),
      ...(sourceText ? [user(`${addition}\n${sourceText.slice(0, REFINE_SOURCE_CHARS)}`)] : []),
      ...history,
    ];
  }
  const lines = [
    fileName && `Plik źródłowy: ${fileName}`,
    'Źródło (kartka, XML, JSON albo tekst):',
    sourceText.slice(0, MAX_SOURCE_CHARS),
  ];
  const open = questions.length > 0 && history.length > 0 ? [model(JSON.stringify({ questions }))] : [];
  return [user(lines.filter(Boolean).join('\n')), ...open, ...history];
}

export function flatPrompt(instruction: string, conversation: Conversation): string {
  const turns = turnsOf(conversation).map(
    ({ role, text }) => `${role === 'user' ? 'UŻYTKOWNIK' : 'ASYSTENT'}:\n${text}`,
  );
  const system = `${instruction}\n\n---\n${envelopeFor(conversation)}`;
  return [system, '', ...turns].join('\n\n').slice(0, MAX_PROMPT_CHARS);
}
