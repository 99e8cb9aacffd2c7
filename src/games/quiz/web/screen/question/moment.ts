import { correctAnswers } from '../../../common/points.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import type { TvState } from '../scene.ts';

/** Chwila pytania: to, z czego rysują się nagłówek, obraz i odpowiedzi. */
export interface Moment {
  state: TvState;
  question: QuizQuestion | undefined;
  party: boolean;
  /** Widać wyniki albo dobrą odpowiedź. */
  results: boolean;
  /** Pytanie właśnie weszło na ekran i nikt jeszcze na nie nie odpowiedział. */
  first: boolean;
  /** Pytanie weszło na ekran na oczach sali, więc karty wchodzą po kolei. */
  entrance: boolean;
}

export const inPlayoff = ({ playoff }: TvState): boolean => playoff?.active === true;

const VOTES = ['VOTE', 'VOTE_IMG', 'HOT_OR_NOT'];
export const isVote = (question: QuizQuestion | undefined): boolean => VOTES.includes(question?.type ?? '');

/** Ten sam plik quizu można wczytać dwa razy, a pytania z różnych plików mają czasem ten sam numer. */
export const questionKey = ({ activeQuestion, activeQuestionIndex = 0 }: TvState): string =>
  `${activeQuestionIndex} ${activeQuestion?.id ?? `q_${activeQuestionIndex}`} ${activeQuestion?.question}`;

export const correctPlaces = (question: QuizQuestion | undefined): number[] =>
  correctAnswers(question ?? {}).filter((place) => place >= 0);
