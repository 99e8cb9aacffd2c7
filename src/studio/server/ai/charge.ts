/*
 * Wraps paid AI work in one sequence: check the operator and the quote, open a job for its cost,
 * run the work with the job id, and answer. Failed work releases the job. Handlers supply only the
 * quote and the work.
 */
import type { Request, Response } from 'express';
import type { OperatorRights } from '../../../core/server/access/operator.ts';
import type { Quote } from '../../common/quote.ts';
import { type AiError, type AiJobs, NOT_OPENED } from './jobs.ts';

export const refuse = (res: Response, status: number, error: string, more: object = {}): void =>
  void res.status(status).json({ ok: false, error, ...more });

export interface PaidWork {
  quote: Quote;
  run(jobId: string): Promise<object>;
  /** Gdy błąd nie ma własnego zdania. */
  fallback: string;
  waitsForRelease?: boolean;
}

export type ChargeStudioAi = (req: Request, res: Response, work: PaidWork) => Promise<void>;

/** Płaci, robi i odpowiada; za pracę bez wyniku tokeny wracają. */
export function createCharging(jobs: AiJobs, rights: OperatorRights): ChargeStudioAi {
  const logged = (error: Error) => void console.warn('⚠️ Zlecenie AI:', error.message);

  return async function chargeStudioAi(req, res, { quote, run, fallback, waitsForRelease }) {
    if (rights.rejectIfNotOperator(req, res)) return;
    const { cost } = quote;
    if (!quote.ok) return refuse(res, 400, quote.error || 'Za duży materiał na jeden prompt.');
    // A rejection is logged and becomes undefined, so it ends in the NOT_OPENED answer below.
    const job = await jobs.openAiJob(cost).catch(logged);
    if (!job) return refuse(res, 400, NOT_OPENED);
    const { tokens } = job.account;
    if (!job.ok) {
      const { needLogin = false, needTokens = false } = job;
      // Login comes first: if both flags were set, the answer would be 401, not 402.
      const status = needLogin ? 401 : needTokens ? 402 : 400;
      return refuse(res, status, job.error, { needLogin, needTokens, tokens, cost });
    }
    try {
      // The balance and cost come last, so fields of the same name in the result cannot replace
      // them.
      res.json({ ...(await run(job.jobId)), tokens, tokenCost: cost });
    } catch (error) {
      // The release starts before the refusal is sent, but only waitsForRelease delays the answer
      // until it settles. Its own failure is logged and does not hide the original error.
      const released = jobs.releaseAiJob(job.jobId, true).catch(logged);
      if (waitsForRelease) await released;
      const { code, message } = error as AiError;
      refuse(res, code === 'NO_KEY' ? 503 : 400, message || fallback);
    }
  };
}
