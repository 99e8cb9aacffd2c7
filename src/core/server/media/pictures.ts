import { createQueue } from '../in-turn.ts';
import { shrinkSlowly } from './slow-pictures.ts';

/** Więcej pikseli zawiesiłoby telewizor i telefony; największe zdjęcie z telefonu ma 200 milionów. */
export const MOST_PIXELS = 16_383 ** 2;

/** Obrazki dzielą wątki z każdym plikiem, który serwer czyta dla gości. */
const AT_ONCE = 2;

export interface ScreenPicture {
  bytes: Uint8Array;
  /** `received`: nie udało się nic zrobić i wracają te same bajty. */
  format: 'webp' | 'jpeg' | 'received';
}

export interface Pictures {
  /** Szybka biblioteka, o ile działa na tym komputerze; tylko do pracy w `inTurn`. */
  fast: Promise<Sharp | undefined>;
  /** Kolejka do każdej pracy nad obrazkami, także w innych pokojach. */
  inTurn<T>(work: () => Promise<T>): Promise<T>;
  /** Obrazek w sam raz na telewizor: wyprostowany, najwyżej `maxWidth` szeroki. Nigdy nie zawodzi. */
  optimizeImageForScreen(bytes: Uint8Array, maxWidth?: number, quality?: number): Promise<ScreenPicture>;
  /** Mały plik może się rozpakować do obrazka, którego nic nie udźwignie. */
  isTooLarge(bytes: Uint8Array): Promise<boolean>;
}

export type Sharp = typeof import('sharp')['default'];

async function loadSharp(): Promise<Sharp> {
  const { default: sharp } = await import('sharp');
  // Jeden rdzeń na obrazek i nic na zapas: obok gra telewizor, a żaden obrazek nie wraca drugi raz.
  sharp.concurrency(1);
  sharp.cache(false);
  return sharp;
}

export function createPictures(loadFast: () => Promise<Sharp> = loadSharp): Pictures {
  const inTurn = createQueue(AT_ONCE);
  const fast = loadFast().catch((error: Error) => {
    console.warn('⚠️ Szybka obróbka obrazków niedostępna, zostaje wolniejsza:', error.message);
    return undefined;
  });

  async function shrink(bytes: Uint8Array, width: number, quality: number): Promise<ScreenPicture> {
    const sharp = await fast;
    if (!sharp) return shrinkSlowly(bytes, width, quality);
    try {
      const picture = sharp(bytes, { failOn: 'truncated', limitInputPixels: MOST_PIXELS })
        .autoOrient()
        .resize({ width, withoutEnlargement: true })
        .webp({ quality, effort: 6 });
      return { bytes: await picture.toBuffer(), format: 'webp' };
    } catch (error) {
      console.warn('⚠️ Obrazek zostaje taki, jaki przyszedł:', (error as Error).message);
      return { bytes, format: 'received' };
    }
  }

  return {
    fast,
    inTurn,
    optimizeImageForScreen: (bytes, maxWidth = 1920, quality = 85) =>
      inTurn(() => shrink(bytes, maxWidth, quality)),
    async isTooLarge(bytes) {
      const sharp = await fast;
      const header = sharp?.(bytes, { limitInputPixels: false }).metadata();
      const size = await header?.catch(() => undefined);
      return size !== undefined && size.width * size.height > MOST_PIXELS;
    },
  };
}
