import { readRecord, recordsOf, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { kindOf, PICK_TYPES } from '../../games/quiz/common/question-kinds.ts';
import {
  answerText,
  defaultTime,
  effectiveType,
  ensureQuestionPoints,
  isScored,
  isSurvey,
  type Mode,
  type Question,
  toScoredQuestion,
  withoutMarks,
} from './questions.ts';
import { positive, studioCleanScreen } from './set-file.ts';

/** Zestaw na stronie Studia. */
export interface WorkingSet {
  mode: Mode;
  questions: Question[];
  quizMeta: Record<string, unknown>;
  partyMeta: Record<string, unknown> | null;
  defaultPoints: number | '';
}

function forQuiz(copy: Question, type: string): Question {
  const isChoice = kindOf(type)?.asksFor === 'choice';
  const timed: Question = {
    ...copy,
    time: positive(copy.time) ?? defaultTime(type),
    speedrun: isChoice && Boolean(copy.speedrun),
    elimination: isChoice && Boolean(copy.elimination),
  };
  if (type !== 'WYBORCZY') return timed;
  const { media: _media, image: _image, imageSmall: _small, ...rest } = timed;
  const photos = recordsOf(copy.photos)
    .filter(({ url }) => url)
    .map(({ url, label, desc }) => ({ url, label: textOf(label ?? desc) }));
  return { ...rest, photos, answers: [], correct: -1 };
}

const forParty = (copy: Question, type: string): Question => ({
  ...copy,
  time: copy.time ?? (type === 'LETTER' ? 45 : 0),
  speedrun: false,
  elimination: false,
  ...(type !== 'MUSIC' && Boolean(copy.media) && !copy.image && { image: copy.media }),
});

export function saveCopyOf(question: UnknownRecord, mode: Mode): Question {
  const copy = ensureQuestionPoints(withoutMarks(question), mode);
  if (Array.isArray(copy.answers) && !isScored(copy, mode)) copy.answers = copy.answers.map(answerText);
  const type = effectiveType(copy, mode);
  if (mode === 'familiada') return copy;
  return mode === 'quiz' ? forQuiz(copy, type) : forParty(copy, type);
}

/** Pytanie z wyborem odpowiedzi i szybka lista wchodzą na złotą listę i z niej wracają takie, jakie są. */
export const keepsKind = (question: UnknownRecord, mode: Mode): boolean =>
  mode === 'party' &&
  !isSurvey(question) &&
  [...PICK_TYPES, 'FAST_LIST'].includes(effectiveType(question, mode));

export const goldenCopyOf = (question: UnknownRecord, mode: Mode): Question =>
  keepsKind(question, mode) ? saveCopyOf(question, mode) : { ...toScoredQuestion(question, mode) };

export const questionsForSave = ({ questions, mode }: WorkingSet): Question[] =>
  questions.map((question) => saveCopyOf(question, mode));

export const quizMetaForSave = ({ quizMeta }: WorkingSet) => ({
  disableTimePoints: quizMeta.disableTimePoints === true,
  thanksScreen: studioCleanScreen(quizMeta.thanksScreen),
});

export function partyMetaForSave({ partyMeta }: WorkingSet) {
  const meta = readRecord(partyMeta) ?? {};
  return {
    welcome: studioCleanScreen(meta.welcome),
    thanksScreen: studioCleanScreen(meta.thanksScreen),
    partySideList: Boolean(meta.partySideList),
    sideListLabel: textOf(meta.sideListLabel),
  };
}

/** Wszystko, co zapis wysyła poza nazwą. */
export const contentForSave = (set: WorkingSet) => ({
  questions: questionsForSave(set),
  quizMeta: set.mode === 'quiz' ? quizMetaForSave(set) : set.quizMeta,
  partyMeta: set.mode === 'party' ? partyMetaForSave(set) : undefined,
  defaultPoints: (set.mode === 'party' && positive(set.defaultPoints)) || 10,
});

/** Zmienia się dokładnie wtedy, gdy zmieniłby się zapisany plik. */
export function studioSnapshot(set: WorkingSet): string {
  const { questions, quizMeta, partyMeta, defaultPoints } = contentForSave(set);
  return JSON.stringify({ q: questions, m: set.mode === 'quiz' ? quizMeta : partyMeta, d: defaultPoints });
}

export function packageBody(set: WorkingSet): unknown {
  const { questions, quizMeta, partyMeta, defaultPoints } = contentForSave(set);
  if (set.mode === 'familiada') return questions;
  return set.mode === 'quiz'
    ? { questions, ...quizMeta }
    : { questions, gameMode: 'party', defaultPoints, ...partyMeta };
}
