import type { LeaderboardEntry } from '../../../common/state.ts';

/** Miejsce (od zera) każdego nicka na liście. */
export type Places = ReadonlyMap<string, number>;

export const placesOf = (leaderboard: readonly LeaderboardEntry[]): Places =>
  new Map(leaderboard.map(({ nick }, place) => [nick, place]));

/** O ile miejsc w górę od poprzedniej listy; kogo na niej nie było, ten nie ma z czym się równać. */
export function climb(nick: string, before: Places | null, now: Places): number | undefined {
  const old = before?.get(nick);
  const place = now.get(nick);
  return old === undefined || place === undefined ? undefined : old - place;
}

export const climbText = (places: number): string =>
  places > 0 ? `▲${places}` : places < 0 ? `▼${-places}` : '–';

export interface RowMove {
  nick: string;
  /** Wiersze w dół, z których rusza; ujemne: rusza z góry. */
  from: number;
  startsAt: number;
}

export const ANIM_MS = 900;
export const STEP_MS = 1000;
const REST_MS = 350;

/** Wiersze ruszają jeden po drugim, od góry nowej listy, więc oko nadąża za każdym. */
export function rowMoves(before: Places, now: Places): RowMove[] {
  return [...now.keys()]
    .map((nick) => ({ nick, from: climb(nick, before, now) ?? 0 }))
    .filter(({ from }) => from !== 0)
    .map((move, turn) => ({ ...move, startsAt: turn * STEP_MS }));
}

/** Kiedy wszystko już stoi i można pokazać strzałki. */
export const movesEnd = (moves: readonly RowMove[]): number =>
  Math.max(0, moves.length - 1) * STEP_MS + ANIM_MS + REST_MS;
