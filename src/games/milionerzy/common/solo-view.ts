import { MILIONERZY_CHECKPOINTS, MILIONERZY_LADDER_PL12, type WrongMode } from './ladder.ts';
import { type Lifeline, MILIONERZY_LIFELINE_TYPES } from './lifelines.ts';
import { currentQuestion, isRevealed, type SoloState } from './solo.ts';

export interface SoloAnswer {
  text: string;
  index: number;
  hidden?: true;
}

export interface MilionerzyPublicState extends Omit<SoloState, 'questions' | 'pool' | 'hiddenAnswers'> {
  ladder: readonly number[];
  checkpoints: readonly number[];
  securedPrize: number;
  wrongMode: WrongMode;
  lifelinesAvailable: Lifeline[];
  now: number;
  question: {
    level: number;
    question: string;
    answers: SoloAnswer[];
    media: string;
    explanation: string;
  } | null;
  questionCount: number;
  poolSize: number;
  /** Gracz, którego tablet gra na fotelu; bez niego może każda strona zawodnika. */
  contestant?: string | undefined;
  startedAt: number;
  /** Plik wczytanego zestawu; pusty, gdy zestaw przyszedł z wiadomością. */
  setFile: string;
}

/** Nowa gra też zaczyna od pytania 1, a w jej pierwsze pytanie nie może trafić odpowiedź z poprzedniej. */
export const momentOf = ({ startedAt, qNo }: Pick<MilionerzyPublicState, 'startedAt' | 'qNo'>): string =>
  `${startedAt}:${qNo}`;

/** Idzie do każdego telefonu, więc przed odsłonięciem nie ma w nim dobrej odpowiedzi ani ciekawostki. */
export function getMilionerzyPublicState(
  state: SoloState,
  wrongMode: WrongMode,
  now: number,
): Omit<MilionerzyPublicState, 'startedAt' | 'setFile'> {
  const { questions, pool, hiddenAnswers, ...shown } = state;
  const current = currentQuestion(state);
  const revealed = isRevealed(state.phase);
  const answer = (text: string, index: number): SoloAnswer =>
    !revealed && hiddenAnswers.includes(index) ? { text: '', index, hidden: true } : { text, index };
  return {
    ...shown,
    ladder: MILIONERZY_LADDER_PL12,
    checkpoints: MILIONERZY_CHECKPOINTS,
    securedPrize: state.prize,
    wrongMode,
    correctIndex: revealed ? state.correctIndex : null,
    lifelinesAvailable: MILIONERZY_LIFELINE_TYPES.filter((type) => !state.lifelinesUsed.includes(type)),
    now,
    question: current
      ? {
          level: current.level,
          question: current.question,
          answers: current.answers.map(answer),
          media: current.media,
          explanation: revealed ? current.explanation : '',
        }
      : null,
    questionCount: questions.length,
    poolSize: pool?.length ?? 0,
  };
}
