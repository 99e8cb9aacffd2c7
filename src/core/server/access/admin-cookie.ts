/*
 * Lets a browser that once came with operator rights keep panel access through a cookie. `offer`
 * gives the secret only to requests that already have the rights; `requireAdmin` later accepts
 * either the rights or the secret.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { Request, RequestHandler } from 'express';
import type { OperatorRights } from './operator.ts';

export const PANEL_PAGES = ['/admin.html', '/admin-pwa.html'];

export interface AdminCookie {
  hasAdminCookie(req: Request): boolean;
  /** Daje ciasteczko gospodarzowi, gościowi nic; żądanie idzie dalej. */
  offer: RequestHandler;
  requireAdmin: RequestHandler;
}

function cookieVal(req: Request, name: string): string {
  // Cuts at the first equals sign only, so `a=b=c` gives the name `a` and the value `b=c`.
  const pairs = (req.headers.cookie ?? '').split(';').map((pair) => pair.split(/=(.*)/s));
  const value = pairs.find(([key]) => key?.trim() === name)?.[1]?.trim() ?? '';
  // A broken percent sequence makes decodeURIComponent throw; the raw text is compared instead.
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}

function secretsEqual(given: string, secret: string): boolean {
  // timingSafeEqual throws on buffers of unequal length, so the lengths are compared first.
  const [a, b] = [Buffer.from(given), Buffer.from(secret)];
  return a.length === b.length && timingSafeEqual(a, b);
}

/** Zwykły link nie niesie klucza gospodarza, niesie za to ciasteczko. Ważne do restartu serwera. */
export function createAdminCookie(rights: OperatorRights, name: string, maxAge?: number): AdminCookie {
  const secret = randomBytes(24).toString('hex');
  const hasAdminCookie = (req: Request) =>
    rights.reqIsOperator(req) || secretsEqual(cookieVal(req, name), secret);
  return {
    hasAdminCookie,
    offer(req, res, next) {
      if (rights.reqIsOperator(req)) res.cookie(name, secret, { httpOnly: true, sameSite: 'lax', maxAge });
      next();
    },
    requireAdmin(req, res, next) {
      if (hasAdminCookie(req)) next();
      else res.status(403).json({ ok: false, error: 'Ta funkcja jest tylko w panelu admina.' });
    },
  };
}
