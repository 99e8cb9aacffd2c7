/*
 * Sends sound to the player as if the file began at its music, leaving out whatever precedes the
 * Ogg data. The request path goes through `resolveVdjOrOggFile`, `findSound` measures the playable
 * part, and `sendOggSound` streams all of it or one range. The check route takes the same first
 * two steps but reports the result without sending sound.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { type Request, type Response, Router } from 'express';
import type { OperatorRights } from '../../access/operator.ts';
import type { AudioPlaces } from './audio-places.ts';
import { findOggsOffset, VDJSAMPLE_USUAL_HEADER } from './ogg.ts';
import { hideTags } from './sound-tags.ts';

interface OggSound {
  path: string;
  /** Tu zaczyna się muzyka; odtwarzacz liczy bajty od tego miejsca. */
  start: number;
  length: number;
}

/** Pierwszy zakres z nagłówka `Range`; bez niego idzie całość. */
function readRange(header: string | undefined, length: number) {
  // Only the first range is read; a header of another form gives undefined, which means the whole
  // sound.
  const [, from, to] = /^bytes=\s*(\d*)-(\d*)/.exec(header ?? '') ?? [];
  if (!from && !to) return undefined;
  // `bytes=-100` of 1000 starts at 900, while `bytes=-9999` would go below zero and is held at 0.
  const start = from ? Number(from) : Math.max(0, length - Number(to));
  const end = from && to ? Math.min(Number(to), length - 1) : length - 1;
  // `bytes=5000-` of 1000 gives start 5000 and end 999, so the range is dropped and the whole
  // sound goes out with status 200.
  return start <= end ? { start, end } : undefined;
}

async function findSound(path: string | undefined): Promise<OggSound | { error: string; status: number }> {
  if (!path) return { error: 'Plik nie istnieje', status: 404 };
  try {
    const { size } = await stat(path);
    if (size <= VDJSAMPLE_USUAL_HEADER) return { error: 'Plik za krótki', status: 400 };
    const start = await findOggsOffset(path);
    // The size is compared again because the music may begin later than the usual header ends;
    // past this point `length` is at least 1.
    if (size <= start) return { error: 'Plik za krótki (brak danych Ogg)', status: 400 };
    return { path, start, length: size - start };
  } catch (reason) {
    return { error: (reason as Error).message || 'Błąd odczytu pliku', status: 500 };
  }
}

/** Próbki VirtualDJ przeglądarka nie zagra od zerowego bajtu, więc dostaje ją od początku muzyki. */
export async function sendOggSound(req: Request, res: Response, file: string | undefined): Promise<void> {
  const sound = await findSound(file);
  if ('error' in sound) {
    res.status(sound.status).json({ error: sound.error });
    return;
  }
  const { path, start, length } = sound;
  const range = readRange(req.headers.range, length);
  const { start: first, end: last } = range ?? { start: 0, end: length - 1 };
  res.set({
    'Content-Type': 'audio/ogg; codecs=opus',
    'Accept-Ranges': 'bytes',
    'Content-Length': String(last - first + 1),
  });
  if (range) res.status(206).set('Content-Range', `bytes ${first}-${last}/${length}`);
  hideTags(res, path, start);
  try {
    // The player's positions are moved by the header: with music at byte 300, `bytes=0-99` reads
    // 300 to 399. Both ends are inclusive, hence the `+ 1` in `Content-Length`.
    await pipeline(createReadStream(path, { start: start + first, end: start + last }), res);
  } catch (error) {
    // Odtwarzacz zrywa połączenie przy każdym przewinięciu, to nie jest błąd.
    if ((error as NodeJS.ErrnoException).code !== 'ERR_STREAM_PREMATURE_CLOSE')
      console.warn('⚠️ Przerwane odtwarzanie:', path, (error as Error).message);
  }
}

export function audioStreamRoutes(
  places: AudioPlaces,
  { reqIsOperator }: Pick<OperatorRights, 'reqIsOperator'>,
): Router {
  // A `path` that is missing or given twice is not a string; it becomes undefined and ends as a
  // 404.
  const fileOf = (req: Request) =>
    typeof req.query.path === 'string'
      ? places.resolveVdjOrOggFile(req.query.path, reqIsOperator(req))
      : undefined;

  const routes = Router();
  routes.get('/api/audio/check', async (req, res) => {
    // Failure is told by `ok`, not by status: a sound that cannot be played still answers 200
    // here.
    const sound = await findSound(await fileOf(req));
    res.json('error' in sound ? { ok: false, error: sound.error } : { ok: true });
  });
  routes.get('/api/audio/stream', async (req, res) => sendOggSound(req, res, await fileOf(req)));
  return routes;
}
