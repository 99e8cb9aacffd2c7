/** Pytania stron do serwera; odmowa też jest odpowiedzią, bo niesie zdanie dla gospodarza. */

export const getJson = async <T>(address: string): Promise<T> =>
  (await fetch(address, { cache: 'no-store' })).json();

export const post = (address: string, body?: object): Promise<Response> =>
  fetch(address, {
    method: 'POST',
    ...(body && { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) }),
  });

/** Pola i pliki, które idą do serwera razem. */
export function formOf(fields: Readonly<Record<string, string | File>>): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  return form;
}

export const postJson = async <T>(address: string, body?: object): Promise<T> =>
  (await post(address, body)).json();

/** Dla stron, które pokazują błąd: odmowa rzuca zdanie serwera, a bez niego `trouble`. */
export async function requestJson<T>(
  address: string,
  { method, body }: { method?: string; body?: unknown } = {},
  trouble = 'Błąd połączenia',
): Promise<T> {
  const sent = body !== undefined && {
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  };
  const response = await fetch(address, { method, cache: 'no-store', ...sent }).catch(() => {
    throw new Error('Brak połączenia z programem');
  });
  const reply = await response.json().catch(() => undefined);
  if (!response.ok || reply === undefined) throw new Error(reply?.error || trouble);
  return reply;
}

/** Polecenie, którego odpowiedź ma `ok`; odmowa staje się błędem ze zdaniem serwera albo z `fallback`. */
export async function postChecked<T>(
  address: string,
  body: object | undefined,
  fallback: string,
): Promise<T> {
  const reply = await requestJson<T & { ok?: boolean; error?: string }>(
    address,
    { method: 'POST', body },
    fallback,
  );
  if (reply.ok !== true) throw new Error(reply.error || fallback);
  return reply;
}

/** Niepowodzenie kończy się jednym okienkiem. */
export const alertOnFailure = (prefix: string, work: () => Promise<unknown>): Promise<unknown> =>
  work().catch(({ message }: Error) => alert(prefix + message));
