import { estimation } from './kinds/estimation.ts';
import { hnc } from './kinds/hnc.ts';
import { hotOrNot } from './kinds/hot-or-not.ts';
import type { Kind } from './kinds/kind.ts';
import { letter } from './kinds/letter.ts';
import { music } from './kinds/music.ts';
import { open } from './kinds/open.ts';
import { quiz } from './kinds/quiz.ts';
import { ships } from './kinds/ships.ts';
import { vote } from './kinds/vote.ts';
import { voteImg } from './kinds/vote-img.ts';
import { wyborczy } from './kinds/wyborczy.ts';
import type { QuizQuestion } from './quiz-file.ts';

/** Rodzaje pytań w kolejności przycisków edytora. Telefony tego nie pobierają. */
export const KINDS = {
  QUIZ: quiz,
  VOTE: vote,
  MUSIC: music,
  VOTE_IMG: voteImg,
  HOT_OR_NOT: hotOrNot,
  ESTIMATION: estimation,
  OPEN: open,
  LETTER: letter,
  SHIPS: ships,
  WYBORCZY: wyborczy,
  HNC: hnc,
};

export type QuestionType = keyof typeof KINDS;

const byType = new Map<unknown, Kind>(Object.entries(KINDS));

/** `undefined`: rodzaj Party Quizu albo cudzego pliku. */
export const kindOf = (type: unknown): Kind | undefined => byType.get(type);

/** Wybiera się tu jedną z odpowiedzi, które stoją w pytaniu. */
export const PICK_TYPES: readonly string[] = Object.entries<Kind>(KINDS)
  .filter(([, { asksFor }]) => asksFor === 'choice' || asksFor === 'poll')
  .map(([type]) => type);

/** Nieznany rodzaj gra się jak QUIZ. */
export const clockOf = (type: string): Kind['clock'] => (kindOf(type) ?? quiz).clock;

/** Pełny czas pytania; pusty i zero w pliku znaczą „nie podano”. */
export function questionSeconds({ type, time }: Pick<QuizQuestion, 'type' | 'time'>): number {
  const { seconds } = clockOf(type);
  return seconds && (Number(time) || seconds);
}

/** Wszystkie rodzaje, a na początku te podane. */
export function kindsFrom(...first: QuestionType[]): [QuestionType, Kind][] {
  const types = Object.keys(KINDS) as QuestionType[];
  return [...new Set([...first, ...types])].map((type) => [type, KINDS[type]]);
}

/** W kolejności legend. */
export const LEGEND_ORDER = kindsFrom(
  'ESTIMATION',
  'HOT_OR_NOT',
  'QUIZ',
  'VOTE',
  'VOTE_IMG',
  'OPEN',
  'LETTER',
);
