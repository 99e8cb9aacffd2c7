import { randomBytes } from 'node:crypto';
import type { RequestHandler } from 'express';

export interface MediaAliases {
  /** Adres tego samego pliku, który nic o nim nie mówi; ważny do restartu. Adres spoza serwera zostaje. */
  aliasOf(url: string): string;
  /** Podstawia prawdziwy adres, więc stoi przed trasami plików. Te poznają taką prośbę po `res.locals.isAlias`. */
  resolve: RequestHandler;
}

/** W nazwie pliku stoi tytuł albo odpowiedź, a w adresie bywa i ścieżka z laptopa. Gościom wystarczy treść. */
export function createMediaAliases(): MediaAliases {
  const aliases = new Map<string, string>();
  const targets = new Map<string, string>();
  return {
    aliasOf(url) {
      const known = aliases.get(url);
      if (known) return known;
      if (!/^\/(?!\/)/.test(url)) return url;
      const { pathname, search } = new URL(url, 'http://localhost');
      // Krótki, bo powtarza go każdy stan gry; po końcówce strona poznaje, czy to zdjęcie.
      const mark = randomBytes(6).toString('base64url');
      const alias = `/api/media/${mark}${/\.\w+$/.exec(pathname) ?? ''}`;
      aliases.set(url, alias);
      targets.set(alias, pathname + search);
      return alias;
    },
    resolve(req, res, next) {
      const target = targets.get(req.path);
      if (target) {
        req.url = target;
        res.locals.isAlias = true;
      }
      next();
    },
  };
}
