import type { IncomingMessage } from 'node:http';
import { get } from 'node:https';

/** Odpowiedź, która psuje się także w trakcie czytania, gdy połączenie milczy za długo. */
export function getHttps(address: string, accept: Record<string, string>, silence: number) {
  const headers = { 'User-Agent': 'Tramvela-Quiz', ...accept };
  return new Promise<IncomingMessage>((done, failed) => {
    let reply: IncomingMessage | undefined;
    const call = get(address, { headers, timeout: silence }, (incoming) => {
      reply = incoming;
      done(incoming);
    });
    call.on('timeout', () => (reply ?? call).destroy(new Error('timeout')));
    call.on('error', failed);
  });
}
