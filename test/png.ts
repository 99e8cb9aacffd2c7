/*
 * Assembles a small PNG by hand, with a header stating any size and only 99 zero bytes of image
 * data.
 */
import { crc32, deflateSync } from 'node:zlib';

/** Sam nagłówek: obiecuje kwadrat, którego treści nie ma. */
export function promisedPng(side: number, bitsAChannel: 8 | 16): Buffer<ArrayBuffer> {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(side, 0);
  header.writeUInt32BE(side, 4);
  header.set([bitsAChannel, 6], 8);
  const chunks = [
    ['IHDR', header],
    ['IDAT', deflateSync(Buffer.alloc(99))],
  ] as const;
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    ...chunks.flatMap(([name, data]) => {
      const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
      length.writeUInt32BE(data.length);
      // The checksum covers the chunk's name and then its data, but not the length.
      sum.writeUInt32BE(crc32(data, crc32(name)));
      return [length, Buffer.from(name), data, sum];
    }),
  ]);
}
