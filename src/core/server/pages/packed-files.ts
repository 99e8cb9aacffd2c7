import { readdir, readFile, stat } from 'node:fs/promises';
import { extname, join, normalize, relative } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { RequestHandler } from 'express';

export const pack = promisify(gzip);
const TEXT = new Set(['.html', '.js', '.css', '.svg']);

/**
 * Strony i skrypty w jednej trzeciej rozmiaru: na początku imprezy całe Wi-Fi pobiera je naraz.
 * Każdy plik pakuje się raz, nie dla każdego telefonu. Resztę zostawia następnemu na liście.
 */
export function packedFiles(
  folder: string,
  { cacheControl = 'public, max-age=0', page }: { cacheControl?: string; page?: string } = {},
): RequestHandler {
  const kept = new Map<string, { mtimeMs: number; data: Promise<Buffer> }>();

  /** Dysk Windows i Maca otwiera plik pod każdą pisownią, a spakowany ma zostać w pamięci tylko raz. */
  const listed = page
    ? undefined
    : readdir(folder, { recursive: true }).then(
        (names) => new Set(names),
        () => new Set<string>(),
      );

  async function packed(file: string) {
    if (listed && !(await listed).has(relative(folder, file))) return undefined;
    const { mtime, mtimeMs } = await stat(file);
    let known = kept.get(file);
    if (known?.mtimeMs !== mtimeMs) {
      known = { mtimeMs, data: readFile(file).then((data) => pack(data, { level: 9 })) };
      kept.set(file, known);
    }
    return { mtime, data: await known.data };
  }

  return async (req, res, next) => {
    // `normalize` ścieżki od korzenia nie wyjdzie ponad folder.
    const file = join(folder, normalize(page ?? req.path));
    const reads = req.method === 'GET' || req.method === 'HEAD';
    // Na prośbę o resztę urwanego pliku idzie cały: reszta niespakowanego skleiłaby się z początkiem spakowanego.
    if (!reads || !TEXT.has(extname(file)) || !req.acceptsEncodings('gzip')) return next();
    const found = await packed(file).catch(() => undefined);
    if (!found) return next();
    if (!res.get('Cache-Control')) res.set('Cache-Control', cacheControl);
    res.set({ 'Content-Encoding': 'gzip', 'Last-Modified': found.mtime.toUTCString() });
    res.vary('Accept-Encoding').type(extname(file)).send(found.data);
  };
}
