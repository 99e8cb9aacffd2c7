import { readGuestToken } from '../../../core/common/guest-token.ts';
import { listOf, readNumber, readRecord } from '../../../core/common/read.ts';
import type { Env } from '../../../core/server/core.ts';
import { debug } from '../../../core/server/diagnostics/logger.ts';
import { currentAlbumId } from '../../../core/server/relay/album.ts';
import { createRelayPoll, type RelayPoll } from '../../../core/server/relay/poll.ts';
import { fetchJson, relayBase, tellRelay } from '../../../core/server/relay/requests.ts';
import { applyBallot, visibleSongs } from '../../common/vote/ballots.ts';
import { catalogSong, lightRows, withoutSenders } from '../../common/vote/chart.ts';
import type { PartyHitsState } from '../../common/vote/state.ts';
import { newSongId, type VoteStore } from './store.ts';

const POLL_MS = 8000;
const REQUEST_MS = 6000;
const WATCH_MS = 20_000;

export interface VoteRelay extends RelayPoll {
  /** Pusty, gdy przekaźnika nie ma: wtedy nic nie wychodzi w świat. */
  workerUrl: string;
  /** Gospodarz patrzy na wyniki w panelu, więc głosy z przekaźnika są potrzebne i bez tabeli na TV. */
  watch(): void;
  workerPushCatalog(): void;
  workerModerate(guestId: string): void;
}

const quietly = (error: Error) => debug('[party-hits] przekaźnik:', error.message);

export function createVoteRelay(
  env: Env,
  store: VoteStore,
  state: () => PartyHitsState,
  counted: () => void,
): VoteRelay {
  const { meta } = store;
  const workerUrl = relayBase(env.PARTY_HITS_WORKER_URL);
  const address = (ending: string) =>
    `${workerUrl}/api/przeboje/${encodeURIComponent(currentAlbumId(meta))}/${ending}`;
  let watchedUntil = 0;
  let pushing = false;
  let outdated = false;

  function hostSync() {
    const { songs, ballots, customCount } = state();
    return {
      hostKey: meta.hostKey,
      catalog: visibleSongs(meta).map(catalogSong),
      board: withoutSenders(lightRows(songs)),
      ballots,
      customCount,
      listStamp: meta.catalogId,
    };
  }

  /** Po kolei: wyprzedzona wiadomość zostawiłaby przekaźnik ze starą listą. */
  async function workerPushCatalog() {
    outdated = workerUrl !== '';
    if (pushing) return;
    pushing = true;
    while (outdated) {
      outdated = false;
      await tellRelay(address('host'), hostSync(), REQUEST_MS, quietly);
    }
    pushing = false;
  }

  /** Prawda, gdy głos się policzył. */
  function merge(value: unknown): boolean {
    const { token: given, at: time, ids, proposal, listStamp } = readRecord(value) ?? {};
    const token = readGuestToken(given);
    const at = readNumber(time) || Date.now();
    const key = `${token}:${readNumber(time) || 'x'}`;
    if (!token || key in meta.ballots || key in meta.seenRemote) return false;
    meta.seenRemote[key] = at;
    if (at < meta.clearedAt) return false;
    const ballot = { token, ids, proposal, listStamp, at, key, keepVotesIfDirtyProposal: true };
    return applyBallot(meta, ballot, newSongId).ok;
  }

  async function pollOnce(run: AbortSignal) {
    const feed = await fetchJson(address('feed'), { idleMs: REQUEST_MS, signal: run });
    if (run.aborted || listOf(readRecord(feed)?.ballots).filter(merge).length === 0) return;
    counted();
    void workerPushCatalog();
    await store.saveMeta();
  }

  const polls = workerUrl !== '' && env.PARTY_HITS_POLL !== '0';
  const wanted = () => polls && ((meta.active && !meta.showQr) || Date.now() < watchedUntil);
  const poll = createRelayPoll({ everyMs: POLL_MS, wanted, pollOnce, failed: quietly });
  return {
    ...poll,
    workerUrl,
    workerPushCatalog,
    watch() {
      watchedUntil = Date.now() + WATCH_MS;
      poll.startPoll();
    },
    workerModerate(blockGuestId) {
      if (workerUrl)
        void tellRelay(address('moderate'), { hostKey: meta.hostKey, blockGuestId }, REQUEST_MS, quietly);
    },
  };
}
