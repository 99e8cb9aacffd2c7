import type { NextFunction, Request, Response } from 'express';

const REFUSALS: Readonly<Record<number, string>> = {
  404: 'Nie ma takiej strony ani pliku',
  413: 'Za dużo danych naraz',
};

const MISSING_PAGE = `<!doctype html>
<html lang="pl">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Nie ma takiej strony</title>
<body style="margin: 20vh 1.5rem; background: #120d22; color: #fff7e8; font: 1.125rem/1.5 sans-serif; text-align: center">
<h1 style="font-size: 1.75rem">Nie ma takiej strony</h1>
<p>Sprawdź adres albo wejdź prosto do&nbsp;gry.</p>
<a href="/gra" style="display: inline-block; margin-top: 1rem; padding: 1rem 2rem; border-radius: 0.875rem; background: #ffc53d; color: #1d1730; font-weight: 700; text-decoration: none">Otwórz grę</a>
`;

/** Gość, który pomylił się w adresie; skrypty i obrazki dostają zwykłą odmowę. */
export function answerMissing(req: Request, res: Response, next: NextFunction): void {
  if (req.method === 'GET' && req.accepts(['json', 'html']) === 'html') res.status(404).send(MISSING_PAGE);
  else next();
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
