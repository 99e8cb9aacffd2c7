import type { Request, Response } from 'express';
import multer from 'multer';
import { intoMemory, type ReceivedFile, tooManyBytes } from './into-memory.ts';

/** Pliki z formularza, po jednym na nazwę pola; reszta pól się nie liczy. */
export async function readUploadForm(
  req: Request,
  res: Response,
  fields: readonly string[],
  atMost: number,
): Promise<ReadonlyMap<string, ReceivedFile>> {
  if (!req.is('multipart/form-data')) throw new Error('To nie jest formularz z plikami');
  // Połączenie zerwane, zanim przyszła jego kolej: nikt by już tego nie zauważył.
  if (req.destroyed) throw new Error('Wysyłanie przerwane');

  const files = new Map<string, ReceivedFile>();
  const left = new Set(fields);
  const parse = multer({
    // Przeglądarki wysyłają polskie litery w UTF-8.
    defParamCharset: 'utf8',
    limits: { fileSize: atMost },
    fileFilter: (_req, { fieldname }, accept) => accept(null, left.delete(fieldname)),
    storage: {
      _handleFile(_req, { fieldname, originalname, mimetype, stream }, done) {
        intoMemory(stream, atMost).then((bytes) => {
          files.set(fieldname, { name: originalname, type: mimetype, bytes });
          done();
        }, done);
      },
      _removeFile: (_req, _file, done) => done(null),
    },
  }).any();
  await new Promise<void>((done, failed) => {
    parse(req, res, (error: unknown) => {
      if (!error) done();
      else failed((error as { code?: string }).code === 'LIMIT_FILE_SIZE' ? tooManyBytes(atMost) : error);
    });
  });
  return files;
}
