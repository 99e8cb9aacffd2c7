/*
 * Downloads photos and checks that they look like complete JPEGs by size, opening bytes and an end
 * marker near the tail. Buffers and files on disk are held to the same rule, but only the two ends
 * of a file are read.
 */
import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { openDownload, wholeBody } from '../../../core/server/relay/requests.ts';

const MIN_JPEG_BYTES = 1024;
const MOST_JPEG_BYTES = 50 * 2 ** 20;
/**
 * The end marker may sit anywhere in this tail, so some extra bytes after it do not make a photo
 * invalid.
 */
const TAIL_BYTES = 512;
const START = Buffer.from([0xff, 0xd8, 0xff]);
const END = Buffer.from([0xff, 0xd9]);

const RETRY_AFTER_MS = [400, 800];
const DOWNLOAD = {
  idleMs: 60_000,
  headers: { 'User-Agent': 'TramvelaQuiz-BoothLive/1.0', Accept: 'image/*,*/*' },
};

/** Początek i koniec: to wystarcza, żeby poznać plik ucięty w drodze. */
export const isValidJpegBuffer = (bytes: Buffer): boolean =>
  bytes.length >= MIN_JPEG_BYTES &&
  bytes.subarray(0, 3).equals(START) &&
  bytes.subarray(-TAIL_BYTES).includes(END);

export function isValidJpegFile(path: string): boolean {
  let file: number | undefined;
  try {
    file = openSync(path, 'r');
    const { size } = fstatSync(file);
    if (size < MIN_JPEG_BYTES) return false;
    const ends = Buffer.alloc(MIN_JPEG_BYTES);
    readSync(file, ends, 0, START.length, 0);
    readSync(file, ends, MIN_JPEG_BYTES - TAIL_BYTES, TAIL_BYTES, size - TAIL_BYTES);
    return isValidJpegBuffer(ends);
  } catch {
    return false;
  } finally {
    if (file !== undefined) closeSync(file);
  }
}

async function downloadOnce(address: string, signal: AbortSignal): Promise<Buffer> {
  const bytes = await wholeBody(await openDownload(address, { ...DOWNLOAD, signal }), MOST_JPEG_BYTES);
  if (!isValidJpegBuffer(bytes)) throw new Error(`Odpowiedź nie jest JPEG (${bytes.length} B)`);
  return bytes;
}

export async function downloadJpeg(address: string, signal: AbortSignal): Promise<Buffer> {
  // Up to three attempts, with pauses of 400 and 800 ms between them. The error of the last one
  // goes to the caller.
  for (const pause of RETRY_AFTER_MS) {
    try {
      return await downloadOnce(address, signal);
    } catch {
      // An abort also lands in this catch; the sleep then rejects at once, which ends the retries.
      await sleep(pause, undefined, { signal });
    }
  }
  return downloadOnce(address, signal);
}
