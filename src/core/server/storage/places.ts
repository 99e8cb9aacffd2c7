import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Env } from '../core.ts';
import { getDefaultDataDir } from './data-paths.ts';

/** Foldery ustalone raz, przy starcie. */
export interface Places {
  /** Folder programu: `package.json` i `public/` z wbudowaną treścią. */
  appDir: string;
  publicDir: string;
  /** Zbudowane strony. */
  pagesDir: string;
  /** Wszystko, co serwer przechowuje. */
  dataDir: string;
  quizzesDir: string;
  partyQuizzesDir: string;
  uploadsDir: string;
  /** Tylko w pracy nad programem: tu wracają zapisy gospodarza. */
  projectDir: string | null;
}

/** Skrypt działa z `src/` albo z `build/server/`; program jest tam, gdzie `package.json`. */
export function ownFolder(): string {
  let folder = dirname(fileURLToPath(import.meta.url));
  while (!existsSync(join(folder, 'package.json'))) {
    const parent = dirname(folder);
    if (parent === folder) throw new Error('Nie znaleziono folderu programu (package.json)');
    folder = parent;
  }
  return folder;
}

export function settlePlaces(env: Env): Places {
  const appDir = env.TRAMVELA_APP_PATH || ownFolder();
  const dataDir = env.TRAMVELA_DATA_DIR || getDefaultDataDir();
  return {
    appDir,
    publicDir: join(appDir, 'public'),
    pagesDir: join(appDir, 'build', 'pages'),
    dataDir,
    quizzesDir: join(dataDir, 'quizzes'),
    partyQuizzesDir: join(dataDir, 'party-quizzes'),
    uploadsDir: join(dataDir, 'uploads'),
    projectDir: env.TRAMVELA_APP_PATH ? null : appDir,
  };
}
