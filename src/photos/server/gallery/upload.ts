/*
 * Receives a guest's multipart upload, streams the files to a temporary folder and hands them one
 * by one to ingest. The handler calls answer, which parses the request through receiveFiles, waits
 * for the sender's turn and then runs take. The arrivals object meters bytes while they stream and
 * is told at the end what was kept. Cleanup in answer runs on success and failure alike, and any
 * error becomes a JSON reply.
 */
import { createHash, randomBytes } from 'node:crypto';
import { setMaxListeners } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdir, mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Request, RequestHandler, Response } from 'express';
import multer from 'multer';
import { readGuestToken } from '../../../core/common/guest-token.ts';
import { ownAddress } from '../../../core/server/access/guest-address.ts';
import { Refusal } from '../../../core/server/refusal.ts';
import { diskAdvice } from '../../../core/server/storage/json-file.ts';
import { MAX_FILES, MAX_VIDEO_BYTES, type RefusedFile } from '../../common/gallery.ts';
import { isAcceptedFile } from '../../common/media-kind.ts';
import { createQuota } from '../../common/quota.ts';
import { type Arriving, createArrivals, type Sender } from './arrivals.ts';
import { BLOCKED, type Ingest, NO_DISK } from './ingest.ts';
import { discard, type GalleryStore } from './store.ts';

const PARSER_TEXTS: Readonly<Record<string, string>> = {
  LIMIT_FILE_SIZE: 'Plik za duży (zdjęcie 14 MB, film 100 MB)',
  LIMIT_FILE_COUNT: 'Za dużo plików naraz — max 20 zdjęć lub filmów',
};
const OVER_QUOTA = 'Z tego telefonu można dodać 20 zdjęć lub filmów, potem poczekaj 20 minut.';

export const PACE = {
  /** Telefon, który zgubił zasięg, nie żegna się, a jego wysyłka zajmowałaby miejsce następnej. */
  stillMs: 45_000,
  /** Strona po 30 s ciszy uznaje wysyłkę za nieudaną, a zdjęcia całej sali zapisują się minutami. */
  breathMs: 10_000,
};

/**
 * Disk trouble is recognised first, then the parser's error codes. Another error shows its own
 * message unless it carries a path; the general text covers the rest.
 */
function failureText(error: NodeJS.ErrnoException): string {
  if (diskAdvice(error)) return NO_DISK;
  // Błąd dysku podaje ścieżki z laptopa.
  return PARSER_TEXTS[error.code ?? ''] ?? ((!error.path && error.message) || 'Błąd wgrywania');
}

/** Prosto na dysk: dwadzieścia filmów z jednego telefonu to 2 GB. */
function receiveFiles(
  req: Request,
  res: Response,
  keep: (chunks: Readable) => Promise<Partial<Express.Multer.File>>,
): Promise<Express.Multer.File[]> {
  // The promise can be settled from several places: an aborted request, a failed file or the
  // finished parser. The first one counts and later calls have no effect.
  return new Promise((done, failed) => {
    if (req.destroyed && !req.complete) return failed(new Error('Wysyłanie przerwane'));
    const parse = multer({
      storage: {
        _handleFile(_req, { stream }, kept) {
          keep(stream).then(
            (file) => kept(null, file),
            (error) => {
              // Czytnik powie o tym dopiero po ostatnim bajcie, a ten może nigdy nie przyjść.
              failed(error);
              kept(error);
            },
          );
        },
        // Cały folder znika po odpowiedzi.
        _removeFile: (_req, _file, removed) => removed(null),
      },
      defParamCharset: 'utf8',
      limits: { files: MAX_FILES, fileSize: MAX_VIDEO_BYTES, fields: 10, fieldSize: 1024 },
      fileFilter: (_req, { originalname, mimetype }, accept) =>
        isAcceptedFile(originalname, mimetype)
          ? accept(null, true)
          : accept(new Error('Tylko zdjęcia albo filmy')),
    }).array('photos');
    parse(req, res, (error: unknown) =>
      error ? failed(error) : done(Array.isArray(req.files) ? req.files : []),
    );
  });
}

/**
 * A guest token identifies the phone when there is one. Otherwise the first X-Forwarded-For entry
 * is used, so "a, b" gives a, and then the socket's peer. The body must be parsed as far as the
 * token before this runs.
 */
function senderOf(req: Request): Sender {
  const guestId = readGuestToken(req.body?.guestToken);
  const peer = req.socket.remoteAddress ?? '';
  const forwarded = req.get('X-Forwarded-For')?.split(',')[0]?.trim();
  return {
    guestId,
    phone: guestId || (forwarded || peer || 'unknown').slice(0, 64),
    address: ownAddress(peer),
  };
}

export function uploadRoute(store: GalleryStore, ingest: Ingest): RequestHandler {
  const { meta, incoming } = store;
  const checkIpQuota = createQuota();
  const begin = createArrivals(store);

  // The caller owns kept and this method fills it as it goes, so the sizes already stored are
  // known to the caller even if a later ingest throws.
  async function take(req: Request, files: Express.Multer.File[], kept: number[]) {
    const { guestId, phone, address } = senderOf(req);
    if (store.isBlocked(guestId, address)) throw new Refusal(403, BLOCKED);
    // Gość, do którego nie wróciła sama odpowiedź, wysyła to samo jeszcze raz.
    const prints = new Set(
      meta.slides.filter((slide) => slide.guestId === guestId).map((slide) => store.prints.get(slide)),
    );
    const fresh = files.filter(({ filename }) => !prints.has(filename));
    // A repeated file counts as uploaded but adds zero bytes. If 11 photos are sent again and all
    // are known, uploaded is 11 while the quota is asked for 0.
    kept.push(...Array(files.length - fresh.length).fill(0));
    const giveBack = checkIpQuota(phone, fresh.length, Date.now());
    if (!giveBack) throw new Refusal(429, OVER_QUOTA);

    const refused: RefusedFile[] = [];
    for (const { path, filename: print, originalname: name, mimetype: mime } of fresh) {
      const result = await ingest({ path, name, mime, guestId, address, print });
      if (result.ok) kept.push(result.bytes);
      else refused.push({ name, error: result.error });
    }
    // The quota was charged for the whole batch in advance, so refused files are handed back: 20
    // fresh with 3 refused gives back 3.
    giveBack(refused.length);
    const outcome = kept.length > 0 ? { ok: true, refused } : { ok: false, error: refused[0]?.error };
    return { ...outcome, uploaded: kept.length, total: meta.slides.length };
  }

  async function answer(req: Request, res: Response) {
    req.setTimeout(PACE.stillMs);
    await mkdir(incoming, { recursive: true });
    const folder = await mkdtemp(join(incoming, 'gosc-'));
    const over = new AbortController();
    // Up to MAX_FILES pipelines listen to this one signal, which would otherwise exceed Node's
    // default listener limit and print a warning.
    setMaxListeners(MAX_FILES, over.signal);
    const kept: number[] = [];
    let arriving: Arriving | undefined;
    let breathing: NodeJS.Timeout | undefined;
    async function keep(chunks: Readable) {
      const path = join(folder, randomBytes(8).toString('hex'));
      // Strona wysyła token przed plikami, więc wiadomo już, od kogo są.
      arriving ??= begin(senderOf(req));
      const hash = createHash('sha1');
      // Hashes the bytes on their way to disk, so the file need not be read again. The digest
      // travels as filename and becomes the print that take compares.
      async function* noted(bytes: AsyncIterable<Uint8Array>) {
        for await (const chunk of bytes) {
          hash.update(chunk);
          yield chunk;
        }
      }
      // The controller itself serves as the options object, since pipeline reads its signal
      // property. Aborting it stops a file that is still being written.
      await pipeline(chunks, arriving.metered, noted, createWriteStream(path), over);
      return { path, filename: hash.digest('hex') };
    }
    try {
      const files = await receiveFiles(req, res, keep);
      if (!arriving) throw new Refusal(400, 'Wybierz zdjęcia lub filmy');
      // Whitespace before JSON is legal, so the page can still parse the body after any number of
      // these spaces.
      breathing = setInterval(() => res.write(' '), PACE.breathMs);
      return await arriving.inTurn(() => take(req, files, kept));
    } finally {
      // The order matters: the timer stops before the final reply is written, unfinished pipelines
      // are aborted before their folder is removed, and settle learns what was kept even when the
      // upload failed.
      clearInterval(breathing);
      over.abort();
      arriving?.settle(kept);
      await discard(folder);
    }
  }

  return async (req, res) => {
    res.type('json');
    const reply = await answer(req, res).catch((error) => {
      // Po pierwszej spacji kod odpowiedzi już poszedł, a strona i tak czyta tylko jej treść.
      if (!res.headersSent) res.status(error instanceof Refusal ? error.status : 400);
      return { ok: false, error: failureText(error) };
    });
    res.end(JSON.stringify(reply));
  };
}
