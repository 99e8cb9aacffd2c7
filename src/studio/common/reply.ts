import { clamp } from '../../core/common/numbers.ts';
import {
  listOf,
  readList,
  readNumber,
  readRecord,
  recordsOf,
  textOf,
  type UnknownRecord,
} from '../../core/common/read.ts';
import { kindOf } from '../../games/quiz/common/question-kinds.ts';
import type { AiImportEnvelope } from '../../ui/common/ai-import.ts';
import { type Conversation, type ImportMode, questionsForModel } from './conversation.ts';
import { laidOver, preserveManualMedia, preserveOpenAssets, reviewedInPlace } from './merge.ts';
import { answerText } from './questions.ts';

/** Pierwszy obiekt albo lista w odpowiedzi modelu; nawiasy wewnątrz tekstów się nie liczą. */
export function extractJson(reply: string): unknown {
  const text = /```json([\s\S]*?)```/i.exec(reply)?.[1] ?? reply;
  const start = text.search(/[{[]/);
  if (start < 0) return undefined;
  let depth = 0;
  let inText = false;
  for (let at = start; at < text.length; at++) {
    const sign = text[at];
    if (inText && sign === '\\') at++;
    else if (sign === '"') inText = !inText;
    else if (!inText && (sign === '{' || sign === '[')) depth++;
    else if (!inText && (sign === '}' || sign === ']') && --depth === 0) {
      try {
        return JSON.parse(text.slice(start, at + 1));
      } catch {
        return undefined;
      }
    }
  }
  return undefined;
}

/** Model potrafi dać obiekt tam, gdzie miało być zdanie. */
const noteText = (item: unknown) => (typeof item === 'object' ? JSON.stringify(item) : String(item)).trim();
const textsOf = (value: unknown) =>
  (readList(value) ?? [value]).filter(Boolean).map(noteText).filter(Boolean);
const typeOf = (question: UnknownRecord) => textOf(question.type).toUpperCase();

export function normalizePayload(
  parsed: unknown,
  mode: ImportMode,
  keepManualTypes: boolean,
): Omit<AiImportEnvelope, 'model'> {
  const reply = readRecord(parsed) ?? {};
  const given = readRecord(reply.notes) ?? {};
  const notes = {
    language: textsOf(given.language),
    types: textsOf(given.types),
    ambiguities: textsOf(given.ambiguities),
    suggestions: textsOf(given.suggestions),
  };
  const all = recordsOf(readList(parsed) ?? reply.questions);
  const dropped = keepManualTypes
    ? []
    : all.filter((question) => kindOf(typeOf(question))?.asksFor === 'game');
  if (dropped.length > 0) {
    const types = dropped.map(typeOf).join(', ');
    notes.suggestions.push(
      `Typy ${types} dodaj ręcznie w Studio (Statki / Champion / Ankieta) — AI ich nie układa.`,
    );
  }
  const { disableTimePoints } = reply;
  const quizMeta = {
    disableTimePoints: mode === 'party',
    ...readRecord(reply.quizMeta),
    ...(typeof disableTimePoints === 'boolean' && { disableTimePoints }),
  };
  const questions = all.filter((question) => !dropped.includes(question));
  return { ok: true, mode, questions, quizMeta, notes, askUser: textsOf(reply.askUser) };
}

/** Modele podają dobrą odpowiedź także literą, jej tekstem albo numerem w cudzysłowie. Niejasną zaznaczy gospodarz. */
function withPlace(question: UnknownRecord): UnknownRecord {
  const { correct, answers } = question;
  // Bez odpowiedzi do wyboru stoi tu sama wartość, na przykład w szacowaniu.
  if (typeof correct !== 'string' || listOf(answers).length === 0) return question;
  const texts = withoutLabels([correct, ...listOf(answers).map(answerText)]);
  const [told, ...rows] = texts.map((text) => text.toUpperCase());
  const places = [...rows.keys()].filter((place) =>
    [rows[place], 'ABCDEF'[place], String(place)].includes(told),
  );
  return { ...question, correct: places.length === 1 ? places[0] : undefined };
}

function correctOf(value: unknown): number {
  const byLetter = ['A', 'B', 'C', 'D'].indexOf(textOf(value).trim().toUpperCase());
  return [0, 1, 2, 3].find((index) => index === readNumber(value)) ?? Math.max(0, byLetter);
}

function ladderQuestion(given: UnknownRecord) {
  const answers = listOf(given.answers).map((answer) => textOf(readRecord(answer)?.text ?? answer));
  const [id, media] = [textOf(given.id), textOf(given.media)];
  const category = textOf(given.category).trim().slice(0, 40);
  return {
    type: 'MILIONERZY',
    level: clamp(Math.round(readNumber(given.level) ?? 1), 1, 12),
    question: textOf(given.question).trim(),
    answers: withoutLabels([0, 1, 2, 3].map((index) => answers[index] ?? '')),
    correct: correctOf(withPlace(given).correct ?? given.correct),
    explanation: textOf(given.explanation).trim(),
    ...(id && { id }),
    ...(media && { media }),
    ...(category && { category }),
  };
}

const withoutLabels = (answers: string[]) =>
  answers.map((text) => text.replace(/^\s*[A-D][:.)]\s+/i, '').trim());

export const sanitizeMilionerzy = (questions: readonly unknown[]) =>
  recordsOf(questions)
    .map(ladderQuestion)
    .filter(({ question }) => question !== '');

export function finishImport(
  { model, text }: { model: string; text: string },
  { mode, kind, currentQuestions }: Pick<Conversation, 'mode' | 'kind' | 'currentQuestions'>,
): AiImportEnvelope {
  const parsed = extractJson(text);
  if (parsed === undefined) throw new Error('Model oddał tekst bez JSON.');
  const { quizMeta, questions: returned, ...rest } = normalizePayload(parsed, mode, kind !== 'first');
  if (kind === 'refine' && returned.length === 0)
    throw new Error('Model nie oddał pytań. Otwarty zestaw zostaje.');
  const open = questionsForModel(currentQuestions);
  const given = kind === 'test' ? reviewedInPlace(open, returned) : returned;
  if (kind === 'test' && returned.length !== open.length && rest.notes.language.length > 0)
    rest.notes.ambiguities.push(
      `Pytań było ${open.length}, a z AI wróciło ${returned.length}. Sprawdź, czy są tu wszystkie poprawki.`,
    );

  if (mode === 'milionerzy') {
    const reviewed = open.map((own, place) => {
      const { correct, level, media, id } = own;
      // Korekta poprawia teksty, a nie usuwa: puste pole znaczy, że model je pominął.
      return { ...laidOver(own, given[place] ?? own, Object.keys(own)), correct, level, media, id };
    });
    const questions =
      kind === 'test'
        ? sanitizeMilionerzy(reviewed)
        : sanitizeMilionerzy(given).sort((a, b) => a.level - b.level);
    return { ...rest, questions, model };
  }
  const marked = given.map(withPlace);
  const merge = { test: preserveManualMedia, refine: preserveOpenAssets, first: () => marked }[kind];
  return { ...rest, questions: merge(open, marked), quizMeta, model };
}
