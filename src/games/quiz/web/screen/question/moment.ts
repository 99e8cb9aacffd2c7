import { correctAnswers } from '../../../common/correct-answers.ts';
import { kindOf } from '../../../common/question-kinds.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import type { TvState } from '../scene.ts';

/** Chwila pytania: to, z czego rysują się nagłówek, obraz i odpowiedzi. */
export interface Moment {
  state: TvState;
  question: QuizQuestion | undefined;
  party: boolean;
  /** Widać wyniki albo dobrą odpowiedź. */
  results: boolean;
  /** Pytanie weszło na ekran na oczach sali, więc karty wchodzą po kolei. */
  entrance: boolean;
}

export const inPlayoff = ({ playoff }: TvState): boolean => playoff?.active === true;

export const isVote = (question: QuizQuestion | undefined): boolean =>
  kindOf(question?.type)?.asksFor === 'poll';

/** Ten sam plik quizu można wczytać dwa razy, a pytania z różnych plików mają czasem ten sam numer. */
export const questionKey = ({ activeQuestion, activeQuestionIndex = 0 }: TvState): string =>
  `${activeQuestionIndex} ${activeQuestion?.id ?? `q_${activeQuestionIndex}`} ${activeQuestion?.question}`;

export const correctPlaces = (question: QuizQuestion | undefined): number[] =>
  correctAnswers(question ?? {}).filter((place) => place >= 0);

/** Wynik głosowania: kto ma więcej głosów, świeci, a drugi gaśnie. Przy remisie świecą obaj tak samo. */
export const duelFate = (votes: number, others: number): string =>
  votes === others ? '' : votes > others ? 'won' : 'lost';
