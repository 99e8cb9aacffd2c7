/*
 * Keeps tile sets as named files, together with a list saying which set fills which bank, and
 * offers both over HTTP. `createSamplerSets` does the reading and writing, while `samplerRoutes`
 * first stores a change and then hands the resulting configuration to the live sampler. The bank
 * list holds set names rather than tiles, so `assemble` loads the named sets anew and picks up
 * whatever has been saved since.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { listOf, readRecord, textOf } from '../../core/common/read.ts';
import type { Core } from '../../core/server/core.ts';
import { Refusal } from '../../core/server/refusal.ts';
import { amendDocument, saveDocument, tellMark } from '../../core/server/storage/documents.ts';
import { readJson } from '../../core/server/storage/json-file.ts';
import { MUSIC_GAMES } from '../common/games.ts';
import { cleanConfigName, DEFAULT_NAME, safeConfigName } from '../common/names.ts';
import { buildOvraSamplerConfigFromBankAssignments, readSamplerSet, savableSet } from '../common/tiles.ts';
import { answer, asked, bodyOf, SUCCESS } from './answers.ts';
import { createConfigFolder, namesToRename, nameToDelete } from './config-folder.ts';
import type { Sampler } from './sampler.ts';

/** Zestawy kafelków na dysku i to, które z nich są bankami na występ. */
export function createSamplerSets(core: Core) {
  const folder = createConfigFolder(core, MUSIC_GAMES.sampler);
  const assignmentFile = join(core.places.dataDir, 'ovra-sampler-bank-assignment.json');

  function loadOvraSamplerConfigByName(name: string) {
    // The file is found by the safe form of the name, but the set carries the name as it was
    // given. When there is nothing usable to read, the result is empty and the caller has to cope
    // with that.
    const stored = folder.readIfSound(safeConfigName(name));
    return stored && readSamplerSet(stored, name);
  }

  function loadOvraSamplerBankAssignment(): readonly unknown[] {
    const stored = listOf(readJson(assignmentFile, readRecord)?.bankAssignments);
    // An empty list is replaced by the default name, so `assemble` without arguments has at least
    // one bank to build.
    return stored.length > 0 ? stored : [DEFAULT_NAME];
  }

  // Both ways of saving share the path and the shape of the file and differ only in the document
  // function that writes it.
  const assigning = (write: typeof saveDocument) => (bankAssignments: readonly unknown[]) =>
    write(assignmentFile, JSON.stringify({ bankAssignments }, null, 2));

  return {
    folder,
    loadOvraSamplerConfigByName,
    loadOvraSamplerBankAssignment,
    tellAssignmentMark: () => tellMark(assignmentFile),
    assign: assigning(saveDocument),
    /** Za nową nazwą zestawu. */
    reassign: assigning(amendDocument),
    // The default value is worked out on each call, so the assignment is read from disk again
    // every time no list is passed.
    assemble: (assignments = loadOvraSamplerBankAssignment()) =>
      buildOvraSamplerConfigFromBankAssignments(assignments, loadOvraSamplerConfigByName),
  };
}
type SamplerSets = ReturnType<typeof createSamplerSets>;

export function samplerRoutes(sets: SamplerSets, sampler: Sampler): Router {
  const { folder } = sets;
  const routes = Router();

  /** W trakcie występu banki zostają te z przypisania, tylko świeże; poza nim liczy się ostatni zestaw. */
  function afterChange(name?: string) {
    // `name` matters only outside a show. Without it, as after a rename, an idle sampler keeps the
    // configuration it has; with a name whose set cannot be loaded it gets one built from an empty
    // record.
    if (sampler.isActive()) sampler.replaceConfig(sets.assemble());
    else if (name) sampler.replaceConfig(sets.loadOvraSamplerConfigByName(name) ?? readSamplerSet({}, name));
  }

  routes.get(
    '/configs',
    answer(() => {
      const configs = folder.names();
      // The last used set counts as current only while it is still on the list; otherwise the
      // default name is given.
      return { configs, current: configs.find((name) => name === folder.lastUsed()) ?? DEFAULT_NAME };
    }),
  );

  routes.get(
    '/config',
    folder.route(async (req) => {
      const name = asked(req, 'name');
      // Uszkodzony zestaw to błąd: w jego miejscu stanęłyby kafelki innego.
      const set =
        name && folder.has(safeConfigName(name))
          ? readSamplerSet(folder.read(safeConfigName(name)), name)
          : undefined;
      // Only a set found by its name becomes the last used one. A request without a name, or with
      // one that has no file, falls back to the sampler's own configuration and leaves the memory
      // alone.
      if (set) await folder.remember(safeConfigName(name));
      const forPhone = !name && asked(req, 'shape').toLowerCase() === 'phone';
      return {
        config: set ?? (forPhone ? sampler.phoneView() : sampler.config()),
        active: sampler.isActive(),
        onTop: sampler.isOnTop(),
      };
    }),
  );

  routes.post(
    '/config',
    folder.route(async (req) => {
      const set = savableSet(bodyOf(req).config);
      if (!set) throw new Refusal(400, 'Nieprawidłowa konfiguracja');
      const name = safeConfigName(bodyOf(req).name);
      // The error is logged and thrown on, so after a failed write the set is neither remembered
      // nor given to the live sampler.
      await folder.write(name, set).catch((error: Error) => {
        console.warn('⚠️ Ovra Sampler: błąd zapisu config:', error.message);
        throw error;
      });
      await folder.remember(name);
      afterChange(name);
      return SUCCESS;
    }),
  );

  routes.patch(
    '/config',
    folder.route(async (req) => {
      const { from, to } = namesToRename(req);
      if (!cleanConfigName(bodyOf(req).newName)) throw new Refusal(400, 'Nieprawidłowa nazwa');
      // When `rename` returns false, the set is written under the new name instead: from the
      // request if it carries a usable configuration, otherwise from what the sampler holds now.
      if (!(await folder.rename(from, to)))
        await folder.write(to, savableSet(bodyOf(req).config) ?? sampler.config());
      // Banks point to sets by name, so a rename has to be carried into the assignment. A set used
      // in two banks is replaced in both, and the file is left alone when no bank uses it.
      const assigned = sets.loadOvraSamplerBankAssignment();
      const isRenamed = (entry: unknown) => safeConfigName(textOf(entry)) === from;
      if (assigned.some(isRenamed))
        await sets.reassign(assigned.map((entry) => (isRenamed(entry) ? to : entry)));
      await folder.remember(to);
      afterChange();
      return SUCCESS;
    }),
  );

  routes.delete(
    '/config',
    folder.route(async (req) => {
      const name = nameToDelete(req);
      if (!folder.has(name)) throw new Refusal(404, 'Nie znaleziono');
      const wasLastUsed = await folder.remove(name);
      // Deleting the last used set moves an idle sampler to the default one; deleting another
      // leaves it as it is. During a show the banks are put together again in both cases.
      afterChange(wasLastUsed ? DEFAULT_NAME : undefined);
      return { ...SUCCESS, trashed: true };
    }),
  );

  routes.get(
    '/bank-assignment',
    answer(() => {
      sets.tellAssignmentMark();
      return { bankAssignments: sets.loadOvraSamplerBankAssignment() };
    }),
  );

  routes.post(
    '/bank-assignment',
    folder.route(async (req) => {
      const assignments = listOf(bodyOf(req).bankAssignments);
      // An empty list is refused here, whereas `/start` takes it as a wish to use the stored
      // assignment.
      if (assignments.length === 0) throw new Refusal(400, 'bankAssignments musi być niepustą tablicą');
      await sets.assign(assignments);
      return SUCCESS;
    }),
  );

  routes.post(
    '/start',
    folder.route(async (req) => {
      const given = listOf(bodyOf(req).bankAssignments);
      if (given.length > 0) {
        // A refusal stops the start, but any other write error is only logged, so a disk problem
        // does not hold up the show.
        await sets.assign(given).catch((error: Error) => {
          if (error instanceof Refusal) throw error;
          console.warn('Ovra Sampler: nie udało się zapisać bank-assignment:', error.message);
        });
      }
      // The given list is passed on directly, because the save above may have failed and the file
      // may still hold the previous assignment.
      sampler.start(given.length > 0 ? sets.assemble(given) : sets.assemble(), bodyOf(req).overlay === true);
      return SUCCESS;
    }),
  );

  routes.post(
    '/stop',
    folder.route((req) => {
      // Sampler zamknięty na wierzchu panelu nie kończy występu, który trwa bez niego, a ucisza tylko swój kafelek.
      const isBesideShow = bodyOf(req).overlay === true && sampler.isActive() && !sampler.isOnTop();
      if (isBesideShow) sampler.silenceFrom(bodyOf(req).pad);
      else sampler.switchOff();
      return SUCCESS;
    }),
  );
  return routes;
}
