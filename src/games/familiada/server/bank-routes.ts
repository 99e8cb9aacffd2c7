/*
 * Serves the question banks over HTTP under /api/familiada: listing, reading, saving and deleting
 * files, plus the golden list. Handlers check the request's shape and name first, then leave
 * storage to the banks object. Saving also tells open panels about the file list, and replaces the
 * questions on the board unless a game is being played.
 */
import { type ErrorRequestHandler, type Response, Router } from 'express';
import { readList, readRecord, textOf } from '../../../core/common/read.ts';
import type { Frame } from '../../../core/server/room.ts';
import { isSetName, setFileName } from '../../../core/server/storage/named-sets.ts';
import { FAMILIADA_GOLDEN_FILE, isGoldenFile, shownQuestion } from '../common/bank.ts';
import type { Banks } from './banks.ts';
import { PANELS } from './game.ts';

const NOT_A_LIST = 'Oczekiwana tablica pytań';
const BAD_NAME = 'Nieprawidłowa nazwa pliku';

function refuse(res: Response, error: string, status = 400): void {
  res.status(status).json({ error });
}

export function bankRoutes(banks: Banks, { io, rights }: Frame, isPlayed: () => boolean): Router {
  const { hostOnly } = rights;
  const routes = Router();

  routes.get('/files', (_req, res) => {
    res.json(banks.getFamiliadaFiles());
  });

  routes.get('/data', hostOnly, (req, res) => {
    res.set('Cache-Control', 'no-store, no-cache, must-revalidate');
    // An unknown name falls back to the questions now in play, while a damaged file throws and
    // ends as a 500 in the handler below.
    res.json(banks.read(textOf(req.query.file).trim()) ?? banks.familiadaQuestions);
  });

  routes.post('/save', async (req, res) => {
    const named = readRecord(req.body);
    // Two bodies are accepted: a bare list, or a record that must carry both filename and data.
    if (named ? named.data === undefined || !named.filename : !readList(req.body)) {
      return refuse(res, `${NOT_A_LIST} lub { filename, data }`);
    }
    const sent = readList(named ? named.data : req.body);
    if (!sent) return refuse(res, NOT_A_LIST);
    const name = named && setFileName(textOf(named.filename));
    if (named && !name) return refuse(res, BAD_NAME);

    // The golden list leaves here early: it is normalised and replaced at once, even during a
    // game, and never becomes the ordinary bank.
    if (name && isGoldenFile(name)) {
      res.json({ success: true, count: (await banks.saveGolden(sent)).length });
      return;
    }
    const bank = sent.filter((entry) => shownQuestion(entry).question !== '');
    if (name) await banks.sets.save(name, bank);
    // Otwarty panel ma móc wybrać także nowy plik.
    io.to(PANELS).emit('familiada_files_list', banks.getFamiliadaFiles());
    // Pytania trwającej gry zmienia tylko jej panel.
    const waits = isPlayed();
    // A named bank is already on disk by now, so during a game it succeeds with waits: true. An
    // unnamed one has nowhere to be kept and gets 409.
    if (waits && !name) return refuse(res, 'Trwa gra, a te pytania nie mają nazwy pliku', 409);
    if (!waits) await banks.play(bank);
    res.json({ success: true, count: bank.length, filename: name, ...(waits && { waits }) });
  });

  routes.delete('/file/:filename', async ({ params: { filename } }, res) => {
    // The name is checked before it reaches storage, and the golden list is refused before removal
    // is tried.
    if (!isSetName(filename)) return refuse(res, BAD_NAME);
    if (isGoldenFile(filename)) return refuse(res, 'Złotej listy nie można usunąć');
    if (!(await banks.sets.remove(filename))) return refuse(res, 'Plik nie istnieje', 404);
    res.json({ success: true, trashed: true });
  });

  routes.get('/golden', hostOnly, (_req, res) => {
    res.json(banks.read(FAMILIADA_GOLDEN_FILE));
  });

  routes.post('/golden', async (req, res) => {
    if (!readList(req.body)) return refuse(res, NOT_A_LIST);
    res.json({ success: true, count: (await banks.saveGolden(req.body)).length });
  });

  // Express recognises an error handler by its four parameters, so the unused _next has to stay.
  const failed: ErrorRequestHandler = (error: Error, req, res, _next) => {
    console.error(`Familiada ${req.path.split('/')[1]} błąd:`, error.message);
    refuse(res, error.message, 500);
  };
  // The error handler is added last, since Express passes errors only to handlers registered after
  // the failing route.
  return Router().use('/api/familiada', routes.use(failed));
}
