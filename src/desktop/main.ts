/*
 * Starts the program with windows if a runtime for them is found, otherwise the plain server in
 * this same process. The imports are dynamic, so only the chosen path loads.
 */
import '../core/server/diagnostics/safe-stdio.ts';
import { join } from 'node:path';
import { withEnvFile } from '../core/server/program/env-file.ts';
import { getAppRoot, userDataFolder } from './places.ts';
import { findRuntime } from './runtime/find-runtime.ts';

const found = findRuntime();

if (found.createRuntime) {
  const { startProgram } = await import('./program.ts');
  await startProgram(found.createRuntime);
} else {
  if (found.hasDisplay) console.log(found.missing);
  else process.env.TRAMVELA_NO_BROWSER ||= '1';
  // Quizy zostają na miejscu, gdy ktoś doinstaluje przeglądarkę dla okien.
  const { TRAMVELA_DATA_DIR } = withEnvFile(join(getAppRoot(), '.env'), process.env);
  // Set before the import, so the server sees it while loading.
  process.env.TRAMVELA_DATA_DIR = TRAMVELA_DATA_DIR || userDataFolder();
  await import('../main.ts');
}
