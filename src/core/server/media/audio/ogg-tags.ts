import type { Patch, Read } from './sound-tags.ts';

const HEADER = 27;
const CHECKSUM = 22;

/** Strona Ogg ma sumę kontrolną; ze złą odtwarzacz ją pomija. */
const TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let sum = byte << 24;
  for (let bit = 0; bit < 8; bit++) sum = (sum << 1) ^ (sum < 0 ? 0x04c11db7 : 0);
  return sum >>> 0;
});
function checksum(page: Uint8Array): number {
  let sum = 0;
  for (const byte of page) sum = ((sum << 8) ^ (TABLE[(sum >>> 24) ^ byte] ?? 0)) >>> 0;
  return sum;
}

/** Pusty opis: bez nazwy programu i bez wpisów; Vorbis kończy go jedynką. */
function emptied(start: Buffer): Buffer {
  const isOpus = start.toString('latin1', 0, 8) === 'OpusTags';
  return isOpus
    ? Buffer.from('OpusTags')
    : Buffer.concat([start.subarray(0, 7), Buffer.alloc(8), Buffer.of(1)]);
}

/** Opis to drugi pakiet: zaczyna się na drugiej stronie, a z okładką zajmuje ich wiele. */
export function* hideOggTags(read: Read, begin: number): Generator<Patch> {
  let hasBegun = false;
  for (let at = begin, number = 0; ; number++) {
    const head = read(at, HEADER + 255);
    if (head.toString('latin1', 0, 4) !== 'OggS') return;
    const sizes = head.subarray(HEADER, HEADER + (head[26] ?? 0));
    const body = HEADER + sizes.length;
    const length = body + sizes.reduce((sum, size) => sum + size, 0);
    if (number > 0) {
      const page = read(at, length);
      const last = sizes.findIndex((size) => size < 255);
      const ends = last >= 0;
      const end = body + (ends ? sizes.subarray(0, last + 1) : sizes).reduce((sum, size) => sum + size, 0);
      const kept = hasBegun ? Buffer.alloc(0) : emptied(page.subarray(body, end));
      hasBegun = true;
      page.fill(0, body, end).set(kept.subarray(0, end - body), body);
      page.writeUInt32LE(0, CHECKSUM);
      page.writeUInt32LE(checksum(page), CHECKSUM);
      yield { start: at, end: at + end, bytes: page.subarray(0, end) };
      if (ends) return;
    }
    at += length;
  }
}
