import type { NextFunction, Request, RequestHandler, Response } from 'express';
import type { Places } from '../storage/places.ts';

const REFUSALS: Readonly<Record<number, string>> = {
  404: 'Nie ma takiej strony ani pliku',
  413: 'Za dużo danych naraz',
};

/** Gość, który pomylił się w adresie; skrypty i obrazki dostają zwykłą odmowę. */
export function answerMissing({ pagesDir }: Places): RequestHandler {
  return (req, res, next) => {
    if (req.method !== 'GET' || req.accepts(['json', 'html']) !== 'html') return next();
    res.status(404).sendFile('brak-strony.html', { root: pagesDir }, (error) => error && next(error));
  };
}

/**
 * Koniec łańcucha tras. Express sam odesłałby każdemu gościowi stos wywołań ze ścieżkami z laptopa,
 * a do logu wpisał kawałek zepsutej treści, w której bywa hasło.
 */
export function answerErrors(error: unknown, req: Request, res: Response, next: NextFunction): void {
  if (res.headersSent) {
    next(error);
    return;
  }
  const { status = 500 } = (error ?? {}) as { status?: number };
  if (status >= 400 && status < 500) {
    res.status(status).json({ error: REFUSALS[status] ?? 'Nieprawidłowe żądanie' });
    return;
  }
  console.error('❌ Błąd obsługi żądania:', req.method, req.path, error);
  res.status(500).json({ error: 'Błąd programu. Spróbuj jeszcze raz.' });
}
