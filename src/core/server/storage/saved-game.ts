import { join } from 'node:path';
import { readNumber, type UnknownRecord } from '../../common/read.ts';
import { afterQuiet } from '../broadcast.ts';
import type { Core } from '../core.ts';
import { openStateFile } from './state-file.ts';

/** Starszy zapis to już inna impreza. */
const KEPT_MS = 12 * 60 * 60 * 1000;

export interface SavedGame {
  /** Gra sprzed restartu; brak, gdy pliku nie ma, jest uszkodzony albo za stary. */
  saved: UnknownRecord | undefined;
  /** Zapisze to, co odda `snapshot`, gdy zmiany ucichną. */
  changed(snapshot: () => object): void;
}

export function openSavedGame({ places, onClose }: Core, name: string, quietMs: number): SavedGame {
  const file = openStateFile(join(places.dataDir, name), {
    indent: 0,
    readLabel: `⚠️ ${name}:`,
    writeLabel: `⚠️ Nie udało się zapisać ${name}:`,
  });
  let unsaved: (() => object) | undefined;
  let closed = false;

  async function save() {
    const state = unsaved?.();
    unsaved = undefined;
    if (state) await file.save({ at: Date.now(), ...state });
  }
  const saving = afterQuiet(quietMs, save);
  onClose(() => {
    closed = true;
    saving.cancel();
    return save();
  });

  return {
    saved: Date.now() - (readNumber(file.saved.at) ?? 0) < KEPT_MS ? file.saved : undefined,
    changed(snapshot) {
      // Tablety odpadają także przy zamykaniu serwera, a wtedy plik jest już zapisany.
      if (closed) return;
      unsaved = snapshot;
      saving.request();
    },
  };
}
