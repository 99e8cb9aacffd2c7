import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readRecord } from '../../common/read.ts';
import { writeJson } from '../storage/json-file.ts';
import { regularFile } from './regular-file.ts';

export const HASH_INDEX_FILE = '.hash-index.json';

/** Skrót treści, jaką przysłano, i plik, który z niej powstał: to samo zdjęcie zajmuje dysk raz. */
export interface HashIndex {
  findExistingFile(digest: string): Promise<string | undefined>;
  registerFileInIndex(digest: string, name: string): Promise<void>;
  removeFileFromIndex(name: string): Promise<void>;
  /** Wpis w konsoli, gdy serwer już przyjmuje strony. */
  scheduleRefreshFileHashCache(): void;
}

export function createHashIndex(uploadsDir: string): HashIndex {
  const file = join(uploadsDir, HASH_INDEX_FILE);
  const names = readIndex(file);

  /** Indeks w pamięci zostaje dobry, więc nieudany zapis nie psuje tego, o co proszono. */
  const save = () =>
    writeJson(file, Object.fromEntries(names), { indent: 0 }).catch((error: Error) =>
      console.warn('⚠️ Nie zapisano indeksu plików:', error.message),
    );

  return {
    async findExistingFile(digest) {
      const name = names.get(digest);
      if (name === undefined) return undefined;
      if (await regularFile(join(uploadsDir, name))) return name;
      names.delete(digest);
      await save();
      return undefined;
    },

    async registerFileInIndex(digest, name) {
      names.set(digest, name);
      await save();
    },

    async removeFileFromIndex(name) {
      const before = names.size;
      for (const [digest, stored] of names) if (stored === name) names.delete(digest);
      if (names.size < before) await save();
    },

    scheduleRefreshFileHashCache() {
      setImmediate(() => console.log('📦 Hash-index gotowy:', names.size, 'wpisów'));
    },
  };
}

/** Bez indeksu te same pliki zapiszą się najwyżej drugi raz, więc uszkodzony to po prostu pusty. */
function readIndex(file: string): Map<string, string> {
  try {
    const entries = Object.entries(readRecord(JSON.parse(readFileSync(file, 'utf8'))) ?? {});
    return new Map(entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
  } catch {
    return new Map();
  }
}
