import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import { normalizeShipsPack, type ShipsPack } from '../../../ui/common/ships-board.ts';

export interface TeamLayouts {
  blue: ShipsPack;
  red: ShipsPack;
}

export interface RetroShips {
  loadRetroShips(): TeamLayouts;
  saveRetroShips(layouts: TeamLayouts): Promise<void>;
}

/** Floty drużyn w turnieju retro; przeżywają zamknięcie programu. */
export function createRetroShips({ places }: Core): RetroShips {
  const file = join(places.dataDir, 'retro-tournament-ships.json');
  const stored = readJson(file, readRecord);
  let layouts = { blue: normalizeShipsPack(stored?.blue), red: normalizeShipsPack(stored?.red) };
  return {
    loadRetroShips: () => layouts,
    saveRetroShips({ blue, red }) {
      layouts = { blue, red };
      return writeJson(file, layouts, { indent: 0 }).catch((error) =>
        console.warn('⚠️ Statki turnieju zostają tylko w pamięci:', error),
      );
    },
  };
}
