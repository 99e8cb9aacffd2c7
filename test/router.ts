import { connect, createServer, type Socket } from 'node:net';
import { Transform } from 'node:stream';
import { onTestFinished } from 'vitest';
import { listenLocally } from './http.ts';
import { GUEST_HOST } from './server.ts';

export type Router = Awaited<ReturnType<typeof openRouter>>;

/** Wi‑Fi na sali, które da się wyłączyć: telefony idą do serwera tędy, laptop nie. */
export async function openRouter(serverPort: number) {
  const lines = new Set<Socket>();
  let works = true;
  let reach = { bytes: Number.POSITIVE_INFINITY, end: () => {} };
  let swallow: ((phone: Socket) => void) | undefined;
  const router = createServer((phone) => {
    if (!works) return void (swallow ? swallow(phone) : phone.destroy());
    const laptop = connect(serverPort, '127.0.0.1');
    for (const [from, to] of [
      [phone, laptop],
      [laptop, phone],
    ] as const) {
      lines.add(from);
      from.setNoDelay().on('error', () => to.destroy());
      from.on('close', () => lines.delete(from));
    }
    phone
      .pipe(laptop)
      .pipe(new Transform({ transform: carry }))
      .pipe(phone);
  });
  const port = await listenLocally(router);

  function carry(data: Buffer, _encoding: string, done: (error: null, data: Buffer) => void) {
    const carried = data.subarray(0, reach.bytes);
    reach.bytes -= carried.length;
    done(null, carried);
    if (reach.bytes > 0) return;
    setImmediate(reach.end);
    reach = { bytes: Number.POSITIVE_INFINITY, end: () => {} };
  }

  function off() {
    works = false;
    swallow = undefined;
    for (const line of lines) line.destroy();
  }
  onTestFinished(() => {
    off();
    router.close();
  });
  return {
    port,
    url: `http://${GUEST_HOST}:${port}`,
    off,
    /**
     * Zasięg znika po tylu bajtach do telefonów i po chwili wraca. Telefon zauważa to od razu albo, po `silently`,
     * wcale: rozpoczęte połączenia milczą już zawsze. Oddana obietnica czeka na chwilę, w której zniknął.
     */
    breakAfter(bytes: number, ms: number, { silently = false } = {}): Promise<void> {
      return new Promise((broken) => {
        function end() {
          if (silently) for (const line of lines) line.unpipe().pause();
          else off();
          works = false;
          setTimeout(() => {
            works = true;
          }, ms);
          broken();
        }
        reach = { bytes, end };
      });
    },
    /** Awaria, w której nowe połączenia wiszą bez odpowiedzi. Czeka, aż utknie tak pierwsze gniazdo. */
    hang(): Promise<void> {
      off();
      return new Promise((stuck) => {
        swallow = (phone) => {
          lines.add(phone);
          phone.on('error', () => phone.destroy());
          phone.on('data', (request) => request.includes('Upgrade: websocket') && stuck());
        };
      });
    },
    on() {
      works = true;
    },
  };
}
