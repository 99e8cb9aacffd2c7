/*
 * Stores editor media on the server and turns stored paths into addresses the page can load.
 * Pictures are first shrunk in the browser and sent with a thumbnail; if that fails, the original
 * file goes up instead. Everything ends in `sendUpload`, which passes sounds through `asHeard` and
 * checks that a picture sent as an original file can be displayed.
 */
import { NO_CONNECTION, reach } from '../requests.ts';
import { asHeard, isSound } from './heard-sound.ts';
import type { MediaStore, StoredMedia } from './media-store.ts';
import { reasonOr, requireShownPicture } from './on-tv.ts';
import { openPicture, PHONE_WIDTH, resizeImage, SCREEN_WIDTH } from './pictures.ts';
import { showEditorStatus as showStatus } from './status.ts';

interface UploadReply {
  filepath?: string;
  thumbnailpath?: string;
  error?: string;
}

/** Ścieżka z quizu jako adres, który ta strona umie pokazać. */
export function resolveMediaUrl(path: unknown): string {
  const trimmed = typeof path === 'string' ? path.trim() : '';
  // Full web addresses and empty paths go back unchanged.
  if (trimmed === '' || /^https?:\/\//i.test(trimmed)) return trimmed;
  const fromRoot = trimmed.startsWith('/') ? trimmed : `/${trimmed}`;
  // On a page not served over http, such as one opened from disk, `location.origin` is no usable
  // prefix, so only the rooted path is returned.
  return /^https?:/.test(location.origin) ? location.origin + fromRoot : fromRoot;
}

/** Wysyła plik do biblioteki na serwerze. */
export async function sendUpload(given: Blob, givenName: string, thumbnail?: Blob): Promise<StoredMedia> {
  const file = given instanceof File && isSound(given) ? await asHeard(given) : given;
  // When `asHeard` returns a different file, its own name is used, because the given one may carry
  // the old extension.
  const name = file === given ? givenName : (file as File).name;
  const form = new FormData();
  form.append('file', file, name);
  if (thumbnail) form.append('thumbnail', thumbnail, 'thumb.webp');
  const response = await reach('/upload', { method: 'POST', body: form }, `Błąd: ${NO_CONNECTION}`);
  const reply: UploadReply = await response.json().catch((error) => {
    throw new Error(`Błąd: ${error.message}`);
  });
  // Success is judged by the presence of `filepath`, not by the response status.
  if (!reply.filepath) {
    // Za duży plik albo pełny dysk: serwer mówi dokładnie, co się stało.
    const isExplained = response.status === 413 || response.status === 507;
    throw new Error(isExplained && reply.error ? `Błąd uploadu: ${reply.error}` : 'Błąd uploadu');
  }
  // Pictures shrunk on the canvas arrive as a plain Blob, not a File, and skip this check. The
  // name is tested as well as the type, so HEIC files with no type are caught.
  const isPicture = file instanceof File && /^image\/|\.hei[cf]$/i.test(`${file.type}${name}`);
  if (isPicture) await requireShownPicture(resolveMediaUrl(reply.filepath));
  return { path: reply.filepath, small: reply.thumbnailpath ?? '' };
}

/** Zmniejsza obrazek i wysyła go z miniaturą; `measured` może przedtem ocenić jego rozmiar. */
export async function sendPicture(
  file: File,
  measured: (picture: HTMLImageElement) => unknown,
): Promise<StoredMedia> {
  const picture = await openPicture(file).catch(() => undefined);
  if (picture) measured(picture);
  // A failed resize becomes undefined and leads to sending the original, as does a picture that
  // would not open.
  const main = picture && (await resizeImage(picture, SCREEN_WIDTH).catch(() => undefined));
  // Czego przeglądarka nie umie zmniejszyć, może umie serwer.
  if (!picture || !main) return sendUpload(file, file.name);
  // A missing thumbnail does not stop the upload.
  const small = await resizeImage(picture, PHONE_WIDTH, 0.8).catch(() => undefined);
  return sendUpload(main, file.name.replace(/\.[^.]*$/, '.webp'), small);
}

export function createServerMedia(): MediaStore {
  return {
    previewAddress: resolveMediaUrl,
    keepAudio: (file) => sendUpload(file, file.name),
    keepThanks: (file) =>
      sendUpload(file, file.name).catch((cause) => {
        // A `NotOnTv` reason keeps its own text; other errors get the general sentence, with the
        // original kept as `cause`.
        throw new Error(reasonOr('Błąd podczas przesyłania obrazka', cause), { cause });
      }),
    // Only pictures for the `media` place get advice about their size.
    keepPicture: (file, place) => sendPicture(file, (picture) => place === 'media' && adviseSize(picture)),
  };
}

function adviseSize({ naturalWidth: width, naturalHeight: height }: HTMLImageElement) {
  // The shorter side decides: 1200×450 gives a warning, 1000×700 a milder note, and 1200×800
  // nothing.
  const shorter = Math.min(width, height);
  const size = `(${width}×${height} px)`;
  if (shorter < 500) {
    const advice = `⚠️ Obrazek jest bardzo mały ${size}. Na dużym ekranie może wyglądać rozmazanie. Zalecane minimum: 800×600 px.`;
    console.warn(advice);
    showStatus(advice, 'warning');
  } else if (shorter < 800) {
    showStatus(
      `ℹ️ Obrazek ${size} jest OK, ale dla najlepszej jakości na TV warto użyć min. 800×600 px.`,
      'info',
    );
  }
}
