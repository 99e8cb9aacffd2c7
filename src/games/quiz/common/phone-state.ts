import { correctAnswers } from './correct-answers.ts';
import { estimationTarget } from './points.ts';
import type { QuizQuestion } from './quiz-file.ts';
import type { SceneType, UpdateStatePayload } from './state.ts';

type State = Partial<UpdateStatePayload>;
type Field = keyof UpdateStatePayload;

/** Strona, która dostaje `update_state` okrojony do tego, co rysuje. */
export const PHONE_PAGE = '/vote.html';

/** Pola telewizora i paneli. Pole innego pokoju idzie do telefonów, dopóki nie stanie tutaj. */
const NEVER_READ: readonly Field[] = [
  'scene',
  'questions',
  'askedQuestions',
  'hasPoints',
  'questionDecided',
  'speedrunQueue',
  'playersCount',
  'answeredCount',
  'silentCount',
  'playerNicks',
  'showPlayersWithQR',
  'hasWifi',
  'showTunnelQR',
  'showLocalGameQR',
  'showAdminQR',
  'tunnelUrl',
  'shortUrl',
  'sessionCode',
  'renderDolaczUrl',
  'localGameUrl',
  'adminUrl',
  'quizBgViz',
];

/** Pola, które telefon rysuje tylko w jednej scenie. */
const READ_ONLY_IN: readonly [Field, SceneType][] = [
  ['stats', 'GAME_STATS'],
  ['openCloud', 'GAME_STATS'],
  ['estimationStats', 'GAME_STATS'],
  ['estimationCorrectValue', 'GAME_STATS'],
  ['leaderboard', 'LEADERBOARD'],
  ['winners', 'PODIUM'],
  ['podiumStep', 'PODIUM'],
  ['thanksScreen', 'THANKS'],
];

/** Na telefonie i tak widać tylko początek chmury, a słowa może wymyślać skrypt. */
const WORDS_ON_PHONE = 50;

/** Część stanu wspólna dla wszystkich telefonów: nie rośnie z salą i nie zdradza dobrej odpowiedzi. */
export function sharedPhoneState(full: UpdateStatePayload): State {
  const { eliminatedMap: _, letterGame, playoff, activeQuestion, ...others } = full;
  const state: State = {
    ...others,
    activeQuestion: full.showCorrect ? activeQuestion : activeQuestion && unsolved(activeQuestion),
    letterGame: letterGame && { ...letterGame, playerLetters: {} },
    playoff: playoff && { ...playoff, submitters: [] },
    openCloud: full.openCloud?.slice(0, WORDS_ON_PHONE),
  };
  for (const field of NEVER_READ) delete state[field];
  for (const [field, scene] of READ_ONLY_IN) if (full.type !== scene) delete state[field];
  if (!full.showCorrect) delete state.estimationCorrectValue;
  if (!full.showCorrect && activeQuestion && hasAnswer(activeQuestion)) state.answerIsSecret = true;
  return state;
}

/** Głosowanie też może mieć dobrą odpowiedź. */
const hasAnswer = (question: QuizQuestion) =>
  correctAnswers(question).length > 0 || estimationTarget(question) !== null;

function unsolved(full: QuizQuestion): QuizQuestion {
  const { correct: _, correctValue: _value, answer: _expected, ...question } = full;
  return question;
}

const MEDIA_FIELDS = [
  ...(['audio', 'media', 'mediaSmall', 'image', 'imageSmall'] as const),
  ...(['imageA', 'imageB', 'imageSmallA', 'imageSmallB'] as const),
];

/** Nazwa pliku bywa odpowiedzią, a telefon pokazuje ją po przytrzymaniu zdjęcia. */
function withAliases(question: QuizQuestion, aliasOf: (address: string) => string): QuizQuestion {
  const alias = (stored: string) => (String(stored ?? '').trim() ? aliasOf(String(stored).trim()) : stored);
  const copy = { ...question };
  for (const field of MEDIA_FIELDS) if (question[field]) copy[field] = alias(question[field]);
  if (Array.isArray(question.answerImages)) copy.answerImages = question.answerImages.map(alias);
  return copy;
}

/**
 * Stan dla strony bez praw gospodarza. Z listy pytań telewizor czyta tylko długość. Zdjęcie po odpowiedzi
 * zostaje pod tym samym adresem, żeby telefon nie pobierał go drugi raz.
 */
export function withoutAnswers(full: State, aliasOf: (address: string) => string): State {
  const { questions, activeQuestion, showCorrect } = full;
  const state = { ...full };
  if (questions) state.questions = questions.map(({ id, type }) => ({ id, type, question: '' }));
  if (activeQuestion) {
    state.activeQuestion = withAliases(showCorrect ? activeQuestion : unsolved(activeQuestion), aliasOf);
  }
  if (!showCorrect && state.estimationCorrectValue !== undefined) state.estimationCorrectValue = null;
  return state;
}

/** Z list, które mają wpis dla każdego gracza, telefon czyta tylko swój. */
export function ownPhoneState({ eliminatedMap, letterGame }: UpdateStatePayload, id: string): State {
  const eliminated = eliminatedMap[id];
  const letters = letterGame?.playerLetters[id];
  return {
    eliminatedMap: eliminated === undefined ? {} : { [id]: eliminated },
    ...(letters && { letterGame: { ...letterGame, playerLetters: { [id]: letters } } }),
  };
}

/** Te same słowa znaczą ten sam obraz: sekundy telefon odlicza sam, a punkty drużyn rysuje tylko w rankingu. */
export function phonePicture(shared: State): string {
  const { type, timeLeft, teams } = shared;
  return JSON.stringify({
    ...shared,
    timeLeft: Boolean(timeLeft),
    teams: type === 'LEADERBOARD' ? teams : [teams?.A.name, teams?.B.name],
  });
}
