/*
 * Streams the gallery's media files to the host as one ZIP without first building it on disk.
 * Slides are opened and read one after another, and a closed connection or an archive error
 * destroys the current read stream, which ends the loop.
 */
import { open } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { Readable } from 'node:stream';
import { finished } from 'node:stream/promises';
import type { RequestHandler } from 'express';
import type { GalleryStore } from './store.ts';

/** Pobieranie trwa minuty, więc każdy plik otwiera się w swojej kolejce, a usunięty w tym czasie wypada. */
export function zipRoute({ meta, folder }: GalleryStore): RequestHandler {
  return async (req, res) => {
    // The copy fixes the order and contents at the start; photos added later are not in this
    // archive.
    const slides = [...meta.slides];
    if (slides.length === 0) return void res.status(404).json({ ok: false, error: 'Brak zdjęć' });
    const { ZipFile } = await import('yazl');
    res.attachment(`zdjecia-gosci-${new Date().toISOString().slice(0, 10)}.zip`);
    if (req.method === 'HEAD') return void res.end();

    const zip = new ZipFile();
    let reading: Readable | undefined;
    zip.on('error', (error) => reading?.destroy(error));
    res.once('close', () => reading?.destroy());
    zip.outputStream.pipe(res);
    try {
      let number = 0;
      for (const { fileName, addedAt } of slides) {
        const file = await open(join(folder, fileName)).catch((error: NodeJS.ErrnoException) => {
          if (error.code !== 'ENOENT') throw error;
        });
        // The guest list may outlive the connection, so a file opened after it closed is released
        // here.
        if (res.destroyed) return await file?.close();
        if (!file) continue;
        // Counted after a successful open, so a missing file leaves no gap: if the first of two is
        // gone, the second becomes 001.
        number++;
        reading = file.createReadStream();
        const entry = String(number).padStart(3, '0') + (extname(fileName) || '.jpg');
        zip.addReadStream(reading, entry, { mtime: new Date(addedAt) });
        // Waiting here keeps one media file open at a time.
        await finished(reading);
      }
      zip.end();
    } catch (error) {
      if (res.destroyed) return;
      console.warn('[guest-photos] zip:', (error as Error).message);
      // Zerwane połączenie, bo grzecznie skończone udawałoby całe archiwum.
      if (res.headersSent) res.destroy();
      else res.status(500).end();
    }
  };
}
