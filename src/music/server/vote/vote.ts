import { readGuestToken } from '../../../core/common/guest-token.ts';
import { readRecord, type UnknownRecord } from '../../../core/common/read.ts';
import { atMostEvery } from '../../../core/server/broadcast.ts';
import { onPublicAddressChange, publicAddress } from '../../../core/server/joining/public-origin.ts';
import { currentAlbumId } from '../../../core/server/relay/album.ts';
import type { Frame } from '../../../core/server/room.ts';
import { applyBallot, TOO_MANY_BALLOTS, tokenHasVoted, visibleSongs } from '../../common/vote/ballots.ts';
import { catalogSong, lightRows, ranked, withoutSenders } from '../../common/vote/chart.ts';
import {
  type BallotResult,
  isGuestExtra,
  MAX_PICK,
  PACKS,
  type PartyHitsGuestCatalog,
  type PartyHitsPack,
  type PartyHitsQrPayload,
  type PartyHitsState,
  packOrDefault,
  TOP_ROWS,
} from '../../common/vote/state.ts';
import { createVoteRelay } from './relay.ts';
import { newSongId, openVoteStore } from './store.ts';

export const VIEW_ROOM = 'party_hits_view';

const BALLOTS_GAP_MS = 200;
/** Za jednym routerem bywa cała sala, a jeden telefon może zmyślić tysiące innych. */
const BALLOTS_AN_ADDRESS = 1000;
const QR_LOOK = { width: 504, margin: 2, color: { dark: '#000000', light: '#FFFFFF' } };

export type Vote = ReturnType<typeof createVote>;
type Flags = Partial<Pick<PartyHitsState, 'active' | 'showQr' | 'showMiniQr'>>;

export function socketState(state: PartyHitsState, forHost: boolean): PartyHitsState {
  const light = { ...state, light: true, songs: lightRows(state.songs) } as const;
  return forHost ? light : { ...light, top: withoutSenders(light.top), songs: withoutSenders(light.songs) };
}

/** Głosowanie na przeboje: co może w nim zrobić gość i gospodarz, i kto się o tym dowiaduje. */
export function createVote(frame: Frame) {
  const { io } = frame;
  const store = openVoteStore(frame.places);
  const { meta } = store;
  const gathered = atMostEvery(BALLOTS_GAP_MS, emitState);
  const relay = createVoteRelay(frame.env, store, getPublicState, gathered.request);
  onPublicAddressChange(frame, emitState);

  const voteAddress = (): string =>
    relay.workerUrl
      ? `${relay.workerUrl}/przeboje/${currentAlbumId(meta)}`
      : publicAddress(frame, '/przeboj');

  function getPublicState(): PartyHitsState {
    const { active, showQr, showMiniQr, catalogId, computerCode } = meta;
    const songs = ranked(meta);
    const voters = Object.keys(meta.ballots).length;
    return {
      active,
      showQr,
      showMiniQr,
      catalogId,
      catalogLabel: packOrDefault(catalogId).label,
      catalogs: PACKS.map(({ id, label }) => ({ id, label })),
      computerCode,
      albumId: currentAlbumId(meta),
      voteUrl: voteAddress(),
      workerUrl: relay.workerUrl,
      totalSongs: songs.length,
      ballots: meta.songs.reduce((sum, { votes }) => sum + votes, 0) || voters * MAX_PICK,
      voters,
      customCount: songs.filter(isGuestExtra).length,
      top: songs.slice(0, TOP_ROWS),
      songs,
    };
  }

  function emitState() {
    gathered.cancel();
    const state = getPublicState();
    const { showMiniQr, showQr, voteUrl, ballots } = state;
    io.to('admin_room').emit('party_hits_state', socketState(state, true));
    io.to(VIEW_ROOM).emit('party_hits_state', socketState(state, false));
    io.to('screen_controller').emit('party_hits_state', { showMiniQr, showQr, voteUrl, ballots });
  }

  async function changed(): Promise<{ ok: true }> {
    relay.startPoll();
    emitState();
    await store.saveMeta();
    return { ok: true };
  }

  /** Cokolwiek się włącza, goście zaraz przyjdą, więc przekaźnik musi mieć listę. */
  function setFlags(flags: Flags) {
    Object.assign(meta, flags);
    if (Object.values(flags).includes(true)) relay.workerPushCatalog();
    return changed();
  }

  const ballotsFrom = new Map<string, number>();

  async function castBallot(
    token: string,
    { ids, proposal, listStamp }: UnknownRecord,
    address: string,
  ): Promise<BallotResult> {
    const others = ballotsFrom.get(address) ?? 0;
    if (address && others >= BALLOTS_AN_ADDRESS) return { ok: false, error: TOO_MANY_BALLOTS };
    const result = applyBallot(meta, { token, ids, proposal, listStamp, at: Date.now() }, newSongId);
    if (!result.ok) return result;
    ballotsFrom.set(address, others + 1);
    gathered.request();
    if (readRecord(proposal)) relay.workerPushCatalog();
    await store.saveMeta();
    return result;
  }

  async function hideSong(id: unknown) {
    const song = meta.songs.find((one) => one.id === id);
    if (!song) return { ok: false, error: 'Nie znaleziono utworu' };
    song.hidden = true;
    relay.workerPushCatalog();
    return changed();
  }

  async function blockGuest(guestId: unknown) {
    const token = readGuestToken(guestId);
    if (!token) return { ok: false, error: 'Brak nadawcy' };
    if (!meta.blockedGuestIds.includes(token)) meta.blockedGuestIds.push(token);
    for (const song of meta.songs) song.hidden ||= song.guestId === token;
    relay.workerModerate(token);
    return changed();
  }

  function applyCatalog(pack: PartyHitsPack) {
    relay.stopPoll();
    store.applyCatalog(pack);
    ballotsFrom.clear();
    relay.workerPushCatalog();
    return changed();
  }

  const catalogForGuests = (token: string): PartyHitsGuestCatalog => ({
    ok: true,
    albumId: currentAlbumId(meta),
    songs: visibleSongs(meta).map(catalogSong),
    maxPick: MAX_PICK,
    voted: tokenHasVoted(meta, token),
    listStamp: meta.catalogId,
  });
  const hasVoted = (token: string) => ({ ok: true, voted: tokenHasVoted(meta, token) });

  async function buildQrPayload(): Promise<PartyHitsQrPayload> {
    const voteUrl = voteAddress();
    const voteQr = await frame.joining.draw(voteUrl, QR_LOOK);
    return { voteUrl, voteQr, albumId: currentAlbumId(meta), computerCode: meta.computerCode };
  }

  return {
    meta,
    saveMeta: store.saveMeta,
    relay,
    getPublicState,
    emitState,
    setFlags,
    castBallot,
    hideSong,
    blockGuest,
    applyCatalog,
    clearAll: () => applyCatalog(packOrDefault(meta.catalogId)),
    catalogForGuests,
    hasVoted,
    buildQrPayload,
  };
}
