/** Adresy, spod których strony grają to, co lista ma w polu `audio`. */

export const isVdjOrOggPath = (name: string): boolean => /\.(vdjsample|ogg)$/i.test(name.trim());

export const isUploadReference = (audio: string): boolean => /^\/*uploads\//i.test(audio);

export const isWebAddress = (url: unknown): url is string =>
  typeof url === 'string' && /^https?:\/\//.test(url);

const isDiskPath = (audio: string) => /^(\/|[a-z]:[\\/])/i.test(audio);

/** W nazwie pliku to zwykłe znaki, a w adresie znaczyłyby co innego. */
const asAddress = (path: string) => path.replace(/[%#?]/g, encodeURIComponent);

/** Kolvator wszystko z dysku bierze tędy, także ścieżki względem folderu z muzyką. */
export const kolvatorPlayUrl = (audio: string): string =>
  isWebAddress(audio) ? audio : `/api/kolvator/stream?path=${encodeURIComponent(audio)}`;

/** Ten sam adres dla telewizora i dla odsłuchu w edytorze. */
export function musicGamePlayUrl(audio: string): string {
  if (!audio || audio.startsWith('http')) return audio;
  if (isVdjOrOggPath(audio)) return `/api/audio/stream?path=${encodeURIComponent(audio)}`;
  // Ścieżka z `/uploads/` na początku też wygląda na miejsce na dysku, więc ma pierwszeństwo.
  if (isUploadReference(audio)) return asAddress(`/${audio.replace(/^\/+/, '')}`);
  return isDiskPath(audio) ? kolvatorPlayUrl(audio) : asAddress(`/uploads/${audio}`);
}
