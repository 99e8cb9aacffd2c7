/*
 * Turns the `path` of a stream request into a file on the host's disk and sends its sound. placeOf
 * decides where the reference points and whether this listener may have it, fileOf adds the checks
 * of type and existence, and the route picks the way of sending. Each step reports a problem by
 * throwing a Refusal, which the route turns into a status and a JSON message.
 */
import { isAbsolute, join, resolve } from 'node:path';
import { type Request, Router } from 'express';
import { isUploadReference, isVdjOrOggPath } from '../../core/common/play-address.ts';
import {
  asReceivedOrDecoded,
  isKolvatorPathAllowed,
  isStreamableMediaPath,
  sanitizeAudioPath,
} from '../../core/server/media/audio/audio-places.ts';
import { sendOggSound } from '../../core/server/media/audio/audio-routes.ts';
import { hideTags } from '../../core/server/media/audio/sound-tags.ts';
import { regularFile } from '../../core/server/media/regular-file.ts';
import { Refusal } from '../../core/server/refusal.ts';
import type { Frame } from '../../core/server/room.ts';
import { asked } from './answers.ts';
import { getKolvatorMusicFolder } from './music-folders.ts';

/** Muzyka z dysku gospodarza. */
export function musicStreamRoutes(frame: Frame): Router {
  /** Telewizor w sieci nie jest gospodarzem, a musi zagrać to, co stoi na listach albo właśnie gra. */
  const mayHear = async (req: Request, ...spellings: string[]) =>
    frame.rights.reqIsOperator(req) ||
    req.res?.locals.isAlias ||
    (await Promise.all(spellings.map(frame.audio.places.isSavedPath))).includes(true);

  // Keeps only what sanitizeAudioPath leaves of the path and hangs it under `folder`; when nothing
  // is left, the answer is 400 and not the folder itself.
  function below(folder: string, path: string): string {
    const inside = sanitizeAudioPath(path);
    if (!inside) throw new Refusal(400, 'Brak ścieżki');
    return join(folder, inside);
  }

  async function placeOf(req: Request, reference: string): Promise<string> {
    const slashed = reference.replace(/\\/g, '/');
    // This test must come before isAbsolute, because `/uploads/a.mp3` would otherwise be taken for
    // a path from the disk root. The prefix is cut off, which leaves `a.mp3` under the uploads
    // folder.
    if (isUploadReference(slashed))
      return below(frame.places.uploadsDir, slashed.replace(/^\/*uploads\//i, ''));
    if (isAbsolute(reference)) {
      // resolve folds `..` first, so the checks see the same path that is returned:
      // `/home/a/../b/x.mp3` is judged as `/home/b/x.mp3`.
      const file = resolve(reference);
      if (isKolvatorPathAllowed(file) && isStreamableMediaPath(file) && (await mayHear(req, file)))
        return file;
      throw new Refusal(403, 'Ścieżka niedozwolona');
    }
    const folder = await getKolvatorMusicFolder(frame);
    if (!folder) throw new Refusal(404, 'Folder muzyki nie skonfigurowany');
    const file = below(resolve(folder), reference);
    // A list may hold either the full path or the short one relative to the music folder, so both
    // spellings are asked about.
    if (await mayHear(req, file, reference)) return file;
    throw new Refusal(403, 'Ścieżka niedozwolona');
  }

  async function fileOf(req: Request, reference: string): Promise<string> {
    if (!reference) throw new Refusal(400, 'Brak ścieżki');
    const file = await placeOf(req, reference);
    if (!isStreamableMediaPath(file)) throw new Refusal(403, 'To nie jest plik muzyczny');
    if (!(await regularFile(file))) throw new Refusal(404, 'Plik nie istnieje');
    return file;
  }

  const routes = Router();
  routes.get('/api/kolvator/stream', async (req, res, next) => {
    const [received, decoded] = asReceivedOrDecoded(asked(req, 'path'));
    try {
      // The text is tried as received first, because a file name may really contain `%20`. If that
      // fails and a decoded form exists, the decoded form gets its turn, and its error is the one
      // reported.
      const file = await fileOf(req, received).catch((error) =>
        decoded === undefined ? Promise.reject(error) : fileOf(req, decoded),
      );
      if (isVdjOrOggPath(file)) await sendOggSound(req, res, file);
      else {
        hideTags(res, file);
        // Folder danych sam leży w folderze z kropką.
        res.sendFile(file, { dotfiles: 'allow' }, (error) => error && !res.headersSent && next(error));
      }
    } catch (error) {
      // Only a Refusal carries a status for the listener; other errors are passed on.
      if (!(error instanceof Refusal)) throw error;
      res.status(error.status).json({ error: error.message });
    }
  });
  return routes;
}
