import { clamp } from '../../../core/common/numbers.ts';
import { readNumber, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import type { AccountView } from '../../common/account.ts';
import type { AccountClient } from '../account/client.ts';
import { messageOf, type RequestOptions, type SiteReply, TIMEOUT } from '../json-request.ts';

export interface AiError extends Error {
  /** Żadnego AI nie ma: brak klucza albo logowania. */
  code?: 'NO_KEY';
  /** Zlecenie się skończyło, kolejne próby nic nie dadzą. */
  stop?: boolean;
  status?: number;
}

export type OpenedJob =
  | { ok: true; jobId: string; account: AccountView }
  | { ok: false; error: string; needLogin?: boolean; needTokens?: boolean; account: AccountView };

const SIGN_IN = 'Zaloguj konto Ovra, żeby użyć AI.';
const OLD_SITE = 'Strona nie ma jeszcze AI przez zlecenia. Zaktualizuj wtyczkę konta (1.9.55).';
export const NOT_OPENED = 'Nie udało się otworzyć zlecenia AI.';
const MIB = 1024 * 1024;

const aiError = (message: string, extra: Partial<AiError> = {}): AiError =>
  Object.assign(new Error(message), extra);

function aiFailure(reply: SiteReply, fallback: string): AiError {
  const { status } = reply;
  const told = messageOf(reply);
  if (status === 404) return aiError(OLD_SITE);
  if (status === 503) return aiError(told || 'Na stronie brakuje klucza AI.', { code: 'NO_KEY' });
  if (status === 410 || status === 429) {
    return aiError(told || 'Zlecenie AI wygasło. Spróbuj ponownie.', { stop: true });
  }
  return aiError(told || fallback, { status });
}

export type AiJobs = ReturnType<typeof createAiJobs>;

/** Zlecenie bierze tokeny od razu; gdy nic z niego nie wyjdzie, trzeba je zwolnić. */
export function createAiJobs(client: AccountClient) {
  function noteTokens(tokens: unknown): AccountView {
    const state = client.readState();
    if (typeof tokens === 'number' && Number.isFinite(tokens) && state.lastStatus) {
      client.writeState({ ...state, lastStatus: { ...state.lastStatus, tokens: Math.max(0, tokens) } });
    }
    return client.view();
  }

  async function openAiJob(cost: number): Promise<OpenedJob> {
    const refused = (error: string, need = {}) => ({
      ok: false as const,
      error,
      ...need,
      account: client.view(),
    });
    const token = client.readState().deviceToken;
    if (!token) return refused(SIGN_IN, { needLogin: true });
    const isCurrent = client.watch();
    const body = { tokens: clamp(Math.round(cost) || 1, 1, 30) };
    const reply = await client.ask('POST', '/api/quiz/ai/job', { token, body });
    if (!reply) return refused('Brak połączenia ze stroną. AI działa tylko z internetem.');
    const { status, data } = reply;
    const noted = () => noteTokens(isCurrent() ? data?.tokens : undefined);
    const jobId = textOf(data?.jobId);
    if (status === 200 && /^[0-9a-f]{32}$/.test(jobId)) return { ok: true, jobId, account: noted() };
    if (status === 401) return refused('Zaloguj konto ponownie.', { needLogin: true });
    if (status === 409 || data?.error === 'no_tokens') {
      return { ok: false, error: 'Za mało tokenów AI.', needTokens: true, account: noted() };
    }
    return refused(status === 404 ? OLD_SITE : messageOf(reply) || NOT_OPENED);
  }

  async function releaseAiJob(jobId: string, noResult: boolean) {
    const token = client.readState().deviceToken;
    const isCurrent = client.watch();
    const body = { jobId, noResult };
    const reply =
      token && jobId ? await client.ask('POST', '/api/quiz/ai/job/release', { token, body }) : undefined;
    if (reply?.status !== 200 || !reply.data) return { ok: false, refunded: 0, account: client.view() };
    const account = noteTokens(isCurrent() ? reply.data.tokens : undefined);
    return { ok: true, refunded: readNumber(reply.data.refunded) ?? 0, account };
  }

  async function work(path: string, options: RequestOptions, tooLate: string): Promise<SiteReply> {
    const token = client.readState().deviceToken;
    if (!token) throw aiError(SIGN_IN, { code: 'NO_KEY' });
    return client.requestJson('POST', path, { ...options, token }).catch(({ message }: Error) => {
      throw aiError(message === TIMEOUT ? tooLate : 'Brak połączenia ze stroną.');
    });
  }

  async function postAi(prompt: string, jobId: string): Promise<{ model: string; text: string }> {
    const options = { body: { prompt, json: true, jobId }, timeout: 150_000, maxBytes: 2 * MIB };
    const reply = await work('/api/quiz/ai', options, 'Model nie odpowiedział w czasie.');
    const text = textOf(reply.data?.answer).trim();
    if (reply.status !== 200 || !text) throw aiFailure(reply, 'Model nie odpowiedział.');
    return { model: textOf(reply.data?.model) || 'AI', text };
  }

  async function postAiImage(jobId: string, model: string, body: object): Promise<UnknownRecord> {
    const options = {
      body: { jobId, provider: 'gemini', model, body },
      timeout: 170_000,
      maxBytes: 40 * MIB,
    };
    const reply = await work('/api/quiz/ai/image', options, 'Generowanie obrazka przekroczyło czas.');
    if (reply.status !== 200 || !reply.data) throw aiFailure(reply, 'Model obrazków nie odpowiedział.');
    return reply.data;
  }

  return { openAiJob, releaseAiJob, postAi, postAiImage };
}
