import { basename } from 'node:path';
import { type Request, type RequestHandler, type Response, Router } from 'express';
import { withoutJson } from '../../core/common/json.ts';
import { listOf, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import type { OperatorRights } from '../../core/server/access/operator.ts';
import { createQueue } from '../../core/server/in-turn.ts';
import { isAsOpened } from '../../core/server/storage/documents.ts';
import { setFileName } from '../../core/server/storage/named-sets.ts';
import { isPartySideListFilename } from '../../games/party-quiz/common/party-file.ts';
import { quizFileName } from '../../games/quiz/common/quiz-name.ts';
import { type Mode, questionText } from '../common/questions.ts';
import { studioLibraryMode, studioLibraryProtected } from '../common/set-file.ts';
import { refuse } from './ai/charge.ts';
import type { Shelf } from './shelves.ts';

interface Call {
  req: Request;
  res: Response;
  body: UnknownRecord;
  mode: Mode;
  shelf: Shelf;
}

const BAD_NAME = 'Nieprawidłowa nazwa zestawu.';
const NO_SUCH_SET = 'Nie ma takiego zestawu.';

/** Edytor Familiady zapisze „Kto zna Anię?” ze znakiem zapytania; taki plik ma się tu otworzyć. */
function fileName({ sets }: Shelf, typed: unknown): string {
  const exact = setFileName(typed);
  return exact && sets.find(exact) ? exact : (quizFileName(textOf(typed)) ?? '');
}
const sameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
const taken = (name: string) => `Zestaw „${withoutJson(name)}” już istnieje.`;
const studioLibraryList = (shelf: Shelf) => shelf.list().filter((name) => !studioLibraryProtected(name));

/** Nazwa pliku gospodarza tak, jak stoi na dysku: wielkość liter ma się nie liczyć w żadnym systemie. */
function ownName({ sets }: Shelf, name: string): string | undefined {
  const found = basename(sets.find(name) ?? '');
  return sets.own(found) ? found : undefined;
}

function oldFields({ sets }: Shelf, name: string | undefined): UnknownRecord {
  try {
    return (name && readRecord(sets.load(name))) || {};
  } catch {
    // Z uszkodzonego pliku nie ma czego zachować.
    return {};
  }
}

function open({ req, res, mode, shelf }: Call) {
  const name = fileName(shelf, req.params.filename);
  if (!name || studioLibraryProtected(name)) return refuse(res, 400, BAD_NAME);
  const path = shelf.sets.find(name);
  if (!path) return refuse(res, 404, NO_SUCH_SET);
  const filename = basename(path);
  // Gry czytają uszkodzony plik jako pusty; tu ma wyjść błąd, inaczej następny zapis by go zastąpił.
  const opened = shelf.open(filename, shelf.sets.load(filename));
  res.json({ ok: true, mode, filename, quizMeta: {}, partyMeta: null, defaultPoints: 10, ...opened });
}

async function remove({ req, res, shelf }: Call) {
  const name = fileName(shelf, req.params.filename);
  if (!name || studioLibraryProtected(name)) return refuse(res, 400, BAD_NAME);
  if (!shelf.sets.find(name)) return refuse(res, 404, NO_SUCH_SET);
  const filename = ownName(shelf, name);
  if (!filename) return refuse(res, 400, 'Wbudowanego zestawu nie da się usunąć.');
  await shelf.sets.remove(filename);
  shelf.announce();
  res.json({ ok: true, filename, files: studioLibraryList(shelf) });
}

async function rename({ res, body, shelf }: Call) {
  const [asked, typed] = [fileName(shelf, body.from), fileName(shelf, body.to)];
  if (!asked || !typed) return refuse(res, 400, 'Podaj nazwę.');
  // Przedrostek mówi grze, że to lista boczna, a gospodarz zmienia samą nazwę.
  const to = shelf.nameFor(
    typed,
    isPartySideListFilename(asked) ? { partyMeta: { partySideList: true } } : {},
  );
  if ([asked, to].some(studioLibraryProtected)) return refuse(res, 400, 'Tego pliku nie można przemianować.');
  const from = ownName(shelf, asked);
  if (!from) return refuse(res, 404, NO_SUCH_SET);
  if ((ownName(shelf, to) ?? from) !== from) return refuse(res, 409, taken(to), { exists: true });
  await shelf.sets.rename(from, to);
  shelf.announce();
  res.json({ ok: true, filename: to });
}

async function save({ res, body, mode, shelf }: Call) {
  const name = shelf.nameFor(fileName(shelf, body.filename), body);
  if (!quizFileName(name)) return refuse(res, 400, 'Podaj nazwę zestawu.');
  if (studioLibraryProtected(name)) return refuse(res, 400, 'Nie zapisuj na złotą listę z tego ekranu.');
  const questions = listOf(body.questions).filter((entry) => questionText(readRecord(entry) ?? {}).trim());
  if (questions.length === 0) return refuse(res, 400, 'Brak pytań do zapisu.');

  const loaded = fileName(shelf, body.loadedFilename);
  const existing = ownName(shelf, name);
  const filename = existing ?? name;
  const isOpen = sameName(loaded, name);
  if (existing && !isOpen && body.overwrite !== true) {
    return refuse(res, 409, taken(filename), { exists: true, filename });
  }
  // Ten sam zestaw zyskał albo stracił przedrostek listy bocznej.
  const moved = !isOpen && sameName(shelf.nameFor(loaded, body), name) ? ownName(shelf, loaded) : undefined;
  const content = shelf.content(questions, oldFields(shelf, moved ?? existing), body, filename);
  await shelf.sets.save(filename, content);
  const old = moved && shelf.sets.own(moved);
  if (old && isAsOpened(old)) await shelf.sets.remove(moved);
  shelf.announce();
  res.json({ ok: true, filename, count: questions.length, mode });
}

function list({ res, mode, shelf }: Call) {
  res.json({ ok: true, mode, files: studioLibraryList(shelf) });
}

export function libraryRoutes(shelves: Record<Mode, Shelf>, rights: OperatorRights): Router {
  // Po kolei, bo inaczej dwa zapisy tej samej nowej nazwy minęłyby się z pytaniem o nadpisanie.
  const inTurn = createQueue(1);
  const route =
    (handle: (call: Call) => void | Promise<void>, fallback: string): RequestHandler =>
    (req, res) => {
      // Także odczyt: w zestawach są dobre odpowiedzi, a goście są w tej samej sieci.
      if (rights.rejectIfNotOperator(req, res)) return;
      const body = readRecord(req.body) ?? {};
      const mode = studioLibraryMode(req.method === 'POST' ? body.mode : req.query.mode);
      return inTurn(async () => handle({ req, res, body, mode, shelf: shelves[mode] })).catch(
        (error: Error) => refuse(res, 500, error.message || fallback),
      );
    };

  return Router()
    .get('/library', route(list, 'Nie udało się wczytać listy zestawów.'))
    .get('/library/:filename', route(open, 'Nie udało się wczytać zestawu.'))
    .delete('/library/:filename', route(remove, 'Nie udało się usunąć zestawu.'))
    .post('/save', route(save, 'Błąd zapisu.'))
    .post('/rename', route(rename, 'Nie udało się zmienić nazwy.'));
}
