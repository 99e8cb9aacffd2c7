/*
 * Finds, loads and saves question sets, and remembers the one the game is using. Names from
 * sockets and HTTP are reduced to their last path part before the folder is asked. loadFile
 * replaces the current set, and ensureSet falls back to a default file when none is loaded yet.
 * The routes let the editor list, read and save files without touching the current set, so a saved
 * file reaches the game after it has been loaded.
 */
import { basename, posix } from 'node:path';
import { Router } from 'express';
import { readRecord, textOf } from '../../../core/common/read.ts';
import type { Frame } from '../../../core/server/room.ts';
import { createNamedSets, isStrictSetName, setFileName } from '../../../core/server/storage/named-sets.ts';
import {
  defaultFile,
  type PnmFileEntry,
  type PnmLoadedSet,
  playableSet,
  questionsOf,
  storedSet,
  titleOf,
} from '../common/set.ts';

export interface PnmSets {
  readonly current: PnmLoadedSet | undefined;
  listFiles(): PnmFileEntry[];
  /** Rzuca błąd ze zdaniem dla gospodarza; bieżący zestaw wtedy zostaje. */
  loadFile(name: unknown): PnmLoadedSet;
  ensureSet(): PnmLoadedSet | undefined;
  routes: Router;
}

const BAD_NAME = { error: 'Nieprawidłowa nazwa pliku' };

/**
 * Turns '../../moje.json' into 'moje.json'. Backslashes are not separators here and stay in the
 * name for the later checks to judge.
 */
const lastPart = (name: unknown) => posix.basename(textOf(name).trim());
/**
 * Something thrown that is not an Error, or an Error with an empty message, gives the general
 * sentence.
 */
export const messageOf = (error: unknown): string =>
  (error instanceof Error && error.message) || 'Błąd pliku';

export function createPnmSets(frame: Frame): PnmSets {
  const folder = createNamedSets(frame, {
    folder: 'postaw-na-milion',
    builtIn: 'postaw-na-milion/zestawy',
    mirror: '',
    accepts: isStrictSetName,
  });
  let current: PnmLoadedSet | undefined;

  const entryOf = (file: string): PnmFileEntry => ({ file, own: folder.own(file) !== undefined });
  // Host files come before built-in ones: Number(true) - Number(false) is 1, which moves the own
  // file forward. Within both groups the folder's order stays, as sort is stable.
  const listFiles = () =>
    folder
      .list()
      .map(entryOf)
      .sort((one, other) => Number(other.own) - Number(one.own));

  function loadFile(name: unknown) {
    const wanted = lastPart(name);
    if (!/\.json$/i.test(wanted)) throw new Error('Wybierz plik .json');
    const path = folder.find(wanted);
    if (!path) throw new Error('Nie ma takiego pliku');
    // The assignment happens after loading and checking have succeeded. If either throws, current
    // still holds the previous set.
    current = playableSet(folder.load(wanted), basename(path));
    return current;
  }

  // Never throws, so callers can use it on any registration. After a failure current stays empty
  // and the next call tries again.
  function ensureSet() {
    if (current) return current;
    try {
      const file = defaultFile(listFiles());
      return file ? loadFile(file) : undefined;
    } catch (error) {
      console.warn('⚠️ Postaw na milion: domyślny zestaw się nie wczytał:', messageOf(error));
      return undefined;
    }
  }

  const routes = Router();
  routes.get('/api/pnm/files', (_req, res) => void res.json(listFiles()));
  routes.get('/api/pnm/data', (req, res) => {
    // Set before any of the replies below, so refusals and errors are not cached either.
    res.set('Cache-Control', 'no-store');
    // W pliku są dobre odpowiedzi, a nazwy zestawów zna każdy.
    if (!frame.rights.reqIsOperator(req))
      return void res.status(403).json({ error: 'Zestawy otwiera tylko prowadzący' });
    const file = lastPart(req.query.file);
    if (!isStrictSetName(file)) return void res.status(400).json(BAD_NAME);
    const path = folder.find(file);
    if (!path) return void res.status(404).json({ error: 'Plik nie istnieje' });
    try {
      const content = folder.load(file);
      res.json({
        title: titleOf(content, file),
        questions: questionsOf(content),
        own: entryOf(basename(path)).own,
      });
    } catch (error) {
      res.status(400).json({ error: `Zły plik: ${messageOf(error)}` });
    }
  });
  routes.post('/api/pnm/save', async (req, res) => {
    const body = readRecord(req.body);
    // The extension is settled first and the finished name is checked after that, so the check
    // sees exactly what will be written.
    const filename = setFileName(lastPart(body?.filename));
    if (!filename || !isStrictSetName(filename)) return void res.status(400).json(BAD_NAME);
    try {
      // The data is converted before saving; if that throws, the reply is 400 and the file on disk
      // is not touched.
      const set = storedSet(body?.data);
      await folder.save(filename, set);
      res.json({ success: true, filename, count: set.questions.length });
    } catch (error) {
      res.status(400).json({ error: messageOf(error) });
    }
  });

  return {
    get current() {
      return current;
    },
    listFiles,
    loadFile,
    ensureSet,
    routes,
  };
}
