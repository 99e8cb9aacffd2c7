import type { QRCodeToDataURLOptions } from 'qrcode';

/** Rysuje kod jako obraz PNG w adresie `data:`. */
export type DrawQr = (text: string, options?: QRCodeToDataURLOptions) => Promise<string>;

const GAME_CODE = { width: 300, margin: 2 };
const REMEMBERED = 20;

/** Gdy wraca Wi-Fi, setki telefonów pytają naraz o te same kody, więc każdy obraz powstaje raz. */
export function createQrImages(): DrawQr {
  const images = new Map<string, Promise<string>>();
  return (text, options = GAME_CODE) => {
    const key = JSON.stringify([text, options]);
    const known = images.get(key);
    if (known) return known;
    if (images.size > REMEMBERED) images.clear();
    const image = import('qrcode').then(({ toDataURL }) => toDataURL(text, options));
    images.set(key, image);
    image.catch(() => images.delete(key));
    return image;
  };
}
