/*
 * Turns pushed or polled items into stored slides and reports a result for each position. `take`
 * checks an item and picks its path, `once` turns away duplicates, the images are written to disk,
 * and only then does `commit` add the slide and announce it. A pair that cannot be stored whole
 * falls back to its raw photo. Errors while taking an item become failure results, and the run's
 * abort signal is checked before a slide is committed.
 */
import { randomBytes } from 'node:crypto';
import { readRecord, textOf } from '../../../core/common/read.ts';
import { writeFailure } from '../../../core/server/media/write-failure.ts';
import { writeWhole } from '../../../core/server/storage/json-file.ts';
import {
  type BoothPushResult,
  classifyClassicContentType,
  parseBoothFileName,
  type StoredBoothSlide,
} from '../../common/booth.ts';
import { downloadJpeg, isValidJpegBuffer } from './jpeg.ts';
import type { BoothStore } from './store.ts';

const INGEST_CONCURRENCY = 4;

type BoothFileSpec = ReturnType<typeof readSpec>;

export interface Intake {
  /** Wyniki stoją w kolejności pozycji. */
  ingestPushItems(items: readonly unknown[], run?: AbortSignal): Promise<BoothPushResult[]>;
  ingestPhoto(body: unknown): Promise<BoothPushResult>;
}

interface IntakeHooks {
  /** Przed każdą pozycją, także taką, która odpadnie. */
  arriving(item: unknown): void;
  added(slide: StoredBoothSlide): void;
}

function readSpec(value: unknown) {
  const spec = readRecord(value) ?? {};
  return {
    fileName: textOf(spec.fileName).trim(),
    imageUrl: textOf(spec.imageUrl).trim(),
    base64: textOf(spec.base64),
  };
}

const hasSource = ({ base64, imageUrl }: BoothFileSpec) => base64 !== '' || imageUrl !== '';
const failure = (error: string): BoothPushResult => ({ ok: false, error });

/**
 * Embedded data wins over the address, so nothing is downloaded when both are given. `Buffer.from`
 * does not throw on malformed base64; it is the JPEG check that rejects such input.
 */
async function bytesOf({ base64, imageUrl }: BoothFileSpec, run: AbortSignal): Promise<Buffer> {
  if (!base64 && !imageUrl) throw new Error('Brak danych obrazu');
  if (!base64) return downloadJpeg(imageUrl, run);
  const bytes = Buffer.from(base64, 'base64');
  if (!isValidJpegBuffer(bytes)) throw new Error('Nieprawidłowy bufor JPEG');
  return bytes;
}

export function createIntake(store: BoothStore, { arriving, added }: IntakeHooks): Intake {
  const { meta } = store;
  /** Osobno od zapisanych kluczy: po awarii w połowie pobierania zdjęcie ma wejść jeszcze raz. */
  const underWay = new Set<string>();

  async function storeImageFromFileSpec(spec: BoothFileSpec, run: AbortSignal): Promise<string> {
    const id = randomBytes(10).toString('hex');
    // The bytes are fetched and checked before `writeWhole` is called, so a failed download or a
    // bad JPEG leaves no file behind.
    await writeWhole(store.imagePath(id), await bytesOf(spec, run));
    return id;
  }

  // Last step for every kind of slide. When the run was aborted during the download, the files
  // just written are removed and the abort is thrown, so nothing from a finished event enters the
  // list.
  async function commit(slide: StoredBoothSlide, dedupeKey: string, images: string[], run: AbortSignal) {
    if (run.aborted) await store.deleteImages(images);
    run.throwIfAborted();
    // `append` changes the list synchronously and returns a promise for the save. That lets
    // `added` find the slide in the state at once, without viewers waiting for the disk.
    const saved = store.append(slide, dedupeKey);
    added(slide);
    await saved;
    return { ok: true, slide } as const;
  }

  function classicSlide(id: string, pairKey: string, classicKey: string, fileName: string): StoredBoothSlide {
    const contentType = classifyClassicContentType(fileName, pairKey, meta.slides);
    return { id, kind: 'classic', contentType, pairKey, classicKey, fileName, addedAt: Date.now() };
  }

  async function once(dedupeKey: string, take: () => Promise<BoothPushResult>): Promise<BoothPushResult> {
    // The check and the mark below run without an await between them, so of two equal items in one
    // group only the first starts and the second is reported as a duplicate. The mark is lifted on
    // failure too, which leaves the item free to be tried again.
    if (meta.seenKeys.has(dedupeKey) || underWay.has(dedupeKey)) return { ok: true, duplicate: true };
    underWay.add(dedupeKey);
    return take().finally(() => underWay.delete(dedupeKey));
  }

  function commitClassic(key: string, file: BoothFileSpec, run: AbortSignal) {
    // The source is part of the key, so one booth key can carry several different photos: `k1`
    // with only the file name `a.jpg` gives `classic:k1|a.jpg`. Removal in the store relies on the
    // `classic:k1|` prefix.
    const classicKey = `classic:${key}|${file.imageUrl || file.fileName}`;
    return once(classicKey, async () => {
      const id = await storeImageFromFileSpec(file, run);
      return commit(classicSlide(id, key, classicKey, file.fileName), classicKey, [id], run);
    });
  }

  /** Z pary, która nie dojechała w całości, sala zobaczy choć zdjęcie z aparatu. */
  async function rawAlone(
    key: string,
    raw: BoothFileSpec,
    stored: string | undefined,
    reason: Error,
    run: AbortSignal,
  ) {
    // `stored` is set when the raw photo was saved and the AI image failed. Otherwise the raw
    // photo gets one more attempt, and if that fails the original reason is thrown.
    const id = stored ?? (await storeImageFromFileSpec(raw, run).catch(() => undefined));
    if (!id) throw reason;
    const classicKey = `classic:${key}|raw-fallback`;
    // An earlier attempt has already put the raw photo on show. The new copy is deleted and the
    // item still counts as failed, so the relay poll can go on waiting for the pair.
    if (meta.seenKeys.has(classicKey)) {
      await store.deleteImages([id]);
      throw reason;
    }
    const slide: StoredBoothSlide = {
      ...classicSlide(id, key, classicKey, raw.fileName),
      contentType: 'classic-photo',
    };
    // Saved under the fallback key, not `pair:…`, so the complete pair is still accepted when it
    // arrives later.
    const result = await commit(slide, classicKey, [id], run);
    console.warn('[booth-live] para AI — fallback do raw:', reason.message);
    return { ...result, fallback: 'raw-only' } as const;
  }

  function commitAiPair(key: string, raw: BoothFileSpec, ai: BoothFileSpec, run: AbortSignal) {
    return once(`pair:${key}`, async () => {
      const images: string[] = [];
      try {
        // One after the other, raw first: the catch below depends on `images[0]` being the raw
        // photo whenever anything was stored.
        for (const spec of [raw, ai]) images.push(await storeImageFromFileSpec(spec, run));
      } catch (reason) {
        return rawAlone(key, raw, images[0], reason as Error, run);
      }
      const slide: StoredBoothSlide = {
        id: randomBytes(8).toString('hex'),
        kind: 'ai-pair',
        contentType: 'ai-pair',
        pairKey: key,
        rawId: images[0],
        aiId: images[1],
        fileName: ai.fileName || raw.fileName,
        addedAt: Date.now(),
      };
      return commit(slide, `pair:${key}`, images, run);
    });
  }

  // Checks the shape before any download. The failure texts matter outside this module: the relay
  // poll matches them to decide whether another attempt makes sense.
  async function take(value: unknown, run: AbortSignal): Promise<BoothPushResult> {
    const item = readRecord(value) ?? {};
    const key = textOf(item.key);
    if (!key) return failure('Brak key');
    if (item.kind === 'classic' && item.file) return commitClassic(key, readSpec(item.file), run);
    if (item.kind !== 'ai-pair' || !item.raw || !item.ai) return failure('Nieznany format item');
    const [raw, ai] = [readSpec(item.raw), readSpec(item.ai)];
    if (!hasSource(raw)) return failure('Brak raw');
    return hasSource(ai) ? commitAiPair(key, raw, ai, run) : failure('Brak ai');
  }

  async function ingestBoothItem(item: unknown, run: AbortSignal): Promise<BoothPushResult> {
    // `arriving` may open a new event, so items left over from an aborted run must not reach it.
    if (!run.aborted) arriving(item);
    return take(item, run).catch((error) =>
      failure(run.aborted ? 'Przerwano' : writeFailure(error, 'zdjęcia')),
    );
  }

  return {
    // The default signal is read at each call, so it belongs to the event current at that moment.
    // The relay poll passes its own instead.
    async ingestPushItems(items, run = store.eventSignal()) {
      const results: BoothPushResult[] = [];
      // Ten items run as groups of 4, 4 and 2, and a group waits for its slowest item.
      // `Promise.all` keeps the input order, which the relay poll needs to match results to items.
      for (let from = 0; from < items.length; from += INGEST_CONCURRENCY) {
        const group = items.slice(from, from + INGEST_CONCURRENCY);
        results.push(...(await Promise.all(group.map((item) => ingestBoothItem(item, run)))));
      }
      return results;
    },
    async ingestPhoto(body) {
      // `base64` is not carried over, so a photo sent this way is fetched from `imageUrl`.
      const { fileName, imageUrl } = readSpec(body);
      const name = parseBoothFileName(fileName);
      if (!name) return failure('Nierozpoznany plik Booth');
      // An AI image gets a key of its own, for example `k1:ai-only`, which keeps it apart from the
      // raw photo filed under `k1`.
      const key = name.kind === 'ai' ? `${name.key}:ai-only` : name.key;
      return ingestBoothItem({ kind: 'classic', key, file: { fileName, imageUrl } }, store.eventSignal());
    },
  };
}
