/*
 * Brings request paths to one spelling, then lets a changing request through only for an operator
 * or on a route open to guests. The gate judges the path as it finds it, so normalisePath has to
 * run first. Refused requests are logged and answered with 403.
 */
import type { NextFunction, Request, Response } from 'express';
import { type OperatorRights, PAIRING_NEEDED } from './operator.ts';
import type { PairingLog } from './pairing-log.ts';

declare global {
  namespace Express {
    interface Request {
      /** Ustawiane przez bramkę zapisów, gdy prosi gospodarz. */
      tramvelaOperator?: boolean;
    }
  }
}

/**
 * Compared with a lowercased path without trailing slashes, so entries must be written that way.
 */
const GUEST_WRITE_ROUTES = ['/api/guest-photos/upload', '/api/party-hits/vote'];
const isWriteRoute = (path: string) =>
  path.startsWith('/api/') || path === '/upload' || path === '/import-url';
const READING = new Set(['GET', 'HEAD', 'OPTIONS']);

/**
 * Jeden zapis tej samej ścieżki: bramka i trasy muszą oceniać to samo,
 * inaczej `//upload` albo `/%75pload` ominęłoby bramkę.
 */
export function normalisePath(req: Request, _res: Response, next: NextFunction): void {
  const query = req.url.indexOf('?');
  // Only letters, digits and _ . ~ - are decoded: %7E becomes ~, while %2F stays, since a decoded
  // slash would change the path's segments.
  const path = req.path
    .replace(/%([2-7][0-9a-f])/gi, (code, hex: string) => {
      const sign = String.fromCharCode(Number.parseInt(hex, 16));
      return /[\w.~-]/.test(sign) ? sign : code;
    })
    .replace(/\/{2,}/g, '/');
  req.url = path + (query < 0 ? '' : req.url.slice(query));
  next();
}

export function createWriteGate(rights: OperatorRights, log: PairingLog) {
  return function writeGate(req: Request, res: Response, next: NextFunction): void {
    // Express routes by default ignore case and a trailing slash, so /API/Upload/ is judged as
    // /api/upload. The captured character keeps a bare / intact.
    const path = req.path.toLowerCase().replace(/(.)\/+$/, '$1');
    const changes = !READING.has(req.method) && isWriteRoute(path);
    if (changes) req.tramvelaOperator = rights.reqIsOperator(req);
    if (!changes || req.tramvelaOperator || GUEST_WRITE_ROUTES.includes(path)) {
      next();
      return;
    }
    log.logPairingRejectHttp(req);
    res.status(403).json(PAIRING_NEEDED);
  };
}
