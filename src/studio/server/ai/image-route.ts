import { join } from 'node:path';
import type { RequestHandler } from 'express';
import { listOf, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { _getThumbnailPath } from '../../../core/common/upload-names.ts';
import type { ScreenPicture } from '../../../core/server/media/pictures.ts';
import type { Frame } from '../../../core/server/room.ts';
import { writeWhole } from '../../../core/server/storage/json-file.ts';
import { buildImagePrompt, type ImageOrder } from '../../common/image-prompt.ts';
import { quoteJob } from '../../common/quote.ts';
import { type ChargeStudioAi, refuse } from './charge.ts';
import type { AiError, AiJobs } from './jobs.ts';

const IMAGE_MODELS = [
  'gemini-3.1-flash-image',
  'gemini-2.5-flash-image',
  'gemini-3.1-flash-lite-image',
] as const;
const IMAGE_CONFIGS = {
  pictureOnly: { responseModalities: ['IMAGE'], imageConfig: { aspectRatio: '16:9' } },
  withText: { responseModalities: ['TEXT', 'IMAGE'], imageConfig: { aspectRatio: '16:9' } },
};
const ATTEMPTS = [
  [IMAGE_MODELS[0], IMAGE_CONFIGS.pictureOnly],
  [IMAGE_MODELS[0], IMAGE_CONFIGS.withText],
  [IMAGE_MODELS[1], IMAGE_CONFIGS.pictureOnly],
  [IMAGE_MODELS[2], IMAGE_CONFIGS.pictureOnly],
] as const;

const EXTENSIONS: Record<string, string> = { 'image/jpeg': 'jpg', 'image/webp': 'webp', 'image/gif': 'gif' };
const FAILED = 'Nie udało się wygenerować obrazka.';

function pictureIn(reply: UnknownRecord) {
  const inline = listOf(reply.candidates)
    .flatMap((candidate) => listOf(readRecord(readRecord(candidate)?.content)?.parts))
    .map((part) => readRecord(readRecord(part)?.inlineData ?? readRecord(part)?.inline_data))
    .find((each) => textOf(each?.data) !== '');
  if (!inline) throw new Error('Model oddał odpowiedź bez obrazka.');
  const mime = textOf(inline.mimeType ?? inline.mime_type) || 'image/png';
  return { mime, buffer: Buffer.from(textOf(inline.data), 'base64') };
}

export async function runGenerateImage(jobs: Pick<AiJobs, 'postAiImage'>, order: ImageOrder, jobId: string) {
  const contents = [{ role: 'user', parts: [{ text: buildImagePrompt(order) }] }];
  let last: AiError = new Error(FAILED);
  for (const [model, generationConfig] of ATTEMPTS) {
    try {
      const reply = await jobs.postAiImage(jobId, model, { contents, generationConfig });
      // Na koncie lokalnym rysuje model gospodarza, nie ten z listy.
      return { model: textOf(reply.drawnBy) || model, ...pictureIn(reply) };
    } catch (error) {
      last = error as AiError;
      if (last.code === 'NO_KEY' || last.stop) break;
    }
  }
  throw last;
}

const extensionOf = ({ format }: ScreenPicture, mime: string) =>
  EXTENSIONS[format === 'received' ? mime : `image/${format}`] ?? 'png';

export function imageRoute(
  { uploads, places, devSync }: Frame,
  jobs: AiJobs,
  chargeStudioAi: ChargeStudioAi,
): RequestHandler {
  async function write(name: string, { bytes }: ScreenPicture): Promise<string> {
    const path = join(places.uploadsDir, name);
    await writeWhole(path, bytes);
    devSync.devSyncWrite(`public/uploads/${name}`, path);
    return `/uploads/${name}`;
  }

  async function draw(order: ImageOrder, jobId: string) {
    const { model, mime, buffer } = await runGenerateImage(jobs, order, jobId);
    if (buffer.length === 0) throw new Error('Model nie oddał obrazka.');
    const screen = await uploads.pictures.optimizeImageForScreen(buffer, 1920, 85);
    const small = await uploads.pictures.optimizeImageForScreen(buffer, 500, 80);
    const name = uploads.newName(`ai-pytanie.${extensionOf(screen, mime)}`);
    const filepath = await write(name, screen);
    await uploads
      .registerFileInIndex(await uploads.calculateFileHash(screen.bytes), name)
      .catch((error: Error) => console.warn('⚠️ Obrazek AI poza spisem plików:', error.message));
    const thumbnailpath = small.format === 'webp' ? await write(_getThumbnailPath(name), small) : '';
    return { ok: true, filepath, thumbnailpath, model };
  }

  return async (req, res) => {
    const sent = (field: string) => textOf(readRecord(req.body)?.[field]).trim();
    const order = {
      question: sent('question'),
      hint: sent('hint'),
      type: sent('type'),
      field: sent('field'),
    };
    if (!order.question && !order.hint)
      return refuse(res, 400, 'Wpisz treść pytania albo dopisek do obrazka.');
    await chargeStudioAi(req, res, {
      quote: quoteJob({ kind: 'image' }),
      run: (jobId) => draw(order, jobId),
      fallback: FAILED,
      waitsForRelease: true,
    });
  };
}
