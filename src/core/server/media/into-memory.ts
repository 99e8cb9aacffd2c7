import { createHash } from 'node:crypto';
import { setImmediate as nextTurn } from 'node:timers/promises';

/** Tyle naraz, żeby między porcjami zdążyły odpowiedzi dla telefonów. */
const SLICE = 64 * 1024;

export interface ReceivedFile {
  name: string;
  /** Typ podany przez nadawcę. */
  type: string;
  bytes: Uint8Array;
}

/** Odmowa z powodem, który ma zobaczyć gospodarz. */
export class UploadRefused extends Error {}

export const tooManyBytes = (atMost: number) =>
  new UploadRefused(`Plik jest większy niż ${Math.floor(atMost / 1024 ** 2)} MB.`);

/**
 * Zbiera plik w jednym buforze, porcja po porcji: składanie go na końcu
 * zatrzymałoby serwer na czas przepisania całości.
 */
export async function intoMemory(source: AsyncIterable<Uint8Array>, atMost: number): Promise<Uint8Array> {
  const whole = Buffer.allocUnsafeSlow(atMost);
  let length = 0;
  for await (const chunk of source) {
    if (length + chunk.length > atMost) throw tooManyBytes(atMost);
    whole.set(chunk, length);
    length += chunk.length;
    // Szybka sieć potrafi podać megabajty z każdego pliku w jednym obrocie pętli.
    await nextTurn();
  }
  return whole.subarray(0, length);
}

/** MD5 treści: rozpoznaje ten sam plik, niczego nie zabezpiecza. */
export async function calculateFileHash(bytes: Uint8Array): Promise<string> {
  const hash = createHash('md5');
  for (let start = 0; start < bytes.length; start += SLICE) {
    hash.update(bytes.subarray(start, start + SLICE));
    await nextTurn();
  }
  return hash.digest('hex');
}
