/*
 * Turns one couple's game state into two messages: a public one for everybody and a personal one
 * for a single spouse. Both start from the same shared part, which compares the answers only in
 * the reveal phase. The public view adds the time and history, the personal one the spouse's own
 * answer and prize.
 */
import {
  type ByRole,
  byRole,
  type CouplePick,
  compare,
  type OnoGameState,
  type OnoReveal,
  PARTNER,
  questionOf,
  ROLE_NAME,
  type Role,
} from './couple.ts';
import type { JoinCode } from './join-code.ts';
import { MILIONERZY_LADDER_PL12, milionerzyPrizeForLevel } from './ladder.ts';

interface OnoSharedState extends Pick<OnoGameState, 'active' | 'phase'> {
  question: string | null;
  number: number;
  level: number;
  reveal: OnoReveal | null;
}

export type OnoPlayers = ByRole<{ name: string; online: boolean } | null>;

export interface OnoPublicState
  extends OnoSharedState,
    JoinCode,
    Pick<OnoGameState, 'title' | 'lifeline' | 'history'> {
  poolSize: number;
  ladder: readonly number[];
  now: number;
  answered: ByRole<boolean>;
  /**
   * Filled in the question phase only; afterwards `reveal` carries the answers, already translated
   * to persons.
   */
  picks: OnoGameState['answers'] | null;
  players: OnoPlayers;
}

export interface OnoPersonalState extends OnoSharedState {
  role: Role;
  roleName: string;
  partner: string;
  name: string;
  myAnswer: CouplePick | null;
  prize: number;
}

export interface OnoLobbyInfo {
  open: boolean;
  active: boolean;
  taken: ByRole<boolean>;
}

const sharedState = (game: OnoGameState): OnoSharedState => ({
  active: game.active,
  phase: game.phase,
  question: questionOf(game),
  number: game.asked,
  level: game.matches,
  reveal: game.phase === 'reveal' ? compare(game.answers) : null,
});

/**
 * `answered` tells just who has picked. History is cut to the latest 40 entries, while the game
 * keeps them all.
 */
export const publicState = (
  game: OnoGameState,
  players: OnoPlayers,
  code: JoinCode,
  now: number,
): OnoPublicState => ({
  ...sharedState(game),
  ...code,
  title: game.title,
  poolSize: game.pool.length,
  ladder: MILIONERZY_LADDER_PL12,
  now,
  answered: byRole((role) => game.answers[role] !== null),
  picks: game.phase === 'question' ? game.answers : null,
  players,
  lifeline: game.lifeline,
  history: game.history.slice(-40),
});

/**
 * The prize follows from the number of matches, so with none it is 0.
 */
export const personalState = (game: OnoGameState, role: Role, name: string): OnoPersonalState => ({
  ...sharedState(game),
  role,
  roleName: ROLE_NAME[role],
  partner: PARTNER[role],
  name,
  myAnswer: game.answers[role],
  prize: milionerzyPrizeForLevel(game.matches),
});
