import { existsSync } from 'node:fs';
import { readRecord, type UnknownRecord } from '../../common/read.ts';
import { readJson, writeJson } from './json-file.ts';

export interface StateFile {
  /** Pusty, gdy pliku nie było albo był uszkodzony; uszkodzony ma już kopię obok. */
  saved: UnknownRecord;
  /** Nie zawodzi: po błędzie stan zostaje w pamięci do następnego zapisu. */
  save(state: object): Promise<void>;
}

/** Stan pokoju, w którym leży też klucz: plik tylko dla właściciela. */
export function openStateFile(
  path: string,
  { indent, readLabel, writeLabel }: { indent: number; readLabel: string; writeLabel: string },
): StateFile {
  const saved = readJson(path, readRecord);
  if (!saved && existsSync(path)) console.warn(readLabel, 'pliku nie da się odczytać');
  return {
    saved: saved ?? {},
    save: (state) =>
      writeJson(path, state, { ownerOnly: true, indent }).catch((error: Error) =>
        console.warn(writeLabel, error.message),
      ),
  };
}
