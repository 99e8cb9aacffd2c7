/*
 * Turns game states into the rows of the ranking list and the podium. updateRanking takes the
 * previous Ranking and returns the next without changing the old one, so the caller must keep the
 * result and pass it back, or the arrows lose their baseline. Team and player rows share one
 * shape, which lets renderRanking draw both. The player baseline is carried through team mode, so
 * the next player ranking is compared with the last one shown before the match.
 */
import { html, nothing } from 'lit';
import { sharedPlaces } from '../../../core/common/places.ts';
import { points } from '../../../games/quiz/common/figures.ts';
import type { LeaderboardEntry, QuizTeams, UpdateStatePayload } from '../../../games/quiz/common/state.ts';
import type { GameState } from './panel.ts';

export interface Ranking {
  readonly teams: boolean;
  /** `null`, dopóki serwer nic nie powiedział. */
  readonly rows: readonly RankRow[] | null;
  /** Miejsca nicków z pokazanego rankingu: z nimi porównują się strzałki następnego. */
  readonly adminLbPrev: ReadonlyMap<string, number> | null;
}

export interface RankRow {
  name: string;
  score: number;
  /** O ile miejsc w górę od poprzedniego rankingu. */
  climb: number;
}

export const noRanking: Ranking = { teams: false, rows: null, adminLbPrev: null };

export const teamName = (teams: QuizTeams, letter: keyof QuizTeams): string =>
  teams[letter]?.name || `Drużyna ${letter}`;

/** Wynik drużyny zmienia się z każdą odpowiedzią, ranking graczy tylko na polecenie. */
export function updateRanking(
  ranking: Ranking,
  { type, teamBattleMode, teams, leaderboard }: GameState,
): Ranking {
  if (teamBattleMode && teams) {
    // With either team absent the earlier rows stay, so half a match is not shown.
    const rows = teams.A && teams.B ? teamRows(teams) : ranking.rows;
    return { ...ranking, teams: true, rows };
  }
  // A message without a leaderboard is no news about players: rows and baseline both stay.
  if (!leaderboard) return { ...ranking, teams: false };
  // Pusta lista poza pokazem rankingu znaczy tylko, że nikt go jeszcze nie policzył.
  if (leaderboard.length === 0 && type !== 'LEADERBOARD') return noRanking;
  // Rebuilding the rows here would compare the ranking with itself and turn every arrow into 0.
  if (ranking.adminLbPrev && isShown(ranking.rows, leaderboard)) return { ...ranking, teams: false };
  // The rows read the old map before the new one takes its place in the result.
  return {
    teams: false,
    rows: leaderboard.map((entry, row) => playerRow(entry, row, ranking.adminLbPrev)),
    adminLbPrev: new Map(leaderboard.map(({ nick }, row) => [nick, row])),
  };
}

/** Ten sam ranking przychodzi z każdym następnym stanem, a strzałki mają zostać do nowego. */
const isShown = (rows: Ranking['rows'], leaderboard: readonly LeaderboardEntry[]) =>
  rows?.length === leaderboard.length &&
  rows.every(({ name, score }, row) => name === leaderboard[row]?.nick && score === leaderboard[row]?.score);

/**
 * The sort is stable, so on equal scores A keeps its place before B. Teams get no arrows, hence
 * the constant climb of 0.
 */
const teamRows = (teams: QuizTeams): RankRow[] =>
  (['A', 'B'] as const)
    .map((letter) => ({ name: teamName(teams, letter), score: teams[letter].score ?? 0, climb: 0 }))
    .sort((one, other) => other.score - one.score);

/**
 * Row 3 before and row 1 now give 3 - 1 = 2. A nick missing from the map, or no map at all, falls
 * back to the current row and gives 0.
 */
const playerRow = (
  { nick, score }: LeaderboardEntry,
  row: number,
  before: Ranking['adminLbPrev'],
): RankRow => ({ name: nick || '—', score: score ?? 0, climb: (before?.get(nick) ?? row) - row });

export function renderRanking({ rows }: Ranking) {
  // Null means nothing has been received yet, which needs a different hint from a ranking that
  // came back empty.
  if (!rows) return html`<li class="muted">Kliknij „🏆 Ranking”, aby zobaczyć listę.</li>`;
  if (rows.length === 0) return html`<li class="muted">Brak graczy z punktami.</li>`;
  const places = sharedPlaces(rows, ({ score }) => score);
  return rows.map(
    ({ name, score, climb }, row) => html`
      <li>
        <span class="grow">${places[row]}. ${name} ${arrow(climb)}</span>
        <b class="figure">${points(score)}</b>
      </li>`,
  );
}

const arrow = (climb: number) =>
  climb === 0
    ? nothing
    : html`<b class=${climb > 0 ? 'ok' : 'alarm'}>${climb > 0 ? '▲' : '▼'}${Math.abs(climb)}</b>`;

/**
 * Winners carried by a state of another type are ignored, so the podium is empty until PODIUM
 * arrives.
 */
export const podiumOf = ({ type, winners }: GameState): UpdateStatePayload['winners'] =>
  type === 'PODIUM' ? (winners?.slice(0, 3) ?? []) : [];

/**
 * Winners may be players or teams; the presence of nick decides which field holds the name.
 */
export const renderPodium = (winners: UpdateStatePayload['winners']) =>
  winners.map(
    (winner) => html`
      <li>
        <span class="grow">${('nick' in winner ? winner.nick : winner.name) || '—'}</span>
        <b class="figure">${points(winner.score ?? 0)}</b>
      </li>`,
  );
