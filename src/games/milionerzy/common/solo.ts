/** Gra na fotelu. Każda reguła oddaje nowy stan albo `undefined`, gdy polecenie teraz nie pasuje. */

import type { Chance } from '../../../core/common/chance.ts';
import { clamp } from '../../../core/common/numbers.ts';
import type { UnknownRecord } from '../../../core/common/read.ts';
import {
  milionerzyFallPrize,
  milionerzyPrizeForLevel,
  milionerzySafeLevelAfterWrong,
  milionerzyWalkAwayPrize,
  TOP_LEVEL,
  type WrongMode,
} from './ladder.ts';
import {
  fiftyFifty,
  type Lifeline,
  MILIONERZY_PHONE_SECONDS,
  milionerzyGenerateAudienceVotes,
  milionerzyGeneratePhoneHint,
} from './lifelines.ts';
import { letterOf, type MilionerzyQuestion, type MilionerzySet } from './set.ts';

/**
 * A normal round goes question, answering, confirm, reveal. A pick made already in 'question' goes
 * straight to 'confirm', so 'answering' may be skipped.
 */
export type SoloPhase =
  'idle' | 'intro' | 'question' | 'answering' | 'confirm' | 'reveal' | 'victory' | 'gameover' | 'walkaway';

export interface SoloState {
  phase: SoloPhase;
  title: string;
  currencyLabel: string;
  questions: MilionerzyQuestion[];
  pool: MilionerzyQuestion[] | null;
  /**
   * The rung being played for, from 1. It sets the prize, while `qNo` selects the question. With
   * 'stay', one right and one wrong answer lead to question 3 at rung 2.
   */
  currentLevel: number;
  /** Gdy zła odpowiedź nie kończy gry, numer pytania wyprzedza szczebel. */
  qNo: number;
  prize: number;
  selectedAnswer: number | null;
  /**
   * Stays null until the answer is confirmed, so the state doesn't carry the solution next to the
   * pick.
   */
  correctIndex: number | null;
  lastResult: 'correct' | 'wrong' | 'walkaway' | 'finished' | null;
  playerName: string;
  lifelinesUsed: Lifeline[];
  hiddenAnswers: number[];
  audienceVotes: { label: string; index: number; percent: number }[] | null;
  phoneHint: { text: string; suggestedIndex: number } | null;
  /**
   * Time in milliseconds until which the call lasts; 0 when there is no call.
   */
  phoneUntil: number;
  cameraOn: boolean;
  bgVizEnabled: boolean;
  bgVizPresetIndex: number;
  bgVizOpacity: number;
}

type Next = SoloState | undefined;

/**
 * These arrays are shared between states, so rules must replace them, as `takeLifeline` does, and
 * not push into them.
 */
const FRESH_QUESTION = {
  selectedAnswer: null,
  correctIndex: null,
  lastResult: null,
  hiddenAnswers: [],
  audienceVotes: null,
  phoneHint: null,
  phoneUntil: 0,
} satisfies Partial<SoloState>;

const FRESH_GAME = { ...FRESH_QUESTION, currentLevel: 1, qNo: 1, prize: 0, lifelinesUsed: [] };

/** Fazy, w których można wskazać odpowiedź albo zrezygnować. */
export const isAsking = (phase: SoloPhase) => ['question', 'answering', 'confirm'].includes(phase);
/**
 * Narrower than `isAsking`: a player may pick or leave while only the question is shown, but
 * lifelines wait for the answers.
 */
export const answersAreOpen = (phase: SoloPhase) => phase === 'answering' || phase === 'confirm';
/**
 * 'walkaway' is missing here because leaving does not uncover the right answer.
 */
export const isRevealed = (phase: SoloPhase) => ['reveal', 'victory', 'gameover'].includes(phase);
export const isOver = (phase: SoloPhase) => ['victory', 'gameover', 'walkaway'].includes(phase);
export const isBeforeQuestions = (phase: SoloPhase) => phase === 'idle' || phase === 'intro';

/**
 * Looks up by question number and not by rung, as the two drift apart after a wrong answer.
 * Undefined when no questions are loaded.
 */
export const currentQuestion = (state: SoloState) => state.questions[state.qNo - 1];

export const createMilionerzyDefaultState = (): SoloState => ({
  ...FRESH_GAME,
  phase: 'idle',
  title: '',
  currencyLabel: 'zł',
  questions: [],
  pool: null,
  playerName: '',
  cameraOn: false,
  bgVizEnabled: false,
  bgVizPresetIndex: 0,
  bgVizOpacity: 25,
});

/**
 * Builds on the defaults, so the camera and background settings go back too. `reset` keeps them,
 * along with the loaded questions.
 */
export function load(
  { title, currencyLabel, questions, pool }: MilionerzySet,
  playerName: string,
): SoloState {
  return {
    ...createMilionerzyDefaultState(),
    title,
    currencyLabel,
    questions,
    pool: pool ?? null,
    playerName,
  };
}

/** Imię odchodzi razem z zawodnikiem, żeby telewizor nie przywitał nim następnego. */
export const reset = (state: SoloState): SoloState => ({
  ...state,
  ...FRESH_GAME,
  phase: 'idle',
  playerName: '',
});

/**
 * The fallback reads the old state because `reset` has already blanked the name. An empty argument
 * thus keeps the current contestant.
 */
export const start = (state: SoloState, playerName: string): SoloState => ({
  ...reset(state),
  phase: 'intro',
  playerName: playerName || state.playerName,
});

const canShow = ({ questions, phase }: SoloState) =>
  questions.length > 0 && !['gameover', 'victory', 'idle'].includes(phase);

/**
 * Clears the previous pick and hints, whereas `showAnswers` below changes only the phase and keeps
 * them.
 */
export const showQuestion = (state: SoloState): Next =>
  canShow(state) ? { ...state, ...FRESH_QUESTION, phase: 'question' } : undefined;

export const showAnswers = (state: SoloState): Next =>
  canShow(state) ? { ...state, phase: 'answering' } : undefined;

/**
 * Works again in 'confirm', so the choice can be moved until it is confirmed. Hidden answers are
 * refused.
 */
export function pickAnswer(state: SoloState, index: number): Next {
  if (!isAsking(state.phase) || state.hiddenAnswers.includes(index)) return undefined;
  return { ...state, selectedAnswer: index, phase: 'confirm' };
}

export function milionerzyDoConfirmReveal(state: SoloState, wrongMode: WrongMode): Next {
  const question = currentQuestion(state);
  if (state.phase !== 'confirm' || state.selectedAnswer === null || !question) return undefined;
  // The prize follows the rung. With 'stay' and answers '++++-+', question 6 is played at rung 5
  // and pays 10,000.
  const { currentLevel: level } = state;
  const revealed = { ...state, correctIndex: question.correct, phoneUntil: 0 };
  if (state.selectedAnswer === question.correct) {
    const phase = level >= TOP_LEVEL ? 'victory' : 'reveal';
    return { ...revealed, phase, lastResult: 'correct', prize: milionerzyPrizeForLevel(level) };
  }
  // The rung is left as it was, because `nextQuestion` needs the old one to work out where a
  // 'safe' player lands. Only 'end' closes the game here.
  return {
    ...revealed,
    phase: wrongMode === 'end' ? 'gameover' : 'reveal',
    lastResult: 'wrong',
    prize: wrongMode === 'stay' ? state.prize : milionerzyFallPrize(level),
  };
}

/**
 * After a wrong answer the game continues only when the rule isn't 'end'. Finished phases fail the
 * first test.
 */
export const goesOn = (
  { phase, lastResult }: Pick<SoloState, 'phase' | 'lastResult'>,
  wrongMode: WrongMode,
) => phase === 'reveal' && (lastResult === 'correct' || wrongMode !== 'end');

export function nextQuestion(state: SoloState, wrongMode: WrongMode): Next {
  if (!goesOn(state, wrongMode)) return undefined;
  // A clean run would have ended as a victory at the twelfth confirmation. Getting here means an
  // earlier miss held the rung back, so the game ends with the prize as it stands.
  if (state.qNo >= TOP_LEVEL) return { ...state, phase: 'gameover', lastResult: 'finished' };
  // Up one after a right answer, down to the safe level after a miss with 'safe', and unchanged
  // with 'stay'. In '+++-+' under 'safe' the miss comes at rung 4, and the next right answer pays
  // 2,000.
  let { currentLevel } = state;
  if (state.lastResult === 'correct') currentLevel++;
  else if (wrongMode === 'safe') currentLevel = milionerzySafeLevelAfterWrong(currentLevel);
  return { ...state, ...FRESH_QUESTION, phase: 'question', currentLevel, qNo: state.qNo + 1 };
}

/**
 * Also allowed in 'intro', before the first question. The prize is worked out from the rung being
 * played for: at rung 6 the player leaves with 10,000.
 */
export function walkAway(state: SoloState): Next {
  if (state.phase !== 'intro' && !isAsking(state.phase)) return undefined;
  return {
    ...state,
    phase: 'walkaway',
    lastResult: 'walkaway',
    prize: milionerzyWalkAwayPrize(state.currentLevel),
  };
}

export function takeLifeline(state: SoloState, type: Lifeline, now: number, chance: Chance): Next {
  const question = currentQuestion(state);
  if (!question || !answersAreOpen(state.phase) || state.lifelinesUsed.includes(type)) return undefined;
  // A copied list, since pushing would change the earlier state as well as the shared empty array
  // from `FRESH_GAME`.
  const used = { ...state, lifelinesUsed: [...state.lifelinesUsed, type] };
  const asked = { correct: question.correct, hidden: state.hiddenAnswers };

  if (type === 'fiftyFifty') {
    const hiddenAnswers = fiftyFifty(question.correct, chance);
    // When the picked answer is hidden, the phase stays 'confirm' but the pick becomes null, and
    // `milionerzyDoConfirmReveal` refuses until a new one is made.
    const lostPick = hiddenAnswers.some((index) => index === state.selectedAnswer);
    return { ...used, hiddenAnswers, selectedAnswer: lostPick ? null : state.selectedAnswer };
  }
  if (type === 'audience') {
    const votes = milionerzyGenerateAudienceVotes(asked, chance);
    return {
      ...used,
      audienceVotes: votes.map((percent, index) => ({ label: letterOf(index), index, percent })),
    };
  }
  // Only the phone call is left at this point. The deadline is counted from the caller's `now`,
  // with the seconds turned into milliseconds.
  const { text, index } = milionerzyGeneratePhoneHint(asked, chance);
  return {
    ...used,
    phoneHint: { text, suggestedIndex: index },
    phoneUntil: now + MILIONERZY_PHONE_SECONDS * 1000,
  };
}

/**
 * `Number.isFinite` converts nothing, so the text '5' is refused along with NaN and infinity, and
 * the old setting stays.
 */
const isFigure = (value: unknown): value is number => Number.isFinite(value);

export function tuneBackground(
  state: SoloState,
  { enabled, presetIndex, opacity, presetDelta }: UnknownRecord,
): SoloState {
  // The absolute index is applied first and the step is added to it afterwards. An index of 2.7
  // with a step of -5 gives 2, then -3, and ends at 0. No upper limit is set here.
  const chosen = isFigure(presetIndex) ? Math.max(0, Math.floor(presetIndex)) : state.bgVizPresetIndex;
  return {
    ...state,
    bgVizEnabled: typeof enabled === 'boolean' ? enabled : state.bgVizEnabled,
    bgVizPresetIndex: Math.max(0, chosen + (isFigure(presetDelta) ? Math.trunc(presetDelta) : 0)),
    bgVizOpacity: isFigure(opacity) ? clamp(Math.round(opacity), 0, 100) : state.bgVizOpacity,
  };
}
