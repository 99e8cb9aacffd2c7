import type { AiRefusal } from '../../ui/common/ai-import.ts';
import { needsLogin, needsTokens } from '../../ui/web/editor/ai-parts.ts';
import { formOf, post } from '../../ui/web/requests.ts';
import { say, state } from './state.ts';

/** Brak logowania albo tokenów to nie awaria, więc nie świeci na czerwono. */
class TokensNeeded extends Error {}

export async function readJsonResponse<T>(response: Response): Promise<T & AiRefusal> {
  const body = await response.text();
  try {
    return JSON.parse(body) ?? {};
  } catch {
    throw new Error(
      response.status === 404 || body.trimStart().startsWith('<')
        ? 'Serwer nie ma jeszcze importu AI — zrestartuj Tramvela Quiz i odśwież tę stronę.'
        : 'Serwer oddał nieprawidłową odpowiedź.',
    );
  }
}

/** Udana odpowiedź; odmowa staje się błędem ze zdaniem serwera albo z `refused`. */
export async function accepted<T>(request: Response | Promise<Response>, refused: string): Promise<T> {
  const response = await request;
  const reply = await readJsonResponse<T & { tokens?: unknown }>(response);
  if (typeof reply.tokens === 'number' && !reply.needLogin) state.tokens = reply.tokens;
  if (needsLogin(response.status, reply) || needsTokens(response.status, reply)) {
    throw new TokensNeeded(reply.error || 'Potrzebne tokeny AI.');
  }
  if (!response.ok || reply.ok === false) throw new Error(reply.error || refused);
  return reply;
}

/** Zerwane połączenie mówi po angielsku, więc dostaje nasze zdanie. */
export const failureText = (error: unknown, fallback: string): string =>
  (!(error instanceof TypeError) && (error as Error).message) || fallback;

/** Obrazki rysują się obok siebie; strona jest wolna dopiero po ostatnim. */
let running = 0;

function setBusy(on: boolean, message: string, isError = false) {
  running += on ? 1 : -1;
  state.busy = running > 0;
  say(message, isError);
}

/** `work` oddaje tekst do wiersza stanu. Wynikiem jest tekst błędu, jeśli jakiś był. */
export async function whileBusy(
  message: string,
  fallback: string,
  work: () => Promise<string>,
): Promise<string | undefined> {
  setBusy(true, message);
  try {
    setBusy(false, await work());
    return undefined;
  } catch (error) {
    const text = failureText(error, fallback);
    setBusy(false, text, !(error instanceof TokensNeeded));
    return text;
  }
}

export const postImport = (fields: Record<string, string | File>): Promise<Response> =>
  post('/api/ai-import', formOf(fields));
