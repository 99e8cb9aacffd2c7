/*
 * Keeps the gallery's list of slides in a JSON state file beside the media files and reconciles
 * the two when opened. Opening reads the saved list, drops entries whose file is gone, then adopts
 * media files that the list does not mention. The returned methods share one mutable meta object,
 * which callers may change and must then persist with saveMeta. Deletions are written to that list
 * before the files go, so that a crash in between does not bring a removed photo back.
 */
import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { readGuestToken } from '../../../core/common/guest-token.ts';
import { listOf, readNumber, readRecord, textOf } from '../../../core/common/read.ts';
import { type Album, CODE_FILE, openAlbum } from '../../../core/server/relay/album.ts';
import { openStateFile } from '../../../core/server/storage/state-file.ts';
import { hexOnly, VIDEO_NAME } from '../../common/media-kind.ts';
import { type GuestPhotosDisplaySettings, normalizeDisplaySettings } from '../../common/settings.ts';
import { deleteFiles } from '../delete-files.ts';

export interface StoredSlide {
  id: string;
  kind: 'image' | 'video';
  fileName: string;
  originalName: string;
  addedAt: number;
  bytes: number;
  guestId: string;
  remoteName: string;
}

export interface GalleryMeta extends Album {
  active: boolean;
  showQr: boolean;
  demoSeeded: boolean;
  displaySettings: GuestPhotosDisplaySettings;
  slides: StoredSlide[];
  /**
   * Held as a Map in memory, yet written as a plain object, because JSON turns a Map into {}.
   * saveMeta converts it, and opening the store converts it back.
   */
  seenRemote: Map<string, number>;
  /** Czas najstarszej pozycji przekaźnika, która jeszcze nie dojechała. */
  awaitedSince?: number;
  blockedGuestIds: Set<string>;
  /** Usunięte przez gospodarza, ale może jeszcze na dysku: po awarii nie wolno ich wziąć za zgubione. */
  removedFiles: Set<string>;
}

export interface GalleryStore {
  meta: GalleryMeta;
  folder: string;
  /** Pliki w drodze: na tym samym dysku, więc do galerii wchodzą jednym ruchem. */
  incoming: string;
  usedBytes(): number;
  /** Skąd w tej sieci przyszło zdjęcie. Tylko w pamięci: na następnej imprezie ten sam adres ma kto inny. */
  addresses: WeakMap<StoredSlide, string>;
  /** Skrót pliku, który przysłał gość: po nim widać, że wysyła to samo drugi raz. */
  prints: WeakMap<StoredSlide, string>;
  blockedAddresses: Set<string>;
  isBlocked(guestId: string, address: string): boolean;
  saveMeta(): Promise<void>;
  /** Dopiero z portem w ręku: program włączony drugi raz skasowałby to, co właśnie płynie do pierwszego. */
  tidyUp(): Promise<void>;
  /** Ile slajdów ubyło. */
  remove(unwanted: (slide: StoredSlide) => boolean): Promise<number>;
  clear(): Promise<{ slidesRemoved: number; filesRemoved: number }>;
}

const META_FILE = 'meta.json';
const KEY_FILE = 'host-key.txt';
const INCOMING = 'w-drodze';
const MEDIA_FILE = /^([0-9a-f]{24})\.(jpg|mp4|mov|webm)$/;

export const thumbName = (id: string): string => `${id}-thumb.jpg`;

/**
 * Returns an array of one slide or none, so that flatMap in the caller drops unusable entries. An
 * entry needs a readable id and an existing file; basename keeps the saved name inside the gallery
 * folder.
 */
function restoreSlide(folder: string, value: unknown): StoredSlide[] {
  const saved = readRecord(value) ?? {};
  const id = hexOnly(saved.id);
  const fileName = basename(textOf(saved.fileName) || `${id}.jpg`);
  if (!id || !existsSync(join(folder, fileName))) return [];
  // Used when the list has no positive size: the media file and its thumbnail are then added up,
  // with a missing thumbnail counting as 0.
  const sizeOf = (name: string) => statSync(join(folder, name), { throwIfNoEntry: false })?.size ?? 0;
  const bytes = readNumber(saved.bytes) ?? 0;
  const slide: StoredSlide = {
    id,
    kind: saved.kind === 'video' || VIDEO_NAME.test(fileName) ? 'video' : 'image',
    fileName,
    originalName: textOf(saved.originalName),
    addedAt: readNumber(saved.addedAt) ?? 0,
    bytes: bytes > 0 ? bytes : sizeOf(fileName) + sizeOf(thumbName(id)),
    guestId: readGuestToken(saved.guestId),
    remoteName: textOf(saved.remoteName),
  };
  return [slide];
}

/** Spis przepadł albo nie zdążył się zapisać, a zdjęcia leżą w folderze i nie ma ich nigdzie indziej. */
function unlistedSlides(folder: string, known: ReadonlySet<string>) {
  // The pattern wants 24 hex digits directly before the ending, so thumbnails, which have -thumb
  // there, are not taken for photos. The time of the last inode change stands in for the lost
  // addedAt, and sorting by it puts the oldest first.
  return readdirSync(folder)
    .filter((fileName) => MEDIA_FILE.test(fileName) && !known.has(fileName))
    .map((fileName) => ({
      id: fileName.split('.')[0],
      fileName,
      addedAt: Math.round(statSync(join(folder, fileName)).ctimeMs),
    }))
    .sort((a, b) => a.addedAt - b.addedAt);
}

export function openGalleryStore(dataDir: string): GalleryStore {
  const folder = join(dataDir, 'guest-photos');
  const incoming = join(folder, INCOMING);
  mkdirSync(folder, { recursive: true });

  const { saved, save } = openStateFile(join(folder, META_FILE), {
    indent: 2,
    readLabel: '[guest-photos] odczyt meta:',
    writeLabel: '[guest-photos] zapis meta:',
  });
  const seen = Object.entries(readRecord(saved.seenRemote) ?? {});
  const { computerCode, albumDate, hostKey } = openAlbum(folder, saved, KEY_FILE);
  const restore = (slides: readonly unknown[]) => slides.flatMap((one) => restoreSlide(folder, one));
  const listed = restore(listOf(saved.slides));
  const removedFiles = new Set(listOf(saved.removedFiles).map((name) => basename(textOf(name))));
  // Files waiting to be deleted count as known too. Without them, a removed photo still on disk
  // would be adopted as a lost one a few lines below.
  const known = new Set([...listed.map(({ fileName }) => fileName), ...removedFiles]);
  const meta: GalleryMeta = {
    active: Boolean(saved.active),
    displaySettings: normalizeDisplaySettings(saved.displaySettings),
    slides: [...listed, ...restore(unlistedSlides(folder, known))],
    demoSeeded: Boolean(saved.demoSeeded),
    showQr: Boolean(saved.showQr),
    computerCode,
    albumDate,
    seenRemote: new Map(seen.map(([name, at]) => [name, readNumber(at) ?? 0])),
    hostKey,
    blockedGuestIds: new Set(listOf(saved.blockedGuestIds).map(readGuestToken).filter(Boolean)),
    awaitedSince: readNumber(saved.awaitedSince),
    removedFiles,
  };

  // The sets and the map need converting here, since plain JSON would store each of them as an
  // empty object. A new field of such a type needs its own line.
  const saveMeta = () =>
    save({
      ...meta,
      seenRemote: Object.fromEntries(meta.seenRemote),
      blockedGuestIds: [...meta.blockedGuestIds],
      removedFiles: [...removedFiles],
    });

  /** Spis zapisuje się przed kasowaniem i po nim: na pełnym dysku uda się dopiero za drugim razem. */
  async function deleteForGood(names: readonly string[]) {
    for (const name of names) removedFiles.add(name);
    await saveMeta();
    const deleted = await deleteFiles(folder, names);
    // A name leaves the set just when its file is really gone. If deletion failed, the name stays
    // in the saved list, and tidyUp tries it again after the next start.
    for (const name of names) if (!existsSync(join(folder, name))) removedFiles.delete(name);
    await saveMeta();
    return deleted;
  }

  // The list is saved even when the folder of incoming files cannot be removed, because that step
  // sits in finally; the error still reaches the caller afterwards.
  async function tidyUp() {
    try {
      rmSync(incoming, { recursive: true, force: true });
    } finally {
      await (removedFiles.size > 0 ? deleteForGood([...removedFiles]) : saveMeta());
    }
  }

  // The predicate runs twice for each slide and must give the same answer both times. The list is
  // replaced before the first await, so other code already sees the gallery without these slides,
  // and a reference to the old array goes stale.
  async function remove(unwanted: (slide: StoredSlide) => boolean) {
    const gone = meta.slides.filter(unwanted);
    meta.slides = meta.slides.filter((slide) => !unwanted(slide));
    await deleteForGood(gone.flatMap(({ id, fileName }) => [fileName, thumbName(id)]));
    return gone.length;
  }

  async function clear() {
    const slidesRemoved = meta.slides.length;
    const stays = (name: string) =>
      [META_FILE, CODE_FILE, KEY_FILE, INCOMING].includes(name) || name.endsWith('.part');
    // Lista powstaje teraz: zdjęcie, które dojedzie w trakcie kasowania, należy już do nowej galerii.
    const names = existsSync(folder) ? readdirSync(folder).filter((name) => !stays(name)) : [];
    // No await stands between listing the files and this reset, so a slide added during the
    // deletion lands in the new list. The object is changed in place because others hold it.
    // blockedGuestIds is left alone, so blocked guests stay blocked after clearing.
    Object.assign(meta, { slides: [], active: false, showQr: false, albumDate: '', awaitedSince: undefined });
    meta.seenRemote.clear();
    return { slidesRemoved, filesRemoved: await deleteForGood(names) };
  }

  const blockedAddresses = new Set<string>();
  const isBlocked = (guestId: string, address: string) =>
    meta.blockedGuestIds.has(guestId) || blockedAddresses.has(address);
  // Summed afresh on each call, so there is no separate counter to keep in step with the slides.
  const usedBytes = () => meta.slides.reduce((sum, { bytes }) => sum + bytes, 0);
  return {
    meta,
    folder,
    incoming,
    usedBytes,
    addresses: new WeakMap(),
    prints: new WeakMap(),
    blockedAddresses,
    isBlocked,
    saveMeta,
    tidyUp,
    remove,
    clear,
  };
}

/**
 * Failure ends in a warning instead of a rejection, so awaiting this in a finally block does not
 * replace the error that led there.
 */
export const discard = (path: string): Promise<void> =>
  rm(path, { recursive: true, force: true, maxRetries: 3 }).catch((error: Error) =>
    console.warn('[guest-photos] sprzątanie:', error.message),
  );
