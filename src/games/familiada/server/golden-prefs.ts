/*
 * Keeps two switches, one per game, that say whether the golden list is shown, and serves them
 * over HTTP. They start from the saved file, with true for whatever it doesn't set. Each POST
 * merges the body in, saves, broadcasts to the pages and then calls the listeners.
 */
import { join } from 'node:path';
import { Router } from 'express';
import type { GoldenListPrefs } from '../../../core/common/golden-list.ts';
import { readRecord } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';

/** Czy panele Familiady i Party Quizu pokazują złotą listę. */
export interface GoldenPrefs {
  goldenListPrefsPayload(): GoldenListPrefs;
  /** Po każdej zmianie, gdy strony już o niej wiedzą. */
  onChange(listener: () => void): void;
  routes: Router;
}

/**
 * Only boolean fields replace the current ones: with both true, `{ familiada: false, partyQuiz:
 * 'yes' }` gives false and true.
 */
function changed(prefs: GoldenListPrefs, sent: unknown): GoldenListPrefs {
  const take = (game: keyof GoldenListPrefs) => {
    const value = readRecord(sent)?.[game];
    return typeof value === 'boolean' ? value : prefs[game];
  };
  return { familiada: take('familiada'), partyQuiz: take('partyQuiz') };
}

export function createGoldenPrefs({ places, io }: Core): GoldenPrefs {
  const file = join(places.dataDir, 'golden-list-prefs.json');
  const listeners: (() => void)[] = [];
  let prefs = changed({ familiada: true, partyQuiz: true }, readJson(file));

  const routes = Router();
  routes.get('/api/golden-list-prefs', (_req, res) => {
    res.json(prefs);
  });
  routes.post('/api/golden-list-prefs', async (req, res) => {
    prefs = changed(prefs, req.body);
    // A failed write is logged and the new values stay in force until a restart, so pages and
    // listeners are still told.
    await writeJson(file, prefs).catch((error: Error) =>
      console.warn('⚠️ Złota lista prefs zapis:', error.message),
    );
    io.emit('golden_list_prefs', prefs);
    for (const tell of listeners) tell();
    res.json(prefs);
  });

  return { goldenListPrefsPayload: () => prefs, onChange: (listener) => listeners.push(listener), routes };
}
