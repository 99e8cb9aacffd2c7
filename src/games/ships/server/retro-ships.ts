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
  return {
    loadRetroShips() {
      const stored = readJson(file, readRecord);
      return { blue: normalizeShipsPack(stored?.blue), red: normalizeShipsPack(stored?.red) };
    },
    saveRetroShips: ({ blue, red }) =>
      writeJson(file, { blue, red }, { indent: 0 }).catch((error) =>
        console.warn('⚠️ Statki turnieju zostają tylko w pamięci:', error),
      ),
  };
}
