/*
 * Takes files into the uploads folder by two POST routes, one reading a multipart form and one
 * fetching a remote address. Both hold the received bytes in memory and hand them to storeOnce
 * with a callback that picks the name and the final bytes. That callback runs only for content not
 * yet stored, so known content skips the pixel check and the conversion. Form uploads first wait
 * in a queue weighted by their size; thumbnails and the devSync mirror belong to that route alone.
 * A thumbnail is handled after its main file, because its name comes from the main one.
 */
import { join } from 'node:path';
import { type Request, type Response, Router } from 'express';
import { readRecord } from '../../common/read.ts';
import { _getThumbnailPath, withExtension } from '../../common/upload-names.ts';
import type { Core } from '../core.ts';
import { createQueue } from '../in-turn.ts';
import { diskAdvice, isDiskFull } from '../storage/json-file.ts';
import { type ReceivedFile, tooManyBytes, UploadRefused } from './into-memory.ts';
import { regularFile } from './regular-file.ts';
import { fetchRemoteFile } from './remote-import.ts';
import { readUploadForm } from './upload-form.ts';
import type { StoredFile, UploadStore } from './upload-store.ts';
import { writeFailure } from './write-failure.ts';

const MB = 1024 ** 2;
/** Pliki czekają na zapis w pamięci, więc jest granica dla jednego i dla wszystkich razem. */
const ONE_UPLOAD = 512 * MB;
/**
 * Twice ONE_UPLOAD, so two uploads of the largest size use up the whole shared budget.
 */
const ALL_UPLOADS = 1024 * MB;

/**
 * Anchored to the end of the address: `a.jpg` matches, `a.jpg?w=200` does not and then depends on
 * the content type.
 */
const ADDRESS_OF_PICTURE = /\.(jpe?g|png|gif|webp|bmp)$/i;
const EXTENSIONS = { webp: '.webp', jpeg: '.jpg' } as const;

interface UploadReply {
  filepath?: string;
  thumbnailpath?: string;
}

export function uploadRoutes(
  { places: { uploadsDir }, devSync }: Pick<Core, 'places' | 'devSync'>,
  uploads: UploadStore,
): Router {
  const { pictures, newName, storeOnce } = uploads;
  const whenMemoryAllows = createQueue(ALL_UPLOADS);
  // Reads from uploadsDir, so it may be called only after storeOnce has written the file.
  const mirror = (name: string) => devSync.devSyncWrite(`public/uploads/${name}`, join(uploadsDir, name));

  async function forScreen(bytes: Uint8Array) {
    const picture = await pictures.optimizeImageForScreen(bytes, 1920, 85);
    if (picture.format !== 'received') logSaving(bytes.length, picture.bytes.length);
    return picture;
  }

  // Runs inside the storeOnce callbacks, before conversion and before any write, so a refused
  // picture leaves no file behind. The message reaches the user as it stands.
  async function refuseHugePicture(bytes: Uint8Array) {
    if (await pictures.isTooLarge(bytes)) {
      throw new UploadRefused('Obrazek ma za dużo pikseli. Zmniejsz go i wgraj jeszcze raz.');
    }
  }

  async function storeMain({ name, type, bytes }: ReceivedFile): Promise<StoredFile> {
    const stored = await storeOnce(bytes, async () => {
      const isGif = type === 'image/gif' || /\.gif$/i.test(name);
      const isPicture = type.startsWith('image/');
      if (isPicture || isGif) await refuseHugePicture(bytes);
      // GIF straciłby animację.
      if (!isPicture || isGif) return { name: newName(name), bytes };
      const picture = await forScreen(bytes);
      const { format } = picture;
      // The extension follows the new format: `wesele.jpg` turned into webp becomes `wesele.webp`,
      // and newName then puts the time stamp in front.
      const fitting = format === 'received' ? name : withExtension(name, EXTENSIONS[format]);
      return { name: newName(fitting), bytes: picture.bytes };
    });
    console.log(
      stored.known ? '✅ Plik już istnieje (dedup), używam:' : '✅ Zapisano nowy plik:',
      stored.name,
    );
    if (!stored.known) mirror(stored.name);
    return stored;
  }

  /** Miniaturę robi edytor, więc zostaje taka, jaka przyszła. */
  async function storeThumbnail({ bytes }: ReceivedFile, main?: StoredFile): Promise<StoredFile> {
    // Deduplication goes by the thumbnail's own bytes, so one that is already stored comes back
    // under its earlier name.
    const stored = await storeOnce(bytes, async () => ({
      name: main ? _getThumbnailPath(main.name) : newName('thumb.webp'),
      bytes,
    }));
    console.log(
      stored.known ? '✅ Miniatura już istnieje (dedup):' : '✅ Zapisano nową miniaturę:',
      stored.name,
    );
    if (!stored.known) mirror(stored.name);
    return stored;
  }

  async function existingThumbnail(main: StoredFile | undefined): Promise<StoredFile | undefined> {
    // A main file written just now has a fresh name, so only a known one can already have its
    // thumbnail.
    if (!main?.known) return undefined;
    const name = _getThumbnailPath(main.name);
    return (await regularFile(join(uploadsDir, name))) ? { name, known: true } : undefined;
  }

  async function takeUpload(req: Request, res: Response, size: number): Promise<UploadReply> {
    const files = await readUploadForm(req, res, ['file', 'thumbnail'], size);
    const file = files.get('file');
    const small = files.get('thumbnail');
    const main = file && (await storeMain(file));
    // The thumbnail on disk wins over the one just sent, so sending a known picture again does not
    // replace its thumbnail.
    const thumbnail = (await existingThumbnail(main)) ?? (small && (await storeThumbnail(small, main)));
    return {
      ...(main && { filepath: `/uploads/${main.name}` }),
      ...(thumbnail && { thumbnailpath: `/uploads/${thumbnail.name}` }),
    };
  }

  async function importFile(address: string): Promise<string> {
    const { type, bytes } = await fetchRemoteFile(address);
    const { name, known } = await storeOnce(bytes, async () => {
      if (!ADDRESS_OF_PICTURE.test(address) && !type.startsWith('image/')) {
        return { name: newName('imported.jpg'), bytes };
      }
      await refuseHugePicture(bytes);
      const picture = await forScreen(bytes);
      const asReceived = /svg/.test(type) ? 'svg' : 'jpg';
      return {
        name: newName(`imported.${picture.format === 'webp' ? 'webp' : asReceived}`),
        bytes: picture.bytes,
      };
    });
    const done = known
      ? '✅ Importowany plik już istnieje, używam istniejącego:'
      : '✅ Zapisano nowy importowany plik:';
    console.log(done, name);
    return `/uploads/${name}`;
  }

  const routes = Router();

  routes.post('/upload', async (req, res) => {
    try {
      // Without a declared length the upload is counted as the largest one, 512 MB, so the queue
      // never assumes too little for it.
      const size = Number(req.headers['content-length'] ?? ONE_UPLOAD);
      // Thrown before queueing and before the body is read, so an oversized upload takes no share
      // of the memory budget.
      if (size > ONE_UPLOAD) throw tooManyBytes(ONE_UPLOAD);
      const reply = await whenMemoryAllows(() => takeUpload(req, res, size), size);
      if (reply.filepath || reply.thumbnailpath) res.json(reply);
      else res.status(400).json({ error: 'Brak plików' });
    } catch (error) {
      console.error('❌ Błąd podczas uploadu:', error);
      // A refusal is 413 with its own text, a full disk 507, anything else 500. The details of an
      // unexpected error go only to the console.
      if (error instanceof UploadRefused) res.status(413).json({ error: error.message });
      else {
        const reason = diskAdvice(error) ?? 'Błąd podczas zapisywania pliku';
        res.status(isDiskFull(error) ? 507 : 500).json({ error: reason });
      }
    }
  });

  routes.post('/import-url', async (req, res) => {
    // The body can be any JSON value, so the address is checked for being a non-empty string
    // before use.
    const address = readRecord(req.body)?.url;
    if (typeof address !== 'string' || address === '') {
      res.status(400).json({ error: 'Brak URL' });
      return;
    }
    try {
      res.json({ filepath: await importFile(address) });
    } catch (error) {
      console.error('❌ Błąd podczas pobierania pliku z URL:', error);
      // Disk advice comes first; an error that carries a path is reworded, so the path stays out
      // of the answer.
      res.status(500).json({ error: writeFailure(error as Error, 'pliku') });
    }
  });

  return routes;
}

function logSaving(before: number, after: number) {
  const size = (bytes: number) => `${(bytes / MB).toFixed(2)}MB`;
  // Going from 4 MB to 1 MB gives (1 - 1/4) * 100, shown as 75.0%. A result larger than the
  // original shows as a negative saving.
  const saved = ((1 - after / before) * 100).toFixed(1);
  console.log(`✅ Obrazek zoptymalizowany: ${size(before)} → ${size(after)} (oszczędność: ${saved}%)`);
}
