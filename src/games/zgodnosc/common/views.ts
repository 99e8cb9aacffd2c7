/*
 * Shapes the game state into the payloads that pages draw, without changing it. publicState builds
 * the part shared by all, where the current answers are mere flags outside the reveal phase.
 * adminState adds the queue and the live answers for the host, and personal adds what belongs to
 * one tablet's token. Both spread the shared payload they are given, so it can be computed once
 * per change. tabletView then cuts the personal payload down to what the tablet page draws.
 */
import { withComma } from '../../../core/common/polish.ts';
import { teamOfToken } from '../../../core/common/teams.ts';
import {
  type Couple,
  forBoth,
  hundredths,
  isRole,
  label,
  PRONOUN,
  partnerOf,
  ROLE_NAME,
  type Role,
} from './answers.ts';
import {
  type Bet,
  doneIds,
  isRightBet,
  pendingQuestions,
  roleOf,
  type ZgodnoscHistoryEntry,
  type ZgodnoscPhase,
  type ZgodnoscState,
  type ZgodnoscTeam,
} from './game.ts';
import type { QuestionType, ZgodnoscQuestion } from './questions.ts';

export interface AskedQuestion {
  id: string;
  type: QuestionType;
  q: string;
  opts: string[] | null;
  unit: string;
  tol: number;
}

export interface RevealedAnswer {
  label: string | null;
  person: Role | null;
  personName: string | null;
  none: boolean;
}

export interface ZgodnoscReveal extends Couple<RevealedAnswer> {
  match: boolean;
  /**
   * Present for a numeric question with both answers given, absent otherwise.
   */
  diff?: string;
}

export interface TeamRow extends Omit<ZgodnoscTeam, 'tokens'> {
  online: boolean;
  /** Na jej zakład odkrycie jeszcze czeka. */
  awaited: boolean;
  /**
   * True as soon as the bet is placed, while bet itself stays null until the reveal.
   */
  betDone: boolean;
  bet: Bet | null;
  /**
   * null when there is no revealed bet to judge, which is different from a wrong one.
   */
  ok: boolean | null;
  gain: number;
}

/** To, co rysuje każda strona gry. */
export interface RoundView {
  phase: ZgodnoscPhase;
  names: Couple<string>;
  roleName: Couple<string>;
  question: AskedQuestion | null;
  number: number;
  answered: Couple<boolean>;
  reveal: ZgodnoscReveal | null;
  matches: number;
  asked: number;
  /**
   * Share of matches among the asked questions, rounded: 5 of 7 gives 71. With nothing asked yet
   * it is 0.
   */
  percent: number;
}

export interface ZgodnoscStatePayload extends RoundView {
  now: number;
  /**
   * Counts the whole queue, done questions included; left counts those still to be asked.
   */
  total: number;
  left: number;
  players: Couple<{ joined: boolean; online: boolean }>;
  history: ZgodnoscHistoryEntry[];
  auto: boolean;
  betWait: number;
  betDeadline: number;
  music: boolean;
  teams: TeamRow[];
  /** Od tego miejsca tylko dla prowadzącego. */
  admin?: true;
  order?: string[];
  done?: string[];
  /**
   * Labels of the answers given so far, before the reveal. null when no question is current.
   */
  live?: Couple<string | null> | null;
}

export interface Player {
  role: Role;
  roleName: string;
  name: string;
  partner: string;
  partnerName: string;
  answered: boolean;
  answer: string | null;
}

export interface OwnTeam extends Omit<ZgodnoscTeam, 'tokens'> {
  bet: Bet | null;
}

/**
 * me and team exclude each other: a tablet of the couple gets me, a tablet in a team gets team,
 * and one with neither gets me as null and no team.
 */
interface Personal {
  me: Player | null;
  team?: OwnTeam;
  taken: Couple<boolean>;
}

export interface ZgodnoscMePayload extends ZgodnoscStatePayload, Personal {}

/** Tyle z `ZgodnoscMePayload` czyta nasza strona tabletu. */
export interface TabletView extends RoundView, Personal {
  teams: Pick<TeamRow, 'id' | 'score' | 'ok' | 'gain'>[];
}

export interface Scene {
  game: ZgodnoscState;
  bank: readonly ZgodnoscQuestion[];
  now: number;
  /**
   * Both functions are handed to some() as they are, so they must work without this and ignore the
   * extra arguments.
   */
  tablets: { isOnline(token: string): boolean; isAwaited(token: string): boolean };
}

/**
 * Returning null outside the reveal phase is what keeps the answers out of the shared payload
 * while the question is open.
 */
function revealData({ current, answers, names, match, phase }: ZgodnoscState): ZgodnoscReveal | null {
  if (phase !== 'reveal' || !current) return null;
  const sides = forBoth((role) => {
    const answer = answers[role];
    // Set when the answer names one of the couple; a number or a choice leaves it null and has
    // just a label.
    const person = isRole(answer) ? answer : null;
    return {
      label: label(current, role, answer),
      person,
      personName: person && names[person],
      none: answer === null,
    };
  });
  // Both answers must exist, because Number(null) is 0 and would pass for a real difference. The
  // value below is computed for other kinds too, but spreading false adds nothing to the result.
  const measured = current.type === 'liczba' && !sides.groom.none && !sides.bride.none;
  const diff = withComma(hundredths(Math.abs(Number(answers.groom) - Number(answers.bride))));
  return { match: match === true, ...sides, ...(measured && { diff }) };
}

/**
 * Leaves out the tokens, so no page learns which tablets belong to a team. The bet and the gain
 * stay hidden until the reveal.
 */
function teamRow({ game, tablets }: Scene, { tokens, ...team }: ZgodnoscTeam): TeamRow {
  const revealed = game.phase === 'reveal';
  // false and undefined both end as null, so the field has one value for nothing to show.
  const bet = (revealed && game.bets[team.id]) || null;
  return {
    ...team,
    online: tokens.some(tablets.isOnline),
    awaited: tokens.some(tablets.isAwaited),
    betDone: game.bets[team.id] !== undefined,
    bet,
    ok: bet && isRightBet(bet, game.match),
    gain: (revealed && game.lastGain[team.id]) || 0,
  };
}

/**
 * Leaves out cat and def and fills the optional fields, so pages needn't handle missing ones.
 */
function askedQuestion({ id, type, q, opts, unit = '', tol = 0 }: ZgodnoscQuestion): AskedQuestion {
  return { id, type, q, opts: opts ?? null, unit, tol };
}

/**
 * With 3 questions asked, the open one is number 4; in other phases the count itself is the
 * number.
 */
export const questionNumber = ({ asked, phase }: ZgodnoscState): number =>
  phase === 'question' ? asked + 1 : asked;

export function publicState(scene: Scene): ZgodnoscStatePayload {
  // The shared history is cut to 8 entries, or 60 in the final phase, as it is sent again with
  // each state.
  const { game, bank, now, tablets } = scene;
  const { phase, names, matches, asked, auto, betWait, betDeadline, music } = game;
  return {
    now,
    phase,
    names,
    roleName: ROLE_NAME,
    question: game.current && askedQuestion(game.current),
    number: questionNumber(game),
    total: game.order.length,
    left: pendingQuestions(game, bank).length,
    answered: forBoth((role) => game.answers[role] !== null),
    reveal: revealData(game),
    matches,
    asked,
    percent: asked > 0 ? Math.round((100 * matches) / asked) : 0,
    players: forBoth((role) => {
      const holder = game.players[role];
      // A seat can be joined but not online: the role stays with its token while the tablet is
      // away.
      return { joined: holder !== null, online: holder !== null && tablets.isOnline(holder.token) };
    }),
    history: game.history.slice(phase === 'final' ? -60 : -8),
    auto,
    betWait,
    betDeadline,
    music,
    teams: game.teams.map((team) => teamRow(scene, team)),
  };
}

/**
 * Replaces the short shared history with up to 200 entries. The result carries unrevealed answers
 * and must go to hosts alone.
 */
export function adminState(game: ZgodnoscState, shared: ZgodnoscStatePayload): ZgodnoscStatePayload {
  const { current, answers, order, history } = game;
  const live = current && forBoth((role) => label(current, role, answers[role]));
  return { ...shared, admin: true, order, done: doneIds(game), live, history: history.slice(-200) };
}

/**
 * The answer is the player's own, so it can be shown before the reveal; of the partner only the
 * name is included.
 */
function player({ names, answers, current }: ZgodnoscState, role: Role): Player {
  return {
    role,
    roleName: ROLE_NAME[role],
    name: names[role],
    partner: PRONOUN[partnerOf(role)],
    partnerName: names[partnerOf(role)],
    answered: answers[role] !== null,
    answer: current && label(current, role, answers[role]),
  };
}

/**
 * A role is looked up before a team, so a token holding a role is treated as a player. An unknown
 * token gets the shared state with me as null.
 */
export function personal(
  game: ZgodnoscState,
  shared: ZgodnoscStatePayload,
  token: string,
): ZgodnoscMePayload {
  const taken = forBoth((role) => game.players[role] !== null);
  const role = roleOf(game, token);
  if (role) return { ...shared, me: player(game, role), taken };
  const team = teamOfToken(game.teams, token);
  if (!team) return { ...shared, me: null, taken };
  const { id, name, color, score } = team;
  // The bet is read straight from the game, so a team sees its own bet at once, unlike in the
  // shared teams list.
  return { ...shared, me: null, team: { id, name, color, score, bet: game.bets[id] ?? null }, taken };
}

/** Cudze drużyny są tabletowi potrzebne dopiero do policzenia miejsca. */
export function tabletView(full: ZgodnoscMePayload): TabletView {
  // Fields are picked by name, so one added to the full payload doesn't reach tablets until it is
  // listed here too.
  const {
    phase,
    names,
    roleName,
    question,
    number,
    answered,
    reveal,
    matches,
    asked,
    percent,
    me,
    team,
    taken,
  } = full;
  // A team's tablet gets its own row during play and all rows in the final; without a team the
  // list is empty. With 40 teams that means one row in a message instead of 40.
  const teams = (team ? full.teams : [])
    .filter(({ id }) => phase === 'final' || id === team?.id)
    .map(({ id, score, ok, gain }) => ({ id, score, ok, gain }));
  return {
    phase,
    names,
    roleName,
    question,
    number,
    answered,
    reveal,
    matches,
    asked,
    percent,
    me,
    team,
    taken,
    teams,
  };
}

/** Po tym kluczu poznaje się odpowiedź spóźnioną o całe pytanie. */
export const questionKey = (question: { id: string } | null, number: number): string =>
  question ? `${question.id}|${number}` : '';

/**
 * Makes sense for rows built in the reveal phase. Earlier bet is null, so a team that has already
 * bet also reads 'bez typu'.
 */
export function betVerdict({ bet, ok }: TeamRow): string {
  if (!bet) return 'bez typu';
  return `${bet === 'same' ? 'zgodni' : 'różne'} ${ok ? '✓' : '✗'}`;
}

/**
 * Thresholds are tried from the top and include their lower bound: 70 gives 'Bratnie dusze', 69
 * 'Zgrany duet'.
 */
export function verdictFinal(percent: number): [title: string, line: string] {
  if (percent >= 90) return ['Para idealna', 'Czytacie sobie w myślach'];
  if (percent >= 70) return ['Bratnie dusze', 'Znacie się jak mało kto'];
  if (percent >= 50) return ['Zgrany duet', 'Reszty dowiecie się w małżeństwie'];
  if (percent >= 30)
    return ['Przeciwieństwa się przyciągają', 'Na szczęście macie całe życie, żeby się poznać'];
  return ['Pełni niespodzianek', 'Nuda Wam nie grozi!'];
}
