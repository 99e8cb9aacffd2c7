/*
 * Holds the rules of the couple's test as functions over one state object, which the actions
 * change in place. A round runs from `ask`, through answers and bets, to `reveal`, which settles
 * the points and writes the history; `finish` closes the game and `openLobby` clears the score for
 * another. The queue in `order` keeps only question ids, and the questions are looked up in the
 * bank. A tablet is either one of the couple or in a team, which `takeRole` and `joinTeam` enforce
 * together.
 */
import { readNumber, type UnknownRecord } from '../../../core/common/read.ts';
import {
  cleanText,
  LONGEST_TEAM_NAME,
  leaveTeams,
  MOST_TEAMS,
  NO_ROOM_FOR_TEAM,
  type TableTeam,
  teamNamed,
  teamOfToken,
} from '../../../core/common/teams.ts';
import {
  type Answer,
  type Couple,
  forBoth,
  isMatch,
  label,
  partnerOf,
  ROLE_NAME,
  ROLES,
  type Role,
} from './answers.ts';
import type { QuestionType, ZgodnoscQuestion } from './questions.ts';

export const GAME_TITLE = 'Test zgodności';
export const TEAM_COLORS = [
  '#f5b041',
  '#5dade2',
  '#58d68d',
  '#af7ac5',
  '#ec7063',
  '#48c9b0',
  '#f0b27a',
  '#85c1e9',
] as const;
export const BET_WAIT = [0, 10, 15, 20, 30];
export const LONGEST_NAME = 24;
const BET_POINTS = 1;

export type ZgodnoscPhase = 'idle' | 'lobby' | 'question' | 'reveal' | 'final';
export type Bet = 'same' | 'diff';
export type ZgodnoscTeam = TableTeam;

/**
 * The two roles hold the worded answers, or null where a person gave none.
 */
export interface ZgodnoscHistoryEntry extends Couple<string | null> {
  id: string;
  q: string;
  type: QuestionType;
  match: boolean;
}

export interface ZgodnoscState {
  phase: ZgodnoscPhase;
  names: Couple<string>;
  order: string[];
  idx: number;
  current: ZgodnoscQuestion | null;
  answers: Couple<Answer>;
  match: boolean | null;
  matches: number;
  asked: number;
  history: ZgodnoscHistoryEntry[];
  auto: boolean;
  /** Rola należy do żetonu, więc przeżywa uśpienie tabletu. */
  players: Couple<{ token: string } | null>;
  teams: ZgodnoscTeam[];
  bets: Record<string, Bet>;
  /**
   * Points from the latest reveal by team id; teams that gained nothing are absent.
   */
  lastGain: Record<string, number>;
  /**
   * Only grows, so the id of a dropped team is never given to another one.
   */
  nextTeam: number;
  betWait: number;
  betDeadline: number;
  music: boolean;
}

/**
 * A function and not a constant, so that each round gets its own objects and does not write into
 * those of the round before.
 */
const blankRound = () => ({
  answers: forBoth(() => null),
  match: null,
  bets: {},
  lastGain: {},
  betDeadline: 0,
});
const blankScore = () => ({ ...blankRound(), idx: -1, current: null, matches: 0, asked: 0, history: [] });

/**
 * The names are copied, so changing them in the state leaves `ROLE_NAME` intact.
 */
export const freshState = (order: string[]): ZgodnoscState => ({
  ...blankScore(),
  phase: 'idle',
  names: { ...ROLE_NAME },
  order,
  auto: true,
  players: forBoth(() => null),
  teams: [],
  nextTeam: 1,
  betWait: 15,
  music: true,
});

export const isBet = (value: unknown): value is Bet => value === 'same' || value === 'diff';
/**
 * While `match` is null neither bet is right, since the comparison gives true or false.
 */
export const isRightBet = (bet: Bet, match: boolean | null): boolean => (bet === 'same') === match;
export const bothAnswered = ({ answers }: ZgodnoscState): boolean =>
  ROLES.every((role) => answers[role] !== null);

/**
 * Without the check for undefined, a missing token would equal the missing token of an empty seat
 * and be given that role.
 */
export const roleOf = ({ players }: ZgodnoscState, token: string | undefined): Role | undefined =>
  ROLES.find((role) => token !== undefined && players[role]?.token === token);

export const cleanNames = (names: UnknownRecord): Couple<string> =>
  forBoth((role) => cleanText(names[role], LONGEST_NAME) || ROLE_NAME[role]);

/**
 * Values of the wrong type are ignored. A wait of 12 is not in the list and keeps the old one,
 * while 0 is accepted because `??` replaces only a missing value.
 */
export function configure(game: ZgodnoscState, { auto, betWait, music }: UnknownRecord): void {
  if (typeof auto === 'boolean') game.auto = auto;
  if (typeof music === 'boolean') game.music = music;
  game.betWait = BET_WAIT.find((seconds) => seconds === readNumber(betWait)) ?? game.betWait;
}

/**
 * The open question counts as done from the moment it is asked. After the reveal it is in the
 * history as well, so the set removes the repetition.
 */
export function doneIds({ history, current, phase }: ZgodnoscState): string[] {
  const open = current && (phase === 'question' || phase === 'reveal') ? [current.id] : [];
  return [...new Set([...history.map(({ id }) => id), ...open])];
}

/**
 * Follows the order of the queue; an id that is no longer in the bank is skipped.
 */
export function pendingQuestions(game: ZgodnoscState, bank: readonly ZgodnoscQuestion[]): ZgodnoscQuestion[] {
  const done = doneIds(game);
  return game.order.flatMap((id) => (done.includes(id) ? [] : (bank.find((each) => each.id === id) ?? [])));
}

/**
 * Zadane pytania zostają na początku kolejki, cokolwiek wybrał prowadzący. `seen` to kolejka, którą miał przed sobą:
 * to, co zmieniło się w niej od tamtej chwili, zostaje zmienione.
 */
export function select(game: ZgodnoscState, ids: readonly string[], seen = game.order): void {
  // With the queue a, b, c, d, where a is done, a host who saw a, b, c and sends c, b gets a, c,
  // b, d: the unseen d is kept at the end. An id that was seen but has since left the queue is not
  // brought back.
  const { order } = game;
  const done = doneIds(game);
  const asked = order.filter((id) => done.includes(id));
  const wanted = ids.filter((id) => !done.includes(id) && (order.includes(id) || !seen.includes(id)));
  const added = order.filter((id) => !seen.includes(id));
  game.order = [...new Set([...asked, ...wanted, ...added])];
}

/**
 * Teams, players, names and the queue stay; only the progress and the points start again.
 */
export function openLobby(game: ZgodnoscState): void {
  Object.assign(game, blankScore(), { phase: 'lobby' });
  for (const team of game.teams) team.score = 0;
}

/**
 * Clears the answers, bets and result of the last round but leaves the score and history.
 */
export function ask(game: ZgodnoscState, question: ZgodnoscQuestion): void {
  Object.assign(game, blankRound(), { phase: 'question', current: question });
}

export function finish(game: ZgodnoscState): void {
  Object.assign(game, { phase: 'final', current: null, betDeadline: 0 });
}

export function reveal(game: ZgodnoscState): void {
  const { current, answers } = game;
  // After the first call the phase is 'reveal', so a repeated one changes nothing and no points
  // are given twice.
  if (game.phase !== 'question' || !current) return;
  const match = isMatch(current, answers);
  // The answers are stored as words, so the history stays readable after the question itself is
  // changed.
  const labels = forBoth((role) => label(current, role, answers[role]));
  game.history.push({ id: current.id, q: current.q, type: current.type, ...labels, match });
  // `lastGain` has to be emptied before the loop below fills it with this round's winners.
  Object.assign(game, { phase: 'reveal', match, lastGain: {}, betDeadline: 0 });
  game.asked++;
  if (match) game.matches++;
  for (const team of game.teams) {
    const bet = game.bets[team.id];
    if (!bet || !isRightBet(bet, match)) continue;
    team.score += BET_POINTS;
    game.lastGain[team.id] = BET_POINTS;
  }
}

/**
 * A team without tablets stays as long as it has points, so its result is not lost.
 */
function dropEmptyTeams(game: ZgodnoscState) {
  game.teams = game.teams.filter(({ tokens, score }) => tokens.length > 0 || score > 0);
}

/**
 * Replaces whoever held the role. The same tablet gives up the other role and its team first, so
 * it never counts twice.
 */
export function takeRole(game: ZgodnoscState, role: Role, token: string): void {
  if (game.players[partnerOf(role)]?.token === token) game.players[partnerOf(role)] = null;
  game.players[role] = { token };
  leaveTeams(game.teams, token);
  dropEmptyTeams(game);
}

const MOST_TEAM_TABLETS = 50;

/** Oddaje powód odmowy. Druga osoba z tą samą nazwą dosiada się do drużyny. */
export function joinTeam(game: ZgodnoscState, token: string, givenName: unknown): string | undefined {
  const name = cleanText(givenName, LONGEST_TEAM_NAME);
  if (!name) return 'Wpisz nazwę drużyny';
  // A tablet of the couple is refused, so it cannot bet on its own answers.
  if (roleOf(game, token)) return 'Ten tablet jest tabletem Pary — najpierw „Zmień osobę”.';
  const own = teamOfToken(game.teams, token);
  const named = teamNamed(game.teams, name);
  if (named && named !== own) {
    // The limit is checked before the tablet leaves its old team, so a refusal changes nothing.
    if (named.tokens.length >= MOST_TEAM_TABLETS) return 'W tej drużynie jest już komplet tabletów';
    leaveTeams(game.teams, token);
    named.tokens.push(token);
  } else if (own) {
    // A free name, or the team's own name again, renames the whole team and keeps its id, colour
    // and points.
    own.name = name;
  } else {
    if (game.teams.length >= MOST_TEAMS) return NO_ROOM_FOR_TEAM;
    // Colours repeat after eight: a count of 8 teams leads back to the first colour.
    const color = TEAM_COLORS[game.teams.length % TEAM_COLORS.length] ?? TEAM_COLORS[0];
    game.teams.push({ id: `t${game.nextTeam++}`, name, color, score: 0, tokens: [token] });
  }
  // The team that the tablet has just left may now be empty; it goes only if it has no points.
  dropEmptyTeams(game);
  return undefined;
}
