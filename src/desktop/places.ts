import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Computer } from '../core/server/storage/data-paths.ts';
import { getDefaultDataDir, thisComputer } from '../core/server/storage/data-paths.ts';
import { ownFolder } from '../core/server/storage/places.ts';

/** Folder z serwerem i stronami. Nie ze zmiennej środowiska: nowa wersja dziedziczy ją po starej. */
export const getAppRoot = ownFolder;

/** Zbudowane skrypty, które okna uruchamiają przed stroną. */
export const pageScriptsFolder = (appRoot: string) => join(appRoot, 'build', 'pages', 'desktop');

/** `TRAMVELA_FRESH_DATA` pokazuje program tak, jak widzi go ktoś nowy. */
export function userDataFolder(computer: Computer = thisComputer()): string {
  const { TRAMVELA_FRESH_DATA: fresh } = computer.env;
  if (fresh) return resolve(fresh);
  const [own, servers] = [ownDataFolder(computer), getDefaultDataDir(computer)];
  // Bez przeglądarki program trzymał dawniej quizy w folderze samego serwera.
  const hasQuizzes = (folder: string) => existsSync(join(folder, 'quizzes'));
  return hasQuizzes(servers) && !hasQuizzes(own) ? servers : own;
}

function ownDataFolder({ platform, home, env }: Computer): string {
  if (platform === 'darwin') return join(home, 'Library', 'Application Support', 'ventorix');
  if (platform === 'win32') return join(env.APPDATA || join(home, 'AppData', 'Roaming'), 'ventorix');
  return join(home, '.config', 'ventorix');
}
