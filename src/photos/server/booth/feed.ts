/*
 * Runs the booth slideshow by joining the store, relay link, intake and relay poller around one
 * shared `meta` object. An incoming item first goes through `arriving`, which closes an expired
 * event and opens a new one; once stored, the slide is sent out by `emitSlideAdded`. Start, stop
 * and settings change `meta` and finish in `changed`, which wakes the poll, broadcasts and saves.
 * Expiry has no timer here: it is checked when a call comes in, before the state is used.
 */
import { clamp } from '../../../core/common/numbers.ts';
import { readNumber, readRecord } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import { relayBase } from '../../../core/server/relay/requests.ts';
import { RETENTION_MS, type StoredBoothSlide } from '../../common/booth.ts';
import { normalizeBoothSettings } from '../../common/settings.ts';
import { createFeedLink, type DeviceToken } from './feed-link.ts';
import { createIntake } from './intake.ts';
import { createBoothRelay } from './relay.ts';
import { DEFAULT_SLIDE_SEC, openBoothStore } from './store.ts';

export const VIEW_ROOM = 'booth_live_view';

export type BoothFeed = ReturnType<typeof createBoothFeed>;

/** Pokaz z fotobudki: włączanie, czyszczenie i doba, po której impreza wygasa. */
export function createBoothFeed(core: Core, tempDir: string, deviceToken: DeviceToken) {
  const store = openBoothStore(core.places.dataDir, tempDir);
  const { meta } = store;
  const link = createFeedLink(core, store, deviceToken);
  // Both hooks are hoisted function declarations, but they use `relay` and `readers`, which are
  // assigned further down, so no item may be ingested until this function has finished.
  const intake = createIntake(store, { arriving, added: emitSlideAdded });
  const relay = createBoothRelay(store, link, intake);

  /** Stan waży do 40 kB, więc nie idzie na telefony gości. */
  const readers = () => core.io.to(['admin_room', VIEW_ROOM]);
  const broadcast = () => void readers().emit('booth_live_state', store.getPublicState());

  function emitSlideAdded({ id }: StoredBoothSlide) {
    // The image files were written just before this call, and a check would open the files of the
    // whole list again for each added photo.
    const state = store.getPublicState({ skipFileCheck: true });
    const index = state.slides.findIndex((slide) => slide.id === id);
    const slide = state.slides[index];
    // A slide hidden by the content filters is missing from the public list: `index` is -1,
    // `slide` is undefined, and only the state goes out.
    if (slide) readers().emit('booth_live_photo', { slide, index, total: state.total });
    readers().emit('booth_live_state', state);
  }

  function reset(keepFeedLink: boolean) {
    relay.stopPoll();
    // The store empties its state before its first await, so the broadcast below already shows an
    // empty show while files are still being deleted. The promise yields the number of deleted
    // files.
    const emptying = store.resetBoothLiveState({ keepFeedLink });
    if (!meta.feedUrl) link.armMissingKeyLog();
    broadcast();
    return emptying;
  }

  function expireEventIfNeeded(): boolean {
    // An event exactly `RETENTION_MS` old already counts as expired. The reset clears the start
    // time at once, so only the call that discovers the expiry returns true.
    const expired = meta.eventStartedAt !== null && Date.now() - meta.eventStartedAt >= RETENTION_MS;
    if (expired) reset(false).catch(({ message }) => console.warn('[booth-live] sprzątanie:', message));
    return expired;
  }

  function arriving(item: unknown) {
    expireEventIfNeeded();
    // The first item after a reset opens the new event, and retention is counted from its arrival.
    // The expiry check has to come first, or the old start time would still be in place here.
    if (meta.eventStartedAt === null) {
      meta.eventStartedAt = Date.now();
      void store.saveMeta();
    }
    link.readWorkerURLFromPayload(item);
  }

  async function changed() {
    // Called after a stop as well: the poller's `wanted` reads `meta.active`, which the caller has
    // already changed.
    relay.startPoll();
    broadcast();
    await store.saveMeta();
  }

  function startBoothLive(order: unknown) {
    const { slideSec, workerBaseURL } = readRecord(order) ?? {};
    expireEventIfNeeded();
    meta.active = true;
    // Kept between 3 and 30 seconds: 45 becomes 30, 1 becomes 3, and a missing value or 0 becomes
    // 5.
    meta.slideSec = clamp(readNumber(slideSec) || DEFAULT_SLIDE_SEC, 3, 30);
    meta.workerBaseURL = relayBase(workerBaseURL) || link.resolveWorkerBaseURL();
    // A running event keeps its start time. Otherwise the oldest slide in the list sets it, so
    // restarting the show does not prolong the stay of photos already held.
    meta.eventStartedAt ??= meta.slides[0]?.addedAt || Date.now();
    if (!meta.workerBaseURL && !meta.feedUrl) console.warn('[booth-live] brak URL Workera');
    return changed();
  }

  function stopBoothLive() {
    meta.active = false;
    return changed();
  }

  async function toggleBoothLive(order: unknown) {
    expireEventIfNeeded();
    // Read after the expiry check: a show that has just expired counts as off, so the toggle
    // starts it again.
    const toggled = meta.active ? 'off' : 'on';
    await (meta.active ? stopBoothLive() : startBoothLive(order));
    return { toggled };
  }

  async function updateDisplaySettings(input: unknown) {
    meta.displaySettings = normalizeBoothSettings(input, meta.displaySettings);
    await changed();
    return meta.displaySettings;
  }

  async function clearBoothLiveCache() {
    // Taken before the reset, which switches the show off and empties the list.
    const [wasActive, slidesRemoved] = [meta.active, meta.slides.length];
    const filesRemoved = await reset(true);
    console.log(
      '[booth-live] wyczyszczono cache:',
      filesRemoved,
      'plików,',
      slidesRemoved,
      'slajdów →',
      store.folder,
    );
    return { cleared: true, wasActive, filesRemoved, slidesRemoved };
  }

  return {
    store,
    link,
    intake,
    relay,
    broadcast,
    expireEventIfNeeded,
    startBoothLive,
    stopBoothLive,
    toggleBoothLive,
    updateDisplaySettings,
    clearBoothLiveCache,
  };
}
