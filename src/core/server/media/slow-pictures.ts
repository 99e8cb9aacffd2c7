import { Worker } from 'node:worker_threads';
import type { ScreenPicture } from './pictures.ts';

/** Zdjęcie 200 Mpx na zajętym laptopie potrzebuje kilkunastu sekund. */
export const LONGEST_JOB_S = 60;

interface Order {
  bytes: Uint8Array;
  maxWidth: number;
  maxHeight: number;
  quality: number;
  /** Skąd wątek ma szukać biblioteki. */
  from: string;
}

/**
 * Praca wątku, bo ta biblioteka liczy kilka sekund bez przerwy. Wątek dostaje ją jako tekst,
 * żeby ruszyła i ze źródeł, i z gotowego programu; nie może więc sięgać do niczego spoza siebie.
 */
async function shrinkInThread() {
  const { createRequire } = process.getBuiltinModule('node:module');
  const { parentPort, workerData } = process.getBuiltinModule('node:worker_threads');
  const { bytes, maxWidth, maxHeight, quality, from } = workerData as Order;
  const { Jimp } = createRequire(from)('jimp');
  const picture = await Jimp.read(Buffer.from(bytes));
  const scale = Math.min(maxWidth / picture.width, maxHeight / picture.height);
  if (scale < 1)
    picture.resize({ w: Math.round(picture.width * scale), h: Math.round(picture.height * scale) });
  parentPort?.postMessage(await picture.getBuffer('image/jpeg', { quality }));
}

/** Dla komputerów, na których szybka biblioteka nie rusza. */
export async function shrinkSlowly(
  bytes: Uint8Array,
  maxWidth: number,
  quality: number,
  maxHeight = Number.POSITIVE_INFINITY,
): Promise<ScreenPicture> {
  const workerData: Order = { bytes, maxWidth, maxHeight, quality, from: import.meta.url };
  try {
    const jpeg = await new Promise<Uint8Array>((done, failed) => {
      const thread = new Worker(`(${shrinkInThread})()`, { eval: true, workerData });
      thread.once('message', done).once('error', failed);
      const end = setTimeout(() => thread.terminate(), LONGEST_JOB_S * 1000);
      thread.once('exit', () => {
        clearTimeout(end);
        failed(new Error('wątek skończył bez obrazka'));
      });
    });
    return { bytes: jpeg, format: 'jpeg' };
  } catch (error) {
    console.error('❌ Obrazek zostaje taki, jaki przyszedł:', (error as Error).message);
    return { bytes, format: 'received' };
  }
}
