import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Request, RequestHandler, Response } from 'express';
import multer from 'multer';
import { listOf, readRecord, textOf } from '../../../core/common/read.ts';
import {
  type Conversation,
  flatPrompt,
  type ImportMode,
  readConversation,
} from '../../common/conversation.ts';
import { quoteJob, withWantedCount } from '../../common/quote.ts';
import { finishImport } from '../../common/reply.ts';
import { type ChargeStudioAi, type PaidWork, refuse } from './charge.ts';
import { joinedSource } from './extract.ts';
import type { AiJobs } from './jobs.ts';

const MOST_BYTES = 12 * 1024 * 1024;
const HISTORY_TURNS = 12;

const INSTRUCTIONS: Record<ImportMode, string> = {
  quiz: 'QUIZ_LLM_INSTRUKCJA.md',
  party: 'party-quiz/PARTY_QUIZ_LLM_INSTRUKCJA.md',
  familiada: 'familiada/FAMILIADA_LLM_INSTRUKCJA.md',
  milionerzy: 'milionerzy/MILIONERZY_STUDIO_AI.md',
};

/** Formularz niesie listy jako tekst, JSON jako listy. */
function listFrom(sent: unknown): readonly unknown[] {
  try {
    return listOf(typeof sent === 'string' ? JSON.parse(sent) : sent);
  } catch {
    return [];
  }
}

export function importRoute(publicDir: string, jobs: AiJobs, chargeStudioAi: ChargeStudioAi): RequestHandler {
  const form = multer({ limits: { fileSize: MOST_BYTES, fieldSize: MOST_BYTES, files: 1 } }).single('file');
  const received = (req: Request, res: Response) => new Promise<unknown>((done) => form(req, res, done));

  function instructionFor(mode: ImportMode): Promise<string> {
    const path = join(publicDir, INSTRUCTIONS[mode]);
    return readFile(path, 'utf8').catch((cause) => {
      throw new Error(`Brak pliku instrukcji LLM: ${path}`, { cause });
    });
  }

  const runImport = async (instruction: string, conversation: Conversation, jobId: string) =>
    finishImport(await jobs.postAi(flatPrompt(instruction, conversation), jobId), conversation);

  /** Wszystko, co może się nie udać za darmo, dzieje się tutaj. */
  async function prepare({ body, file }: Request): Promise<PaidWork> {
    const sent = readRecord(body) ?? {};
    const fileName = textOf(sent.fileName);
    const upload = file && { bytes: file.buffer, name: file.originalname || fileName || 'plik' };
    const sourceText = await joinedSource(textOf(sent.sourceText), upload);
    const review = ['1', 'true', true].includes(sent.review as string);
    const history = listFrom(sent.history).slice(-HISTORY_TURNS);
    const currentQuestions = listFrom(sent.currentQuestions);
    const conversation = readConversation({
      mode: sent.mode,
      sourceText,
      fileName,
      history,
      currentQuestions,
      review,
    });
    const instruction = await instructionFor(conversation.mode);
    const quote = quoteJob({
      kind: review ? 'test' : 'prompt',
      sourceText,
      history,
      // Pierwsze polecenie układa nowy zestaw, więc otwarty nie idzie do modelu.
      questions: review || history.length > 0 ? currentQuestions : [],
    });
    return {
      quote: conversation.mode === 'milionerzy' && !review ? withWantedCount(quote, sent.genCount) : quote,
      run: async (jobId) => ({
        ...(await runImport(instruction, conversation, jobId)),
        extractedText: sourceText,
      }),
      fallback: 'Nie udało się złożyć pytań.',
    };
  }

  return async (req, res) => {
    const trouble = await received(req, res);
    if (trouble instanceof multer.MulterError && trouble.code === 'LIMIT_FILE_SIZE') {
      return refuse(res, 413, 'Plik jest większy niż 12 MB. Zapisz sam tekst albo podziel dokument.');
    }
    if (trouble) return refuse(res, 400, 'Nie udało się odczytać pliku.');
    const work = await prepare(req).catch(({ message }: Error) =>
      refuse(res, 400, message || 'Nie udało się odczytać pliku.'),
    );
    if (work) await chargeStudioAi(req, res, work);
  };
}
