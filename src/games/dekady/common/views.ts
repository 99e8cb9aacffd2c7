/*
 * Builds from the one game state what each kind of page is shown. `publicState` comes first, and
 * `adminState` and `personal` each extend that same snapshot, so its shared fields agree between
 * them. Before the reveal the public part says who has answered, but not what they chose or what
 * is correct. The admin view adds the current pair and live answers in any phase, and the personal
 * view adds the team's own choice.
 */
import { teamOfToken } from '../../../core/common/teams.ts';
import type { MusicGame } from '../../../music/common/studio.ts';
import { currentPair, type DekadyPhase, type DekadyState, type DekadyTeam, teamsInRound } from './game.ts';
import { buildPairs, nameOf } from './pairs.ts';

/**
 * Tokens tie a tablet to its team, so rows carry only their number.
 */
export interface TeamRow extends Omit<DekadyTeam, 'tokens'> {
  tablets: number;
  /** Bieżące pytanie ją liczy: odpowiedziała albo na nią czeka. */
  inRound: boolean;
  answered: boolean;
  answer: string | null;
  /**
   * Null means no answer to judge: either the reveal has not come or the team did not answer.
   */
  ok: boolean | null;
  gain: number;
  fast: boolean;
}

export interface DekadyPublicState {
  /**
   * Taken from the same clock as `deadline`, so a page can compare the two without relying on its
   * own clock.
   */
  now: number;
  phase: DekadyPhase;
  index: number;
  total: number;
  gameName: string;
  after: number;
  music: boolean;
  deadline: number;
  auto: boolean;
  fastBonus: boolean;
  options: string[];
  round: number;
  teams: TeamRow[];
  correct: string | null;
  songTitle: string | null;
}

interface PairRow {
  q: string;
  a: string;
  label: string;
}

export interface DekadyAdminState extends DekadyPublicState {
  /**
   * Sets the admin view apart from the public one in `PanelState`, where the admin fields are
   * optional.
   */
  admin: true;
  gameId: string | null;
  pairs: (PairRow & { i: number })[];
  current: PairRow | null;
  liveAnswers: { id: string; label: string | null }[];
}

/** Panel bez klucza dostaje sam stan publiczny. */
export type PanelState = DekadyPublicState & Partial<DekadyAdminState>;

export interface DekadyMePayload extends DekadyPublicState {
  me: (Omit<DekadyTeam, 'tokens'> & { answer: string | null }) | null;
}

export interface DekadyGamesList {
  current: string | null;
  games: { id: string; name: string; icon: string; pairs: number; tracks: number; decades: boolean }[];
}

export interface DekadyAudioPayload {
  url: string;
  kind: 'question' | 'answer';
  title: string;
  round: number;
}

/**
 * With three pairs, index 3 is the end. A game without pairs does not count as finished.
 */
export const isFinished = ({ total, index }: DekadyPublicState): boolean => total > 0 && index >= total;

/**
 * Times are in milliseconds and the result in seconds: a deadline of 12000 seen at 9500 gives 2.5.
 * The result is also 0 before the countdown starts, so 0 alone does not mean that time is up.
 */
export const secondsLeft = ({ phase, deadline }: DekadyPublicState, serverNow: number): number =>
  phase === 'question' && deadline ? Math.max(0, deadline - serverNow) / 1000 : 0;

const answerOf = ({ answers }: DekadyState, id: string) => answers.get(id)?.label ?? null;

/**
 * `answered` is filled in during the question, while the label, the verdict, the gain and the
 * bonus wait for the reveal. `tokens` is taken out before the spread so that it cannot slip into
 * the row.
 */
function teamRow(game: DekadyState, { tokens, ...team }: DekadyTeam, inRound: boolean): TeamRow {
  const revealed = game.phase === 'reveal';
  const answer = revealed ? answerOf(game, team.id) : null;
  return {
    ...team,
    tablets: tokens.length,
    inRound,
    answered: game.answers.has(team.id),
    answer,
    ok: answer === null ? null : answer === game.open?.pair.label,
    gain: (revealed && game.lastGain.get(team.id)) || 0,
    fast: revealed && game.fastId === team.id,
  };
}

export function publicState(
  game: DekadyState,
  now: number,
  isAwaited: (token: string) => boolean,
): DekadyPublicState {
  const playing = teamsInRound(game, isAwaited);
  const { phase, index, gameName, after, music, deadline, auto, fastBonus, round } = game;
  // Gates both the label and the song title below. Any other phase leaves it undefined and both
  // fields null.
  const revealed = phase === 'reveal' ? game.open?.pair : undefined;
  return {
    ...{ now, phase, index, gameName, after, music, deadline, auto, fastBonus, round },
    total: game.pairs.length,
    options: game.open?.options ?? game.options,
    teams: game.teams.map((team) => teamRow(game, team, playing.includes(team))),
    correct: revealed?.label ?? null,
    songTitle: revealed ? nameOf(revealed.q) : null,
  };
}

/**
 * Contains the answers, so it must go only to the host's panel. Between questions `current` shows
 * the pair at `index`, and it is null before the first and after the last.
 */
export function adminState(game: DekadyState, shared: DekadyPublicState): DekadyAdminState {
  const pair = currentPair(game);
  return {
    ...shared,
    admin: true,
    gameId: game.gameId,
    pairs: game.pairs.map(({ q, a, label }, i) => ({
      i,
      q: nameOf(q) || `Fragment ${i + 1}`,
      a: nameOf(a),
      label,
    })),
    current: pair ? { q: nameOf(pair.q), a: nameOf(pair.a), label: pair.label } : null,
    liveAnswers: game.teams.map(({ id }) => ({ id, label: answerOf(game, id) })),
  };
}

/**
 * A team sees its own answer before the reveal, so the tablet can show what was chosen. Fields are
 * picked by name to leave the tokens out, and a tablet without a team gets `me: null`.
 */
export function personal(
  game: DekadyState,
  shared: DekadyPublicState,
  token: string | undefined,
): DekadyMePayload {
  const team = teamOfToken(game.teams, token);
  if (!team) return { ...shared, me: null };
  const { id, name, color, score } = team;
  return { ...shared, me: { id, name, color, score, answer: answerOf(game, id) } };
}

export const gamesList = ({ gameId }: DekadyState, games: readonly MusicGame[]): DekadyGamesList => ({
  current: gameId,
  games: games.map(({ id, name, icon, tracks }) => {
    // Uses the same pairing as a real load, so a game listed with 0 pairs is one that `takePairs`
    // would refuse.
    const pairs = buildPairs(tracks);
    const decades = pairs.some(({ year }) => year !== null);
    return { id, name, icon, pairs: pairs.length, tracks: tracks.length, decades };
  }),
});

/** Sama nazwa nie wystarcza: wbudowane „Dekady PL 1” to melodie bez żadnej dekady. */
export function likelyGame({ games, current }: DekadyGamesList): string {
  const loaded = games.find(({ id }) => id === current);
  const named = games.filter(({ name }) => /dekad/i.test(name));
  // Order of preference: the loaded game, a name with „dekad” that has real decades, any such
  // name, a game with pairs, then the first on the list. An empty list gives an empty string.
  const likely = named.find(({ decades }) => decades) ?? named[0] ?? games.find(({ pairs }) => pairs > 0);
  return (loaded ?? likely ?? games[0])?.id ?? '';
}
