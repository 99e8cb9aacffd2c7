/*
 * Keeps both teams' fleets in memory, backed by one JSON file in the data directory. The file is
 * read once, when the store is created; later loads answer from memory, and saves hand the new
 * fleets to `saveInUse`.
 */
import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import { holdDocument, isAsOpened, markInUse, saveInUse } from '../../../core/server/storage/documents.ts';
import { readJson } from '../../../core/server/storage/json-file.ts';
import { normalizeShipsPack, type ShipsPack } from '../../../ui/common/ships-board.ts';

export interface TeamLayouts {
  blue: ShipsPack;
  red: ShipsPack;
}

export interface RetroShips {
  loadRetroShips(): TeamLayouts;
  /** Znak ich pliku. */
  shipsMark(): string;
  saveRetroShips(layouts: TeamLayouts): Promise<void>;
}

/** Floty drużyn w turnieju retro; przeżywają zamknięcie programu. */
export function createRetroShips({ places }: Core): RetroShips {
  const file = join(places.dataDir, 'retro-tournament-ships.json');
  const stored = readJson(file, readRecord);
  // A file without a usable record still yields a pack for each team, built from `undefined`.
  let layouts = { blue: normalizeShipsPack(stored?.blue), red: normalizeShipsPack(stored?.red) };
  holdDocument(file);
  return {
    loadRetroShips: () => layouts,
    shipsMark: () => markInUse(file),
    saveRetroShips(next) {
      // Zaraz za flotami przychodzi nieraz start turnieju.
      if (isAsOpened(file)) layouts = next;
      // If the check above did not swap the fleets early, memory changes only when this callback
      // runs.
      return saveInUse(file, JSON.stringify(next), () => {
        layouts = next;
      });
    },
  };
}
