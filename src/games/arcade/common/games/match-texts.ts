/*
 * Builds the result and action texts shared by the duel games. With two players the sides have
 * team names; otherwise side 0 is addressed as you and side 1 is the computer, which also changes
 * the verb form.
 */
import { type Pair, type Side, SOLO_NAMES, TEAM_NAMES } from '../kit/sides.ts';

export const sideName = (side: Side, two: boolean): string => (two ? TEAM_NAMES : SOLO_NAMES)[side];

/**
 * Undefined stands for a tie, so compare with undefined: side 0 is falsy.
 */
export function leaderOf([blue, red]: Pair<number>): Side | undefined {
  if (blue === red) return undefined;
  return blue > red ? 0 : 1;
}

/** Czasownik w formie dla drużyny, dla gracza i dla komputera. */
type Verb = readonly [teams: string, you: string, computer: string];

/** „STRZELAJĄ NIEBIESCY”, ale „STRZELASZ” i „STRZELA KOMPUTER”. */
export function deed([teams, you, computer]: Verb, side: Side, two: boolean): string {
  if (!two && side === 0) return you;
  return `${two ? teams : computer} ${sideName(side, two).toUpperCase()}`;
}

export function verdict(points: Pair<number>, two: boolean): string {
  const winner = leaderOf(points);
  // The larger number comes first whoever won.
  const result = `${Math.max(...points)} : ${Math.min(...points)}`;
  if (winner === undefined) return `REMIS ${result}`;
  if (two) return `${TEAM_NAMES[winner].toUpperCase()} WYGRYWAJĄ ${result}`;
  return `${winner === 0 ? 'WYGRYWASZ' : 'KOMPUTER WYGRYWA'} ${result}`;
}
