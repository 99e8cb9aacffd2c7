import type { NextFunction, Request, Response } from 'express';

const OWN_FRAMES = "frame-ancestors 'self'";

/** W niewidocznej ramce na obcej stronie gospodarz klikałby swój panel, nie wiedząc o tym. */
export function onlyOwnFrames(_req: Request, res: Response, next: NextFunction): void {
  res.set('Content-Security-Policy', OWN_FRAMES);
  next();
}

/** Dla plików od ludzi: strona albo SVG z cudzego pakietu nie uruchomi skryptu z prawami gospodarza. */
export function sandbox(res: Response): void {
  res.set('Content-Security-Policy', `sandbox; ${OWN_FRAMES}`);
}
