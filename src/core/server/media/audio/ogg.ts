import { createReadStream, createWriteStream } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';

/** Próbka VirtualDJ ma przed muzyką nagłówek zmiennej długości. */
export const VDJSAMPLE_OGGS_SEARCH_LIMIT = 512;
export const VDJSAMPLE_USUAL_HEADER = 128;

export async function findOggsOffset(path: string): Promise<number> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(VDJSAMPLE_OGGS_SEARCH_LIMIT) });
    const found = buffer.subarray(0, bytesRead).indexOf('OggS');
    return found < 0 ? VDJSAMPLE_USUAL_HEADER : found;
  } finally {
    await file.close();
  }
}

/** ffmpeg nie zna nagłówka VirtualDJ: dostaje kopię bez niego, a gdy nagłówka nie ma, sam plik. */
export async function withoutVdjHeader(path: string, copy: string): Promise<string> {
  const start = await findOggsOffset(path);
  if (start === 0 || start >= (await stat(path)).size) return path;
  await pipeline(createReadStream(path, { start }), createWriteStream(copy));
  return copy;
}
