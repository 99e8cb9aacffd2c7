export const VIDEO_NAME = /\.(mp4|mov|m4v|webm)$/i;

const STILL_BRANDS = /heic|heix|hevc|mif1|msf1|avif/i;
const ACCEPTED_TYPE = /^(image\/(jpeg|jpg|png|webp|heic|heif|gif)|video\/(mp4|quicktime|webm))$/i;
const ACCEPTED_NAME = /\.(jpe?g|png|webp|heic|heif|gif|mp4|mov|m4v|webm)$/i;

export const isAcceptedFile = (name: string, type: string): boolean =>
  ACCEPTED_TYPE.test(type) || ACCEPTED_NAME.test(name);

/** Typ filmu z pierwszych 12 bajtów; pusty dla wszystkiego innego. */
export function sniffMime(head: Uint8Array): string {
  if (head.length < 12) return '';
  const text = String.fromCharCode(...head.subarray(0, 12));
  if (text.startsWith('\x1a\x45\xdf\xa3')) return 'video/webm';
  const brand = text.slice(8);
  if (text.slice(4, 8) !== 'ftyp' || STILL_BRANDS.test(brand)) return '';
  return brand === 'qt  ' ? 'video/quicktime' : 'video/mp4';
}

/** Końcówka, z którą film trafi na dysk; nic, gdy plik trzeba potraktować jak zdjęcie. */
export function videoExtension(head: Uint8Array, name: string, declared = ''): string | undefined {
  const sniffed = sniffMime(head);
  const type = declared || sniffed;
  if (!/^video\//i.test(type) && !VIDEO_NAME.test(name) && !sniffed) return undefined;
  if (/webm/i.test(type) || /\.webm$/i.test(name)) return '.webm';
  return /quicktime/i.test(type) || /\.mov$/i.test(name) ? '.mov' : '.mp4';
}

export function contentTypeOf(fileName: string): string {
  if (/\.(mp4|m4v)$/i.test(fileName)) return 'video/mp4';
  if (/\.mov$/i.test(fileName)) return 'video/quicktime';
  return /\.webm$/i.test(fileName) ? 'video/webm' : 'image/jpeg';
}

/** Identyfikator z sieci albo z pliku, w postaci, która nie wyprowadzi poza folder. */
export const hexOnly = (id: unknown): string => (typeof id === 'string' ? id.replace(/[^0-9a-f]/gi, '') : '');
