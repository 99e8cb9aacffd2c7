import express, { type RequestHandler } from 'express';
import type { OperatorRights } from './operator.ts';

/** Treść czyta się przed bramką zapisów, a 50 MB pustych nawiasów od gościa zatrzymałoby grę na kilkanaście sekund. */
export function jsonBody({ reqIsOperator }: OperatorRights): RequestHandler {
  const fromHost = express.json({ limit: '50mb' });
  const fromGuest = express.json({ limit: '100kb' });
  return (req, res, next) => {
    if (!req.is('json')) next();
    else if (reqIsOperator(req)) fromHost(req, res, next);
    else fromGuest(req, res, next);
  };
}
