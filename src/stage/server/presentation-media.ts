/*
 * Brings media files into a presentation's folder, either downloaded from the internet or received
 * as an upload, and lists those in a directory. Both ways write under a temporary name first and
 * move the file only when it is complete, so the final name does not show a half-written file. A
 * failed download falls back to the original address, while a failed upload is reported to the
 * caller.
 */
import { randomBytes } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { copyFile, mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { Request, Response } from 'express';
import multer from 'multer';
import { safeName } from '../../core/common/upload-names.ts';
import { askRemote } from '../../core/server/media/remote-import.ts';
import { flushToDisk, putInPlace } from '../../core/server/storage/json-file.ts';
import type { MediaFolder } from './presentation-store.ts';

export const PREZ_UPLOAD_MAX = 2 * 1024 ** 3;
export const TOO_BIG = 'Plik jest większy niż 2 GB.';
const DOWNLOAD_LIMITS = { bytes: PREZ_UPLOAD_MAX, silenceMs: 30_000, totalMs: 15 * 60_000 };

/**
 * The random part, eight hex digits, keeps files created in the same millisecond apart.
 */
const freshName = (extension: string) => `${Date.now()}-${randomBytes(4).toString('hex')}${extension}`;
/**
 * Accepts a dot and one to ten Latin letters or digits, such as `.mp4`; anything else gives
 * `undefined` and the caller picks a default.
 */
const plainExtension = (name: string) => /^\.[a-z0-9]{1,10}$/i.exec(extname(name))?.[0];

/** Kopia pliku z internetu, bo na sali go nie będzie. Gdy się nie uda, slajd zostaje przy swoim adresie. */
export async function downloadToPrezentacjaMedia(
  address: string,
  folder: MediaFolder,
  hint: string,
  limits = DOWNLOAD_LIMITS,
): Promise<string> {
  // Addresses under `/uploads/` come back unchanged, so saving a presentation again does not fetch
  // its media twice.
  if (!/^https?:\/\//.test(address)) return address;
  let part: string | undefined;
  try {
    const url = new URL(address);
    const name = freshName(plainExtension(url.pathname) ?? (hint === 'video' ? '.mp4' : '.jpg'));
    await mkdir(folder.path, { recursive: true });
    part = join(folder.path, `${name}.part`);
    // Strumień otwiera plik z opóźnieniem, więc tworzyłby go nieraz już po sprzątaniu.
    await writeFile(part, '');
    const response = await askRemote(url, limits);
    if (response.statusCode !== 200) {
      response.destroy();
      throw new Error(`HTTP ${response.statusCode}`);
    }
    // `r+` opens only an existing file. If the opening comes after the clean-up, it fails instead
    // of leaving a new `.part` behind.
    await pipeline(
      response,
      (chunks) => atMost(chunks, limits.bytes),
      createWriteStream(part, { flags: 'r+', flush: true }),
    );
    await putInPlace(part, join(folder.path, name));
    return `${folder.address}/${name}`;
  } catch (error) {
    // `part` is set just before the file is created, so an earlier failure has nothing to remove.
    if (part) await rm(part, { force: true });
    console.warn('Nie udało się pobrać zewnętrznego pliku:', address, (error as Error).message);
    return address;
  }
}

async function* atMost(chunks: AsyncIterable<Buffer>, bytes: number) {
  let left = bytes;
  for await (const chunk of chunks) {
    left -= chunk.length;
    // Exactly the limit still passes. With a limit of 1000, a chunk of 5000 leaves -4000 and the
    // error stops the pipeline.
    if (left < 0) throw new Error(TOO_BIG);
    yield chunk;
  }
}

/** Film nie zmieści się w pamięci, więc spływa na dysk; za duży przerywa `TOO_BIG`. */
export async function prezUpload(req: Request, res: Response): Promise<Express.Multer.File | undefined> {
  const destination = join(tmpdir(), 'tramvela-prez-upload');
  await mkdir(destination, { recursive: true });
  // Without `defParamCharset`, letters such as „ż” in file names would be decoded as Latin-1 and
  // come out garbled.
  const receive = multer({
    defParamCharset: 'utf8',
    limits: { fileSize: PREZ_UPLOAD_MAX },
    storage: multer.diskStorage({
      destination,
      filename: (_req, file, done) => done(null, freshName(plainExtension(file.originalname) ?? '.bin')),
    }),
  }).single('file');
  return new Promise((done, failed) =>
    receive(req, res, (error: unknown) => {
      // `req.file` is undefined when the form carried no file, and the caller has to handle that.
      if (!error) done(req.file);
      else failed((error as { code?: string }).code === 'LIMIT_FILE_SIZE' ? new Error(TOO_BIG) : error);
    }),
  );
}

export async function keepUpload(file: Express.Multer.File, folder: MediaFolder): Promise<string> {
  const name = `${Date.now()}-${safeName(file.originalname || 'file')}`;
  const target = join(folder.path, name);
  try {
    await mkdir(folder.path, { recursive: true });
    await flushToDisk(file.path);
    await putInPlace(file.path, target).catch(async (error: NodeJS.ErrnoException) => {
      // Folder tymczasowy bywa na innym dysku.
      if (error.code !== 'EXDEV') throw error;
      await copyFile(file.path, target);
      await flushToDisk(target);
    });
  } finally {
    // Runs after success too: it removes the source of a copy, and `force` accepts that a moved
    // file is already gone.
    await rm(file.path, { force: true });
  }
  return `${folder.address}/${name}`;
}

export async function listUploadedMedia(uploadsDir: string): Promise<{ name: string; type: string }[]> {
  const entries = await readdir(uploadsDir, { withFileTypes: true }).catch((error: NodeJS.ErrnoException) => {
    // A directory that does not exist yet counts as empty; other errors still reach the caller.
    if (error.code === 'ENOENT') return [];
    throw error;
  });
  return entries.flatMap((entry) => {
    const { name } = entry;
    if (!entry.isFile() || name.includes('-thumb')) return [];
    if (/\.(jpe?g|png|webp|gif)$/i.test(name)) return [{ name, type: 'image' }];
    return /\.(mp4|webm|ogg)$/i.test(name) ? [{ name, type: 'video' }] : [];
  });
}
