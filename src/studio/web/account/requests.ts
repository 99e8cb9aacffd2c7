import { requestJson } from '../../../ui/web/requests.ts';

/** Bez `body` to odczyt. Błąd niesie zdanie serwera, `refused` albo `unreachable`. */
export const requestAccount = <T>(
  path: string,
  body: object | undefined,
  refused: string,
  unreachable = 'Nie udało się połączyć.',
): Promise<T> =>
  requestJson(`/api/account/${path}`, { method: body ? 'POST' : 'GET', body }, refused, unreachable);
