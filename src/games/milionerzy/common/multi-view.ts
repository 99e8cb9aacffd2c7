/*
 * Turns the tablet game into what everyone may see and what a single player sees. Both views begin
 * with the shared part, where the correct index appears only at the reveal, and take the question
 * from the same function, which holds back its answers at first. The public view masks individual
 * choices until the reveal; the personal one carries the player's own answer and lifeline results.
 * Nothing here changes the game.
 */
import { placeOf } from '../../../core/common/places.ts';
import type { JoinCode } from './join-code.ts';
import {
  MILIONERZY_CHECKPOINTS,
  MILIONERZY_LADDER_PL12,
  milionerzyPrizeForLevel,
  type WrongMode,
} from './ladder.ts';
import {
  countAnswers,
  hasQuestion,
  isPicking,
  type MilmGameState,
  type MilmPlayer,
  type MilmRankingEntry,
  milmResult,
  type PlayedSet,
  playersInRound,
  playing,
  questionOf,
  ranking,
} from './multi.ts';

/** To, czego gra sama o sobie nie wie. */
export interface MilmSurroundings {
  /**
   * The set currently loaded, which may differ from the one the game is played with.
   */
  loaded: PlayedSet | null;
  wrongMode: WrongMode;
  now: number;
}

interface MilmSharedState extends Pick<MilmGameState, 'active' | 'phase' | 'level' | 'answerSeconds'> {
  currency: string;
  ladder: readonly number[];
  checkpoints: readonly number[];
  /** Zawsze 0: o końcu odpowiadania decyduje prowadzący. */
  deadline: number;
  wrongMode: WrongMode;
  now: number;
  /**
   * Null outside the reveal phase, so it cannot be read from the message early.
   */
  correctIndex: number | null;
}

interface ShownQuestion {
  text: string;
  /**
   * Null while only the question's text is shown.
   */
  answers: string[] | null;
}

/**
 * Fields common to both views. Adding a name here puts it in the public message as well, so a
 * player's current answer does not belong in the list.
 */
type OpenFields =
  'id' | 'name' | 'status' | 'prize' | 'levelReached' | 'locked' | 'used' | 'result' | 'fellAt';

export interface MilmPublicPlayer extends Pick<MilmPlayer, OpenFields | 'lastAnswer'> {
  online: boolean;
  /** Sam fakt: co wybrał, sala zobaczy dopiero po odsłonięciu. */
  answered: boolean;
}

export interface MilmPublicState extends MilmSharedState, JoinCode {
  title: string;
  hasSet: boolean;
  question: (ShownQuestion & { level: number }) | null;
  explanation: string;
  /**
   * Filled only at the reveal, whereas `picks` is sent only while players are choosing.
   */
  counts: number[] | null;
  picks: number[] | null;
  answered: number;
  /**
   * Null at the reveal; otherwise the number of players in the round.
   */
  activeCount: number | null;
  players: MilmPublicPlayer[];
  ranking: MilmRankingEntry[] | null;
}

export interface MilmPersonalState
  extends MilmSharedState,
    Pick<MilmPlayer, OpenFields | 'answer' | 'hidden' | 'audience' | 'phone'> {
  nextPrize: number;
  /**
   * The same sum as the player's `prize`.
   */
  banked: number;
  question: ShownQuestion | null;
  rank: number;
  players: number;
}

/**
 * The game's own set comes first, so loading another one during play does not change the title; an
 * empty title falls back too.
 */
export const titleOf = (game: MilmGameState, loaded: PlayedSet | null) =>
  (game.set ?? loaded)?.title || 'Milionerzy';

/** Kto odpadł wcześniej, zachowuje swój wynik, ale to już nie jest wiadomość z tego pytania. */
export const fellEarlier = ({ fellAt }: { fellAt: number }, level: number) => fellAt > 0 && fellAt < level;

function sharedState(game: MilmGameState, { loaded, wrongMode, now }: MilmSurroundings): MilmSharedState {
  const { active, phase, level, answerSeconds } = game;
  return {
    active,
    phase,
    level,
    answerSeconds,
    currency: (game.set ?? loaded)?.currencyLabel || 'zł',
    ladder: MILIONERZY_LADDER_PL12,
    checkpoints: MILIONERZY_CHECKPOINTS,
    deadline: 0,
    wrongMode,
    now,
    correctIndex: phase === 'reveal' ? (questionOf(game)?.correct ?? null) : null,
  };
}

function shownQuestion(game: MilmGameState): ShownQuestion | null {
  const question = questionOf(game);
  // Both conditions matter, because a question may be set while the phase does not show it.
  if (!question || !hasQuestion(game.phase)) return null;
  // The `question` phase shows the text alone; in the other phases with a question the answers
  // join it.
  return { text: question.question, answers: game.phase === 'question' ? null : question.answers };
}

function openFields(player: MilmPlayer): Pick<MilmPlayer, OpenFields> {
  // Fields are picked by name rather than spread, so whatever else the player object holds stays
  // out of the message.
  const { id, name, status, prize, levelReached, locked, used, result, fellAt } = player;
  return { id, name, status, prize, levelReached, locked, used, result, fellAt };
}

/**
 * `isOnline` feeds each player's connection mark, and `isAwaited` helps decide who counts in the
 * round. In the player entries `result` and `lastAnswer` must come after the open fields, because
 * they overwrite them: `result` shows only at the reveal or in the final.
 */
export function publicState(
  game: MilmGameState,
  around: MilmSurroundings,
  code: JoinCode,
  tablets: { isOnline(id: string): boolean; isAwaited(id: string): boolean },
): MilmPublicState {
  const question = shownQuestion(game);
  const revealed = game.phase === 'reveal';
  // The votes and the number of answers are both counted from this list, so they cover the same
  // players.
  const inPlay = playing(game);
  return {
    ...sharedState(game, around),
    ...code,
    title: titleOf(game, around.loaded),
    hasSet: around.loaded !== null,
    question: question && { ...question, level: game.level },
    explanation: revealed ? (questionOf(game)?.explanation ?? '') : '',
    counts: revealed ? game.counts : null,
    picks: isPicking(game.phase) ? countAnswers(inPlay) : null,
    answered: inPlay.filter(({ answer }) => answer !== null).length,
    activeCount: revealed ? null : playersInRound(game, tablets.isAwaited).length,
    players: game.players.map((player) => ({
      ...openFields(player),
      online: tablets.isOnline(player.id),
      answered: isPicking(game.phase) && player.status === 'playing' && player.answer !== null,
      lastAnswer: revealed ? player.lastAnswer : null,
      result: revealed || game.phase === 'final' ? player.result : null,
    })),
    ranking: game.phase === 'final' ? ranking(game) : null,
  };
}

/**
 * Returns 0 for no place: when the player is missing from the ranking or when its first entry has
 * no prize.
 */
function rankOf(game: MilmGameState, { id }: MilmPlayer): number {
  const ranked = ranking(game);
  const mine = ranked.find((entry) => entry.id === id);
  // Gdy nikt nic nie wygrał, telewizor też nie pokazuje miejsc.
  return mine && ranked[0]?.prize ? placeOf(mine, ranked, milmResult) : 0;
}

/**
 * Unlike the public view it leaves `result` unmasked. `nextPrize` is 0 before the first level;
 * after reaching level 3 it is 5000, the prize for level 4. The rank is worked out only in the
 * final phase.
 */
export function personalState(
  game: MilmGameState,
  around: MilmSurroundings,
  player: MilmPlayer,
): MilmPersonalState {
  // The player's own choice and hints, which go to this player's message and not into the public
  // entries.
  const { answer, hidden, audience, phone } = player;
  return {
    ...sharedState(game, around),
    ...openFields(player),
    answer,
    hidden,
    audience,
    phone,
    nextPrize: game.level ? milionerzyPrizeForLevel(player.levelReached + 1) : 0,
    banked: player.prize,
    question: shownQuestion(game),
    rank: game.phase === 'final' ? rankOf(game, player) : 0,
    players: game.players.length,
  };
}
