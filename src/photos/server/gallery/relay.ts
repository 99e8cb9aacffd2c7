/*
 * Fetches photos that guests left on the relay and passes them to the ingest, and tells the relay
 * about the host and blocked guests. Each round asks for items since a time mark, downloads them
 * one by one into a temporary file and remembers the finished ones in `meta.seenRemote`. Failed
 * items stay unmarked, and `meta.awaitedSince` can hold the mark back so that they are offered
 * again. Without a relay address neither polling nor messages start.
 */
import { randomBytes } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { readGuestToken } from '../../../core/common/guest-token.ts';
import { listOf, readRecord, textOf } from '../../../core/common/read.ts';
import type { Env } from '../../../core/server/core.ts';
import { debug } from '../../../core/server/diagnostics/logger.ts';
import { currentAlbumId } from '../../../core/server/relay/album.ts';
import { createRelayPoll, createTries, type RelayPoll, relayTime } from '../../../core/server/relay/poll.ts';
import {
  atMost,
  fetchJson,
  openDownload,
  relayBase,
  TooLargeError,
  tellRelay,
} from '../../../core/server/relay/requests.ts';
import { MAX_VIDEO_BYTES } from '../../common/gallery.ts';
import type { Ingest } from './ingest.ts';
import { discard, type GalleryStore } from './store.ts';

const POLL_MS = 3000;
const IDLE_MS = 8000;
const TELL_MS = 3000;
/** Pozycje z tej samej sekundy przyjdą drugi raz i odpadną po nazwie. */
const OVERLAP_MS = 1000;

export interface GalleryRelay extends RelayPoll {
  /** Pusty, gdy przekaźnika nie ma: wtedy nic nie wychodzi w świat. */
  workerBase: string;
  workerClaimHost(): Promise<void>;
  workerModerate(guestId: string): Promise<void>;
}

type GuestFeedItem = ReturnType<typeof readItem>;

/**
 * The feed comes from outside, so each field is read separately and nothing is assumed about its
 * shape. An unreadable time becomes the present moment.
 */
function readItem(value: unknown) {
  const item = readRecord(value) ?? {};
  return {
    name: textOf(item.name),
    guestId: readGuestToken(item.guestId),
    imageUrl: textOf(item.imageUrl),
    originalName: textOf(item.originalName),
    mime: textOf(item.mime),
    at: relayTime(item.addedAt) ?? Date.now(),
  };
}

const quietly = (error: Error) => debug('[guest-photos] przekaźnik:', error.message);

export function createGalleryRelay(env: Env, store: GalleryStore, ingest: Ingest): GalleryRelay {
  const { meta } = store;
  // The gallery's own address comes first, and the booth's relay serves as a fallback. Setting
  // `GUEST_PHOTOS_POLL` to `0` stops the polling but not `workerClaimHost`.
  const workerBase = relayBase(env.GUEST_PHOTOS_WORKER_URL) || relayBase(env.BOOTH_WORKER_URL);
  const polls = workerBase !== '' && env.GUEST_PHOTOS_POLL !== '0';
  const tries = createTries();
  // Built anew for each request, because the album id can change during the evening.
  const address = (ending: string) =>
    `${workerBase}/api/goscie/${encodeURIComponent(currentAlbumId(meta))}/${ending}`;

  async function workerClaimHost() {
    if (workerBase) await tellRelay(address('host'), { hostKey: meta.hostKey }, TELL_MS, quietly);
  }

  async function workerModerate(blockGuestId: string) {
    if (polls)
      await tellRelay(address('moderate'), { hostKey: meta.hostKey, blockGuestId }, TELL_MS, quietly);
  }

  function since(): number {
    let latest = 0;
    for (const at of meta.seenRemote.values()) latest = Math.max(latest, at);
    // If the newest seen item is from 50,000 and one from 42,000 is still awaited, the answer is
    // 41,000; with nothing awaited it is 49,000. An empty history gives 0 and not a negative time.
    return Math.max(0, Math.min(latest, meta.awaitedSince ?? latest) - OVERLAP_MS);
  }

  /** Prawda, gdy do tej pozycji nie trzeba już wracać. */
  async function take(item: GuestFeedItem, run: AbortSignal): Promise<boolean> {
    // A blocked guest's item counts as settled, so it is marked as seen without being downloaded.
    if (meta.blockedGuestIds.has(item.guestId)) return true;
    if (!item.imageUrl) return false;
    const path = join(store.incoming, randomBytes(8).toString('hex'));
    try {
      await mkdir(store.incoming, { recursive: true });
      // Strumień otwiera plik z opóźnieniem, więc tworzyłby go nieraz już po sprzątaniu.
      await writeFile(path, '');
      const reply = await openDownload(item.imageUrl, { idleMs: IDLE_MS, signal: run });
      // `r+` opens only an existing file. If the download is broken off and the file already
      // discarded, a late opening fails instead of creating it again.
      await pipeline(atMost(reply, MAX_VIDEO_BYTES), createWriteStream(path, { flags: 'r+' }));
      const result = await ingest({
        path,
        name: item.originalName || item.name,
        mime: item.mime || reply.headers['content-type'],
        guestId: item.guestId,
        remote: { name: item.name, at: item.at },
        run,
      });
      // A full gallery gives false, so the item can return when there is room; a file that cannot
      // be read gives true and is not fetched again.
      return result.ok || result.hopeless === true;
    } catch (error) {
      quietly(error as Error);
      // A file over the limit will be just as large next time, while a broken connection deserves
      // another try.
      return error instanceof TooLargeError;
    } finally {
      await discard(path);
    }
  }

  function holdMarkBelow(items: readonly GuestFeedItem[]) {
    // The oldest unseen item that `tries` still holds for sets the mark. With none left the mark
    // becomes `undefined`, and `since` moves on to the newest seen time.
    const awaited = items.filter(({ name }) => !meta.seenRemote.has(name) && tries.holdsMark(name));
    meta.awaitedSince = awaited.sort((a, b) => a.at - b.at)[0]?.at;
  }

  async function pollOnce(run: AbortSignal) {
    await workerClaimHost();
    const feed = await fetchJson(address(`feed?since=${since()}`), { idleMs: IDLE_MS, signal: run });
    // Names already seen drop out here, including those repeated by the overlap. Items with the
    // fewest failures go first, so a troublesome file does not keep stopping the fresh ones.
    const items = listOf(readRecord(feed)?.items)
      .map(readItem)
      .filter(({ name }) => name && !meta.seenRemote.has(name))
      .sort((a, b) => tries.failuresOf(a.name) - tries.failuresOf(b.name));
    if (run.aborted || items.length === 0) return;

    // Set before the loop, because each accepted photo saves `meta`. If the program stopped
    // halfway without the mark, the newest seen time could hide older items that were still
    // waiting.
    holdMarkBelow(items);
    for (const item of items) {
      // The same name may appear twice in one answer, and the first copy may have just been
      // settled.
      if (meta.seenRemote.has(item.name)) continue;
      const done = await take(item, run);
      // An interrupted download says nothing about the file, so it is not counted as a failure.
      if (run.aborted) return;
      // For accepted photos the ingest has already done this; here it also covers blocked guests
      // and hopeless files.
      if (done) meta.seenRemote.set(item.name, item.at);
      else tries.failed(item.name);
    }
    // Worked out again, because the round has changed both the seen names and the failure counts.
    holdMarkBelow(items);
    await store.saveMeta();
  }

  const wanted = () => polls && meta.active && !meta.showQr;
  const poll = createRelayPoll({ everyMs: POLL_MS, wanted, pollOnce, failed: quietly });
  return { ...poll, workerBase, workerClaimHost, workerModerate };
}
