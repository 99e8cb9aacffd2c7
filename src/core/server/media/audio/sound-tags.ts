/*
 * Blanks out the tags of a recording while it is being sent, leaving the file on disk as it is.
 * `hideTags` first collects patches: `hideAll` recognises the container by its opening bytes and
 * hands over to the generator for that format. It then wraps `res.write`, which applies the
 * patches to each outgoing chunk. Patches use absolute file positions and keep every length, so
 * they fit full and partial replies alike.
 */
import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import type { Response } from 'express';
import { isStreamableMediaPath } from './audio-places.ts';
import { hideOggTags } from './ogg-tags.ts';
import { hideWebmTags } from './webm-tags.ts';

/** Kawałek pliku, który gość dostaje wyzerowany albo z inną treścią. */
export interface Patch {
  start: number;
  /**
   * Exclusive: the first byte that stays as it was.
   */
  end: number;
  bytes?: Uint8Array;
}

/** Czyta kawałek pliku; za jego końcem nic nie ma. */
export type Read = (at: number, length: number) => Buffer;

const WEBM = '\x1a\x45\xdf\xa3';

const word = (bytes: Buffer, at = 0) => bytes.toString('latin1', at, at + 4);

/** Rozmiar w ID3 ma po siedem bitów w bajcie. */
const id3Size = (head: Buffer) => head.subarray(6, 10).reduce((size, seven) => size * 128 + seven, 0);

function* hideId3(read: Read): Generator<Patch, number> {
  let at = 0;
  for (let head = read(0, 10); head.toString('latin1', 0, 3) === 'ID3'; head = read(at, 10)) {
    const hasFooter = (head[5] ?? 0) & 0x10;
    // Size bytes 0, 0, 2, 1 mean 2 × 128 + 1 = 257, so a tag at 0 ends at 267, or at 277 with a
    // footer.
    const end = at + 10 + id3Size(head) + (hasFooter ? 10 : 0);
    // Clears the flags byte, so that a reader does not look for an extended header in a body that
    // is now zeros.
    yield { start: at + 5, end: at + 6 };
    yield { start: at + 10, end };
    at = end;
  }
  return at;
}

function* hideTail(read: Read, size: number): Generator<Patch> {
  let end = size;
  if (read(size - 128, 3).toString('latin1') === 'TAG') {
    end -= 128;
    yield { start: end, end: size };
  }
  // An APE tag sits before the ID3v1 block, hence the moved `end`. Its stated size leaves out the
  // 32-byte header, so the patch reaches 32 bytes further back.
  const footer = read(end - 32, 32);
  if (footer.toString('latin1', 0, 8) === 'APETAGEX')
    yield { start: Math.max(0, end - footer.readUInt32LE(12) - 32), end };
}

function* hideFlacTags(read: Read, begin: number): Generator<Patch> {
  for (let at = begin + 4, isLast = false; !isLast; ) {
    const head = read(at, 4);
    if (head.length < 4) return;
    const [kind = 0] = head;
    const end = at + 4 + head.readUIntBE(1, 3);
    // Opis i okładka.
    if ([4, 6].includes(kind & 127)) yield { start: at + 4, end };
    // Bez treści okładka psuje przeglądarce cały plik, więc udaje puste miejsce.
    if ((kind & 127) === 6) yield { start: at, end: at + 1, bytes: Buffer.of((kind & 128) | 1) };
    isLast = kind > 127;
    at = end;
  }
}

function* hideMp4Tags(read: Read, begin: number, end: number): Generator<Patch> {
  for (let at = begin; at < end; ) {
    const head = read(at, 16);
    if (head.length < 8) return;
    const short = head.readUInt32BE(0);
    // A size of 1 means the real one follows in 64 bits; 0 means the box runs to the end.
    const length = short === 1 && head.length === 16 ? Number(head.readBigUInt64BE(8)) : short || end - at;
    // A box shorter than its own header would keep the loop from moving on properly.
    if (length < 8) return;
    const next = at + length;
    if (['moov', 'trak'].includes(word(head, 4))) yield* hideMp4Tags(read, at + 8, next);
    if (['udta', 'meta'].includes(word(head, 4))) {
      // Renamed to `free`, the box is skipped by players while its size stays valid.
      yield { start: at + 4, end: at + 8, bytes: Buffer.from('free') };
      yield { start: at + 8, end: next };
    }
    at = next;
  }
}

function* hideWavTags(read: Read, size: number): Generator<Patch> {
  for (let at = 12; at < size; ) {
    const head = read(at, 8);
    if (head.length < 8) return;
    const end = at + 8 + head.readUInt32LE(4);
    if (['LIST', 'id3 ', 'ID3 '].includes(word(head))) yield { start: at + 8, end };
    // Chunks start at even positions: one at 12 with 5 bytes of data ends at 25, and the next
    // starts at 26.
    at = end + (end % 2);
  }
}

function* hideAll(read: Read, size: number, begin: number): Generator<Patch> {
  if (word(read(begin, 4)) === 'OggS') return yield* hideOggTags(read, begin);
  const music = yield* hideId3(read);
  const head = read(music, 8);
  if (word(head) === 'fLaC') yield* hideFlacTags(read, music);
  else if (word(head, 4) === 'ftyp') yield* hideMp4Tags(read, 0, size);
  else if (word(head) === 'RIFF') yield* hideWavTags(read, size);
  else if (word(head) === WEBM) yield* hideWebmTags(read, 0, size);
  yield* hideTail(read, size);
}

function tagsOf(file: string, begin: number): Patch[] {
  const opened = openSync(file, 'r');
  try {
    const { size } = fstatSync(opened);
    const read: Read = (at, length) => {
      if (at < 0) return Buffer.alloc(0);
      const piece = Buffer.alloc(length);
      return piece.subarray(0, readSync(opened, piece, 0, length, at));
    };
    // The spread runs the generators to their end while the file is still open.
    return [...hideAll(read, size, begin)];
  } finally {
    closeSync(opened);
  }
}

/**
 * W pliku nagrania stoi tytuł, wykonawca i rok, czyli nieraz odpowiedź. Gość dostaje te miejsca wyzerowane:
 * długość i położenie dźwięku zostają, więc przewijanie i dogrywanie po zerwanym Wi-Fi działa jak zawsze.
 */
export function hideTags(res: Response, file: string, begin = 0): void {
  if (!res.locals.isAlias || !isStreamableMediaPath(file)) return;
  const patches = tagsOf(file, begin);
  const write = res.write.bind(res) as (chunk: Buffer, ...rest: unknown[]) => boolean;
  let at: number | undefined;
  res.write = (chunk: Buffer, ...rest: unknown[]) => {
    // Read at the first write, when the headers are already set. With `begin` 128 and a range from
    // 300, the first chunk starts at file position 428; without a range it starts at 128.
    at ??= begin + Number(/^bytes (\d+)/.exec(String(res.get('Content-Range')))?.[1] ?? 0);
    for (const { start, end, bytes } of patches) {
      // A patch for 100–200 and a chunk covering 150–250 meet at 150–200, which is 0–50 within the
      // chunk.
      const [from, to] = [Math.max(start, at), Math.min(end, at + chunk.length)];
      if (from >= to) continue;
      if (bytes) chunk.set(bytes.subarray(from - start, to - start), from - at);
      else chunk.fill(0, from - at, to - at);
    }
    at += chunk.length;
    return write(chunk, ...rest);
  };
}
