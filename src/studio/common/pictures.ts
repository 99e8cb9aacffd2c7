import { readList, textOf } from '../../core/common/read.ts';
import { captionOf } from '../../core/common/upload-names.ts';
import type { Question } from './questions.ts';

export type PictureField = 'media' | 'imageA' | 'imageB';

interface Picture {
  path: string;
  small: string;
}

const STAND_IN_ANSWERS = ['', 'Tak', 'Nie', 'Opcja A', 'Opcja B'];

/** Telefony pokazują najpierw miniaturę, więc stara nie może przeżyć swojego obrazka. */
export function setPicture(question: Question, field: PictureField, { path, small }: Picture): void {
  const fields = {
    media: { media: path, image: path, mediaSmall: small, imageSmall: small },
    imageA: { imageA: path, imageSmallA: small },
    imageB: { imageB: path, imageSmallB: small },
  };
  Object.assign(question, fields[field]);
}

export const labelOf = ({ name }: { readonly name: string }): string => captionOf(name, 28);

export function setAnswerPicture(
  question: Question,
  place: number,
  picture: Picture,
  file: { readonly name: string },
): void {
  const answerImages = [...(readList(question.answerImages) ?? ['', ''])];
  const answers = [...(readList(question.answers) ?? [])];
  answerImages[place] = picture.path;
  if (STAND_IN_ANSWERS.includes(textOf(answers[place]).trim())) answers[place] = labelOf(file);
  Object.assign(question, { answerImages, answers });
  if (place < 2) setPicture(question, place === 0 ? 'imageA' : 'imageB', picture);
}
