/*
 * Keeps the window settings in one JSON file and turns whatever is stored there into a complete
 * WindowsConfig. Loading parses and normalises, while a change loads, lays the given fields on top
 * and writes the whole object back. Read and write errors end in the log, so callers need no error
 * handling of their own.
 */
import { existsSync, readFileSync } from 'node:fs';
import { writeWholeSync } from '../../core/server/storage/json-file.ts';
import type { Rect } from '../runtime/runtime.ts';

export interface WindowsConfig {
  screenDisplayIndex: number;
  adminDisplayIndex: number;
  adminBounds: Rect | null;
  autoMoveScreenOnDisplayAdded: boolean;
  screenEnabled: boolean;
}

export interface WindowsConfigFile {
  loadWindowsConfig(): WindowsConfig;
  /** Zmienia jedno pole, a resztę bierze z pliku. */
  change(fields: Partial<WindowsConfig>): void;
}

/** Plik czyta się przy każdym użyciu, więc to on jest jedyną prawdą. */
export function createWindowsConfig(path: string, log: (text: string) => void): WindowsConfigFile {
  function loadWindowsConfig(): WindowsConfig {
    try {
      // A missing file is no error: it takes the same path as an empty object and comes out as
      // defaults.
      return normalise(existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {});
    } catch (error) {
      log(`⚠️ loadWindowsConfig: ${(error as Error).message}`);
      return normalise({});
    }
  }

  function saveWindowsConfig(config: WindowsConfig) {
    try {
      writeWholeSync(path, JSON.stringify(config, null, 2));
    } catch (error) {
      log(`⚠️ saveWindowsConfig: ${(error as Error).message}`);
    }
  }

  return {
    loadWindowsConfig,
    // Load and save are both synchronous, so no other code of this process can slip a change in
    // between.
    change: (fields) => saveWindowsConfig({ ...loadWindowsConfig(), ...fields }),
  };
}

/**
 * Checks field by field, so one bad value doesn't spoil the rest. An index stored as "1" becomes
 * 0, and the two switches stay on unless the file holds an explicit false.
 */
function normalise(stored: unknown): WindowsConfig {
  const fields = (typeof stored === 'object' && stored ? stored : {}) as Record<string, unknown>;
  const index = (value: unknown) => (typeof value === 'number' ? value : 0);
  const { adminBounds } = fields;
  return {
    screenDisplayIndex: index(fields.screenDisplayIndex),
    adminDisplayIndex: index(fields.adminDisplayIndex),
    adminBounds: typeof adminBounds === 'object' ? (adminBounds as Rect | null) : null,
    autoMoveScreenOnDisplayAdded: fields.autoMoveScreenOnDisplayAdded !== false,
    screenEnabled: fields.screenEnabled !== false,
  };
}
