import { html, type TemplateResult } from 'lit';
import { mediaAddress } from '../../../../ui/common/media-address.ts';
import type { QuizQuestion } from '../../common/quiz-file.ts';
import type { QuizState } from './phone.ts';

const PICTURE = /\.(jpe?g|png|webp|gif)$/i;

/** Adres z pliku quizu; pusty, gdy nic w nim nie stoi. */
export const pictureAddress = (...stored: (string | undefined)[]): string => {
  const found = stored.map((path) => path?.trim()).find(Boolean);
  return found ? mediaAddress(found) : '';
};

/** W pytaniu muzycznym `media` to zwykle nagranie, a nie okładka. */
export function questionPicture({ type, imageSmall, image, media }: QuizQuestion, state: QuizState): string {
  if (state.sendImagesToPhones === false) return '';
  return pictureAddress(
    imageSmall,
    image,
    type !== 'MUSIC' || PICTURE.test(media?.trim() ?? '') ? media : '',
  );
}

/** Zerwana sieć potrafi urwać obrazek w połowie; po powrocie pobiera się jeszcze raz. */
export function retryPictures(): void {
  for (const picture of Array.from(document.images)) {
    if (!picture.complete || picture.naturalWidth > 0 || !picture.src) continue;
    // biome-ignore lint/correctness/noSelfAssign: ponowne wpisanie adresu pobiera obrazek od nowa
    picture.src = picture.src;
  }
}

export const heroPicture = (address: string): TemplateResult =>
  html`<div class="hero"><img id="hero-image" src=${address} alt=""></div>`;
