import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Skrypt, który trzyma dźwięk strony przy urządzeniu stojącym naprawdę za wyjściem domyślnym. */
export const macOutputSinkScript = (pageScriptsDir: string) =>
  `(() => { ${readFileSync(join(pageScriptsDir, 'preload-audio-sink.js'), 'utf8')} })()`;
