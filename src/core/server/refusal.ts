import type { Request, RequestHandler, Response } from 'express';

/** Odmowa ze zdaniem dla gospodarza. */
export class Refusal extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

/** Trasa, która odpowiada tym, co zwróci `work`; każdy błąd poza odmową to 500. */
export const answering =
  (
    work: (req: Request, res: Response) => object | Promise<object>,
    explain = (error: Error) => error.message,
  ): RequestHandler =>
  async (req, res) => {
    try {
      res.json(await work(req, res));
    } catch (error) {
      res.status(error instanceof Refusal ? error.status : 500).json({ error: explain(error as Error) });
    }
  };
