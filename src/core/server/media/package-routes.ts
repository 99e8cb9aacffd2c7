import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type ErrorRequestHandler, Router } from 'express';
import multer from 'multer';
import type { Core } from '../core.ts';
import { readRecord } from '../read.ts';
import type { HashIndex } from './hash-index.ts';
import { tooManyBytes } from './into-memory.ts';
import { extractFilePathsFromPayload, packageFileName, sendPackage } from './package-export.ts';
import { importPackage, WAITING_ROOM } from './package-import.ts';

const PACKAGE_LIMIT = 100 * 1024 ** 2;

/** Quiz z obrazami i dźwiękami w jednym pliku, do przeniesienia na inny komputer. */
export function packageRoutes(
  { places }: Pick<Core, 'places'>,
  index: Pick<HashIndex, 'removeFileFromIndex'>,
): Router {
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

  const storage = multer.diskStorage({
    destination: tmpdir(),
    filename: (_req, _file, name) => name(null, `tramvela-pakiet-${randomUUID()}.zip`),
  });
  const receive = multer({ storage, limits: { fileSize: PACKAGE_LIMIT } }).single('file');

  routes.post('/api/editor/import-package', receive, async (req, res) => {
    if (!req.file) {
      res.status(400).json({ error: 'Brak pliku ZIP' });
      return;
    }
    try {
      const data = await importPackage(req.file.path, uploadsDir, index.removeFileFromIndex);
      if (data === undefined) res.status(400).json({ error: 'Brak quiz.json w archiwum' });
      else res.json({ success: true, data });
    } finally {
      await rm(req.file.path, { force: true });
    }
  });

  const refuseImport: ErrorRequestHandler = (error, _req, res, _next) => {
    console.error('❌ Błąd importu pakietu:', error);
    if (error.code === 'LIMIT_FILE_SIZE')
      res.status(413).json({ error: tooManyBytes(PACKAGE_LIMIT).message });
    else res.status(500).json({ error: reason(error) });
  };
  routes.use('/api/editor/import-package', refuseImport);
  return routes;
}

function reason({ code, syscall, message }: NodeJS.ErrnoException): string {
  if (code === 'ENOSPC') return 'Brak miejsca na dysku';
  return syscall ? `Nie udało się zapisać plików z pakietu (${code})` : message;
}
