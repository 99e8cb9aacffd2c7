import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { safeName } from '../../common/upload-names.ts';
import type { Core } from '../core.ts';
import { writeWhole } from '../storage/json-file.ts';
import { moveUserPathsToTrash } from '../storage/recycle-bin.ts';
import { createHashIndex, type HashIndex } from './hash-index.ts';
import { calculateFileHash } from './into-memory.ts';
import { createPictures, type Pictures } from './pictures.ts';
import { regularFile } from './regular-file.ts';

export interface StoredFile {
  name: string;
  /** Ta treść była już na dysku. */
  known: boolean;
}

/** Obrazy, dźwięki i filmy gospodarza: folder uploads w danych, adres `/uploads/<nazwa>`. */
export interface UploadStore extends HashIndex {
  readonly pictures: Pictures;
  calculateFileHash(bytes: Uint8Array): Promise<string>;
  /** Nazwa, której jeszcze nikt nie dostał: `<czas>-<bezpieczna nazwa>`. */
  newName(name: string): string;
  /** Zapisuje treść, jeśli jeszcze jej nie ma; `prepare` mówi, co i pod jaką nazwą trafi na dysk. */
  storeOnce(
    received: Uint8Array,
    prepare: () => Promise<{ name: string; bytes: Uint8Array }>,
  ): Promise<StoredFile>;
  /** Do Kosza, razem z kopią w folderze programu; `false`, gdy takiego pliku nie ma. */
  discard(name: string): Promise<boolean>;
}

export function createUploadStore({
  places: { uploadsDir },
  devSync,
}: Pick<Core, 'places' | 'devSync'>): UploadStore {
  const index = createHashIndex(uploadsDir);
  /** Zapisy w toku: ten sam plik wysłany dwa razy naraz czeka na pierwszy z nich. */
  const storing = new Map<string, Promise<StoredFile>>();
  let lastStamp = 0;

  function newName(name: string): string {
    const safe = safeName(name);
    lastStamp = Math.max(Date.now(), lastStamp + 1);
    while (existsSync(join(uploadsDir, `${lastStamp}-${safe}`))) lastStamp++;
    return `${lastStamp}-${safe}`;
  }

  async function store(
    digest: string,
    prepare: Parameters<UploadStore['storeOnce']>[1],
  ): Promise<StoredFile> {
    const existing = await index.findExistingFile(digest);
    if (existing !== undefined) return { name: existing, known: true };
    const { name, bytes } = await prepare();
    await writeWhole(join(uploadsDir, name), bytes);
    await index.registerFileInIndex(digest, name);
    return { name, known: false };
  }

  return {
    ...index,
    pictures: createPictures(),
    calculateFileHash,
    newName,
    async storeOnce(received, prepare) {
      const digest = await calculateFileHash(received);
      const started = storing.get(digest);
      if (started) return { ...(await started), known: true };
      const work = store(digest, prepare).finally(() => storing.delete(digest));
      storing.set(digest, work);
      return work;
    },
    async discard(name) {
      const path = await regularFile(join(uploadsDir, name));
      if (!path) return false;
      await moveUserPathsToTrash(path);
      if (await regularFile(path)) throw new Error('plik nadal jest na dysku');
      await index.removeFileFromIndex(name);
      await devSync.devSyncDelete(`public/uploads/${name}`);
      return true;
    },
  };
}
