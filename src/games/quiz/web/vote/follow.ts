import { readableTitle } from '../../common/title.ts';
import type { GivenAnswer } from './answer-marks.ts';
import { type PhonePageState, type QuizState, questionKey, questionRun } from './phone.ts';

/** Co telefon wie o tej chwili poza stanem gry. */
export interface Here {
  connectionId: string | undefined;
  /** Odpowiedź, którą ten telefon dał już na pytanie o tym kluczu. */
  given(question: string): GivenAnswer | undefined;
}

type Step = (me: PhonePageState, next: QuizState, here: Here) => Partial<PhonePageState>;

/** Telefon po stanie z serwera. Bez strony, sieci i pamięci, więc test woła to wprost. */
export function follow(me: PhonePageState, next: QuizState, here: Here): PhonePageState {
  const now = { ...me };
  for (const step of [followServer, followScreen, followQuestion, followScore]) {
    Object.assign(now, step(now, next, here));
  }
  return now;
}

const followServer: Step = (_me, { eliminatedMap, quizTitle }, { connectionId = '' }) => {
  const eliminated = eliminatedMap?.[connectionId];
  return {
    ...(quizTitle && { quizTitle: readableTitle(quizTitle) }),
    ...(eliminated !== undefined && {
      known: true,
      joining: false,
      returning: false,
      playerEliminated: eliminated,
    }),
    ...(eliminated && { playerScore: 0, newScore: 0 }),
  };
};

/** Stan bez własnego ekranu zostawia na telefonie poprzedni. */
const followScreen: Step = ({ currentGameState: before, playerTeam }, next) => {
  const mustChoose = next.type === 'TEAM_SELECTION' && !playerTeam;
  if (!hasScreen(next) && !mustChoose && before.type) return {};
  return { currentGameState: next, ...(before.type !== next.type && { notice: '' }) };
};

function hasScreen({ type, activeQuestion, showStats, showCorrect }: QuizState): boolean {
  if (type === 'GAME') return Boolean(activeQuestion);
  if (type === 'GAME_STATS') return Boolean(activeQuestion && (showStats || showCorrect));
  return type !== 'LOGIN' && type !== 'WAITING' && type !== 'TEAM_SELECTION';
}

const followQuestion: Step = (me, _next, { connectionId = '', given }) => {
  const state = me.currentGameState;
  const { activeQuestion, letterGame } = state;
  if (!activeQuestion) return {};
  const answer = given(questionKey(state));
  const question = questionRun(state);
  const isSame = me.draft.question === question;
  const dealt = letterGame?.questionId === activeQuestion.id && letterGame.gameStarted;
  // Pierwszy stan po powrocie trzyma litery jeszcze pod dawnym numerem połączenia.
  if (isSame && dealt && !me.known) return { answer };
  const letters = (dealt && me.known && letterGame.playerLetters[connectionId]) || [];
  const keepsTexts = isSame && letters.join() === me.letters.join();
  return { answer, letters, draft: keepsTexts ? me.draft : { question, texts: [] } };
};

/** „0 → 200 pkt” zdradziłoby stolikowi dobrą odpowiedź, zanim odsłoni ją prowadzący. */
export function followScore({ currentGameState, answer, newScore }: PhonePageState): Partial<PhonePageState> {
  const { type, showCorrect, answerIsSecret } = currentGameState;
  const secret = type === 'GAME' ? !showCorrect : type === 'GAME_STATS' && answerIsSecret;
  return secret && answer ? {} : { playerScore: newScore };
}

const isNamed = ({ teams }: QuizState) => Boolean(teams?.A?.name.trim() || teams?.B?.name.trim());

/** Drużyny zniknęły razem z osieroconą grą; wybór dokonany już po tym zostaje. */
export const teamsAreGone = (before: QuizState, next: QuizState): boolean =>
  Boolean(next.teamBattleMode && next.teams && isNamed(before) && !isNamed(next));

/** Zegar pytania: klucz zmienia się, gdy rusza od nowa. */
export function runningClock(state: QuizState): { key: string; left: number } | undefined {
  const { activeQuestion, questionStartTime, quizOptions, showCorrect, timeLeft = 0, type } = state;
  if (type !== 'GAME' || showCorrect || typeof questionStartTime !== 'number') return undefined;
  if (activeQuestion?.type === 'SHIPS' || quizOptions?.disableTimePoints) return undefined;
  return { key: `${questionKey(state)} ${questionStartTime}`, left: timeLeft };
}
