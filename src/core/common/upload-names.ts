const EXTENSION = /\.[^./]*$/;
/** Z czasem, miniaturą i końcówką zapisu musi się zmieścić w 255 znakach, które przyjmuje dysk. */
const LONGEST = 180;

export const withExtension = (name: string, extension: string): string => name.replace(EXTENSION, extension);

export const safeName = (name: string): string => name.replace(/[^A-Za-z0-9._-]/gu, '_').slice(-LONGEST);

/** Podpis zdjęcia z własnej nazwy pliku; na serwerze z „Łukasz 1.jpg” zostaje „_ukasz_1.jpg”. */
export function captionOf(fileName: string, longest: number): string {
  const name = fileName
    .replace(EXTENSION, '')
    .replace(/^\d{10,}-/, '')
    .replace(/_/g, ' ');
  return name.length > longest ? `${name.slice(0, longest - 2)}…` : name;
}

/** Nazwa miniatury pliku z uploads. */
export const _getThumbnailPath = (name: string): string => `${name.replace(EXTENSION, '')}-thumb.webp`;

/** „Mambo #5.mp3” i „Co to?.mp3” to nazwy: dopisek adresu zaczyna się dopiero za końcówką pliku. */
export const withoutQuery = (address: string): string =>
  /^(.*?\.[a-z]\w{1,4})[?#]/i.exec(address)?.[1] ?? address;
