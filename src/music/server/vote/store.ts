import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readGuestToken } from '../../../core/common/guest-token.ts';
import { listOf, readNumber, readRecord, textOf } from '../../../core/common/read.ts';
import { type Album, freezeAlbumDate, openAlbum, today } from '../../../core/server/relay/album.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import { openStateFile } from '../../../core/server/storage/state-file.ts';
import {
  type BallotBox,
  makeSong,
  type PartyHitsBallotRecord,
  type PartyHitsSong,
  readProposal,
  recountVotes,
} from '../../common/vote/ballots.ts';
import { type PartyHitsPack, packOrDefault } from '../../common/vote/state.ts';

export interface PartyHitsMeta extends Album, BallotBox {
  active: boolean;
  showQr: boolean;
  showMiniQr: boolean;
  seenRemote: Record<string, unknown>;
  /** Przekaźnik pamięta starsze głosy, ale one dotyczą już innej listy. */
  clearedAt: number;
}

export interface VoteStore {
  meta: PartyHitsMeta;
  saveMeta(): Promise<void>;
  applyCatalog(pack: PartyHitsPack): void;
}

export const newSongId = (): string => `c${randomBytes(6).toString('hex')}`;

function readCatalog(path: string): readonly unknown[] {
  try {
    return listOf(JSON.parse(readFileSync(path, 'utf8')));
  } catch (error) {
    console.warn('[party-hits] lista:', (error as Error).message);
    return [];
  }
}

function loadPack({ publicDir }: Places, { files }: PartyHitsPack): PartyHitsSong[] {
  for (const file of files) {
    const songs = readCatalog(join(publicDir, 'party-hits', file)).map((entry, place) =>
      makeSong(readProposal(entry), () => `s${String(place + 1).padStart(3, '0')}`),
    );
    if (songs.length > 0) return songs;
  }
  return [];
}

function readBallot(value: unknown): PartyHitsBallotRecord {
  const { ids, at, token, proposalId } = readRecord(value) ?? {};
  return {
    ids: listOf(ids).map(textOf),
    at: readNumber(at) ?? 0,
    token: textOf(token),
    proposalId: textOf(proposalId),
  };
}

export function openVoteStore(places: Places): VoteStore {
  const folder = join(places.dataDir, 'party-hits');
  const { saved, save } = openStateFile(join(folder, 'meta.json'), {
    indent: 0,
    readLabel: '[party-hits] odczyt:',
    writeLabel: '[party-hits] zapis:',
  });
  const pack = packOrDefault(saved.catalogId);
  const songs = listOf(saved.songs).map((song) => makeSong(song, newSongId));
  const ballots = Object.entries(readRecord(saved.ballots) ?? {});
  const meta: PartyHitsMeta = {
    active: Boolean(saved.active),
    showQr: Boolean(saved.showQr),
    showMiniQr: Boolean(saved.showMiniQr),
    catalogId: pack.id,
    ...openAlbum(folder, saved),
    songs: songs.length > 0 ? songs : loadPack(places, pack),
    ballots: Object.fromEntries(ballots.map(([key, ballot]) => [key, readBallot(ballot)])),
    blockedGuestIds: listOf(saved.blockedGuestIds).map(readGuestToken).filter(Boolean),
    seenRemote: { ...readRecord(saved.seenRemote) },
    clearedAt: readNumber(saved.clearedAt) ?? 0,
  };
  recountVotes(meta);
  freezeAlbumDate(meta);

  return {
    meta,
    saveMeta: () => save(meta),
    applyCatalog(next) {
      meta.catalogId = next.id;
      meta.songs = loadPack(places, next);
      meta.ballots = {};
      meta.albumDate = today();
      meta.clearedAt = Date.now();
    },
  };
}
