import { connect, createServer, type Socket } from 'node:net';
import { onTestFinished } from 'vitest';
import { listenLocally } from './http.ts';
import { GUEST_HOST } from './server.ts';

export type Router = Awaited<ReturnType<typeof openRouter>>;

/** Wi‑Fi na sali, które da się wyłączyć: telefony idą do serwera tędy, laptop nie. */
export async function openRouter(serverPort: number) {
  const lines = new Set<Socket>();
  let works = true;
  let swallow: ((phone: Socket) => void) | undefined;
  const router = createServer((phone) => {
    if (!works) return void (swallow ? swallow(phone) : phone.destroy());
    const laptop = connect(serverPort, '127.0.0.1');
    for (const [from, to] of [
      [phone, laptop],
      [laptop, phone],
    ] as const) {
      lines.add(from);
      from.setNoDelay().pipe(to);
      from.on('error', () => to.destroy()).on('close', () => lines.delete(from));
    }
  });
  const port = await listenLocally(router);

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
