import { join, resolve } from 'node:path';
import type { Computer } from '../core/server/storage/data-paths.ts';
import { thisComputer } from '../core/server/storage/data-paths.ts';
import { ownFolder } from '../core/server/storage/places.ts';

/** Folder z serwerem i stronami. Nie ze zmiennej środowiska: nowa wersja dziedziczy ją po starej. */
export const getAppRoot = ownFolder;

/** Zbudowane skrypty, które okna uruchamiają przed stroną. */
export const pageScriptsFolder = (appRoot: string) => join(appRoot, 'build', 'pages', 'desktop');

/** `TRAMVELA_FRESH_DATA` pokazuje program tak, jak widzi go ktoś nowy. */
export function userDataFolder({ platform, home, env }: Computer = thisComputer()): string {
  if (env.TRAMVELA_FRESH_DATA) return resolve(env.TRAMVELA_FRESH_DATA);
  if (platform === 'darwin') return join(home, 'Library', 'Application Support', 'ventorix');
  if (platform === 'win32') return join(env.APPDATA || join(home, 'AppData', 'Roaming'), 'ventorix');
  return join(home, '.config', 'ventorix');
}
