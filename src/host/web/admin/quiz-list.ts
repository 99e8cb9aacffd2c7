import type { QuizQuestion } from '../../../games/quiz/common/quiz-file.ts';
import type { GameState } from './panel.ts';

/** Wczytany quiz tak, jak widzi go panel: co już było, co trwa. */
export interface QuizList {
  readonly name: string;
  readonly questions: readonly QuizQuestion[];
  /** Pytanie zaczęte ostatnio; -1: żadne. */
  readonly currentQuestionIndex: number;
  /** Pytanie, które prowadzi serwer; -1: żadne. */
  readonly activeQuestionIndex: number;
  readonly usedQuestions: ReadonlySet<number>;
  /** Z ostatniego stanu; po nim widać, że ten sam plik wczytano jeszcze raz. */
  readonly loadStamp?: number;
  /** Quiz, którego listę zasłoniły pytania Party. */
  readonly covered?: QuizList;
}

export const loadedQuiz = (name: string, questions: readonly QuizQuestion[]): QuizList => ({
  name,
  questions,
  currentQuestionIndex: -1,
  activeQuestionIndex: -1,
  usedQuestions: new Set(),
});

export const startedQuestion = (quiz: QuizList, index: number): QuizList => ({
  ...quiz,
  currentQuestionIndex: index,
  activeQuestionIndex: index,
  usedQuestions: new Set(quiz.usedQuestions).add(index),
});

/** Po resecie te same pytania dostają nowe numery, więc o tym, czy to inny quiz, mówi dopiero treść. */
const sameQuestions = (ours: readonly QuizQuestion[], theirs: readonly QuizQuestion[]) =>
  ours.length === theirs.length &&
  ours.every(({ type, question }, index) => {
    const other = theirs[index];
    return other?.type === type && other.question === question;
  });

/** Idzie za serwerem: quiz mogło wczytać inne urządzenie, a serwer mógł ruszyć od nowa bez żadnego. */
export function followServer(quiz: QuizList, state: GameState): QuizList {
  const { activeQuestionIndex: active = -1, loadStamp = quiz.loadStamp } = state;
  const here = { ...listFor(quiz, state), loadStamp };
  // Także w rankingu i w przerwie: panel otwarty w tej chwili nie może podsuwać pierwszego pytania.
  return active >= 0 && active !== here.activeQuestionIndex ? startedQuestion(here, active) : here;
}

function listFor(quiz: QuizList, { questions, quizTitle = '', type, loadStamp }: GameState): QuizList {
  if (!questions) return quiz;
  if (!sameQuestions(quiz.questions, questions)) {
    const { covered = quiz } = quiz;
    if (loadStamp !== quiz.loadStamp) return loadedQuiz(quizTitle, questions);
    if (sameQuestions(covered.questions, questions)) return covered;
    return { ...loadedQuiz(quizTitle, questions), covered };
  }
  return type === 'INTRO' && loadStamp !== quiz.loadStamp ? loadedQuiz(quiz.name, questions) : quiz;
}

/** Pytanie, pod którym stoi sterowanie. */
export const placeOfControl = ({ activeQuestionIndex, currentQuestionIndex }: QuizList): number =>
  activeQuestionIndex >= 0 ? activeQuestionIndex : currentQuestionIndex;

/** Zagrane pytania znikają z listy, zostaje tylko to, które trwa. */
export const listedQuestions = (quiz: QuizList): number[] =>
  [...quiz.questions.keys()].filter(
    (index) =>
      !quiz.usedQuestions.has(index) ||
      index === quiz.activeQuestionIndex ||
      index === quiz.currentQuestionIndex,
  );

export const isLastQuestion = ({ currentQuestionIndex, questions }: QuizList): boolean =>
  currentQuestionIndex >= questions.length - 1;
