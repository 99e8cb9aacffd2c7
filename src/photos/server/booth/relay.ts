/*
 * Polls the account's feed on the relay and passes the items to the intake. A round links the
 * account if no feed URL is known, asks for items since the stored mark, ingests them and then
 * moves the mark. The mark stops short of an item still worth waiting for, so the next request
 * covers it again, and photos stored meanwhile are turned away by the intake as duplicates.
 */
import { listOf, readRecord, textOf } from '../../../core/common/read.ts';
import { createRelayPoll, createTries, type RelayPoll, relayTime } from '../../../core/server/relay/poll.ts';
import { fetchJson } from '../../../core/server/relay/requests.ts';
import { type BoothPushResult, RETENTION_MS } from '../../common/booth.ts';
import { type FeedLink, JSON_IDLE_MS } from './feed-link.ts';
import type { Intake } from './intake.ts';
import type { BoothStore } from './store.ts';

const POLL_MS = 3000;
/** Na te błędy następna próba nic nie poradzi. */
const HOPELESS =
  /^(Brak (key|raw|ai|danych obrazu)|Nieznany format|Nieprawidłowy bufor|Odpowiedź nie jest JPEG|Za duża)/;

export function createBoothRelay(store: BoothStore, link: FeedLink, intake: Intake): RelayPoll {
  const { meta } = store;
  const tries = createTries();

  /** Znacznik idzie za najnowszą załatwioną pozycją, ale staje przed tą, na którą jeszcze czekamy. */
  function nextMark(since: number, items: readonly unknown[], results: readonly BoothPushResult[]): number {
    let newest = since;
    let held = Number.POSITIVE_INFINITY;
    for (const [place, result] of results.entries()) {
      const item = readRecord(items[place]) ?? {};
      const at = relayTime(item.addedAt);
      // An item without a readable time can neither move the mark nor hold it.
      if (at === undefined) continue;
      const name = `${textOf(item.key)}@${textOf(item.addedAt)}`;
      // A raw-only fallback is a success that still waits for its pair. Failures are matched by
      // message text, so rewording an error in the intake or the JPEG check changes what gets
      // retried.
      const awaited = result.ok ? result.fallback : !HOPELESS.test(result.error);
      if (awaited) tries.failed(name);
      // With `since` 100 and items at 200 (stored), 300 (awaited) and 400 (stored), `newest` is
      // 400 and `held` is 299, so the mark becomes 299. Once `holdsMark` gives up on an item, it
      // is passed like a settled one.
      if (awaited && tries.holdsMark(name)) held = Math.min(held, at - 1);
      else newest = Math.max(newest, at);
    }
    return Math.min(newest, held);
  }

  async function pollWorkerOnce(run: AbortSignal) {
    if (!meta.feedUrl) await link.linkAccountFeed(run);
    if (!meta.feedUrl || run.aborted) return;
    // Without a saved mark the first request reaches back one retention period.
    const since = meta.ingestSinceAt ?? Math.max(0, Date.now() - RETENTION_MS);
    const address = new URL(meta.feedUrl);
    address.searchParams.set('since', String(since));
    const items = listOf(
      readRecord(await fetchJson(address.href, { idleMs: JSON_IDLE_MS, signal: run }))?.items,
    );
    const results = await intake.ingestPushItems(items, run);
    // A reset sets the mark itself, so an aborted run must not overwrite it with an older one.
    if (run.aborted) return;

    const failed = results.filter(({ ok }) => !ok).length;
    const fresh = results.filter((result) => result.ok && !result.duplicate).length;
    if (failed > 0)
      console.warn(`[booth-live] poll worker: ${failed} błędów, ${fresh} nowych, ${items.length} w feedzie`);
    else if (fresh > 0) console.log(`[booth-live] poll worker: +${fresh} zdjęć (${items.length} w feedzie)`);
    if (failed + fresh > 0) store.cleanupBrokenSlides();
    const mark = nextMark(since, items, results);
    // The mark never moves back: an awaited item at exactly `since` would give `since - 1`, which
    // is ignored.
    if (mark <= since) return;
    meta.ingestSinceAt = mark;
    await store.saveMeta();
  }

  return createRelayPoll({
    everyMs: POLL_MS,
    wanted: () => meta.active && Boolean(meta.feedUrl || link.resolveWorkerBaseURL()),
    pollOnce: pollWorkerOnce,
    failed: ({ message }) => console.warn('[booth-live] poll worker:', message),
  });
}
