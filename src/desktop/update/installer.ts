/*
 * Downloads an installer into a `.part` file, reads it back to compare its SHA-256, and only then
 * moves it to its final name. Each address, redirects included, must pass the caller's check
 * before it is requested. Any failure removes the partial file and reaches the caller.
 */
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { dirname } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { putInPlace } from '../../core/server/storage/json-file.ts';
import { getHttps } from './https.ts';

const MAX_REDIRECTS = 3;

/**
 * A class of its own lets the caller tell a wrong sum from a network or disk error.
 */
export class WrongSum extends Error {}

export interface InstallerSource {
  url: string;
  sha256: string;
  isAllowedUrl(url: string): boolean;
}

/** Pod swoją nazwą staje dopiero plik, którego suma się zgadza. */
export async function downloadInstaller(
  { url, sha256, isAllowedUrl }: InstallerSource,
  filePath: string,
  onPercent: (percent: number) => void,
): Promise<void> {
  const part = `${filePath}.part`;
  try {
    await mkdir(dirname(filePath), { recursive: true });
    // Strumień otwiera plik z opóźnieniem, więc tworzyłby go nieraz już po sprzątaniu.
    await writeFile(part, '');
    const reply = await follow(url, isAllowedUrl);
    const length = Number(reply.headers['content-length']);
    let received = 0;
    reply.on('data', (chunk: Buffer) => {
      received += chunk.length;
      // Without a usable length there is no percent at all. It stops at 99 because the sum is
      // still unchecked: 150,000 of 300,000 bytes gives 50.
      if (length) onPercent(Math.min(99, Math.round((received / length) * 100)));
    });
    // `r+` needs an existing file and never creates one, so a late open cannot bring back a
    // `.part` that was already removed.
    await pipeline(reply, createWriteStream(part, { flags: 'r+' }));

    const sum = createHash('sha256');
    await pipeline(createReadStream(part), sum);
    if (sum.digest('hex') !== sha256.trim().toLowerCase()) throw new WrongSum();
    await putInPlace(part, filePath);
  } catch (error) {
    await rm(part, { force: true });
    throw error;
  }
}

async function follow(url: string, isAllowedUrl: (url: string) => boolean): Promise<IncomingMessage> {
  let address = url;
  for (let redirects = 0; ; redirects++) {
    if (!isAllowedUrl(address)) throw new Error('odrzucony adres');
    const reply = await getHttps(address, {}, 180_000);
    const { statusCode = 0, headers } = reply;
    if (statusCode === 200) return reply;
    reply.destroy();
    // Counting starts at 0, so three redirects are followed and a fourth throws, for example `HTTP
    // 302`.
    if (statusCode < 300 || statusCode > 399 || !headers.location || redirects === MAX_REDIRECTS) {
      throw new Error(`HTTP ${statusCode}`);
    }
    address = new URL(headers.location, address).href;
  }
}
