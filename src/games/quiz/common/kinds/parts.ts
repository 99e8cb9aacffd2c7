/*
 * Holds the checks, blank records and card writers that question kinds share. A rule returns a
 * list whose entries are either false or a pair of severity and message, so conditions can be
 * listed without branching. The writers go the other way, turning an editor card into fields for
 * the file.
 */
import { listOf, type UnknownRecord } from '../../../../core/common/read.ts';
import type { Card, CardKind } from '../../../../ui/common/question-cards.ts';
import type { Rule } from '../quiz-check.ts';
import type { KindClock } from './kind.ts';

/** To, co rodzaje pytań mają wspólnego. */

export const USUAL_CLOCK: KindClock = { seconds: 30, startsAtOnce: true, endsByTimer: true };

/**
 * Zero counts as filled: only null, undefined and values whose text is empty or whitespace are
 * blank.
 */
export const isBlank = (value: unknown): boolean => value == null || String(value).trim() === '';
export const filled = (answers: readonly unknown[]): number =>
  answers.filter((answer) => !isBlank(answer)).length;
export const hasPicture = ({ media, image }: UnknownRecord): boolean => Boolean(media) || Boolean(image);

type Finding = ReturnType<Rule>[number];

export const error = (when: boolean, message: string): Finding => when && ['errors', message];
export const warning = (when: boolean, message: string): Finding => when && ['warnings', message];

export const noRemarks: Rule = () => [];

/** Wybór z dobrą odpowiedzią. */
export const choice: Rule = ({ correct }, answers) => [
  error(filled(answers) < 2, 'Dodaj co najmniej 2 odpowiedzi.'),
  error(
    [correct ?? -1].flat().every((marked) => marked === -1),
    'Zaznacz prawidłową odpowiedź.',
  ),
];

/** To samo, z uwagą o każdym pustym wierszu karty. */
export const choiceOf =
  (rows: number): Rule =>
  (question, answers) => {
    // Relies on the order inside choice, too few first and unmarked second, so that the row
    // warnings can go between them.
    const [tooFew = false, unmarked = false] = choice(question, answers);
    // Covers just the rows present in the list: ['x', ''] with four rows gives one warning, for B.
    const blank = answers
      .slice(0, rows)
      .map((answer, row) => warning(isBlank(answer), `Odpowiedź ${'ABCDE'[row]} jest pusta.`));
    return [tooFew, ...blank, unmarked];
  };

/**
 * The length tests keep an empty list down to one error, where studioVote reports all three.
 */
export const vote: Rule = (_question, answers) => [
  error(filled(answers) < 2, 'Głosowanie wymaga dwóch odpowiedzi (np. Tak / Nie).'),
  error(answers.length > 0 && isBlank(answers[0]), 'Odpowiedź A jest pusta.'),
  error(answers.length > 1 && isBlank(answers[1]), 'Odpowiedź B jest pusta.'),
];

export const studioVote: Rule = (_question, answers) => [
  error(filled(answers) < 2, 'Ankieta wymaga dwóch odpowiedzi (A/B).'),
  error(isBlank(answers[0]), 'Odpowiedź A jest pusta.'),
  error(isBlank(answers[1]), 'Odpowiedź B jest pusta.'),
];

/** Zaznaczone odpowiedzi tak, jak stoją w pliku: numer, kilka numerów albo -1. */
export function marked({ correct }: Card): UnknownRecord {
  // Duplicates go and numbers sort by value: [2, 0, 2] is written as [0, 2], [3] as plain 3, and
  // no marks as -1.
  const marks = [...new Set(correct)].sort((a, b) => a - b);
  return { correct: marks.length > 1 ? marks : (marks[0] ?? -1) };
}

export const VOTE_CARD: CardKind = {
  time: 30,
  rows: 2,
  boxes: true,
  media: 'image',
  labels: ['Tak', 'Nie'],
  write: marked,
};

/**
 * Builds new arrays on each call, so editing one question's answers cannot change another's.
 */
export const blankVote = (): UnknownRecord => ({
  answers: ['Tak', 'Nie'],
  correct: -1,
  media: '',
  answerImages: ['', ''],
});

export const blankPhotos = (): UnknownRecord => ({ photos: [], time: 15, answers: [], correct: -1 });

/** Zdjęcia z podpisem w polu, w którym trzyma go ten rodzaj. */
export const writtenPhotos = ({ photos }: Card, text: 'label' | 'desc'): UnknownRecord[] =>
  photos
    .filter(({ url }) => url !== '')
    .map((photo) => ({ ...photo.loaded, url: photo.url, [text]: photo.text }));

export const photoCount = ({ photos }: UnknownRecord): number => listOf(photos).length;
export const isBracket = (photos: number): boolean => [4, 8, 16].includes(photos);
