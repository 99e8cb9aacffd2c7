import { randomBytes } from 'node:crypto';
import { readInteger, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import type { RequestJson, RequestOptions, SiteReply } from '../json-request.ts';
import { createLocalAccounts, DAILY_TOKENS, type LocalAccount } from './local-accounts.ts';
import { type ModelService, refusal } from './model-service.ts';

interface Job {
  email: string;
  cost: number;
  openedAt: number;
  attemptsLeft: number;
}

type Handler = (
  account: LocalAccount,
  body: UnknownRecord,
  limits: RequestOptions,
) => SiteReply | Promise<SiteReply>;

const PICTURE_ATTEMPTS = 4;
const JOB_MS = 30 * 60_000;
const SHORTEST_PASSWORD = 8;

const fine = (data: UnknownRecord): SiteReply => ({ status: 200, data });
const expired = (): SiteReply => ({ status: 410, data: {} });

/** Staje w miejscu strony konta, gdy żadnej nie podano. Pytań nie układa: oddaje je modelowi gospodarza. */
export function createLocalSite(folder: string, models: ModelService): RequestJson {
  const accounts = createLocalAccounts(folder);
  const jobs = new Map<string, Job>();

  async function login(body: UnknownRecord): Promise<SiteReply> {
    const email = textOf(body.email).toLowerCase();
    const password = textOf(body.password);
    if (!/^[^\s@]+@[^\s@]+$/.test(email)) return refusal(400, 'Wpisz poprawny e-mail.');
    if (!accounts.named(email) && password.length < SHORTEST_PASSWORD) {
      return refusal(400, `Hasło nowego konta musi mieć co najmniej ${SHORTEST_PASSWORD} znaków.`);
    }
    const signedIn = await accounts.signIn(email, password);
    if (!signedIn) return { status: 401, data: {} };
    const { account, deviceToken, created } = signedIn;
    return fine({ email, tokens: account.tokens, deviceToken, accountCreated: created });
  }

  function jobOf({ email }: LocalAccount, jobId: unknown): Job | undefined {
    const job = jobs.get(textOf(jobId));
    return job?.email === email ? job : undefined;
  }

  function spend(job: Job | undefined, attempts: number): boolean {
    if (!job || job.attemptsLeft < attempts) return false;
    job.attemptsLeft -= attempts;
    return true;
  }

  const handlers: Record<string, Handler> = {
    '/api/quiz/status': ({ email, tokens }) => fine({ email, tokens }),
    '/api/quiz/logout'(account) {
      accounts.save({ ...account, device: '' });
      return fine({});
    },
    '/api/quiz/account/delete'(account, { confirm }) {
      if (textOf(confirm).toLowerCase() !== account.email)
        return refusal(400, 'To nie jest e-mail tego konta.');
      accounts.remove(account);
      return fine({ deleted: true });
    },
    '/api/quiz/ai/job'(account, body) {
      const cost = Math.max(1, readInteger(body.tokens) ?? 1);
      if (cost > account.tokens) return { status: 409, data: { error: 'no_tokens', tokens: account.tokens } };
      for (const [id, { openedAt }] of jobs) if (Date.now() - openedAt > JOB_MS) jobs.delete(id);
      const jobId = randomBytes(16).toString('hex');
      const { tokens } = accounts.save({ ...account, tokens: account.tokens - cost });
      jobs.set(jobId, { email: account.email, cost, openedAt: Date.now(), attemptsLeft: PICTURE_ATTEMPTS });
      return fine({ jobId, tokens });
    },
    '/api/quiz/ai/job/release'(account, { jobId }) {
      const job = jobOf(account, jobId);
      if (!job) return expired();
      jobs.delete(textOf(jobId));
      const { tokens } = accounts.save({
        ...account,
        tokens: Math.min(DAILY_TOKENS, account.tokens + job.cost),
      });
      return fine({ refunded: job.cost, tokens });
    },
    '/api/quiz/ai': (account, { jobId, prompt }, limits) =>
      spend(jobOf(account, jobId), PICTURE_ATTEMPTS) ? models.write(textOf(prompt), limits) : expired(),
    '/api/quiz/ai/image': (account, { jobId, body }, limits) =>
      spend(jobOf(account, jobId), 1) ? models.draw(body, limits) : expired(),
  };

  return async (_method, address, { body, token, ...limits } = {}) => {
    const path = address.replace(/\?.*/, '');
    const sent = readRecord(body) ?? {};
    if (path === '/api/quiz/login') return login(sent);
    const handler = handlers[path];
    if (!handler) return refusal(501, 'Konto na tym komputerze nie ma poczty ani logowania Google.');
    const account = accounts.holding(token);
    return account ? handler(account, sent, limits) : { status: 401, data: {} };
  };
}
