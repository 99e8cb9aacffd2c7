import '../../ui/web/admin-key.ts';

/** Odpowiedź serwera; odmowa staje się błędem z jego zdaniem. */
export async function ask<T = unknown>(method: string, address: string, body?: object): Promise<T> {
  const sent =
    body instanceof FormData
      ? { body }
      : body && { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) };
  const response = await fetch(address, { method, cache: 'no-store', ...sent }).catch((cause) => {
    throw new Error('brak połączenia z programem na laptopie', { cause });
  });
  if (response.ok) return response.json();
  const refusal = await response.json().catch(() => undefined);
  throw new Error(refusal?.error || `HTTP ${response.status}`);
}

/** `false`, gdy się nie udało; gospodarz wie już dlaczego. */
export async function orAlert(prefix: string, work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work();
    return true;
  } catch (error) {
    alert(prefix + (error as Error).message);
    return false;
  }
}

/** Dla próśb, o których niepowodzeniu mówi już pasek połączenia albo prośba o sparowanie. */
export const askQuietly = <T = unknown>(
  method: string,
  address: string,
  body?: object,
): Promise<T | undefined> =>
  ask<T>(method, address, body).catch((error: Error) => void console.warn(address, error.message));
