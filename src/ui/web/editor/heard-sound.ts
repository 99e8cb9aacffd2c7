import { formOf, reach } from '../requests.ts';
import { isHeard, NotOnTv } from './on-tv.ts';

/** Próbkę VirtualDJ przeglądarka zagra dopiero z serwera, który zdejmuje jej nagłówek. */
const isVdjSample = ({ name }: File) => /\.vdjsample$/i.test(name);

export const isSoundName = (name: string): boolean =>
  /\.(mp3|wav|m4a|aac|og[ga]|opus|flac|aiff?|wma)$/i.test(name);
export const isSound = ({ name, type }: File): boolean => type.startsWith('audio/') || isSoundName(name);

/** To samo nagranie albo, gdy telewizor by go nie zagrał, a na laptopie jest ffmpeg, przepisane na MP3. */
export async function asHeard(file: File): Promise<File> {
  if (isVdjSample(file)) return file;
  const address = URL.createObjectURL(file);
  try {
    return (await isHeard(address)) ? file : await asMp3(file);
  } finally {
    URL.revokeObjectURL(address);
  }
}

export async function asMp3(file: File): Promise<File> {
  const reply = await reach('/api/audio/as-mp3', { method: 'POST', body: formOf({ file }) }).catch(
    () => undefined,
  );
  if (reply?.ok)
    return new File([await reply.blob()], file.name.replace(/(\.\w+)?$/, '.mp3'), { type: 'audio/mpeg' });
  // Pełny dysk nie jest winą nagrania.
  if (reply?.status === 507) throw new Error((await reply.json()).error);
  throw new NotOnTv(`Telewizor nie zagra pliku „${file.name}”. Zapisz go jeszcze raz jako MP3 i dodaj.`);
}
