import { readFile } from 'node:fs/promises';
import { isAbsolute, normalize, resolve } from 'node:path';
import { parseJson } from '../../../common/json.ts';
import { jsonFilesIn } from '../references.ts';

/** W zapisanych plikach stoją też imiona i podpisy od gości, a te niczego nie udostępniają. */
const MEDIA_FIELD = /audio|path|file|url|src|media|music|sound|track|video/i;
const STREAM_ADDRESS = /^\/api\/\w+\/stream\?/;
/** Odtwarzacz pyta o ten sam plik przy każdym przewinięciu. */
const TRUSTED_MS = 10_000;

/** Czy gospodarz sam wskazał to miejsce na dysku, albo w folderze z muzyką, w którymś z zapisanych plików. */
export function createSavedPaths(dataDir: string): (path: string) => Promise<boolean> {
  let known = { paths: new Set<string>(), at: 0 };
  let reading: Promise<void> | undefined;

  async function readAll() {
    const paths = new Set<string>();
    for await (const file of jsonFilesIn(dataDir)) {
      // Plik uszkodzony albo właśnie usunięty niczego nie wymienia.
      const saved: unknown = await readFile(file, 'utf8')
        .then(parseJson)
        .catch(() => undefined);
      collect(saved, '', paths);
    }
    known = { paths, at: Date.now() };
  }

  return async (path) => {
    const wanted = asSaved(path);
    if (known.paths.has(wanted) && Date.now() - known.at < TRUSTED_MS) return true;
    reading ??= readAll().finally(() => {
      reading = undefined;
    });
    await reading;
    return known.paths.has(wanted);
  };
}

const asSaved = (path: string) => (isAbsolute(path) ? resolve(path) : normalize(path));

function collect(value: unknown, field: string, paths: Set<string>) {
  if (Array.isArray(value)) {
    for (const item of value) collect(item, field, paths);
  } else if (typeof value === 'object' && value !== null) {
    for (const [name, item] of Object.entries(value)) collect(item, name, paths);
  } else if (typeof value === 'string' && MEDIA_FIELD.test(field)) {
    const path = STREAM_ADDRESS.test(value)
      ? new URL(value, 'http://localhost').searchParams.get('path')
      : value;
    if (path?.trim()) paths.add(asSaved(path.trim()));
  }
}
