import type { Request, Response } from 'express';
import { pack } from './packed-files.ts';

/** Dla długich list, po które sięga każdy telefon na sali. */
export async function sendPackedJson(req: Request, res: Response, value: object): Promise<void> {
  const text = JSON.stringify(value);
  res.set('Cache-Control', 'no-store').vary('Accept-Encoding').type('json');
  if (req.acceptsEncodings('gzip')) res.set('Content-Encoding', 'gzip').send(await pack(text));
  else res.send(text);
}
