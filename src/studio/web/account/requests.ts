import { post } from '../../../ui/web/requests.ts';

/** Bez `body` to odczyt. Błąd niesie zdanie serwera, `refused` albo `unreachable`. */
export async function requestAccount<T>(
  path: string,
  body: object | undefined,
  refused: string,
  unreachable = 'Nie udało się połączyć.',
): Promise<T> {
  const address = `/api/account/${path}`;
  const response = await (body ? post(address, body) : fetch(address, { cache: 'no-store' })).catch(() => {
    throw new Error(unreachable);
  });
  const reply = await response.json().catch(() => undefined);
  if (!response.ok || !reply) throw new Error(reply?.error || refused);
  return reply;
}
