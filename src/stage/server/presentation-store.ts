import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { safeConfigName } from '../../core/common/config-name.ts';
import {
  _listRelativeFilesInUploadsTree,
  getAllFilesReferencedByQuizzes,
} from '../../core/server/media/references.ts';
import { writeJson } from '../../core/server/storage/json-file.ts';
import type { Places } from '../../core/server/storage/places.ts';
import { moveUserPathsToTrash } from '../../core/server/storage/recycle-bin.ts';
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

export function createPresentationStore(places: Places): PresentationStore {
  const folder = join(places.dataDir, PREZENTACJE_CONFIGS_DIR);
  const files = () => (existsSync(folder) ? readdirSync(folder) : []);
  const names = () => files().flatMap((file) => (file.endsWith('.json') ? [file.slice(0, -5)] : []));
  const list = () => dedupePrezentacjeList(names());

  /** „Delikatne tło” leży w `Delikatne_tlo`; drugi plik obok lista by schowała, a z nim pracę gospodarza. */
  function storedName(name: string): string {
    const clean = safeConfigName(name);
    if (names().includes(clean)) return clean;
    const key = foldPrezentacjaName(clean);
    return list().find((listed) => foldPrezentacjaName(safeConfigName(listed)) === key) ?? clean;
  }

  const getPrezentacjaPath = (name: string) => join(folder, `${storedName(name)}.json`);
  const getPrezentacjaMediaDir = (name: string) => `prezentacje/${safeConfigName(storedName(name))}`;

  function read(name: string) {
    const path = getPrezentacjaPath(name);
    if (!existsSync(path)) return undefined;
    const config = readPresentation(JSON.parse(readFileSync(path, 'utf8').replace(/^\uFEFF/, '')));
    if (!config) throw new Error('To nie jest plik prezentacji');
    return config;
  }

  async function write(name: string, config: PresentationConfig) {
    await writeJson(getPrezentacjaPath(name), config);
    return storedName(name);
  }

  /** Kopia z „Zapisz jako” korzysta z mediów oryginału, więc to, co wymienia inny plik, zostaje. */
  async function removeMedia(inside: string, name: string) {
    const { uploadsDir } = places;
    if (!existsSync(join(uploadsDir, inside))) return;
    const used = await getAllFilesReferencedByQuizzes(places);
    const media = await _listRelativeFilesInUploadsTree(uploadsDir, inside);
    const unused = media.filter((file) => !used.has(file));
    if (unused.length < media.length)
      return moveUserPathsToTrash(unused.map((file) => join(uploadsDir, file)));
    await moveUserPathsToTrash(join(uploadsDir, inside));
    console.log('🗑️ Folder mediów prezentacji przeniesiony do Kosza:', name);
  }

  async function remove(name: string) {
    const media = getPrezentacjaMediaDir(name);
    await moveUserPathsToTrash(getPrezentacjaPath(name));
    await removeMedia(media, name).catch((error: Error) =>
      console.warn('Nie udało się przenieść folderu mediów do Kosza:', error.message),
    );
  }

  function mediaFolder(name: string) {
    const inside = getPrezentacjaMediaDir(name);
    return { path: join(places.uploadsDir, inside), address: `/uploads/${inside}` };
  }

  return { list, read, write, remove, mediaFolder };
}
