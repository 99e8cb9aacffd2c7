/*
 * Keeps the question banks on disk and, in memory, the two lists a game draws from: ordinary
 * questions and golden ones. Both are loaded synchronously when the banks are created, the golden
 * list being merged with built-in questions first. Later changes go through play and saveGolden,
 * which write to disk, then swap the list in memory, then announce it to the familiada room.
 * Readers see the swap through getters.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { mergeGolden } from '../../../core/common/golden-list.ts';
import type { Core } from '../../../core/server/core.ts';
import { holdDocument, saveDocument, tellMark } from '../../../core/server/storage/documents.ts';
import { readJson, writeJson, writeJsonSync } from '../../../core/server/storage/json-file.ts';
import { createNamedSets, type NamedSets } from '../../../core/server/storage/named-sets.ts';
import {
  FAMILIADA_GOLDEN_FILE,
  type FamiliadaBank,
  type FamiliadaQuestion,
  isGoldenFile,
  normalizeFamiliadaImportArray,
  normalizeFamiliadaQuestionsList,
  parseFamiliadaQuestionsFromJsonString,
} from '../common/bank.ts';
import { GOLDEN_LIST_DEFAULT } from '../common/golden-default.ts';

const FAMILIADA_DATA_FILE = 'familiada-data.json';

/** Banki pytań na dysku oraz dwie listy, z których się gra. */
export interface Banks {
  readonly sets: NamedSets;
  readonly familiadaQuestions: FamiliadaBank;
  readonly familiadaGoldenQuestions: readonly FamiliadaQuestion[];
  /** Złota lista jest zawsze, i zawsze ostatnia. */
  getFamiliadaFiles(): string[];
  /** `undefined`, gdy takiego banku nie ma; uszkodzony rzuca błąd. */
  read(name: string): FamiliadaBank | undefined;
  /** Kładzie bank na tablicy; bez `remember` tylko do restartu. */
  play(bank: FamiliadaBank, remember?: boolean): Promise<void>;
  /**
   * Returns the normalised list, which may be shorter than what was sent.
   */
  saveGolden(sent: unknown): Promise<readonly FamiliadaQuestion[]>;
}

export function createBanks(core: Core): Banks {
  const { places, io } = core;
  const sets = createNamedSets(core, { folder: 'familiada', builtIn: 'familiada' });
  const boardFile = join(places.dataDir, FAMILIADA_DATA_FILE);
  const goldenFile = join(places.dataDir, 'familiada', FAMILIADA_GOLDEN_FILE);
  const shipped = (name: string) => join(places.publicDir, 'familiada', name);
  const readBank = (path: string) => parseFamiliadaQuestionsFromJsonString(readFileSync(path, 'utf8'));

  // Runs here because the loaders use the paths and readBank defined above; called any earlier,
  // they would hit constants not yet initialised.
  let familiadaGoldenQuestions = loadFamiliadaGoldenData();
  holdDocument(goldenFile);
  let familiadaQuestions = loadFamiliadaData();

  /** Tylko przy starcie: w trakcie gry pozycje pytań nie mogą się przesunąć pod panelem. */
  function loadFamiliadaGoldenData(): readonly FamiliadaQuestion[] {
    const stored = readJson(goldenFile);
    const own = normalizeFamiliadaQuestionsList(normalizeFamiliadaImportArray(stored));
    // Set before the try, so a missing or damaged shipped file still leaves a playable list. In
    // that case the throw also skips the write, and the stored file stays as it was.
    let list = mergeGolden(own, GOLDEN_LIST_DEFAULT);
    try {
      const builtIn = normalizeFamiliadaQuestionsList(readBank(shipped(FAMILIADA_GOLDEN_FILE)));
      if (builtIn.length > 0) list = mergeGolden(own, builtIn);
      const count = `${list.length} pytań`;
      // Equal length is taken to mean that the merge added nothing, so the file is left alone.
      // With two own questions, one of them matching a built-in, ten built-ins give 11 and the
      // file is rewritten.
      if (list.length === own.length) {
        console.log(`✅ Familiada Złota Lista: załadowano ${count} z ${goldenFile}`);
        return list;
      }
      writeJsonSync(goldenFile, list);
      console.log(
        stored === undefined
          ? `✅ Familiada Złota Lista: skopiowano ${count} z public`
          : `✅ Familiada Złota Lista: zsynchronizowano z public/ (${count}, pełne odpowiedzi)`,
      );
    } catch (error) {
      // A failed write ends here too; the merged list is still returned and used from memory.
      console.warn('⚠️ Familiada Złota Lista: błąd ładowania:', (error as Error).message);
    }
    return list;
  }

  function loadFamiliadaData(): FamiliadaBank {
    // Only a missing board file counts as a first start. One that exists but cannot be parsed
    // gives an empty bank, not the shipped questions.
    const isFirstStart = !existsSync(boardFile);
    try {
      const bank = readBank(isFirstStart ? shipped('data.json') : boardFile);
      console.log(`✅ Familiada: załadowano ${bank.length} pytań${isFirstStart ? ' z data.json' : ''}`);
      return bank;
    } catch (error) {
      console.warn('⚠️ Familiada: błąd ładowania pytań:', (error as Error).message);
      return [];
    }
  }

  return {
    sets,
    // Getters, because both variables are reassigned later; plain properties would keep the lists
    // from startup.
    get familiadaQuestions() {
      return familiadaQuestions;
    },
    get familiadaGoldenQuestions() {
      return familiadaGoldenQuestions;
    },
    // The golden name is filtered out before being appended, so it appears once even when its file
    // is among the sets.
    getFamiliadaFiles: () => [...sets.list().filter((name) => !isGoldenFile(name)), FAMILIADA_GOLDEN_FILE],
    read(name) {
      // The golden list is answered from memory, so a reader gets the same positions that the game
      // uses.
      if (isGoldenFile(name)) {
        tellMark(goldenFile);
        return familiadaGoldenQuestions;
      }
      const stored = sets.load(name);
      return stored === undefined ? undefined : normalizeFamiliadaImportArray(stored);
    },
    async play(bank, remember = true) {
      // Written first: if the disk fails, the promise rejects and both memory and clients keep the
      // previous bank.
      if (remember) await writeJson(boardFile, bank);
      familiadaQuestions = bank;
      io.to('familiada').emit('familiada_data_updated', bank);
    },
    async saveGolden(sent) {
      const list = normalizeFamiliadaQuestionsList(sent);
      // The saved list replaces the old one whole. Built-in questions left out of it stay out
      // until the next start merges them in again.
      await saveDocument(goldenFile, JSON.stringify(list, null, 2));
      familiadaGoldenQuestions = list;
      io.to('familiada').emit('familiada_golden_updated', list);
      return list;
    },
  };
}
