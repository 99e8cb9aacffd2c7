import type { Patch, Read } from './sound-tags.ts';

const FOLDERS = [0x18538067, 0x1549a966];
/** Tytuł, opisy i okładka. */
const TAGS = [0x7ba9, 0x1254c367, 0x1941a469];
const VOID = 0xec;
const LONGEST_SIZE = 8;

/** Tyle bajtów ma liczba, którą zaczyna ten bajt: mówią o tym zera na jej początku. */
const width = (first = 0) => Math.clz32(first) - 23;

/** Puste miejsce tej samej długości, bo odtwarzacz czyta element po elemencie. */
function emptied(length: number, head: number): Buffer {
  const digits = Math.min(head - 1, LONGEST_SIZE);
  const size = Buffer.alloc(8);
  size.writeBigUInt64BE(BigInt(length - 1 - digits) | (1n << BigInt(7 * digits)));
  return Buffer.concat([Buffer.of(VOID), size.subarray(8 - digits)]);
}

export function* hideWebmTags(read: Read, begin: number, end: number): Generator<Patch> {
  for (let at = begin; at < end; ) {
    const bytes = read(at, 12);
    const nameWidth = width(bytes[0]);
    const sizeWidth = width(bytes[nameWidth]);
    const head = nameWidth + sizeWidth;
    if (nameWidth > 4 || sizeWidth > LONGEST_SIZE || bytes.length < head) return;
    const name = bytes.readUIntBE(0, nameWidth);
    const digits = BigInt(`0x${bytes.toString('hex', nameWidth, head)}`);
    const size = Number(BigInt.asUintN(7 * sizeWidth, digits));
    // Nagranie zapisywane na żywo nie zna swojej długości.
    const next = size === 2 ** (7 * sizeWidth) - 1 ? end : Math.min(at + head + size, end);
    if (FOLDERS.includes(name)) yield* hideWebmTags(read, at + head, next);
    if (TAGS.includes(name)) {
      const empty = emptied(next - at, head);
      yield { start: at, end: at + empty.length, bytes: empty };
      yield { start: at + empty.length, end: next };
    }
    at = next;
  }
}
