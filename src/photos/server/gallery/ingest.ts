/*
 * Brings a file already lying on the disk into the gallery. `take` looks at its size and first
 * bytes, photos are then shrunk by `takePhoto`, and both kinds end in `commit`, which moves the
 * files and adds the slide to the index. The gallery's limits are checked before the costly work
 * and again at the end, because other arrivals may have used up the room meanwhile. Problems come
 * back as a refusal, not as an exception.
 */
import { randomBytes } from 'node:crypto';
import { open, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Pictures } from '../../../core/server/media/pictures.ts';
import { diskAdvice, flushToDisk, putInPlace, writeWhole } from '../../../core/server/storage/json-file.ts';
import { MAX_GALLERY_BYTES, MAX_ITEMS, MAX_PHOTO_BYTES, MAX_VIDEO_BYTES } from '../../common/gallery.ts';
import { videoExtension } from '../../common/media-kind.ts';
import { makeGuestJpeg } from './guest-jpeg.ts';
import { discard, type GalleryStore, type StoredSlide, thumbName } from './store.ts';

export const BLOCKED = 'Ten telefon nie może już dodawać zdjęć.';
export const NO_ROOM = 'Galeria jest pełna. Poproś DJ-a o miejsce albo wyślij mniej zdjęć.';
/** Wyczyszczenie galerii tu nie pomoże, więc gospodarz ma się dowiedzieć o dysku. */
export const NO_DISK = 'Laptop nie ma gdzie zapisać zdjęć. Powiedz o tym prowadzącemu.';
export const NOT_SENT = 'Nie udało się wysłać';

export interface Arrival {
  /** Film jest stąd przenoszony; po zdjęciu sprząta ten, kto je przyniósł. */
  path: string;
  name: string;
  mime?: string;
  guestId?: string;
  /** Pusty, gdy dzieli go wielu gości. */
  address?: string;
  print?: string;
  remote?: { name: string; at: number };
  /** Przerwany: plik nie może już wejść do galerii. */
  run?: AbortSignal;
}

/** `hopeless`: z tym plikiem druga próba skończy się tak samo. */
export type Ingested = { ok: true; bytes: number } | { ok: false; error: string; hopeless?: boolean };
export type Ingest = (arrival: Arrival) => Promise<Ingested>;

interface Ready {
  kind: StoredSlide['kind'];
  fileName: string;
  /**
   * For a photo this is the JPEG together with its thumbnail, so both count towards the gallery
   * limit.
   */
  bytes: number;
  /** Skąd i pod jaką nazwę. */
  moves: [string, string][];
}

const refused = (error: string, hopeless = false): Ingested => ({ ok: false, error, hopeless });

async function lookInto(path: string) {
  const file = await open(path);
  try {
    // The buffer starts zeroed, so for a file shorter than 12 bytes the rest of `head` is zeros
    // and not old memory.
    const { buffer: head } = await file.read(Buffer.alloc(12), 0, 12, 0);
    return { head, size: (await file.stat()).size };
  } finally {
    await file.close();
  }
}

/** Jedna droga do galerii dla gości, przekaźnika i zdjęć pokazowych. */
export function createIngest(
  store: GalleryStore,
  pictures: Pictures,
  added: (slide: StoredSlide) => void,
): Ingest {
  const { meta, folder, incoming } = store;

  // Needs the final size, so it can run only once the files are ready. With 1 MB left, a 5 MB film
  // passes `whyClosed`, which asks only whether the gallery is already full, and is stopped here.
  function whyTooMuch({ kind, bytes }: Ready): string | undefined {
    if (store.usedBytes() + bytes <= MAX_GALLERY_BYTES) return undefined;
    return `Galeria jest pełna. Wybierz mniej ${kind === 'video' ? 'plików' : 'zdjęć'} — te najlepsze.`;
  }

  // Can be asked without knowing the size, so it serves both before the work and after it.
  function whyClosed({ guestId = '', address = '', run }: Arrival): string | undefined {
    if (run?.aborted) return NOT_SENT;
    if (meta.slides.length >= MAX_ITEMS) return 'Galeria pełna';
    if (store.usedBytes() >= MAX_GALLERY_BYTES) return NO_ROOM;
    return store.isBlocked(guestId, address) ? BLOCKED : undefined;
  }

  async function commit(id: string, arrival: Arrival, ready: Ready): Promise<Ingested> {
    const { kind, fileName, bytes, moves } = ready;
    // Moving needs `await`, so it has to come before the final check; that is why a refusal below
    // must take the files out of the gallery folder again.
    for (const [from, name] of moves) await putInPlace(from, join(folder, name));
    // Odtąd do zapisu spisu bez `await`: czyszczenie ani blokada nie wejdą w środek.
    const refusal = whyClosed(arrival) ?? whyTooMuch(ready);
    if (refusal) {
      for (const [, name] of moves) await discard(join(folder, name));
      return refused(refusal);
    }
    const { name, guestId = '', address, print, remote } = arrival;
    const slide: StoredSlide = {
      id,
      kind,
      fileName,
      originalName: name.slice(0, 180),
      addedAt: Date.now(),
      bytes,
      guestId,
      remoteName: remote?.name.slice(0, 80) ?? '',
    };
    // The slide is listed only when its files are in place, so a screen does not get the address
    // of a picture that is not there yet.
    meta.slides.push(slide);
    if (address) store.addresses.set(slide, address);
    if (print) store.prints.set(slide, print);
    // Marked in the same save as the slide, so after a restart the relay's item is not taken in a
    // second time.
    if (remote) meta.seenRemote.set(remote.name, remote.at);
    // The save is started but not awaited yet, so `added` runs while this slide is still the last
    // one, and screens need not wait for the disk.
    const saved = store.saveMeta();
    added(slide);
    // Gość słyszy „dziękujemy” dopiero, gdy spis leży na dysku.
    await saved;
    return { ok: true, bytes };
  }

  async function takePhoto(id: string, arrival: Arrival): Promise<Ingested> {
    const { path } = arrival;
    // A small file can unpack into an enormous picture, so the pixels are checked before the file
    // is read into memory.
    if (await pictures.isTooLarge(path)) return refused('Zdjęcie ma za dużo pikseli. Wyślij mniejsze.', true);
    // Plik czyta się dopiero w swojej kolejce, więc w pamięci są najwyżej dwa.
    const shrink = async () => makeGuestJpeg(pictures, await readFile(path));
    const photo = await pictures.inTurn(path, shrink, arrival.address);
    if (!photo) return refused('Nieobsługiwany format — wyślij zdjęcie lub krótki film', true);
    // Each photo gets its own waiting folder, so one `discard` at the end clears whatever was
    // left, including a half-written file.
    const waiting = join(incoming, id);
    const ready: Ready = { kind: 'image', fileName: `${id}.jpg`, bytes: 0, moves: [] };
    // A file joins `moves` and the byte count only after it has been written whole. A failed
    // thumbnail therefore leaves no trace in `ready`, and the photo goes in without it.
    async function put(name: string, bytes: Uint8Array) {
      await writeWhole(join(waiting, name), bytes);
      ready.moves.push([join(waiting, name), name]);
      ready.bytes += bytes.length;
    }
    try {
      await put(ready.fileName, photo.jpeg);
      if (photo.thumb) {
        await put(thumbName(id), photo.thumb).catch(({ message }) =>
          console.warn('[guest-photos] miniatura:', message),
        );
      }
      return await commit(id, arrival, ready);
    } finally {
      await discard(waiting);
    }
  }

  async function take(arrival: Arrival): Promise<Ingested> {
    const { head, size } = await lookInto(arrival.path);
    if (size < 32) return refused('Pusty plik', true);
    // Whatever is not recognised as a video is treated as a photo, with the lower size limit, and
    // is rejected later if it cannot be decoded.
    const extension = videoExtension(head, arrival.name, arrival.mime);
    if (extension && size > MAX_VIDEO_BYTES) return refused('Film za duży (max 100 MB)', true);
    if (!extension && size > MAX_PHOTO_BYTES) return refused('Zdjęcie za duże (max 14 MB)', true);
    const closed = whyClosed(arrival);
    // Not marked `hopeless`, unlike the refusals above: the fault is not in the file, and a later
    // try may find room.
    if (closed) return refused(closed);

    // Twelve random bytes give 24 hex characters, shared by the slide, its file and its thumbnail.
    const id = randomBytes(12).toString('hex');
    if (!extension) return takePhoto(id, arrival);
    // The film is moved as it is, without being written again, so its content has to reach the
    // disk before the index mentions it.
    await flushToDisk(arrival.path);
    const fileName = id + extension;
    return commit(id, arrival, { kind: 'video', fileName, bytes: size, moves: [[arrival.path, fileName]] });
  }

  // Errors from reading, moving and saving all end here, so callers only need to look at `ok`.
  // Trouble with the disk gets its own message, because the host has to deal with it.
  return (arrival) =>
    take(arrival).catch((error: Error) => {
      console.warn('[guest-photos] zapis:', error.message);
      return refused(diskAdvice(error) ? NO_DISK : NOT_SENT);
    });
}
