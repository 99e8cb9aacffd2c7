import { listOf, readRecord, textOf } from '../../../core/common/read.ts';
import {
  ARTIST_LENGTH,
  type BallotResult,
  type CatalogSong,
  MAX_PICK,
  type Proposal,
  TITLE_LENGTH,
} from './state.ts';
import { containsProfanity, DIRTY_PROPOSAL, normalizeText } from './words.ts';

/** Tyle zmieści propozycje całej sali, a jeden skrypt nie zapcha listy, którą pobiera każdy telefon. */
const MOST_GUEST_SONGS = 300;
/** Każdy głos liczy i zapisuje wszystkie od nowa, więc bez granicy skrypt zatrzymałby nimi grę. */
const MOST_BALLOTS = 3000;
const LIST_FULL =
  'Goście dodali już tyle utworów, że Twoja propozycja się nie zmieściła. Trzy zaznaczone głosy się liczą.';

export const TOO_MANY_BALLOTS = 'Głosów jest już za dużo. Powiedz o tym prowadzącemu.';

export interface PartyHitsSong extends CatalogSong {
  votes: number;
  hidden: boolean;
  guestId: string;
}

export interface PartyHitsBallotRecord {
  ids: string[];
  at: number;
  token: string;
  proposalId: string;
}

export interface BallotBox {
  catalogId: string;
  songs: PartyHitsSong[];
  ballots: Record<string, PartyHitsBallotRecord>;
  blockedGuestIds: string[];
}

export interface Ballot {
  token: string;
  ids: unknown;
  proposal?: unknown;
  listStamp?: unknown;
  at: number;
  key?: string;
  /** Gość z przekaźnika już odszedł i niczego nie poprawi. */
  keepVotesIfDirtyProposal?: boolean;
}

export function readProposal(value: unknown): Proposal {
  const { title, artist } = readRecord(value) ?? {};
  return {
    title: textOf(title).trim().slice(0, TITLE_LENGTH),
    artist: textOf(artist).trim().slice(0, ARTIST_LENGTH),
  };
}

export function makeSong(value: unknown, newId: () => string): PartyHitsSong {
  const song = readRecord(value) ?? {};
  return {
    id: textOf(song.id) || newId(),
    ...readProposal(song),
    votes: 0,
    custom: Boolean(song.custom),
    extraProposed: Boolean(song.extraProposed),
    hidden: Boolean(song.hidden),
    guestId: textOf(song.guestId),
  };
}

export const visibleSongs = ({ songs }: BallotBox): PartyHitsSong[] => songs.filter(({ hidden }) => !hidden);

export const tokenHasVoted = ({ ballots }: BallotBox, token: string): boolean =>
  token !== '' && Object.values(ballots).some((ballot) => ballot.token === token);

/** Propozycja spoza własnej trójki to czwarty głos. */
export function recountVotes({ songs, ballots }: BallotBox): void {
  const votes = new Map<string, number>();
  for (const { ids, proposalId } of Object.values(ballots)) {
    for (const id of new Set([...ids, proposalId])) votes.set(id, (votes.get(id) ?? 0) + 1);
  }
  for (const song of songs) song.votes = votes.get(song.id) ?? 0;
}

function findExistingSong(box: BallotBox, { title, artist }: Proposal): PartyHitsSong | undefined {
  const same = (a: string, b: string) => {
    // Z tytułu cyrylicą zostają same odstępy: pasowałby do każdego innego tej długości.
    if (!normalizeText(a).trim()) return a.toLowerCase() === b.toLowerCase();
    return normalizeText(a) === normalizeText(b);
  };
  return visibleSongs(box).find((song) => same(title, song.title) && (!artist || same(artist, song.artist)));
}

/** Pusty, gdy na nowy utwór nie ma już miejsca. */
function propose(box: BallotBox, proposal: Proposal, token: string, newId: () => string): string {
  const listed = findExistingSong(box, proposal);
  if (!listed && visibleSongs(box).filter(({ custom }) => custom).length >= MOST_GUEST_SONGS) return '';
  const song = listed ?? makeSong({ ...proposal, custom: true }, newId);
  if (listed) listed.extraProposed = true;
  else box.songs.push(song);
  song.guestId ||= token;
  return song.id;
}

function proposalFault({ title, artist }: Proposal): string | undefined {
  if (!title) return 'W propozycji wpisz tytuł.';
  return containsProfanity(title) || containsProfanity(artist) ? DIRTY_PROPOSAL : undefined;
}

/** Odmowa niczego nie zmienia. */
export function applyBallot(box: BallotBox, ballot: Ballot, newId: () => string): BallotResult {
  const { token, at, key = `${token}:${at}`, listStamp } = ballot;
  if (box.blockedGuestIds.includes(token)) return { ok: false, error: 'Ten telefon jest zablokowany.' };
  if (tokenHasVoted(box, token)) return { ok: false, error: 'Ten telefon już oddał głos.', voted: true };
  if (listStamp && listStamp !== box.catalogId) {
    return {
      ok: false,
      error: 'Prowadzący zmienił listę przebojów. Wybierz jeszcze raz.',
      listChanged: true,
    };
  }
  if (Object.keys(box.ballots).length >= MOST_BALLOTS) return { ok: false, error: TOO_MANY_BALLOTS };
  const listed = new Set(visibleSongs(box).map(({ id }) => id));
  const ids = [...new Set(listOf(ballot.ids).map(textOf))].filter((id) => listed.has(id));
  if (ids.length !== MAX_PICK) return { ok: false, error: 'Zaznacz dokładnie 3 przeboje.' };

  const given = readRecord(ballot.proposal);
  const proposal = given?.title || given?.artist ? readProposal(given) : undefined;
  const fault = proposal && proposalFault(proposal);
  if (fault && !ballot.keepVotesIfDirtyProposal) return { ok: false, error: fault };

  const accepted = fault ? undefined : proposal;
  const proposalId = accepted ? propose(box, accepted, token, newId) : '';
  box.ballots[key] = { ids, at, token, proposalId };
  recountVotes(box);
  return accepted && !proposalId ? { ok: true, notice: LIST_FULL } : { ok: true };
}
