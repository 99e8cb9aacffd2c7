import { mkdir, mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import type { Request, RequestHandler, Response } from 'express';
import multer from 'multer';
import { readGuestToken } from '../../../core/common/guest-token.ts';
import { isDiskFull } from '../../../core/server/storage/json-file.ts';
import { MAX_FILES, MAX_VIDEO_BYTES, type RefusedFile } from '../../common/gallery.ts';
import { isAcceptedFile } from '../../common/media-kind.ts';
import { createQuota } from '../../common/quota.ts';
import { BLOCKED, type Ingest, NO_ROOM } from './ingest.ts';
import { discard, type GalleryStore } from './store.ts';

const PARSER_TEXTS: Readonly<Record<string, string>> = {
  LIMIT_FILE_SIZE: 'Plik za duży (zdjęcie 14 MB, film 100 MB)',
  LIMIT_FILE_COUNT: 'Za dużo plików naraz — max 20 zdjęć lub filmów',
};
const OVER_QUOTA = 'Z tego telefonu można dodać 20 zdjęć lub filmów, potem poczekaj 20 minut.';

function failureText(error: NodeJS.ErrnoException): string {
  if (isDiskFull(error)) return NO_ROOM;
  // Błąd dysku podaje ścieżki z laptopa.
  return PARSER_TEXTS[error.code ?? ''] ?? ((!error.path && error.message) || 'Błąd wgrywania');
}

/** Prosto na dysk: dwadzieścia filmów z jednego telefonu to 2 GB. */
function receiveFiles(req: Request, res: Response, destination: string): Promise<Express.Multer.File[]> {
  const parse = multer({
    storage: multer.diskStorage({ destination: (_req, _file, done) => done(null, destination) }),
    defParamCharset: 'utf8',
    limits: { files: MAX_FILES, fileSize: MAX_VIDEO_BYTES, fields: 10, fieldSize: 1024 },
    fileFilter: (_req, { originalname, mimetype }, accept) =>
      isAcceptedFile(originalname, mimetype)
        ? accept(null, true)
        : accept(new Error('Tylko zdjęcia albo filmy')),
  }).array('photos');
  return new Promise((done, failed) => {
    if (req.destroyed && !req.complete) return failed(new Error('Wysyłanie przerwane'));
    parse(req, res, (error: unknown) =>
      error ? failed(error) : done(Array.isArray(req.files) ? req.files : []),
    );
  });
}

function clientAddress(req: Request): string {
  const forwarded = req.get('X-Forwarded-For')?.split(',')[0]?.trim();
  return (forwarded || req.socket.remoteAddress || 'unknown').slice(0, 64);
}

export function uploadRoute({ meta, incoming }: GalleryStore, ingest: Ingest): RequestHandler {
  const checkIpQuota = createQuota();
  const refusal = (status: number, error: string) => ({ status, reply: { ok: false, error } });

  async function take(req: Request, files: Express.Multer.File[]) {
    if (files.length === 0) return refusal(400, 'Wybierz zdjęcia lub filmy');
    const guestId = readGuestToken(req.body?.guestToken);
    if (meta.blockedGuestIds.has(guestId)) return refusal(403, BLOCKED);
    const giveBack = checkIpQuota(guestId || clientAddress(req), files.length, Date.now());
    if (!giveBack) return refusal(429, OVER_QUOTA);

    const refused: RefusedFile[] = [];
    for (const { path, originalname, mimetype } of files) {
      const result = await ingest({ path, name: originalname, mime: mimetype, guestId });
      if (!result.ok) refused.push({ name: originalname, error: result.error });
    }
    giveBack(refused.length);
    const uploaded = files.length - refused.length;
    const outcome = uploaded > 0 ? { ok: true, refused } : { ok: false, error: refused[0]?.error };
    return { status: 200, reply: { ...outcome, uploaded, total: meta.slides.length } };
  }

  async function answer(req: Request, res: Response) {
    await mkdir(incoming, { recursive: true });
    const folder = await mkdtemp(join(incoming, 'gosc-'));
    try {
      return await take(req, await receiveFiles(req, res, folder));
    } finally {
      await discard(folder);
    }
  }

  return async (req, res) => {
    const { status, reply } = await answer(req, res).catch((error) => refusal(400, failureText(error)));
    res.status(status).json(reply);
  };
}
