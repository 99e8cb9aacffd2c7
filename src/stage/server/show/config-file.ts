/*
 * Reads and writes the lighting settings kept in the user's data folder. Loading and saving both
 * pass through normalizeConfig on top of the shipped default, so the user's file may be partial or
 * old.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import { readJson, writeJsonSync } from '../../../core/server/storage/json-file.ts';
import { ownFolder, type Places } from '../../../core/server/storage/places.ts';
import {
  clampVizStartAddress,
  type LightingTvConfig,
  normalizeConfig,
} from '../../common/show/lighting-config.ts';

export const DEFAULT_PATH = join(ownFolder(), 'config', 'lighting-tv.default.json');

export const getUserConfigPath = ({ dataDir }: Places): string => join(dataDir, 'lighting-tv.json');

const readDefault = (): LightingTvConfig => JSON.parse(readFileSync(DEFAULT_PATH, 'utf8'));

export function loadDmxTvConfig(places: Places): LightingTvConfig {
  const path = getUserConfigPath(places);
  const stored = readJson(path, readRecord);
  // A missing file is normal and stays silent; the warning is for a file that exists but gave no
  // record.
  if (!stored && existsSync(path)) {
    console.warn('[dmx-tv] Błąd wczytywania config, używam domyślnego:', 'pliku nie da się odczytać');
  }
  return normalizeConfig(readDefault(), stored ?? {});
}

export function saveDmxTvConfig(places: Places, config: LightingTvConfig): void {
  writeJsonSync(getUserConfigPath(places), normalizeConfig(readDefault(), { ...config }));
}

/**
 * Reads the result back from disk, so the caller gets what was really stored. An engine that is
 * already running keeps its old address until its reloadConfig is called.
 */
export function setVizStartAddress(places: Places, start: unknown): LightingTvConfig {
  const config = loadDmxTvConfig(places);
  config.blocks.viz.baseAddress = clampVizStartAddress(start);
  saveDmxTvConfig(places, config);
  return loadDmxTvConfig(places);
}
