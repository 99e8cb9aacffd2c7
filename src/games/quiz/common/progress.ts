import type { UpdateStatePayload } from './state.ts';

type State = Partial<
  Pick<
    UpdateStatePayload,
    | 'type'
    | 'questions'
    | 'askedQuestions'
    | 'activeQuestionIndex'
    | 'showCorrect'
    | 'questionDecided'
    | 'winners'
    | 'playersCount'
    | 'hasPoints'
  >
>;

export type QuizStage =
  /** Nic nie wczytano. */
  | 'empty'
  /** Gra zacznie się od pierwszego pytania. */
  | 'ready'
  /** Sala odpowiada; wyjście z pytania zabrałoby jej odpowiedzi. */
  | 'asking'
  /** Wyniki, ranking albo przerwa. */
  | 'between'
  /** Zwycięzcy już byli. */
  | 'over'
  /** Po resecie: zagrane pytania są schowane, a od początku zaczyna dopiero ponowne wczytanie. */
  | 'reset';

export interface QuizProgress {
  stage: QuizStage;
  /** Gra ma miejsce, do którego trzeba wrócić. Próby bez gości, odłożonej przerwą, nikt nie szuka. */
  underWay: boolean;
  /** Ktoś ma punkty, a zwycięzców jeszcze nie było: nowy quiz i nowe drużyny by je zabrały. */
  pointsAtStake: boolean;
}

/** Jedyna odpowiedź na pytanie, czy quiz trwa i co zabrałoby mu polecenie. */
export function quizProgress(state: State): QuizProgress {
  const stage = stageOf(state);
  const isPlayed = stage === 'asking' || stage === 'between' || stage === 'over';
  const isShown = state.type !== 'IDLE' && state.type !== 'INTRO';
  return {
    stage,
    underWay: isPlayed && (isShown || Boolean(state.playersCount || state.hasPoints)),
    pointsAtStake: Boolean(state.hasPoints) && stage !== 'over',
  };
}

function stageOf({ type, questions = [], askedQuestions = [], ...state }: State): QuizStage {
  if (questions.length === 0) return 'empty';
  if ((state.activeQuestionIndex ?? -1) < 0) return askedQuestions.length > 0 ? 'reset' : 'ready';
  if (state.winners?.length) return 'over';
  const isOpen = type === 'GAME' && !state.showCorrect && !state.questionDecided;
  return isOpen ? 'asking' : 'between';
}
