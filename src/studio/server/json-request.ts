import { request as httpRequest } from 'node:http';
import { request as httpsRequest } from 'node:https';
import { parseRecord } from '../../core/common/json.ts';
import type { UnknownRecord } from '../../core/common/read.ts';

export interface RequestOptions {
  body?: object;
  token?: string;
  /** Najdłuższa cisza w połączeniu. */
  timeout?: number;
  maxBytes?: number;
}

export interface SiteReply {
  status: number;
  /** `null`, gdy odpowiedź nie jest obiektem JSON. */
  data: UnknownRecord | undefined;
}

/** Jedyna droga do strony konta albo do tego, co ją zastępuje. Odrzuca tylko wtedy, gdy odpowiedzi nie ma. */
export type RequestJson = (method: string, path: string, options?: RequestOptions) => Promise<SiteReply>;

export const TIMEOUT = 'timeout';
export const TOO_LARGE = 'za duża odpowiedź';

export function jsonRequest(
  method: string,
  address: string,
  { body, token, timeout = 15_000, maxBytes = 256 * 1024 }: RequestOptions = {},
): Promise<SiteReply> {
  const sent = body && Buffer.from(JSON.stringify(body));
  const headers = {
    Accept: 'application/json',
    'User-Agent': 'Tramvela-Quiz',
    'Cache-Control': 'no-cache',
    ...(sent && { 'Content-Type': 'application/json', 'Content-Length': sent.length }),
    ...(token && { Authorization: `Bearer ${token}` }),
  };
  return new Promise((done, failed) => {
    const giveUp = (reason: string) => {
      failed(new Error(reason));
      call.destroy();
    };
    const request = address.startsWith('https:') ? httpsRequest : httpRequest;
    const call = request(address, { method, headers, timeout }, (reply) => {
      const chunks: Buffer[] = [];
      let length = 0;
      reply.on('data', (chunk: Buffer) => {
        length += chunk.length;
        if (length > maxBytes) giveUp(TOO_LARGE);
        else chunks.push(chunk);
      });
      reply.on('error', failed);
      reply.on('end', () =>
        done({ status: reply.statusCode ?? 0, data: parseRecord(Buffer.concat(chunks).toString('utf8')) }),
      );
    });
    call.on('timeout', () => giveUp(TIMEOUT));
    call.on('error', failed);
    call.end(sent);
  });
}

export const messageOf = ({ data }: SiteReply): string =>
  typeof data?.message === 'string' ? data.message.trim() : '';
