/** Gra na tabletach: każdy ma własną drabinkę. Reguły zmieniają grę w miejscu i mówią, czy coś się stało. */
import type { Chance } from '../../../core/common/chance.ts';
import { inRound } from '../../../core/common/in-round.ts';
import type { LobbyPlayer } from '../../../core/common/lobby.ts';
import {
  milionerzyFallPrize,
  milionerzyPrizeForLevel,
  safeRung,
  TOP_LEVEL,
  type WrongMode,
} from './ladder.ts';
import { audienceVotes, type FriendHint, fiftyFifty, type Lifeline, phoneHint } from './lifelines.ts';
import { ANSWER_INDICES, type MilionerzySet } from './set.ts';

/**
 * The usual path is lobby, intro, question, answers, locked, reveal, then question again for the
 * next level. Two moves leave that path: `reopenFor` steps from locked back to answers, and
 * `finish` jumps to final from whatever phase an active game is in.
 */
export type MilmPhase = 'idle' | 'lobby' | 'intro' | 'question' | 'answers' | 'locked' | 'reveal' | 'final';
/**
 * Only 'playing' takes part in locking, revealing and climbing. The last four values take a player
 * out of those steps, while his prize stays for the ranking.
 */
export type MilmStatus = 'waiting' | 'playing' | 'out' | 'walked' | 'finished' | 'millionaire';
export type MilmResult = 'correct' | 'millionaire' | 'wrong' | 'timeout' | 'walked' | 'finished';
export type PlayedSet = Pick<MilionerzySet, 'title' | 'currencyLabel' | 'questions'>;

export const ANSWER_SECONDS = [0, 20, 30, 45, 60, 90];

export interface MilmPlayer extends LobbyPlayer {
  status: MilmStatus;
  prize: number;
  levelReached: number;
  /**
   * Null means no pick, either because none was made or because fifty-fifty hid the chosen one.
   * Zero is a real answer, so compare with null and don't test for truthiness.
   */
  answer: number | null;
  pickedAt: number;
  locked: boolean;
  totalTime: number;
  used: Lifeline[];
  hidden: number[];
  audience: number[] | null;
  phone: FriendHint | null;
  result: MilmResult | null;
  lastAnswer: number | null;
  /** Pytanie, na którym odpadł; 0, dopóki to się nie stało. */
  fellAt: number;
}

export interface MilmGameState {
  active: boolean;
  phase: MilmPhase;
  level: number;
  answerSeconds: number;
  /** W kolejności zapisów. */
  players: MilmPlayer[];
  /**
   * Filled by `reveal` and set back to null by `nextLevel`.
   */
  counts: number[] | null;
  startedAt: number;
  /** Dwunastka z chwili startu: zestaw wczytany w trakcie nie podmienia pytania graczom. */
  set: PlayedSet | null;
}

export interface MilmRankingEntry
  extends Pick<MilmPlayer, 'id' | 'name' | 'prize' | 'levelReached' | 'status' | 'totalTime'> {}

/** Równi są tylko ci, których nie rozdzieliło nic, po czym układa się ranking. */
export const milmResult = ({ prize, levelReached, totalTime }: MilmRankingEntry): string =>
  [prize, levelReached, totalTime].join();

/**
 * Players share this one `hidden` array, so it has to be replaced and never pushed to.
 * `lastAnswer` is left out on purpose of the reset: it still holds the previous pick after the
 * next question begins.
 */
const FRESH_QUESTION = {
  answer: null,
  pickedAt: 0,
  locked: false,
  hidden: [],
  audience: null,
  phone: null,
  result: null,
} satisfies Partial<MilmPlayer>;

export const newGame = (phase: 'idle' | 'lobby', answerSeconds = 45): MilmGameState => ({
  active: phase === 'lobby',
  phase,
  level: 0,
  answerSeconds,
  players: [],
  counts: null,
  startedAt: 0,
  set: null,
});

/**
 * `used` gets a new array for each player because `takeLifeline` pushes into it; a shared one
 * would spend the lifeline for the whole room.
 */
export const newPlayer = ({ id, name }: LobbyPlayer): MilmPlayer => ({
  id,
  name,
  ...FRESH_QUESTION,
  status: 'waiting',
  prize: 0,
  levelReached: 0,
  totalTime: 0,
  used: [],
  lastAnswer: null,
  fellAt: 0,
});

export const hasQuestion = (phase: MilmPhase) => ['question', 'answers', 'locked', 'reveal'].includes(phase);
export const isPicking = (phase: MilmPhase) => phase === 'answers' || phase === 'locked';

/**
 * The result is a new array, so callers can change a player's status while looping over it.
 */
export const playing = <P extends { status: MilmStatus }>({ players }: { players: readonly P[] }): P[] =>
  players.filter(({ status }) => status === 'playing');

/**
 * Levels count from 1 and the array from 0. At level 0 the index is -1 and the result is
 * undefined, the same as with no set.
 */
export const questionOf = (game: MilmGameState) => game.set?.questions[game.level - 1];

/**
 * A player without an answer is counted under no index, so the four numbers can add up to less
 * than the number of players.
 */
export const countAnswers = (players: readonly MilmPlayer[]): number[] =>
  ANSWER_INDICES.map((index) => players.filter(({ answer }) => answer === index).length);

/**
 * Prizes, times and used lifelines are not cleared here, so the players should come fresh from
 * `newPlayer`.
 */
export function start(game: MilmGameState, set: PlayedSet): void {
  for (const player of game.players) player.status = 'playing';
  Object.assign(game, { set, level: 1, phase: 'intro' });
}

export function showQuestion(game: MilmGameState): boolean {
  if (game.phase !== 'intro') return false;
  game.phase = 'question';
  return true;
}

export function showAnswers(game: MilmGameState, now: number): boolean {
  if (game.phase !== 'question') return false;
  game.phase = 'answers';
  // The zero point for everybody's answer time. `reopenFor` leaves it alone, so a late pick is
  // still measured from the first showing of the answers.
  game.startedAt = now;
  return true;
}

const canAnswer = (game: MilmGameState, player: MilmPlayer) =>
  game.phase === 'answers' && player.status === 'playing';

/**
 * A pick can be changed until the lock, but `pickedAt` moves with it, so changing one's mind costs
 * time.
 */
export function pickAnswer(game: MilmGameState, player: MilmPlayer, index: number, now: number): boolean {
  if (!canAnswer(game, player) || player.hidden.includes(index)) return false;
  player.answer = index;
  player.pickedAt = now;
  return true;
}

/**
 * The prize won so far stays untouched. Leaving 'playing' is enough to keep the player out of the
 * next lock and reveal, even if he had already picked an answer.
 */
export function walkAway(game: MilmGameState, player: MilmPlayer): boolean {
  if (player.status !== 'playing' || (game.phase !== 'question' && game.phase !== 'answers')) return false;
  player.status = 'walked';
  player.result = 'walked';
  return true;
}

export function takeLifeline(
  game: MilmGameState,
  player: MilmPlayer,
  type: Lifeline,
  chance: Chance,
): boolean {
  const question = questionOf(game);
  if (!question || !canAnswer(game, player) || player.used.includes(type)) return false;
  // Holds the answers hidden before this call, so the audience or the friend asked after
  // fifty-fifty gets to know which ones are gone.
  const asked = { correct: question.correct, hidden: player.hidden };
  player.used.push(type);
  if (type === 'audience') player.audience = audienceVotes(asked, game.level, chance);
  if (type === 'phone') player.phone = phoneHint(asked, game.level, chance);
  if (type === 'fiftyFifty') player.hidden = fiftyFifty(question.correct, chance);
  // The picked answer may have just vanished. Without this the lock would accept an answer the
  // player can no longer choose.
  if (player.hidden.some((index) => index === player.answer)) player.answer = null;
  return true;
}

/**
 * A pick at 9000 after a start at 1000 gives 8000. A pick stamped earlier than the start counts as
 * 0, so it can't lower the total.
 */
const answerTime = ({ startedAt }: MilmGameState, { pickedAt }: MilmPlayer) =>
  Math.max(0, pickedAt - startedAt);

export function goLocked(game: MilmGameState): boolean {
  if (game.phase !== 'answers') return false;
  // Players without an answer stay unlocked and gain no time. `reopenFor` relies on `locked` to
  // know whose time was added.
  for (const player of playing(game).filter(({ answer }) => answer !== null)) {
    player.locked = true;
    player.totalTime += answerTime(game, player);
  }
  game.phase = 'locked';
  return true;
}

/** Komu zgasł ekran, gdy reszta odpowiadała, ten po powrocie wybiera jeszcze, dopóki sala nie zna odpowiedzi. */
export function reopenFor(game: MilmGameState, isBack: (id: string) => boolean): void {
  // Reopening needs someone still playing who has no answer and is back. The locks then come off
  // for everybody, so the others may change their picks too.
  const inPlay = playing(game);
  if (game.phase !== 'locked' || !inPlay.some(({ id, answer }) => answer === null && isBack(id))) return;
  for (const player of inPlay.filter(({ locked }) => locked)) {
    player.locked = false;
    // Takes back exactly what `goLocked` added, because neither timestamp has changed since.
    // Otherwise the next lock would count the same answer twice.
    player.totalTime -= answerTime(game, player);
  }
  game.phase = 'answers';
}

/** Gracze, których liczy bieżące pytanie. */
export const playersInRound = (
  game: MilmGameState,
  isAwaited: (id: string) => boolean,
): readonly MilmPlayer[] =>
  inRound(
    playing(game),
    ({ answer }) => answer !== null,
    ({ id }) => isAwaited(id),
  );

/**
 * The length check matters because `every` is true for an empty list, which would lock a question
 * with nobody in it.
 */
export function lockIfAllPicked(game: MilmGameState, isAwaited: (id: string) => boolean): boolean {
  const players = playersInRound(game, isAwaited);
  return players.length > 0 && players.every(({ answer }) => answer !== null) && goLocked(game);
}

export function reveal(game: MilmGameState, wrongMode: WrongMode): boolean {
  const question = questionOf(game);
  if (game.phase !== 'locked' || !question) return false;
  // Taken once, before `climb` and `fall` change statuses, so the counts and the loop cover the
  // same players.
  const players = playing(game);
  game.counts = countAnswers(players);
  for (const player of players) {
    player.lastAnswer = player.answer;
    if (player.answer === question.correct) climb(player);
    else fall(player, wrongMode, game.level);
  }
  game.phase = 'reveal';
  return true;
}

/**
 * `levelReached` counts rungs won, not questions asked. With 'stay', four right, one wrong and one
 * right leave the player on rung 5 after question 6.
 */
function climb(player: MilmPlayer) {
  player.levelReached++;
  player.prize = milionerzyPrizeForLevel(player.levelReached);
  player.result = 'correct';
  if (player.levelReached < TOP_LEVEL) return;
  player.status = 'millionaire';
  player.result = 'millionaire';
}

/**
 * With 'stay' only the result changes. Otherwise the prize drops first, then 'safe' moves the
 * player down and keeps him playing, while 'end' puts him out with `levelReached` as it was.
 */
function fall(player: MilmPlayer, wrongMode: WrongMode, questionNumber: number) {
  player.result = player.answer === null ? 'timeout' : 'wrong';
  if (wrongMode === 'stay') return;
  // The rung he was playing for, one above the last one won. After eight right answers a miss is
  // judged at rung 9.
  const rung = player.levelReached + 1;
  player.prize = milionerzyFallPrize(rung);
  if (wrongMode === 'safe') {
    player.levelReached = safeRung(rung);
  } else {
    player.status = 'out';
    player.fellAt = questionNumber;
  }
}

export function nextLevel(game: MilmGameState): boolean {
  if (game.phase !== 'reveal') return false;
  // Ends the game after the last question, or earlier when nobody is left in play.
  if (game.level >= TOP_LEVEL || !playing(game).length) return finish(game);
  // Those already out or gone keep their last result and answer, as only the remaining players are
  // reset.
  for (const player of playing(game)) Object.assign(player, FRESH_QUESTION);
  game.level++;
  game.phase = 'question';
  game.counts = null;
  return true;
}

export function finish(game: MilmGameState): boolean {
  if (!game.active) return false;
  // Has to be read before the phase becomes 'final'. Players still in after the last reveal have
  // 'finished'; if the game is closed sooner, they leave as 'walked' with the prize they hold.
  const ending = game.phase === 'reveal' && game.level >= TOP_LEVEL ? 'finished' : 'walked';
  for (const player of playing(game)) {
    player.status = ending;
    player.result = ending;
  }
  game.phase = 'final';
  return true;
}

/**
 * The higher prize goes first, then the higher rung, then the shorter time. `filter` makes a copy,
 * so sorting doesn't disturb the sign-up order in `game.players`, and full ties keep that order.
 */
export const ranking = (game: MilmGameState): MilmRankingEntry[] =>
  game.players
    .filter(({ status }) => status !== 'waiting')
    .sort((a, b) => b.prize - a.prize || b.levelReached - a.levelReached || a.totalTime - b.totalTime)
    .map(({ id, name, prize, levelReached, status, totalTime }) => ({
      id,
      name,
      prize,
      levelReached,
      status,
      totalTime,
    }));
