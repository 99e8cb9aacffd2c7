/*
 * Works out where the program keeps its data and where earlier data may lie. The functions only
 * build paths from a `Computer` and never touch the disk, so a caller can pass any system; without
 * an argument they read the current one. `resolveDataDir` puts the environment override before the
 * system default.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';

export const APP_DIR_NAME = 'Tramvela Quiz';

/**
 * The current name is here too, so on Linux the list of former folders also contains today's
 * default folder.
 */
const LEGACY_NAMES = ['ventorix', 'VenTorix', APP_DIR_NAME, `${APP_DIR_NAME} Beta`];

/** To, od czego zależą ścieżki; testy podają tu inny system. */
export interface Computer {
  platform: NodeJS.Platform;
  home: string;
  env: Readonly<Record<string, string | undefined>>;
}

export const thisComputer = (): Computer => ({
  platform: process.platform,
  home: homedir(),
  env: process.env,
});

export function getDefaultDataDir({ platform, home, env }: Computer = thisComputer()): string {
  if (platform === 'darwin') return join(home, 'Library', 'Application Support', APP_DIR_NAME);
  // `||` rather than `??`, so an empty `APPDATA` falls back to the home folder as well.
  if (platform === 'win32') return join(env.APPDATA || home, APP_DIR_NAME);
  return join(home, '.config', APP_DIR_NAME);
}

export const resolveDataDir = (computer: Computer = thisComputer()): string =>
  computer.env.TRAMVELA_DATA_DIR || getDefaultDataDir(computer);

/** Foldery, w których dane trzymały dawne wydania; mogą nie istnieć. */
export function getLegacyUserDataRoots({ platform, home, env }: Computer = thisComputer()): string[] {
  if (platform === 'darwin') {
    const documents = join(home, 'Documents', 'VenTorix');
    return [
      ...LEGACY_NAMES.map((name) => join(home, 'Library', 'Application Support', name)),
      join(documents, 'public'),
      documents,
    ];
  }
  const roots =
    platform === 'win32'
      ? [env.APPDATA || join(home, 'AppData', 'Roaming'), env.LOCALAPPDATA || join(home, 'AppData', 'Local')]
      : [join(home, '.config'), join(home, '.local', 'share')];
  // Order is name by name, each under every root: on Linux `.config/ventorix`,
  // `.local/share/ventorix`, then `.config/VenTorix`.
  return LEGACY_NAMES.flatMap((name) => roots.map((root) => join(root, name)));
}

/** Tu szuka dzienników Konsola na Macu. */
export const macLogFolder = (): string => join(homedir(), 'Library', 'Logs', APP_DIR_NAME);
