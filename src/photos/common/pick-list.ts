/*
 * Decides which of the files just chosen join the list waiting to be sent, and words one warning
 * about what was left out.
 */
import { MAX_FILES, MAX_VIDEO_BYTES } from './gallery.ts';

export const PICK_MAX = MAX_FILES;
const PICK_SHOW = 40;

interface Chosen {
  type: string;
  size: number;
}

export const isVideo = ({ type }: Chosen): boolean => type.startsWith('video/');

/** Które z wybranych plików dojdą do listy, na której stoi już `listed`. */
export function acceptFiles<F extends Chosen>(
  chosen: readonly F[],
  listed: number,
): { taken: F[]; warning: string } {
  // Files that are neither pictures nor films drop out without a warning.
  const media = chosen.filter((file) => isVideo(file) || file.type.startsWith('image/'));
  // With 39 listed, one more fits. Without Math.max a negative end would make slice count from the
  // back and let files in.
  const fitting = media.slice(0, Math.max(0, PICK_SHOW - listed));
  const taken = fitting.filter((file) => !isVideo(file) || file.size <= MAX_VIDEO_BYTES);
  // Running out of room takes precedence over the warning about a large film.
  if (fitting.length < media.length)
    return { taken, warning: 'Za dużo na raz — pokażę 40, wybierz 20 najlepszych.' };
  return { taken, warning: taken.length < fitting.length ? 'Film za duży (max 100 MB) — pominięty.' : '' };
}
