/*
 * Downloads a file over http or https into memory, within limits on size, silence and total time.
 * The address, status and declared length are checked before the body is read, so a hopeless
 * download ends early. Failures with a known code are rethrown as a sentence for the user, with
 * the original error as the cause.
 */
import { get as getHttp, type IncomingMessage } from 'node:http';
import { get as getHttps } from 'node:https';
import { intoMemory, type ReceivedFile, tooManyBytes } from './into-memory.ts';

const LIMITS = { bytes: 100 * 1024 ** 2, silenceMs: 30_000, totalMs: 300_000 };

const REASONS: Readonly<Record<string, string>> = {
  ENOTFOUND: 'Nie ma takiego adresu albo komputer nie ma internetu',
  EAI_AGAIN: 'Nie ma takiego adresu albo komputer nie ma internetu',
  ECONNREFUSED: 'Serwer pod tym adresem nie odpowiada',
  ECONNRESET: 'Serwer przerwał połączenie',
  ABORT_ERR: 'Pobieranie trwa za długo',
};

/** Pobiera plik z adresu, który podał gospodarz. Przekierowań nie śledzi. */
export async function fetchRemoteFile(address: string, limits = LIMITS): Promise<ReceivedFile> {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (!url || !/^https?:$/.test(url.protocol)) {
    throw new Error('To nie jest adres http:// ani https://');
  }
  try {
    const response = await askRemote(url, limits);
    const { statusCode, headers } = response;
    // A redirect such as 302 ends here too. Destroying the response drops the connection instead
    // of leaving an unread body on it.
    if (statusCode !== 200) {
      response.destroy();
      throw new Error('Nie udało się pobrać pliku', { cause: `HTTP ${statusCode}` });
    }
    // Without a declared length, the full limit goes to intoMemory instead.
    const promised = Number(headers['content-length'] ?? limits.bytes);
    if (promised > limits.bytes) {
      response.destroy();
      throw tooManyBytes(limits.bytes);
    }
    const bytes = await intoMemory(response, promised);
    return { name: address, type: headers['content-type'] ?? '', bytes };
  } catch (error) {
    const reason = REASONS[(error as NodeJS.ErrnoException).code ?? ''];
    throw reason ? new Error(reason, { cause: error }) : error;
  }
}

/**
 * Resolves as soon as the headers arrive; reading the body is up to the caller. The abort signal
 * keeps running during that reading, so totalMs covers the whole download.
 */
export function askRemote(url: URL, { silenceMs, totalMs }: typeof LIMITS): Promise<IncomingMessage> {
  const get = url.protocol === 'https:' ? getHttps : getHttp;
  return new Promise((answered, failed) => {
    // Część serwisów odmawia programom, które się nie przedstawiają.
    const headers = { 'user-agent': 'Tramvela Quiz', 'accept-encoding': 'identity' };
    const request = get(url, { headers, signal: AbortSignal.timeout(totalMs) }, answered);
    request.on('error', failed);
    // The timeout only reports an idle socket, so the request has to be destroyed by hand.
    request.setTimeout(silenceMs, () => request.destroy(new Error('Serwer pod tym adresem zamilkł')));
  });
}
