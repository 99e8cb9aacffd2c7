import { placeOf } from '../../../core/common/places.ts';
import { type BallotBox, type PartyHitsSong, visibleSongs } from './ballots.ts';
import {
  type CatalogSong,
  isGuestExtra,
  type PartyHitsChartRow,
  type PartyHitsState,
  TOP_ROWS,
} from './state.ts';

const LIGHT_ROWS = 40;
const polish = new Intl.Collator('pl');

export function catalogSong(song: PartyHitsSong): CatalogSong {
  const { id, title, artist, extraProposed } = song;
  return { id, title, artist, custom: isGuestExtra(song), extraProposed };
}

export const ranked = (box: BallotBox): PartyHitsChartRow[] =>
  visibleSongs(box)
    .sort((a, b) => b.votes - a.votes || polish.compare(a.title, b.title))
    .map((song, place) => ({
      rank: place + 1,
      ...catalogSong(song),
      votes: song.votes,
      guestId: song.guestId,
    }));

/** Tyle idzie w świat po każdym głosie. */
export const lightRows = (chart: readonly PartyHitsChartRow[]): PartyHitsChartRow[] =>
  chart.filter((row) => row.votes > 0 || isGuestExtra(row)).slice(0, LIGHT_ROWS);

export const withoutSenders = (rows: readonly PartyHitsChartRow[]): PartyHitsChartRow[] =>
  rows.map(({ guestId: _, ...row }) => row);

/** Telewizor: czołówka, a gdy głosy ma więcej utworów, niż się mieści, wszystkie z głosami. */
export function rowsFromState({ songs, top }: Pick<PartyHitsState, 'songs' | 'top'>): PartyHitsChartRow[] {
  const voted = songs.filter(({ votes }) => votes > 0);
  if (voted.length > TOP_ROWS) return voted;
  return top.length > 0 ? top : songs.slice(0, TOP_ROWS);
}

/** Panel: lekki stan nałożony na ostatnią pełną listę. */
export function mergeRows(full: readonly PartyHitsChartRow[], light: readonly PartyHitsChartRow[]) {
  const rows = new Map([...full, ...light].map((row) => [row.id, row]));
  return [...rows.values()].sort((a, b) => b.votes - a.votes);
}

/** Miejsce od zera, tak jak widzi je sala: równi głosami mają wspólne, a bez głosów zostaje kolejność listy. */
export const shownPlace = <Row extends { votes: number }>(rows: readonly Row[], index: number): number => {
  const row = rows[index];
  return row && row.votes > 0 ? placeOf(row, rows, ({ votes }) => votes) - 1 : index;
};

/** Propozycja gościa ma własną barwę także na podium; bez głosu nie ma medalu. */
export function rowLook(row: CatalogSong & { votes: number }, place: number): string {
  if (isGuestExtra(row)) return 'extra';
  return row.votes > 0 ? (['gold', 'silver', 'bronze'][place] ?? '') : '';
}
