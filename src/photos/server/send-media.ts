/*
 * Builds an Express handler that turns an id into the first candidate file found on disk and sends
 * it, answering 400 for an unusable id and 404 when no candidate exists.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { RequestHandler } from 'express';
import { contentTypeOf, hexOnly } from '../common/media-kind.ts';

/** Trasa z `:id`: wysyła pierwszy z podanych plików, który leży w folderze. */
export function mediaRoute(folder: string, candidates: (id: string) => string[]): RequestHandler {
  return (req, res) => {
    const id = hexOnly(req.params.id);
    if (!id) return void res.status(400).end();
    const name = candidates(id).find((file) => existsSync(join(folder, file)));
    if (!name) return void res.status(404).end();
    res.set({ 'Content-Type': contentTypeOf(name), 'Cache-Control': 'no-store, max-age=0' });
    // With cacheControl off, sendFile writes no Cache-Control of its own and the no-store set
    // above stands.
    res.sendFile(name, { root: folder, cacheControl: false });
  };
}
