/*
 * Brings the side-list files of Party into agreement on disk, so that the file name prefix and the
 * partySideList flag say the same. One function moves entries of an old config into the files
 * themselves, one adds lists and items shipped with the application, and one settles names against
 * flags. They share eachFile() for reading a folder, flagged() for marking and rewrite() for
 * saving, and a file whose content would not change is not written again.
 */
import { existsSync, readdirSync, readFileSync, renameSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseJson } from '../../../core/common/json.ts';
import { listOf, readList, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { writeJsonSync } from '../../../core/server/storage/json-file.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import {
  ensurePartySideListFilename,
  isPartyGoldenFile,
  isPartySideListFilename,
  sideListLabelOf,
} from '../common/party-file.ts';
import { withShippedFastItems } from '../common/side-lists.ts';

/** Lista boczna ma i przedrostek w nazwie, i flagę w środku; tu pliki z różnych wersji dochodzą do tej zgody. */

const parsed = (path: string): unknown => parseJson(readFileSync(path, 'utf8'));

/** Kłopot z jednym plikiem nie zatrzymuje pozostałych. */
function eachFile(folder: string, work: (name: string, file: UnknownRecord) => void) {
  // A missing folder counts as empty. Golden files, other extensions and JSON without a question
  // list are passed over, and an error thrown by work is caught here too.
  if (!existsSync(folder)) return;
  for (const name of readdirSync(folder)) {
    if (!/\.json$/i.test(name) || isPartyGoldenFile(name)) continue;
    try {
      const file = readRecord(parsed(join(folder, name)));
      if (file && readList(file.questions)) work(name, file);
    } catch (error) {
      console.warn(`⚠️ Party Quiz: pominięto ${name}:`, (error as Error).message);
    }
  }
}

function rewrite(path: string, before: UnknownRecord, after: UnknownRecord, told: string) {
  // Fields set to undefined vanish in JSON, so they do not count as a change. Key order does
  // count, which is why flagged() spreads the file first and keeps its keys in place.
  if (JSON.stringify(before) === JSON.stringify(after)) return;
  writeJsonSync(path, after);
  console.log(`✅ Party Quiz: ${told}`);
}

const flagged = (file: UnknownRecord, label: unknown): UnknownRecord => ({
  ...file,
  partySideList: true,
  sideListLabel: textOf(file.sideListLabel).trim() === '' ? label || undefined : file.sideListLabel,
});

export function migrateLegacyPartySideListsConfig({ partyQuizzesDir }: Places): void {
  const config = join(partyQuizzesDir, 'party-quiz-side-lists.json');
  if (!existsSync(config)) return;
  try {
    for (const entry of listOf(parsed(config)).map(readRecord)) {
      // The base name alone is used, so an entry with folders in it still points inside
      // partyQuizzesDir.
      const name = basename(textOf(entry?.file));
      const path = join(partyQuizzesDir, name);
      const file =
        entry?.type === 'quiz' && name !== '' && existsSync(path) ? readRecord(parsed(path)) : undefined;
      // A file already flagged is skipped, so running this again does not overwrite what was set
      // in it since.
      if (!entry || !file || !readList(file.questions) || file.partySideList === true) continue;
      // Hidden unless the entry says false: a missing hideFromMainList gives partyMainList: false,
      // while an explicit false spreads to nothing.
      const hidden = entry.hideFromMainList !== false && { partyMainList: false };
      rewrite(
        path,
        file,
        { ...flagged(file, entry.label), ...hidden },
        `zmigrowano listę boczną do pliku ${name}`,
      );
    }
  } catch (error) {
    console.warn('⚠️ Party Quiz migracja list bocznych:', (error as Error).message);
  }
}

/** Tylko przy starcie: po zapisie wróciłaby pozycja, którą gospodarz właśnie usunął. */
export function mergeOfficialPartySideListFastItems({ partyQuizzesDir, publicDir }: Places): void {
  eachFile(join(publicDir, 'party-quizzes'), (name, shipped) => {
    if (shipped.partySideList !== true) return;
    const path = join(partyQuizzesDir, name);
    // A list the host does not have yet is copied whole; an existing one keeps its own questions
    // as the base and its own label unless that is blank.
    if (!existsSync(path)) {
      writeJsonSync(path, shipped);
      console.log('📋 Skopiowano listę boczną z aplikacji:', name);
      return;
    }
    const own = readRecord(parsed(path));
    const questions = readList(own?.questions);
    if (!own || !questions) return;
    const merged = {
      ...flagged(own, shipped.sideListLabel),
      questions: withShippedFastItems(questions, listOf(shipped.questions)),
    };
    rewrite(path, own, merged, `uzupełniono listę boczną ${name} o pozycje z builda`);
  });
}

export function settleSideListMarks({ partyQuizzesDir }: Places): void {
  const pathOf = (name: string) => join(partyQuizzesDir, name);
  eachFile(partyQuizzesDir, (name, file) => {
    const prefixed = ensurePartySideListFilename(name);
    // If the prefixed name is taken, the file stays where it is, so the rename does not overwrite
    // another list.
    if (file.partySideList !== true || isPartySideListFilename(name) || existsSync(pathOf(prefixed))) return;
    renameSync(pathOf(name), pathOf(prefixed));
    console.log(`✅ Party Quiz: lista boczna → ${prefixed}`);
  });
  // The folder is read again to see the new names. This pass must come second: run first, it would
  // strip the flag from files still waiting for their prefix. What is flagged but unprefixed by
  // now lost its name to another file and becomes a main list.
  eachFile(partyQuizzesDir, (name, file) => {
    const { partySideList, sideListLabel: _label, partyMainList: _main, ...plain } = file;
    if (isPartySideListFilename(name)) {
      rewrite(pathOf(name), file, flagged(file, sideListLabelOf(name)), `oznaczono listę boczną w ${name}`);
    } else if (partySideList === true) {
      rewrite(pathOf(name), file, plain, `usunięto partySideList z głównej listy ${name}`);
    }
  });
}
