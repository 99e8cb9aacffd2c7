import '../../ui/web/admin-key.ts';
import { reach } from '../../ui/web/requests.ts';

/** Odpowiedź serwera; odmowa staje się błędem z jego zdaniem. */
export async function ask<T = unknown>(method: string, address: string, body?: object): Promise<T> {
  const response = await reach(address, { method, body });
  if (response.ok) return response.json();
  const refusal = await response.json().catch(() => undefined);
  throw new Error(refusal?.error || `HTTP ${response.status}`);
}

/** Dla próśb, o których niepowodzeniu mówi już pasek połączenia albo prośba o sparowanie. */
export const askQuietly = <T = unknown>(
  method: string,
  address: string,
  body?: object,
): Promise<T | undefined> =>
  ask<T>(method, address, body).catch((error: Error) => void console.warn(address, error.message));
