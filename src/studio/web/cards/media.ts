import { html, nothing, type TemplateResult } from 'lit';
import { counted } from '../../../core/common/polish.ts';
import { textOf } from '../../../core/common/read.ts';
import { followUpload } from '../../../ui/web/editor/document.ts';
import type { StoredMedia } from '../../../ui/web/editor/media-store.ts';
import { sendPicture, sendUpload } from '../../../ui/web/editor/server-media.ts';
import { post } from '../../../ui/web/requests.ts';
import type { ImageOrder } from '../../common/image-prompt.ts';
import { type PictureField, setPicture } from '../../common/pictures.ts';
import { type Question, questionText } from '../../common/questions.ts';
import { accepted, failureText, whileBusy } from '../requests.ts';
import { drawing, redraw, say, sayError, state } from '../state.ts';
import { audioRow, writeTo } from './controls.ts';
import { imageFigure } from './picture-slot.ts';

interface ImageReply {
  filepath: string;
  thumbnailpath: string;
  model?: string;
  tokenCost?: number;
}

export function uploadStudioFile(file: File, kind: 'image' | 'audio'): Promise<StoredMedia> {
  if (kind === 'audio') return sendUpload(file, file.name);
  return sendPicture(file, ({ naturalWidth: width, naturalHeight: height }) => {
    if (Math.min(width, height) < 500)
      say(`Obrazek jest mały (${width}×${height} px). Na TV może być rozmazany.`);
  });
}

/** Po błędzie karta zostaje, jaka była. */
export async function uploadToCard(
  file: File,
  kind: 'image' | 'audio',
  store: (stored: StoredMedia) => unknown,
  fallback = 'Błąd uploadu.',
): Promise<void> {
  // Powód, dla którego odpadł poprzedni plik, nie jest o tym.
  if (state.status.isError) say('');
  try {
    store(await followUpload(uploadStudioFile(file, kind)));
    redraw();
  } catch (error) {
    sayError(failureText(error, fallback));
  }
}

export async function drawPicture(order: ImageOrder): Promise<{ picture: StoredMedia; receipt: string }> {
  const request = post('/api/ai-import/image', order);
  const { filepath, thumbnailpath, model, tokenCost } = await accepted<ImageReply>(
    request,
    'Błąd generowania',
  );
  const receipt = `${model ? ` · ${model}` : ''}${tokenCost ? ` · −${counted(tokenCost, 'token', 'tokeny', 'tokenów')}` : ''}`;
  return { picture: { path: filepath, small: thumbnailpath }, receipt };
}

async function generateQuestionImage(question: Question, field: PictureField) {
  if (question._imgBusy) return;
  const hint = (question._imgHint ?? '').trim();
  const order = { question: questionText(question).trim(), hint, type: textOf(question.type), field };
  if (!order.question && !hint) return sayError('Wpisz treść pytania albo dopisek, o czym ma być obrazek.');
  Object.assign(question, { _imgOpen: '', _imgBusy: true, _imgBusyField: field });
  await whileBusy('Generuję obrazek…', 'Nie udało się wygenerować obrazka.', async () => {
    const { picture, receipt } = await drawPicture(order);
    setPicture(question, field, picture);
    return `Obrazek gotowy${receipt}`;
  });
  Object.assign(question, { _imgBusy: false, _imgBusyField: '' });
  redraw();
}

function slot(question: Question, field: PictureField, caption = '') {
  const open = question._imgOpen === field;
  const path = textOf(question[field] || (field === 'media' && question.image));
  return imageFigure({
    kind: 'question',
    caption,
    // Edytor quizu zapisuje nagranie także tam, gdzie inne pytania mają obrazek.
    path: path === question.audio ? '' : path,
    busy: question._imgBusy === true && question._imgBusyField === field,
    clear: drawing(() => {
      setPicture(question, field, { path: '', small: '' });
      question._imgOpen = '';
    }),
    take: (file) => uploadToCard(file, 'image', (stored) => setPicture(question, field, stored)),
    ai: {
      disabled: question._imgBusy === true,
      open,
      hint: question._imgHint ?? '',
      toggle: () => Object.assign(question, { _imgOpen: open ? '' : field }),
      setHint: (_imgHint) => Object.assign(question, { _imgHint }),
      generate: () => generateQuestionImage(question, field),
    },
  });
}

export function questionImageBlock(question: Question, type: string): TemplateResult | typeof nothing {
  if (type === 'HOT_OR_NOT') {
    return html`<div class="duel">${slot(question, 'imageA', 'A')}${slot(question, 'imageB', 'B')}</div>`;
  }
  const hasNone = state.mode === 'familiada' || ['SHIPS', 'HNC', 'FAST_LIST', 'FAMILIADA'].includes(type);
  return hasNone ? nothing : slot(question, 'media');
}

export const mediaRow = (
  question: Question,
  field: string,
  label: string,
  placeholder: string,
): TemplateResult =>
  audioRow({
    label,
    placeholder,
    path: textOf(question[field]),
    input: writeTo(question, field),
    take: (file) => uploadToCard(file, 'audio', ({ path }) => writeTo(question, field)(path)),
  });
