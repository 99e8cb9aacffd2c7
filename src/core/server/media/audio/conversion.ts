/*
 * Takes one uploaded recording, has ffmpeg rewrite it as MP3 and sends the result back. Uploads
 * may arrive side by side, but conversions run one at a time, and both temporary files are removed
 * however the request ends.
 */
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { type Request, type Response, Router } from 'express';
import multer from 'multer';
import { createQueue } from '../../in-turn.ts';
import { diskAdvice, isDiskFull } from '../../storage/json-file.ts';
import { type Ffmpeg, findFfmpeg } from './ffmpeg.ts';

const LARGEST = 512 * 1024 ** 2;

/** Przepisuje na MP3 nagranie, którego telewizor nie zagra. Uszkodzone odpada: z połowy utworu nikt nie będzie zadowolony. */
export function conversionRoutes(ffmpeg: Ffmpeg): Router {
  const parse = multer({ dest: tmpdir(), limits: { files: 1, fileSize: LARGEST } }).single('file');
  const oneByOne = createQueue(1);

  async function receive(req: Request, res: Response): Promise<string> {
    await new Promise<void>((done, failed) => parse(req, res, (error) => (error ? failed(error) : done())));
    if (!req.file) throw new Error('brak pliku');
    return req.file.path;
  }

  async function convert(path: string, cancelled: AbortSignal): Promise<string> {
    const mp3 = `${path}.mp3`;
    const args = ['-y', '-loglevel', 'error', '-xerror', '-i', path];
    // `-vn` drops the picture, so a film comes back as sound alone.
    args.push('-vn', '-c:a', 'libmp3lame', '-q:a', '2', mp3);
    const { status, report } = await oneByOne(() => ffmpeg.run(findFfmpeg(), args, { cancelled }));
    if (status === 0) return mp3;
    // ffmpeg reports a full disk only as text; the code lets the route tell it apart from a
    // damaged recording and answer 507 instead of 415.
    const code = report.includes('No space left') ? 'ENOSPC' : undefined;
    throw Object.assign(new Error(report.slice(-200)), { code });
  }

  const routes = Router();
  routes.post('/api/audio/as-mp3', async (req, res) => {
    // Zamknięty edytor nie może trzymać kolejki: film przepisuje się minutami.
    const left = new AbortController();
    // `close` also comes after a complete reply, when the conversion is over and aborting changes
    // nothing.
    res.on('close', () => left.abort());
    try {
      const mp3 = await convert(await receive(req, res), left.signal);
      // Waits until the file has been sent, because `finally` deletes it right afterwards.
      await new Promise<void>((done, failed) =>
        res.sendFile(mp3, { dotfiles: 'allow' }, (error) => (error ? failed(error) : done())),
      );
    } catch (error) {
      ffmpeg.warn('⚠️ zamiana na MP3:', error);
      // Once sending has begun, the status can no longer be changed.
      if (res.headersSent) return;
      if (isDiskFull(error)) res.status(507).json({ error: diskAdvice(error) });
      else res.status(415).json({ error: 'Nie udało się zamienić nagrania na MP3' });
    } finally {
      const path = req.file?.path;
      // `force` matters because the MP3 may not exist, for example when ffmpeg failed at once.
      if (path) await Promise.all([path, `${path}.mp3`].map((file) => rm(file, { force: true })));
    }
  });
  return routes;
}
