import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { type Request, type Response, Router } from 'express';
import multer from 'multer';
import { PACKAGE_LIMIT } from '../../../common/package-limit.ts';
import { readRecord } from '../../../common/read.ts';
import type { Core } from '../../core.ts';
import { tooManyBytes, UploadRefused } from '../into-memory.ts';
import { writeFailure } from '../write-failure.ts';
import { extractFilePathsFromPayload, packageFileName, sendPackage } from './package-export.ts';
import { importPackage, WAITING_ROOM } from './package-import.ts';

/** Quiz z obrazami i dźwiękami w jednym pliku, do przeniesienia na inny komputer. */
export function packageRoutes({ places }: Pick<Core, 'places'>): Router {
  const { uploadsDir } = places;
  // Import przerwany wyłączeniem komputera zostawia tu pliki, których nikt już nie dokończy.
  rmSync(join(uploadsDir, WAITING_ROOM), { recursive: true, force: true });

  const routes = Router();
  routes.post('/api/editor/export-package', async (req, res) => {
    const payload: unknown = req.body;
    if (!Array.isArray(payload) && readRecord(payload)?.questions === undefined) {
      res.status(400).json({ error: 'Brak danych quizu' });
      return;
    }
    try {
      const files = extractFilePathsFromPayload(payload);
      res.attachment(packageFileName(payload));
      await sendPackage(payload, files, uploadsDir, res);
    } catch (error) {
      console.error('❌ Błąd eksportu pakietu:', error);
      if (!res.headersSent) res.status(500).json({ error: (error as Error).message });
    }
  });

  async function takePackage(req: Request, res: Response) {
    const archive = join(tmpdir(), `tramvela-pakiet-${randomUUID()}.zip`);
    try {
      await receiveArchive(req, res, archive);
      if (!req.file) return { error: 'Brak pliku ZIP' };
      const data = await importPackage(archive, uploadsDir);
      return data === undefined ? { error: 'Brak quiz.json w archiwum' } : { success: true, data };
    } finally {
      await rm(archive, { force: true });
    }
  }

  routes.post('/api/editor/import-package', async (req, res) => {
    try {
      const reply = await takePackage(req, res);
      res.status(reply.success ? 200 : 400).json(reply);
    } catch (error) {
      console.error('❌ Błąd importu pakietu:', error);
      const status = error instanceof UploadRefused ? 413 : 500;
      res.status(status).json({ error: writeFailure(error as Error, 'plików z pakietu') });
    }
  });
  return routes;
}

/** Archiwum idzie prosto na dysk, więc pamięć nie rośnie z jego rozmiarem. */
function receiveArchive(req: Request, res: Response, path: string): Promise<void> {
  const storage = multer.diskStorage({
    destination: (_req, _file, folder) => folder(null, dirname(path)),
    filename: (_req, _file, name) => name(null, basename(path)),
  });
  const receive = multer({ storage, limits: { fileSize: PACKAGE_LIMIT } }).single('file');
  return new Promise((done, failed) =>
    receive(req, res, (cause: unknown) => {
      if (!cause) return done();
      const { code, syscall } = cause as NodeJS.ErrnoException;
      if (code === 'LIMIT_FILE_SIZE') failed(tooManyBytes(PACKAGE_LIMIT));
      else
        failed(syscall ? cause : new Error('Pakiet nie dotarł w całości. Wyślij go jeszcze raz.', { cause }));
    }),
  );
}
