import { randomUUID } from 'node:crypto';
import type { Request, RequestHandler } from 'express';

export interface SoundAliases {
  /** Adres tego samego dźwięku, który nic o nim nie mówi; ważny do restartu. Adres spoza serwera zostaje. */
  aliasOf(url: string): string;
  /** Prośba o dźwięk, który serwer sam komuś podał. */
  wasGiven(req: Request): boolean;
  /** Podstawia prawdziwy adres, więc stoi przed trasami, które grają. */
  resolve: RequestHandler;
}

/** W adresie nagrania stoi jego tytuł, a bywa i ścieżka z laptopa; telewizorowi bez klucza wystarczy dźwięk. */
export function createSoundAliases(): SoundAliases {
  const aliases = new Map<string, string>();
  const targets = new Map<string, string>();
  const given = new WeakSet<Request>();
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
      const target = targets.get(req.path);
      if (target) {
        req.url = target;
        given.add(req);
      }
      next();
    },
    wasGiven: (req) => given.has(req),
  };
}
