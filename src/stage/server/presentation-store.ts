/*
 * Keeps presentations as named JSON files and works out which media folder belongs to each. Every
 * lookup goes through `storedName`, so different spellings of a name lead to the same file and the
 * same folder. Removal deletes the presentation first and then moves to the trash only the media
 * that nothing else uses.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Core } from '../../core/server/core.ts';
import {
  _listRelativeFilesInUploadsTree,
  getAllFilesReferencedByQuizzes,
} from '../../core/server/media/references.ts';
import { createNamedSets } from '../../core/server/storage/named-sets.ts';
import { moveUserPathsToTrash } from '../../core/server/storage/recycle-bin.ts';
import { safeConfigName } from '../../music/common/names.ts';
import { type PresentationConfig, readPresentation } from '../common/presentation.ts';
import { dedupePrezentacjeList, foldPrezentacjaName } from '../common/presentation-names.ts';

export interface MediaFolder {
  path: string;
  /** Pod tym adresem widzą go strony. */
  address: string;
}

export interface PresentationStore {
  list(): string[];
  /** `undefined`, gdy pliku nie ma; uszkodzony rzuca błąd. */
  read(name: string): PresentationConfig | undefined;
  /** Oddaje nazwę pliku. */
  write(name: string, config: PresentationConfig): Promise<string>;
  remove(name: string): Promise<void>;
  mediaFolder(name: string): MediaFolder;
}

const PREZENTACJE_CONFIGS_DIR = 'prezentacje';

export function createPresentationStore(core: Core): PresentationStore {
  const { places } = core;
  const files = createNamedSets(core, { folder: PREZENTACJE_CONFIGS_DIR });
  // Cuts the five characters of `.json`, so „zegar.json” is listed as „zegar”.
  const names = () => files.list().flatMap((file) => (file.endsWith('.json') ? [file.slice(0, -5)] : []));
  const list = () => dedupePrezentacjeList(names());

  /** „Delikatne tło” leży w `Delikatne_tlo`; drugi plik obok lista by schowała, a z nim pracę gospodarza. */
  function storedName(name: string): string {
    const clean = safeConfigName(name);
    // An exact match goes first; the folded comparison serves only names without one. If neither
    // finds a file, the cleaned name is used for a new one.
    if (names().includes(clean)) return clean;
    const key = foldPrezentacjaName(clean);
    return list().find((listed) => foldPrezentacjaName(safeConfigName(listed)) === key) ?? clean;
  }

  const fileOf = (name: string) => `${storedName(name)}.json`;
  const getPrezentacjaMediaDir = (name: string) => `prezentacje/${safeConfigName(storedName(name))}`;

  function read(name: string) {
    const content = files.load(fileOf(name));
    if (content === undefined) return undefined;
    const config = readPresentation(content);
    if (!config) throw new Error('To nie jest plik prezentacji');
    return config;
  }

  // Overwrites the file that already answers to this name, if there is one, instead of adding
  // another.
  async function write(name: string, config: PresentationConfig) {
    await files.save(fileOf(name), config);
    return storedName(name);
  }

  /** Kopia z „Zapisz jako” korzysta z mediów oryginału, więc to, co wymienia inny plik, zostaje. */
  async function removeMedia(inside: string, name: string) {
    const { uploadsDir } = places;
    if (!existsSync(join(uploadsDir, inside))) return;
    const used = await getAllFilesReferencedByQuizzes(core);
    const media = await _listRelativeFilesInUploadsTree(uploadsDir, inside);
    const unused = media.filter((file) => !used.has(file));
    // With two files of which one is used elsewhere, 1 < 2 and only the unused one goes. When
    // nothing is used, the whole folder goes, even an empty one.
    if (unused.length < media.length)
      return moveUserPathsToTrash(unused.map((file) => join(uploadsDir, file)));
    await moveUserPathsToTrash(join(uploadsDir, inside));
    console.log('🗑️ Folder mediów prezentacji przeniesiony do Kosza:', name);
  }

  async function remove(name: string) {
    // The folder must be worked out before the file is removed, because `storedName` searches
    // existing files and might then resolve the spelling differently.
    const media = getPrezentacjaMediaDir(name);
    await files.remove(fileOf(name));
    // Media come second so that the removed presentation's own references no longer count as use.
    // A failure here only warns, since the presentation is already gone.
    await removeMedia(media, name).catch((error: Error) =>
      console.warn('Nie udało się przenieść folderu mediów do Kosza:', error.message),
    );
  }

  // Only computes the path and address; whoever writes there creates the folder.
  function mediaFolder(name: string) {
    const inside = getPrezentacjaMediaDir(name);
    return { path: join(places.uploadsDir, inside), address: `/uploads/${inside}` };
  }

  return { list, read, write, remove, mediaFolder };
}
