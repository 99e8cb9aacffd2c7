import { createReadStream, type ReadStream } from 'node:fs';
import { join } from 'node:path';
import type { Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { ZipFile } from 'yazl';
import { readList, readRecord } from '../../../common/read.ts';
import { withoutQuery } from '../../../common/upload-names.ts';
import { regularFile } from '../regular-file.ts';
import { isSafeName } from './package-names.ts';

const QUESTION_FILES = [
  ...['media', 'image', 'imageSmall', 'audio', 'imageA', 'imageB'],
  ...['imageSmallA', 'imageSmallB', 'mediaSmall', 'bgMusic'],
];

const questionsOf = (payload: unknown) => readList(payload) ?? readList(readRecord(payload)?.questions);

/** Pliki z uploads, które quiz wymienia; każdy raz, w kolejności z quizu. */
export function extractFilePathsFromPayload(payload: unknown): string[] {
  const questions = questionsOf(payload);
  if (!questions) throw new Error('Pytania quizu nie są listą');
  const addresses: unknown[] = [];
  for (const question of questions.map(readRecord)) {
    if (!question) continue;
    addresses.push(...QUESTION_FILES.map((field) => question[field]));
    addresses.push(...(readList(question.photos) ?? []).map((photo) => readRecord(photo)?.url));
    addresses.push(...(readList(question.answerImages) ?? []));
  }
  const quiz = readRecord(payload);
  const welcome = readRecord(quiz?.welcome);
  addresses.push(readRecord(quiz?.thanksScreen)?.image);
  addresses.push(welcome?.logoUrl, welcome?.backgroundUrl, welcome?.introMusicUrl);
  return [...new Set(addresses.flatMap((address) => uploadName(address) ?? []))];
}

/** Plik prosto z uploads: pełny adres, ścieżka albo sama nazwa, bo każdą z nich quiz odtworzy. */
function uploadName(address: unknown): string | undefined {
  if (typeof address !== 'string') return undefined;
  const name = /^(?:(?:.*\/)?uploads\/)?([^/]+)$/.exec(withoutQuery(address.trim()))?.[1];
  return name && isSafeName(name) ? name : undefined;
}

export function packageFileName(payload: unknown): string {
  const title = readRecord(questionsOf(payload)?.[0])?.question;
  const name = typeof title === 'string' ? title.slice(0, 30).replace(/[^\w-]/g, '_') : '';
  return `${name || 'quiz'}-pakiet.zip`;
}

/** Pakiet powstaje w trakcie wysyłania; w pamięci jest naraz tylko kawałek jednego pliku. */
export async function sendPackage(
  payload: unknown,
  files: readonly string[],
  uploadsDir: string,
  out: Writable,
) {
  const zip = new ZipFile();
  let reading: ReadStream | undefined;
  zip.on('error', (error: Error) => out.destroy(error));
  zip.addBuffer(Buffer.from(JSON.stringify(payload, null, 2)), 'quiz.json');
  for (const name of files) {
    const path = await regularFile(join(uploadsDir, name));
    if (!path) continue;
    zip.addReadStreamLazy(`uploads/${name}`, (hand) => {
      reading = createReadStream(path).on('error', (error) => zip.emit('error', error));
      hand(null, reading);
    });
  }
  zip.end();
  try {
    await pipeline(zip.outputStream, out);
  } finally {
    reading?.destroy();
  }
}
