import { ownFolder } from '../core/server/places.ts';

/** Folder z głównym skryptem serwera i stronami. */
export const getAppRoot = (env: NodeJS.ProcessEnv = process.env) => env.TRAMVELA_APP_PATH || ownFolder();
