/*
 * Keeps the party quiz files on disk and holds the golden list and the side lists in memory. At
 * creation the golden list is merged with the shipped one, then the side lists are built by
 * reading each quiz file. Later changes replace the in-memory lists and are broadcast over io, so
 * sideLists always joins the current golden list with the current file lists. Order matters at
 * startup, because loading the side lists reads the golden list's length.
 */
import { join } from 'node:path';
import { type Request, Router } from 'express';
import { mergeGolden } from '../../../core/common/golden-list.ts';
import { withoutJson } from '../../../core/common/json.ts';
import { readList } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import { answering, Refusal } from '../../../core/server/refusal.ts';
import { holdDocument, saveDocument, tellMark } from '../../../core/server/storage/documents.ts';
import { readJson, writeJsonSync } from '../../../core/server/storage/json-file.ts';
import { createNamedSets, type NamedSets } from '../../../core/server/storage/named-sets.ts';
import {
  DEFAULT_POINTS,
  isPartyGoldenFile,
  isPartySideListFilename,
  noPartyFile,
  PARTY_GOLDEN_FILE,
  type PartyQuizSession,
  readPartyFile,
} from '../common/party-file.ts';
import {
  goldenSideList,
  normalizePartyQuizGoldenList,
  type PartyGoldenQuestion,
  type PartySideList,
  partySideListIdFromFilename,
} from '../common/side-lists.ts';
import {
  mergeOfficialPartySideListFastItems,
  migrateLegacyPartySideListsConfig,
  settleSideListMarks,
} from './side-list-marks.ts';

/** Pliki Party Quizu. Listy boczne leżą w pamięci, bo dostaje je każda nowa strona. */
export interface PartyFiles {
  readonly sets: NamedSets;
  /** Pusty wynik, gdy pliku nie ma albo jest uszkodzony. */
  loadPartyQuestions(name: string): PartyQuizSession;
  getPartyQuizEditorFiles(): string[];
  /** Czyta każdy plik, więc tylko na prośbę panelu. */
  getPartyQuizMainFiles(): string[];
  golden(): readonly PartyGoldenQuestion[];
  sideLists(): readonly PartySideList[];
  /** Czyta listy od nowa i wysyła je wszystkim; nazwy plików zostają, jakie są. */
  refreshPartySideListsFromDisk(): void;
  /** To samo, ale najpierw godzi nazwy plików z ich flagami. */
  reloadPartySideListsForFile(): void;
  routes: Router;
}

export function createPartyFiles(core: Core): PartyFiles {
  const { io, places } = core;
  const sets = createNamedSets(core, { folder: 'party-quizzes', mirror: 'party-quizzes' });
  const goldenFile = join(places.partyQuizzesDir, PARTY_GOLDEN_FILE);
  // The golden list is not an ordinary quiz, so it is kept out of the editor's names and out of
  // the scan for side lists.
  const getPartyQuizEditorFiles = () => sets.list().filter((name) => !isPartyGoldenFile(name));

  function loadPartyQuestions(name: string): PartyQuizSession {
    try {
      // Reading and parsing share one try, so one damaged file gives an empty session and does not
      // stop a scan of the whole folder.
      return readPartyFile(name, sets.load(name), Date.now());
    } catch (error) {
      console.error(`❌ Błąd wczytywania Party Quiz ${name}:`, (error as Error).message);
      return noPartyFile();
    }
  }

  function loadPartyQuizGoldenData(): PartyGoldenQuestion[] {
    const stored = readJson(goldenFile);
    const own = normalizePartyQuizGoldenList(stored);
    const shipped = normalizePartyQuizGoldenList(
      readJson(join(places.publicDir, 'party-quizzes', PARTY_GOLDEN_FILE)),
    );
    const list = mergeGolden(own, shipped);
    try {
      // Writes only if there was no file or the merge added entries: 10 own questions merged into
      // 12 are saved, 12 that stay 12 are not. A failed write is just logged, and the merged list
      // is still used from memory.
      if (stored === undefined || list.length > own.length) writeJsonSync(goldenFile, list);
      console.log(
        `✅ Party Quiz Złota Lista: ${goldenOrigin(stored !== undefined, own.length, list.length)}`,
      );
    } catch (error) {
      console.warn('⚠️ Party Quiz Złota Lista: błąd ładowania:', (error as Error).message);
    }
    return list;
  }

  function rebuildPartySideListsFromDisk(): PartySideList[] {
    const lists: PartySideList[] = [];
    for (const file of getPartyQuizEditorFiles()) {
      const { questions, meta } = loadPartyQuestions(file);
      // Either sign is enough, the flag inside the file or the form of its name, so a file where
      // the two disagree is still listed.
      if (!meta.partySideList && !isPartySideListFilename(file)) continue;
      // Ids already given out, with 'golden' reserved first, are passed along to avoid clashes. An
      // id may therefore depend on the order in which files are listed.
      lists.push({
        id: partySideListIdFromFilename(file, ['golden', ...lists.map(({ id }) => id)]),
        label: meta.sideListLabel ?? withoutJson(file),
        type: 'quiz',
        file,
        hideFromMainList: !meta.partyMainList,
        defaultPoints: meta.defaultPoints ?? DEFAULT_POINTS,
        questions,
      });
    }
    return lists;
  }

  function loadPartySideListsData(): PartySideList[] {
    try {
      // These three steps work on the files themselves and have to finish before the rebuild,
      // which reads the result.
      migrateLegacyPartySideListsConfig(places);
      mergeOfficialPartySideListFastItems(places);
      settleSideListMarks(places);
      const lists = rebuildPartySideListsFromDisk();
      // The sum starts from the golden list: 20 golden questions and two lists of 10 and 5 are
      // logged as 35.
      const count = lists.reduce((total, { questions }) => total + questions.length, golden.length);
      console.log(
        `✅ Party Quiz listy boczne: złota lista + ${lists.length} plik(ów) partySideList, ${count} pytań`,
      );
      return lists;
    } catch (error) {
      console.warn('⚠️ Party Quiz listy boczne: błąd ładowania:', (error as Error).message);
      return [];
    }
  }

  // Has to be assigned before loadPartySideListsData runs. Reading this variable too early would
  // throw, and the catch there would turn that into an empty set of side lists.
  let golden = loadPartyQuizGoldenData();
  // Comes after loading, because loading may itself write the file.
  holdDocument(goldenFile);
  let goldenList = asSideList(golden);
  let fileLists = loadPartySideListsData();
  // Built on each call, golden list first, so callers see replaced lists without holding on to old
  // ones.
  const sideLists = () => [goldenList, ...fileLists];

  function refreshPartySideListsFromDisk() {
    fileLists = rebuildPartySideListsFromDisk();
    io.emit('party_side_lists', sideLists());
  }

  const routes = Router();
  routes.get('/api/party-quiz/side-lists', core.rights.hostOnly, (_req, res) => {
    res.json(sideLists());
  });
  routes.get('/api/party-quiz/golden', core.rights.hostOnly, (_req, res) => {
    tellMark(goldenFile);
    res.json(golden);
  });
  async function saveGolden({ body }: Request) {
    if (!readList(body)) throw new Refusal(400, 'Oczekiwana tablica pytań');
    // The list is normalised before saving, so the count in the reply is that of the stored
    // questions and can differ from what was sent.
    const list = normalizePartyQuizGoldenList(body);
    // Disk comes first: if this rejects, memory keeps the old list and no page is told of a
    // change.
    await saveDocument(goldenFile, JSON.stringify(list, null, 2));
    golden = list;
    goldenList = asSideList(list);
    io.emit('party_golden_updated', list);
    // The golden list is also the first side list, so pages that follow the side lists need this
    // second event.
    io.emit('party_side_lists', sideLists());
    return { success: true, count: list.length };
  }
  routes.post('/api/party-quiz/golden', answering(saveGolden));

  return {
    sets,
    loadPartyQuestions,
    getPartyQuizEditorFiles,
    getPartyQuizMainFiles() {
      // Reads the files anew and not the lists in memory. A side list also marked partyMainList is
      // not hidden and stays in the result.
      const hidden = rebuildPartySideListsFromDisk().filter(({ hideFromMainList }) => hideFromMainList);
      return getPartyQuizEditorFiles().filter((name) => !hidden.some(({ file }) => file === name));
    },
    golden: () => golden,
    sideLists,
    refreshPartySideListsFromDisk,
    reloadPartySideListsForFile() {
      // Settling may change file names, so it must precede the refresh; the other way round pages
      // would get outdated names.
      settleSideListMarks(places);
      refreshPartySideListsFromDisk();
    },
    routes,
  };
}

/** Po numerze telewizor poznaje, że pytanie jest nowe. */
const asSideList = (golden: readonly PartyGoldenQuestion[]): PartySideList =>
  goldenSideList(golden.map((entry, place) => ({ id: `golden_${place}`, ...entry })));

/**
 * Picks the startup log text from the counts: 20 own of 20 means plainly loaded, 0 of 20 means
 * taken from the shipped list, and 15 of 20 means the user's questions topped up.
 */
function goldenOrigin(hadFile: boolean, own: number, all: number): string {
  if (!hadFile)
    return all > 0
      ? `skopiowano ${all} pytań z public/party-quizzes`
      : 'utworzono pusty plik party-quiz-golden.json';
  if (own === all) return `załadowano ${all} pytań`;
  return own === 0
    ? `zsynchronizowano z public/ (${all} pytań, pełne odpowiedzi)`
    : `załadowano ${all} pytań (dane użytkownika + uzupełnienia z public/)`;
}
