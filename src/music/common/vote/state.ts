import '../../../core/common/events.ts';

export const MAX_PICK = 3;
export const TOP_ROWS = 15;
export const TITLE_LENGTH = 80;
export const ARTIST_LENGTH = 60;

export const PACKS = [
  {
    id: 'wedding',
    files: ['party-hits-wedding.json', 'party-hits-seed.json'],
    label: 'Weselna lista propozycji',
  },
  { id: 'birthday18', files: ['party-hits-birthday18.json'], label: '100 hitów na 18. urodziny' },
] as const;
export type PartyHitsPack = (typeof PACKS)[number];

export const findPack = (id: unknown): PartyHitsPack | undefined => PACKS.find((pack) => pack.id === id);
export const packOrDefault = (id: unknown): PartyHitsPack => findPack(id) ?? PACKS[0];

export interface Proposal {
  title: string;
  artist: string;
}

/** W tym, co wychodzi z serwera, `custom` znaczy każdą propozycję gościa, także utworu z listy. */
export interface CatalogSong extends Proposal {
  id: string;
  custom: boolean;
  extraProposed: boolean;
}

export interface PartyHitsChartRow extends CatalogSong {
  rank: number;
  votes: number;
  /** Tylko dla gospodarza: tym tokenem telefon głosuje i wysyła zdjęcia. */
  guestId?: string;
}

export interface PartyHitsGuestCatalog {
  ok: true;
  albumId: string;
  songs: CatalogSong[];
  maxPick: number;
  voted: boolean;
  /** Każda lista numeruje utwory tak samo, więc głos mówi, z której pochodzi. */
  listStamp?: string;
}

export interface PartyHitsShellState {
  showMiniQr: boolean;
  showQr: boolean;
  voteUrl: string;
  ballots: number;
}

export interface PartyHitsState extends PartyHitsShellState {
  active: boolean;
  catalogId: string;
  catalogLabel: string;
  catalogs: { id: string; label: string }[];
  computerCode: string;
  albumId: string;
  workerUrl: string;
  totalSongs: number;
  voters: number;
  customCount: number;
  top: PartyHitsChartRow[];
  songs: PartyHitsChartRow[];
  /** `songs` to tylko utwory z głosami i propozycje. */
  light?: true;
}

export interface PartyHitsQrPayload {
  voteUrl: string;
  voteQr: string;
  albumId: string;
  computerCode: string;
}

export interface BallotCounted {
  ok: true;
  /** Głosy się liczą, ale propozycja nie weszła. */
  notice?: string;
}

export type BallotResult = BallotCounted | { ok: false; error: string; voted?: true; listChanged?: true };

export const isGuestExtra = ({ custom, extraProposed }: CatalogSong): boolean => custom || extraProposed;

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    party_hits_join: () => void;
  }
  interface ServerToPage {
    party_hits_state: (state: PartyHitsState | PartyHitsShellState) => void;
  }
}
