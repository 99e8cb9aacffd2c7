import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { Router } from 'express';
import multer from 'multer';
import { createQueue } from '../../in-turn.ts';
import { type Ffmpeg, findFfmpeg } from './ffmpeg.ts';

const LARGEST = 512 * 1024 ** 2;

/** Przepisuje na MP3 nagranie, którego telewizor nie zagra. Uszkodzone odpada: z połowy utworu nikt nie będzie zadowolony. */
export function conversionRoutes(ffmpeg: Ffmpeg): Router {
  const receive = multer({ dest: tmpdir(), limits: { files: 1, fileSize: LARGEST } }).single('file');
  const oneByOne = createQueue(1);

  const routes = Router();
  routes.post('/api/audio/as-mp3', receive, async (req, res) => {
    const { path } = req.file ?? {};
    if (!path) return void res.status(400).json({ error: 'Brak pliku' });
    const mp3 = `${path}.mp3`;
    const convert = [
      '-y',
      '-loglevel',
      'error',
      '-xerror',
      '-i',
      path,
      '-vn',
      '-c:a',
      'libmp3lame',
      '-q:a',
      '2',
    ];
    try {
      const { status, report } = await oneByOne(() => ffmpeg.run(findFfmpeg(), [...convert, mp3]));
      if (status !== 0) throw new Error(report.slice(-200));
      await new Promise<void>((done, failed) =>
        res.sendFile(mp3, { dotfiles: 'allow' }, (error) => (error ? failed(error) : done())),
      );
    } catch (error) {
      ffmpeg.warn('⚠️ zamiana na MP3:', error);
      if (!res.headersSent) res.status(415).json({ error: 'Nie udało się zamienić nagrania na MP3' });
    } finally {
      await Promise.all([path, mp3].map((file) => rm(file, { force: true })));
    }
  });
  return routes;
}
