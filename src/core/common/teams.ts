import { listOf, readNumber, recordsOf, textOf } from './read.ts';

export const LONGEST_TEAM_NAME = 20;
/** Więcej niż gości na sali; bez granicy jeden skrypt dopisywałby drużyny, aż stan gry zatka Wi-Fi. */
export const MOST_TEAMS = 250;
export const NO_ROOM_FOR_TEAM = 'Jest już komplet drużyn';

/** Drużyna przy stoliku; gra dla niej każdy tablet z jej żetonem. */
export interface TableTeam {
  id: string;
  name: string;
  color: string;
  score: number;
  tokens: string[];
}

export interface TeamEntry {
  name: string;
  /** Drużyna powiedziała, że to ona grała pod tą nazwą. */
  isBack?: boolean;
}

export const cleanText = (value: unknown, longest: number): string =>
  textOf(value).replace(/\s+/g, ' ').trim().slice(0, longest).trim();

export const teamOfToken = (teams: readonly TableTeam[], token: string | undefined): TableTeam | undefined =>
  token === undefined ? undefined : teams.find(({ tokens }) => tokens.includes(token));

export const teamNamed = (teams: readonly TableTeam[], name: string): TableTeam | undefined =>
  teams.find((team) => team.name.toLowerCase() === name.toLowerCase());

export function leaveTeams(teams: readonly TableTeam[], token: string): void {
  for (const team of teams) team.tokens = team.tokens.filter((each) => each !== token);
}

/** Przy remisie zostaje kolejność z listy. */
export const byScore = <T extends { score: number }>(teams: readonly T[]): T[] =>
  [...teams].sort((a, b) => b.score - a.score);

/** Drużyny z pliku stanu. */
export function readTeams(saved: unknown, fallbackColor: string): TableTeam[] {
  return recordsOf(saved).map(({ id, name, color, score, tokens }) => ({
    id: textOf(id),
    name: cleanText(name, LONGEST_TEAM_NAME) || 'Drużyna',
    color: textOf(color) || fallbackColor,
    score: Math.max(0, readNumber(score) ?? 0),
    tokens: listOf(tokens).map(textOf),
  }));
}
