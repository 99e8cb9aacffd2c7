import { setImmediate as nextTurn, setTimeout as wait } from 'node:timers/promises';
import type { QRCodeToDataURLOptions } from 'qrcode';
import { createQueue } from '../in-turn.ts';

/** Rysuje kod jako obraz PNG w adresie `data:`. */
export type DrawQr = (text: string, options?: QRCodeToDataURLOptions) => Promise<string>;

const GAME_CODE = { width: 300, margin: 2 };
const REMEMBERED = 20;

/**
 * Gdy wraca Wi-Fi, setki telefonów pytają naraz o te same kody, więc każdy obraz powstaje raz.
 * `restMs` to przerwa po każdym: tam, gdzie tekst podaje gość, bez niej jeden skrypt zająłby cały serwer.
 */
export function createQrImages(restMs = 0): DrawQr {
  const images = new Map<string, Promise<string>>();
  // Między dwoma obrazami gra musi dojść do głosu.
  const oneByOne = createQueue(1);
  return (text, options = GAME_CODE) => {
    const key = JSON.stringify([text, options]);
    const known = images.get(key);
    if (known) return known;
    if (images.size > REMEMBERED) images.clear();
    const image = oneByOne(async () => {
      await nextTurn();
      const { toDataURL } = await import('qrcode');
      return toDataURL(text, options);
    });
    if (restMs) void oneByOne(() => wait(restMs, undefined, { ref: false }));
    images.set(key, image);
    image.catch(() => images.delete(key));
    return image;
  };
}
