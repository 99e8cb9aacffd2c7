/*
 * Makes the HTTP requests to the relay, for JSON, for one-way messages and for downloads. Each
 * goes through `send`, which resolves as soon as the headers arrive, so whoever calls it must
 * read, drain or destroy the body. `fetchJson` reads the body up to a size limit, `tellRelay`
 * drops it, and `openDownload` hands the open stream to its caller after following redirects.
 */
import { type IncomingMessage, request as overHttp } from 'node:http';
import { request as overHttps } from 'node:https';

export interface RelayRequest {
  /** Tyle wolno czekać na następny bajt; długi film może płynąć dowolnie długo. */
  idleMs: number;
  signal?: AbortSignal;
  headers?: Record<string, string>;
}

const MOST_REDIRECTS = 5;
const MOST_JSON_BYTES = 50 * 2 ** 20;

export class TooLargeError extends Error {
  constructor() {
    super('Za duża odpowiedź');
  }
}

/**
 * All trailing slashes go, so a path starting with a slash can be appended; anything but a string
 * gives an empty address.
 */
export const relayBase = (address: unknown): string =>
  typeof address === 'string' ? address.trim().replace(/\/+$/, '') : '';

function send(address: string, { idleMs, signal, headers }: RelayRequest, body?: string) {
  return new Promise<IncomingMessage>((done, failed) => {
    const open = /^https/i.test(address) ? overHttps : overHttp;
    // Remembers whether the headers have come, because the timeout has to break a different object
    // before and after that moment.
    let reply: IncomingMessage | undefined;
    const request = open(address, { method: body ? 'POST' : 'GET', headers, signal, timeout: idleMs });
    request.on('response', (response) => {
      reply = response;
      done(response);
    });
    // Node only reports the idle timeout and leaves the connection open. Before the headers,
    // destroying the request rejects the promise; afterwards the promise is already settled, so
    // the error has to reach whoever is reading the reply.
    request.on('timeout', () => (reply ?? request).destroy(new Error('timeout')));
    request.on('error', failed).end(body);
  });
}

function refuse(reply: IncomingMessage): never {
  // The unread body would otherwise keep the connection busy.
  reply.destroy();
  throw new Error(`HTTP ${reply.statusCode}`);
}

/** Treść odpowiedzi, przerwana, gdy urośnie ponad `most` bajtów. */
export async function* atMost(reply: IncomingMessage, most: number): AsyncGenerator<Buffer> {
  let size = 0;
  for await (const chunk of reply) {
    size += chunk.length;
    // Checked before `yield`, so the chunk that crosses the limit is never passed on; a body of
    // exactly `most` bytes still goes through.
    if (size > most) throw new TooLargeError();
    yield chunk;
  }
}

export async function wholeBody(reply: IncomingMessage, most: number): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of atMost(reply, most)) chunks.push(chunk);
  return Buffer.concat(chunks);
}

export async function fetchJson(address: string, request: RelayRequest): Promise<unknown> {
  const reply = await send(address, {
    ...request,
    headers: { Accept: 'application/json', ...request.headers },
  });
  // Redirects are refused here too; only `openDownload` follows them.
  if ((reply.statusCode ?? 0) >= 300) refuse(reply);
  // Decoded only once whole, since a multi-byte character may be split between two chunks.
  const text = String(await wholeBody(reply, MOST_JSON_BYTES));
  try {
    return JSON.parse(text);
  } catch {
    // Komunikat `JSON.parse` cytuje odpowiedź, a w niej bywa klucz.
    throw new Error('Odpowiedź nie jest w formacie JSON');
  }
}

/** Wiadomość bez odpowiedzi. Sala bez internetu to nic dziwnego, więc strata trafia tylko do `lost`. */
export async function tellRelay(
  address: string,
  message: object,
  mostMs: number,
  lost: (error: Error) => void,
) {
  const headers = { 'Content-Type': 'application/json' };
  // `idleMs` limits silence alone, so the signal also caps the total time at `mostMs`.
  const request = { idleMs: mostMs, signal: AbortSignal.timeout(mostMs), headers };
  await send(address, request, JSON.stringify(message)).then((reply) => void reply.resume(), lost);
}

/** Odpowiedź 200 spod adresu albo z miejsca, do którego on odsyła. */
export async function openDownload(address: string, request: RelayRequest): Promise<IncomingMessage> {
  let current = address;
  // The count starts at 0 and includes 5, which allows six requests: the first address and five
  // redirects.
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    const reply = await send(current, request);
    const { statusCode = 0, headers } = reply;
    if (statusCode === 200) return reply;
    if (statusCode < 300 || statusCode > 399 || !headers.location) refuse(reply);
    reply.destroy();
    // `location` may be relative, so it is resolved against the address that sent it, not the
    // first one.
    current = new URL(headers.location, current).href;
  }
  throw new Error('Za dużo przekierowań');
}
