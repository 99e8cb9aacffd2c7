import '../../ui/web/admin-key.ts';
import { NO_CONNECTION, requestJson } from '../../ui/web/requests.ts';

/** Odpowiedź serwera; odmowa staje się błędem z jego zdaniem. */
export const ask = <T = unknown>(method: string, address: string, body?: object): Promise<T> =>
  requestJson(address, { method, body }, 'błąd programu', NO_CONNECTION);

/** Dla próśb, o których niepowodzeniu mówi już pasek połączenia albo prośba o sparowanie. */
export const askQuietly = <T = unknown>(
  method: string,
  address: string,
  body?: object,
): Promise<T | undefined> =>
  ask<T>(method, address, body).catch((error: Error) => void console.warn(address, error.message));
