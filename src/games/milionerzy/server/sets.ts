/*
 * Serves question sets over HTTP and gives the games the same way of finding, reading and drawing
 * them. A set from a file or a request goes through one normalisation, which also gets the draw
 * function, so a pool is handled alike on loading and on saving. The record of used questions is
 * shared by the whole room. Failures are thrown as errors, and the routes turn them into a status
 * with a sentence.
 */
import { Router } from 'express';
import { readRecord, textOf } from '../../../core/common/read.ts';
import type { Frame } from '../../../core/server/room.ts';
import { createNamedSets, isStrictSetName, setFileName } from '../../../core/server/storage/named-sets.ts';
import {
  type Draw,
  type MilionerzySet,
  milionerzyDrawFromPool,
  normalizeMilionerzySet,
  storedForm,
} from '../common/set.ts';

const NO_FILE = 'Plik nie istnieje';
const BAD_NAME = 'Nieprawidłowa nazwa pliku';

/** `normalize` i `read` rzucają błędem ze zdaniem dla gospodarza. */
export interface Sets {
  getMilionerzyFiles(): string[];
  normalize(raw: unknown): MilionerzySet;
  read(name: unknown): MilionerzySet;
  draw: Draw;
  routes: Router;
}

const failure = (error: unknown) => ({ error: (error as Error).message });

export function createSets(frame: Frame): Sets {
  const folder = createNamedSets(frame, {
    folder: 'milionerzy',
    builtIn: 'milionerzy',
    accepts: isStrictSetName,
  });
  // Lives in memory as long as the room and goes into every draw, so a later draw can see what
  // earlier ones noted. A restart begins with an empty record.
  const milionerzyUsedIds = new Set<string>();
  const draw: Draw = (pool) => milionerzyDrawFromPool(pool, milionerzyUsedIds);
  const normalize = (raw: unknown) => normalizeMilionerzySet(raw, draw);
  const resolveMilionerzyFilePath = (name: unknown) => folder.find(textOf(name).trim());

  function read(name: unknown) {
    // Checked first so that a missing file gets its own sentence instead of whatever loading would
    // report.
    if (!resolveMilionerzyFilePath(name)) throw new Error(NO_FILE);
    return normalize(folder.load(textOf(name).trim()));
  }

  const routes = Router();
  routes.get('/api/milionerzy/files', (_req, res) => {
    res.json(folder.list());
  });

  routes.get('/api/milionerzy/data', (req, res) => {
    // Set before the checks, so the refusals below carry it too.
    res.set('Cache-Control', 'no-store, no-cache, must-revalidate');
    // W zestawie są dobre odpowiedzi, a gracz na tablecie jest w tej samej sieci.
    if (!frame.rights.reqIsOperator(req)) {
      return void res.status(403).json({ error: 'Zestaw może otworzyć tylko prowadzący.' });
    }
    if (!resolveMilionerzyFilePath(req.query.file)) return void res.status(404).json({ error: NO_FILE });
    try {
      res.json(read(req.query.file));
    } catch (error) {
      res.status(400).json(failure(error));
    }
  });

  routes.post('/api/milionerzy/save', async (req, res) => {
    const body = readRecord(req.body);
    if (!body) return void res.status(400).json({ error: 'Brak danych' });
    const filename = setFileName(body.filename);
    if (!filename || !isStrictSetName(filename)) return void res.status(400).json({ error: BAD_NAME });
    try {
      // Takes both { filename, data } and a flat body with the set's fields beside the name.
      // Normalising comes before the save, so a set that throws never reaches the disk.
      const stored = storedForm(normalize(body.data ?? body));
      await folder.save(filename, stored);
      res.json({ success: true, filename, count: stored.questions.length, pool: stored.mode === 'pool' });
    } catch (error) {
      res.status(400).json(failure(error));
    }
  });

  routes.delete('/api/milionerzy/file/:filename', async (req, res) => {
    const name = req.params.filename.trim();
    if (!isStrictSetName(name)) return void res.status(400).json({ error: BAD_NAME });
    try {
      // A falsy result means there was nothing to remove and gives 404; a thrown error is a failed
      // operation and gives 500.
      if (await folder.remove(name)) res.json({ success: true, trashed: true });
      else res.status(404).json({ error: NO_FILE });
    } catch (error) {
      res.status(500).json(failure(error));
    }
  });

  return { getMilionerzyFiles: folder.list, normalize, read, draw, routes };
}
