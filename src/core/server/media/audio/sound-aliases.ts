import { randomUUID } from 'node:crypto';
import type { RequestHandler } from 'express';

export interface SoundAliases {
  /** Adres tego samego dźwięku, który nic o nim nie mówi; ważny do restartu. Adres spoza serwera zostaje. */
  aliasOf(url: string): string;
  /** Podstawia prawdziwy adres, więc stoi przed trasami, które grają. */
  resolve: RequestHandler;
}

/** W adresie nagrania stoi jego tytuł, a bywa i ścieżka z laptopa; telewizorowi bez klucza wystarczy dźwięk. */
export function createSoundAliases(): SoundAliases {
  const aliases = new Map<string, string>();
  const targets = new Map<string, string>();
  return {
    aliasOf(url) {
      if (!/^\/(?!\/)/.test(url)) return url;
      const alias = aliases.get(url) ?? `/api/sound/${randomUUID()}`;
      const { pathname, search } = new URL(url, 'http://localhost');
      aliases.set(url, alias);
      targets.set(alias, pathname + search);
      return alias;
    },
    resolve(req, _res, next) {
      req.url = targets.get(req.path) ?? req.url;
      next();
    },
  };
}
