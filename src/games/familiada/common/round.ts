import { type FamiliadaAnswer, type FamiliadaQuestion, shownQuestion } from './bank.ts';
import type { FamiliadaBoardUpdate } from './events.ts';

export type Team = 1 | 2;

export const DEFAULT_NAMES = { team1: 'Niebiescy', team2: 'Czerwoni' } as const;
export const MAX_ROWS = 10;

export interface Round {
  question: FamiliadaQuestion;
  /** Numery wierszy, od 1. */
  revealed: readonly number[];
  pot: number;
  marks: readonly { team: number; count: number }[];
}

export const newRound = (question: FamiliadaQuestion): Round => ({
  question,
  revealed: [],
  pot: 0,
  marks: [],
});

/** Po przyznaniu punktów wiersze odsłania się już tylko dla sali. */
function withRevealed(round: Round, row: number, awarded: boolean): Round {
  const answer = row <= MAX_ROWS ? round.question.answers[row - 1] : undefined;
  if (!answer || round.revealed.includes(row)) return round;
  return { ...round, revealed: [...round.revealed, row], pot: round.pot + (awarded ? 0 : answer.points) };
}

export const COVERED: Readonly<FamiliadaAnswer> = { text: '', points: 0 };

/** Pytanie takie, jakie zna sala: zakryte wiersze są puste. */
export const withCovered = (
  { question, answers }: FamiliadaQuestion,
  revealed: readonly number[] = [],
): FamiliadaQuestion => ({
  question,
  answers: answers.map((answer, place) => (revealed.includes(place + 1) ? answer : COVERED)),
});

function withAnswer(round: Round, row: number, answer: FamiliadaAnswer): Round {
  const answers = round.question.answers.map((known, place) => (place + 1 === row ? answer : known));
  return { ...round, question: { ...round.question, answers } };
}

export const hasMark = ({ marks }: Round, team: number, count: number): boolean =>
  marks.some((mark) => mark.team === team && mark.count === count);

const withMark = (round: Round, team: number, count: number): Round =>
  team === 0 || hasMark(round, team, count) ? round : { ...round, marks: [...round.marks, { team, count }] };

/** To, co serwer, tablica i panel wiedzą o rundzie. */
export interface BoardState {
  round?: Round;
  roundAwarded: boolean;
}

/** Jedna zmiana tablicy, u wszystkich taka sama. Ta sama runda, gdy nic się na niej nie zmienia. */
export function changed({ round, roundAwarded }: BoardState, update: FamiliadaBoardUpdate): BoardState {
  switch (update.type) {
    case 'NEW_ROUND':
      return { round: newRound(shownQuestion(update.data)), roundAwarded: false };
    case 'FULL_RESET':
      return { round: undefined, roundAwarded: false };
    case 'REVEAL': {
      if (!round) return { roundAwarded };
      const known = update.answer ? withAnswer(round, update.index, update.answer) : round;
      const revealed = withRevealed(known, update.index, roundAwarded);
      return { round: revealed === known ? round : revealed, roundAwarded };
    }
    case 'ERROR':
      return { round: round && withMark(round, update.team, update.count), roundAwarded };
    default:
      return { round, roundAwarded };
  }
}

export interface Scores {
  t1: number;
  t2: number;
  /** Pamięta kwotę, bo to ją cofa się albo przenosi, a nie tę z następnego polecenia. */
  award?: { team: Team; points: number };
}

export const NO_SCORES: Scores = { t1: 0, t2: 0 };

/** Pierwszy raz przyznaje, drugi raz tej samej drużynie cofa, a drugiej przenosi. Te same wyniki: bez zmian. */
export function withAward(scores: Scores, team: Team, points: number): Scores {
  const undo = scores.award?.team === team;
  if (!undo && points <= 0) return scores;
  const award = undo ? undefined : { team, points };
  const held = (by: Scores['award'], each: Team) => (by?.team === each ? by.points : 0);
  const moved = (score: number, each: Team) =>
    Math.max(0, score - held(scores.award, each) + held(award, each));
  return { t1: moved(scores.t1, 1), t2: moved(scores.t2, 2), award };
}

/** W jakim kolorze widać drużynę. */
export const shownColor = (team: Team, swapped: boolean): 'blue' | 'red' =>
  (team === 1) !== swapped ? 'blue' : 'red';
