/*
 * Decides which relay address to use and which account feed URL to read, and keeps both in the
 * store's meta. Candidates come from booth payloads, the environment, a small text file or a
 * lookup with the account's device token, and they are normalised before use. The missing-key
 * warning is printed once, then stays quiet until a new feed URL is stored or the log is armed
 * again.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readRecord, textOf } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import { fetchJson, relayBase } from '../../../core/server/relay/requests.ts';
import { writeWhole } from '../../../core/server/storage/json-file.ts';
import type { BoothStore } from './store.ts';

export const JSON_IDLE_MS = 25_000;

/** Token urządzenia zalogowanego konta; pusty, gdy nikt nie jest zalogowany. */
export type DeviceToken = () => string;
export type FeedLink = ReturnType<typeof createFeedLink>;

/** Adres feedu z kluczem konta, bez `since`; pusty, gdy to nie taki adres. */
export function normalizeFeedUrl(value: unknown): string {
  const text = textOf(value).trim();
  if (!URL.canParse(text)) return '';
  const url = new URL(text);
  const isFeed = /^https?:$/.test(url.protocol) && /\/api\/live\/booth-feed\/?$/.test(url.pathname);
  if (!isFeed || !url.searchParams.get('key')) return '';
  url.pathname = url.pathname.replace(/\/$/, '');
  url.searchParams.delete('since');
  return url.href;
}

/** Gdzie stoi przekaźnik i pod jakim adresem trzyma zdjęcia tego konta. */
export function createFeedLink(
  { env, places }: Core,
  { meta, saveMeta }: BoothStore,
  deviceToken: DeviceToken,
) {
  const baseFile = join(places.dataDir, 'booth-worker-url.txt');
  let missingKeyLogged = false;

  /** Plik i konto mogą być nieczytelne; wtedy to tak, jakby ich nie było. */
  function orNothing(read: () => string): string {
    try {
      return read().trim();
    } catch {
      return '';
    }
  }

  // Only the first line of the file counts; a missing or unreadable file turns into an empty
  // string before `relayBase` sees it.
  const readWorkerURLFile = () =>
    relayBase(orNothing(() => (existsSync(baseFile) ? readFileSync(baseFile, 'utf8') : '')).split('\n')[0]);

  // The first usable address wins: meta, then the two environment variables, then the file. An
  // address learned from a payload therefore overrides the environment.
  const resolveWorkerBaseURL = () =>
    relayBase(meta.workerBaseURL) ||
    relayBase(env.BOOTH_WORKER_URL) ||
    relayBase(env.TRAMVELA_BOOTH_WORKER_URL) ||
    readWorkerURLFile();

  function persistWorkerBaseURL(value: unknown) {
    const base = relayBase(value);
    // Nothing is written when meta and the file both hold this address already. If only the file
    // differs, it is written again.
    if (!/^https?:\/\//i.test(base) || (base === meta.workerBaseURL && base === readWorkerURLFile())) return;
    meta.workerBaseURL = base;
    void saveMeta();
    writeWhole(baseFile, `${base}\n`).catch(({ message }) =>
      console.warn('[booth-live] adres Workera:', message),
    );
  }

  function persistFeedUrl(value: unknown) {
    const feedUrl = normalizeFeedUrl(value);
    // A payload without a valid feed address leaves the known one in place, so it cannot unlink
    // the account.
    if (!feedUrl || feedUrl === meta.feedUrl) return;
    meta.feedUrl = feedUrl;
    missingKeyLogged = false;
    void saveMeta();
  }

  function logMissingKey(line: string) {
    if (!missingKeyLogged) console.warn(`[booth-live] ${line}`);
    missingKeyLogged = true;
  }

  async function linkAccountFeed(signal: AbortSignal) {
    // A token reader that throws is treated the same as nobody being signed in.
    const token = orNothing(deviceToken);
    if (!token)
      return logMissingKey('Quiz niezalogowany — brak klucza konta (zaloguj to samo konto co w budce)');
    try {
      const request = { idleMs: JSON_IDLE_MS, signal, headers: { 'X-Quiz-Device-Token': token } };
      const reply = await fetchJson(`${resolveWorkerBaseURL()}/api/booth/feed-key`, request);
      // A reply that lands after the abort is dropped, so a cancelled run cannot put back a feed
      // URL that a reset has cleared.
      if (!signal.aborted) persistFeedUrl(readRecord(reply)?.feedUrl);
    } catch (error) {
      if (!signal.aborted) console.warn('[booth-live] feed-key z konta Quiz:', (error as Error).message);
    }
    // Reached after a failed request too. The outcome is judged by meta, because a push from the
    // local network may have supplied the feed URL in the meantime.
    if (meta.feedUrl) console.log('[booth-live] feed konta z logowania Quiz (ten sam e-mail co budka)');
    else
      logMissingKey(
        'brak klucza konta — zaloguj Quiz tym samym e-mailem co budkę, albo poczekaj na push LAN',
      );
  }

  return {
    resolveWorkerBaseURL,
    linkAccountFeed,
    readWorkerURLFromPayload(payload: unknown) {
      const { workerBaseURL, workerUrl, feedUrl } = readRecord(payload) ?? {};
      persistWorkerBaseURL(workerBaseURL || workerUrl);
      persistFeedUrl(feedUrl);
    },
    armMissingKeyLog() {
      missingKeyLogged = false;
    },
  };
}
