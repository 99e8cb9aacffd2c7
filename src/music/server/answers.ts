import type { Request, RequestHandler } from 'express';
import { readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { answering } from '../../core/server/refusal.ts';

export const SUCCESS = { success: true };

/** Listy zmieniają się w edytorze, więc przeglądarka nie może ich pamiętać. */
export const answer = (work: (req: Request) => object | Promise<object>): RequestHandler =>
  answering((req, res) => {
    res.set('Cache-Control', 'no-store, no-cache, must-revalidate');
    return work(req);
  });

export const bodyOf = (req: Request): UnknownRecord => readRecord(req.body) ?? {};

export const asked = (req: Request, key: string): string => textOf(req.query[key]).trim();

/** Strony wysyłają raz samą wartość, a raz zapis z nią w polu. */
export function bareOr(payload: unknown, key: string): unknown {
  const record = readRecord(payload);
  return record ? record[key] : payload;
}
