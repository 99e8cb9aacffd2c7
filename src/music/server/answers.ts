import type { Request, RequestHandler } from 'express';
import { readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';

/** Odmowa ze zdaniem dla gospodarza. */
export class Refusal extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

export const SUCCESS = { success: true };

/** Trasa, która odpowiada tym, co zwróci `work`; błąd dysku to 500 z jego treścią. */
export const answer =
  (work: (req: Request) => object | Promise<object>): RequestHandler =>
  async (req, res) => {
    res.set('Cache-Control', 'no-store, no-cache, must-revalidate');
    try {
      res.json(await work(req));
    } catch (error) {
      res.status(error instanceof Refusal ? error.status : 500).json({ error: (error as Error).message });
    }
  };

export const bodyOf = (req: Request): UnknownRecord => readRecord(req.body) ?? {};

export const asked = (req: Request, key: string): string => textOf(req.query[key]).trim();

/** Strony wysyłają raz samą wartość, a raz zapis z nią w polu. */
export function bareOr(payload: unknown, key: string): unknown {
  const record = readRecord(payload);
  return record ? record[key] : payload;
}
