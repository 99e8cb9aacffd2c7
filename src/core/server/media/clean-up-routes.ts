/*
 * Lists and discards uploaded files that no saved quiz refers to any more, and lists the pictures
 * that can be chosen. Bulk cleaning starts from `findOrphans` and goes through the files one by
 * one, while deleting a single upload makes its own reference check. Both hand the file to
 * `discard` from the upload store. The routes pass their work to `answer`, which sends the result
 * as JSON or turns an exception into status 500.
 */
import { readdir, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { type Response, Router } from 'express';
import { _getThumbnailPath } from '../../common/upload-names.ts';
import type { Core } from '../core.ts';
import { _listRelativeFilesInUploadsTree, getAllFilesReferencedByQuizzes } from './references.ts';
import type { UploadStore } from './upload-store.ts';

const PICTURES = new Set(['.jpg', '.jpeg', '.png', '.webp', '.gif', '.JPG', '.JPEG', '.PNG', '.WEBP']);

/** Młodszy plik może należeć do zestawu, którego ktoś w innym oknie jeszcze nie zapisał. */
const UNSAVED_MS = 24 * 3_600_000;

interface Orphan {
  path: string;
  size: number;
}

/** Po tylu milisekundach ktoś mógł zapisać quiz, który wymienia plik z listy do usunięcia. */
const REFERENCES_VALID_MS = 1000;

/** Sprzątanie biblioteki: znika tylko to, czego nie wymienia już żaden zapisany plik. */
export function cleanUpRoutes(
  core: Pick<Core, 'places' | 'liveContent' | 'rights'>,
  { discard }: Pick<UploadStore, 'discard'>,
): Router {
  const { places, rights } = core;
  const { uploadsDir, publicDir } = places;
  // A file that vanished after the listing gives `undefined` and is then left out instead of
  // failing the whole search.
  const fileInfo = (name: string) => stat(join(uploadsDir, ...name.split('/'))).catch(() => undefined);

  async function findOrphans(): Promise<Orphan[]> {
    const references = await getAllFilesReferencedByQuizzes(core);
    const orphans: Orphan[] = [];
    for (const path of await _listRelativeFilesInUploadsTree(uploadsDir)) {
      if (references.has(path)) continue;
      const found = await fileInfo(path);
      // An unreferenced file changed 23 hours ago stays; one changed 25 hours ago goes on the
      // list.
      if (found && Date.now() - found.mtimeMs > UNSAVED_MS) orphans.push({ path, size: found.size });
    }
    return orphans;
  }

  async function clearOrphans() {
    const files: string[] = [];
    let errors = 0;
    const orphans = await findOrphans();
    // Starts empty because `findOrphans` has just left out the referenced files. The set is filled
    // once more than a second has passed, and read again after each further second of work.
    let references = new Set<string>();
    let readAt = performance.now();
    for (const { path } of orphans) {
      try {
        if (performance.now() - readAt > REFERENCES_VALID_MS) {
          references = await getAllFilesReferencedByQuizzes(core);
          readAt = performance.now();
        }
        // Catches a file that a quiz saved during the cleaning has started to use.
        if (references.has(path)) continue;
        await discard(path);
        files.push(path);
      } catch (error) {
        // One failed file is counted and logged, and the rest are still processed.
        errors++;
        console.warn('⚠️ Sprzątanie uploads:', (error as Error).message);
      }
    }
    console.log('🗑️ Osierocone pliki przeniesione do Kosza:', files.length);
    return { deleted: files.length, errors, files, trashed: true };
  }

  async function deleteUpload(filename: string) {
    const stored = await _listRelativeFilesInUploadsTree(uploadsDir);
    // The name must match an entry of the listing exactly, so an unknown name never gets as far as
    // `discard`.
    if (!stored.includes(filename)) return { deleted: false, reason: 'not_found' };
    const references = await getAllFilesReferencedByQuizzes(core);
    if (references.has(filename)) return { deleted: false, reason: 'in_use', usedBy: 'quiz' };
    await discard(filename);
    const thumbnail = _getThumbnailPath(filename);
    // The thumbnail has its own reference check: it stays if a saved quiz names it, even though
    // the picture itself goes.
    const thumbDeleted = !references.has(thumbnail);
    if (thumbDeleted && stored.includes(thumbnail)) await discard(thumbnail);
    console.log('🗑️ Plik z uploads przeniesiony do Kosza:', filename);
    return { deleted: true, filename, trashed: true, thumbDeleted };
  }

  const routes = Router();

  routes.delete('/api/upload/:filename', async (req, res) => {
    const { filename } = req.params;
    // Express has already decoded the parameter, so an encoded slash is caught here too. Files in
    // subfolders therefore cannot be deleted by this route.
    if (/\.\.|[/\\]/.test(filename)) res.status(400).json({ error: 'Nieprawidłowa nazwa pliku' });
    else await answer(res, () => deleteUpload(filename));
  });

  routes.get('/api/uploads/orphans', rights.hostOnly, (_req, res) =>
    answer(res, async () => {
      const orphans = await findOrphans();
      const totalSize = orphans.reduce((sum, { size }) => sum + size, 0);
      return { orphans: orphans.map(({ path }) => path), count: orphans.length, totalSize };
    }),
  );

  routes.delete('/api/uploads/orphans', (_req, res) => answer(res, clearOrphans));

  routes.get('/api/uploads-list', rights.hostOnly, (_req, res) =>
    answer(res, async () => {
      const folders = [uploadsDir, join(publicDir, 'uploads')];
      const listed = await Promise.all(folders.map((folder) => readdir(folder).catch(noFolder)));
      // A name present in both folders is listed once.
      const names = [...new Set(listed.flat())];
      const pictures = names.filter((name) => PICTURES.has(extname(name)) && !name.includes('thumb'));
      return { files: pictures.sort((a, b) => b.localeCompare(a)) };
    }),
  );

  return routes;
}

function noFolder(error: NodeJS.ErrnoException): string[] {
  // A folder that does not exist counts as empty. Other errors, such as missing permissions, go on
  // to `answer`.
  if (error.code === 'ENOENT') return [];
  throw error;
}

async function answer(res: Response, work: () => Promise<object>) {
  try {
    // The work finishes before anything is sent, so a failure in it can still set status 500.
    res.json(await work());
  } catch (error) {
    console.error('❌ Błąd biblioteki plików:', error);
    res.status(500).json({ error: (error as Error).message });
  }
}
