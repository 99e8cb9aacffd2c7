import { realpath } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { unescape as decoded } from 'node:querystring';
import type { Request, RequestHandler } from 'express';

/** Każda gra trzyma swoje zestawy w folderze; poza folderami leżą manifesty stron. */
const SETS = /^[^/]*\/.+\.json/i;
/** Po ten plik przeglądarka idzie sama, bez klucza. */
const OPEN = 'familiada/buttons-manifest.json';

const realOrGiven = (path: string) => realpath(path).catch(() => path);

/** Wbudowane zestawy leżą wśród zwykłych plików, a są w nich dobre odpowiedzi. */
export function hideAnswerFiles(publicDir: string, isHost: (req: Request) => boolean): RequestHandler {
  const realDir = realOrGiven(publicDir);
  return async (req, res, next) => {
    // Liczy się plik, a nie pisownia adresu: do jednego prowadzi ich wiele.
    const root = await realDir;
    const file = await realOrGiven(join(root, decoded(req.path)));
    const name = relative(root, file).replaceAll(sep, '/');
    if (!SETS.test(name) || name === OPEN || isHost(req)) return next();
    res.status(403).json({ error: 'Zestaw może otworzyć tylko prowadzący.' });
  };
}
