/*
 * Receives recordings from the list editors and stores them in the uploads folder under new names.
 * Multer first writes each file under a temporary dotted name; receive then moves the audio files
 * to their final names and clears away the rest. The returned handler answers with the stored
 * files, or turns whatever went wrong into a status and a message.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Request, RequestHandler, Response } from 'express';
import multer from 'multer';
import { safeName } from '../../core/common/upload-names.ts';
import type { Core } from '../../core/server/core.ts';
import { writeFailure } from '../../core/server/media/write-failure.ts';
import { Refusal } from '../../core/server/refusal.ts';
import { flushToDisk, putInPlace } from '../../core/server/storage/json-file.ts';
import { displayNameFromAudioPath, isAudioFileName, randomLetters } from '../common/names.ts';

const MOST_FILES = 80;
const MOST_MB = 150;

/**
 * The keys are multer's own error codes, looked up when the answer is built. LIMIT_UNEXPECTED_FILE
 * arises when files come in a form field other than `files`.
 */
const LIMITS: Readonly<Record<string, Refusal>> = {
  LIMIT_FILE_SIZE: new Refusal(413, `Plik jest za duży (najwyżej ${MOST_MB} MB)`),
  LIMIT_FILE_COUNT: new Refusal(413, `Za dużo plików naraz (najwyżej ${MOST_FILES})`),
  LIMIT_UNEXPECTED_FILE: new Refusal(400, 'Brak plików'),
};

/** Nagrania z edytorów list. Idą prosto na dysk, bo osiemdziesiąt naraz nie zmieści się w pamięci. */
export function uploadAudioRoute({ places: { uploadsDir } }: Core): RequestHandler {
  const parse = multer({
    defParamCharset: 'utf8',
    limits: { files: MOST_FILES, fileSize: MOST_MB * 1024 ** 2 },
    storage: multer.diskStorage({
      destination: uploadsDir,
      // Z kropką: niedokończonego pliku nikt nie pobierze ani nie zobaczy w bibliotece.
      filename: (_req, _file, done) => done(null, `.${Date.now()}-${randomLetters(10)}.part`),
    }),
  }).array('files');

  async function receive(req: Request, res: Response) {
    // Multer reports through a callback, so it is wrapped in a promise; a limit exceeded here
    // rejects before any file gets its final name.
    await new Promise<void>((done, failed) => parse(req, res, (error) => (error ? failed(error) : done())));
    const received = Array.isArray(req.files) ? req.files : [];
    if (received.length === 0) throw new Refusal(400, 'Brak plików');
    const files: { path: string; name: string }[] = [];
    try {
      for (const { originalname, path } of received.filter((file) => isAudioFileName(file.originalname))) {
        // `files.length` grows with each stored file, so recordings saved within the same
        // millisecond still differ: the first gets 0, the next 1, followed by random letters.
        const stored = `utwor-${Date.now()}-${files.length}-${randomLetters(5)}-${safeName(originalname)}`;
        // Flushing comes before the file gets its final name, so that name should not appear while
        // the contents are still waiting to be written.
        await flushToDisk(path);
        await putInPlace(path, join(uploadsDir, stored));
        files.push({ path: `/uploads/${stored}`, name: displayNameFromAudioPath(originalname) });
      }
    } finally {
      // Runs after success and failure alike, and covers files that were not audio. `force`
      // ignores the ones already moved away.
      for (const { path } of received) await rm(path, { force: true });
    }
    if (files.length > 0) return files;
    throw new Refusal(400, 'Brak obsługiwanych plików audio (mp3, wav, m4a, ogg, aac, flac, vdjsample)');
  }

  return async (req, res) => {
    try {
      res.json({ files: await receive(req, res) });
    } catch (cause) {
      const error = cause as NodeJS.ErrnoException;
      // Limits and refusals bring their own status and text; any other error becomes 500,
      // described by writeFailure.
      const refusal = cause instanceof Refusal ? cause : LIMITS[error.code ?? ''];
      res.status(refusal?.status ?? 500).json({ error: refusal?.message ?? writeFailure(error, 'nagrania') });
    }
  };
}
