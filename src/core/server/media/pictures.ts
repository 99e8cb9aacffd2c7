import { createQueue } from '../in-turn.ts';
import { LONGEST_JOB_S, shrinkSlowly } from './slow-pictures.ts';

/** Więcej pikseli zawiesiłoby telewizor i telefony; największe zdjęcie z telefonu ma 200 milionów. */
const MOST_PIXELS = 16_383 ** 2;
const MOST_UNPACKED = MOST_PIXELS * 3;
/** Zdjęcie 50 Mpx. */
const GIANT = 150_000_000;

/** Obrazki dzielą wątki z każdym plikiem, który serwer czyta dla gości. */
const AT_ONCE = 2;

const BYTES_A_CHANNEL: Readonly<Record<string, number>> = { uchar: 1, char: 1, ushort: 2, short: 2 };

export interface ScreenPicture {
  bytes: Uint8Array;
  /** `received`: nie udało się nic zrobić i wracają te same bajty. */
  format: 'webp' | 'jpeg' | 'received';
}

export interface Pictures {
  /** Szybka biblioteka, o ile działa na tym komputerze; tylko do pracy w `inTurn`. */
  fast: Promise<Sharp | undefined>;
  /**
   * Kolejka do każdej pracy nad obrazkami, także w innych pokojach. Olbrzym jest w niej najwyżej jeden. Adresy
   * wchodzą na zmianę, a zwykłe zdjęcie przed wielkimi: kolejność to suma pikseli, o które adres już poprosił.
   */
  inTurn<T>(picture: Picture, work: () => Promise<T>, address?: string): Promise<T>;
  /** Obrazek w sam raz na telewizor: wyprostowany, najwyżej `maxWidth` szeroki. Nigdy nie zawodzi. */
  optimizeImageForScreen(bytes: Uint8Array, maxWidth?: number, quality?: number): Promise<ScreenPicture>;
  /** Mały plik może się rozpakować do obrazka, którego nic nie udźwignie. */
  isTooLarge(picture: Picture): Promise<boolean>;
}

/** Treść albo ścieżka pliku. */
type Picture = Uint8Array | string;

export type Sharp = typeof import('sharp')['default'];

async function loadSharp(): Promise<Sharp> {
  const { default: sharp } = await import('sharp');
  // Jeden rdzeń na obrazek i nic na zapas: obok gra telewizor, a żaden obrazek nie wraca drugi raz.
  sharp.concurrency(1);
  sharp.cache(false);
  // Kilka kilobajtów SVG potrafi się rysować bez końca i żaden limit czasu tego nie przerywa.
  sharp.block({ operation: ['VipsForeignLoadSvg'] });
  return sharp;
}

/** Otwiera wyprostowany obrazek od kogokolwiek. */
export const openPicture = (sharp: Sharp, bytes: Uint8Array) =>
  sharp(bytes, { failOn: 'truncated', limitInputPixels: MOST_PIXELS })
    .timeout({ seconds: LONGEST_JOB_S })
    .autoOrient();

export function createPictures(loadFast: () => Promise<Sharp> = loadSharp): Pictures {
  const queue = createQueue(AT_ONCE);
  const oneGiant = createQueue(1);
  const fast = loadFast().catch((error: Error) => {
    console.warn('⚠️ Szybka obróbka obrazków niedostępna, zostaje wolniejsza:', error.message);
    return undefined;
  });

  /** Zero, gdy to nie jest obrazek, który umiemy odczytać. */
  async function unpackedSize(picture: Picture): Promise<number> {
    const sharp = await fast;
    const reading = sharp?.(picture, { limitInputPixels: false }).metadata();
    const header = await reading?.catch(() => undefined);
    if (!header) return 0;
    const { width, height, channels, depth = '' } = header;
    return width * height * Math.max(channels, 3) * (BYTES_A_CHANNEL[depth] ?? 8);
  }

  const askedBy = new Map<string, number>();
  /** Kto długo o nic nie prosił, nie ma za to pierwszeństwa na cały wieczór. */
  let served = 0;
  const inTurn: Pictures['inTurn'] = async (picture, work, address) => {
    const size = await unpackedSize(picture);
    const begin = Math.max(served, askedBy.get(address ?? '') ?? 0);
    const rank = begin + Math.max(size, 1);
    if (address) askedBy.set(address, rank);
    const enter = () =>
      queue(
        () => {
          served = Math.max(served, begin);
          return work();
        },
        1,
        rank,
      );
    return size > GIANT ? oneGiant(enter, 1, rank) : enter();
  };
  const isTooLarge: Pictures['isTooLarge'] = async (picture) => (await unpackedSize(picture)) > MOST_UNPACKED;

  async function shrink(bytes: Uint8Array, width: number, quality: number): Promise<ScreenPicture> {
    const sharp = await fast;
    if (!sharp) return shrinkSlowly(bytes, width, quality);
    try {
      if (await isTooLarge(bytes)) throw new Error('za dużo pikseli');
      const picture = openPicture(sharp, bytes)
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
      inTurn(bytes, () => shrink(bytes, maxWidth, quality)),
    isTooLarge,
  };
}
