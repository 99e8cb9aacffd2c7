import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { io } from 'socket.io-client';

/** Panel gospodarza, który odpowiada na ruchy jak nasze strony; w każdą stronę ma do serwera `ms`. */
export async function openPanel(url: string, device: string, ms = 0) {
  const socket = io(url, { auth: { device }, forceNew: true, transports: ['websocket'] });
  /** Zegary zajętego komputera budzą się nie po kolei, a na łączu nic niczego nie wyprzedza. */
  const onTheWay: { at: number; send(): void }[] = [];
  function sendAfter(delay: number, send: () => void) {
    onTheWay.push({ at: performance.now() + delay, send });
    onTheWay.sort((one, other) => one.at - other.at);
    setTimeout(() => onTheWay.shift()?.send(), delay);
  }
  socket.on('moved', (seen: () => void) => void (ms ? sendAfter(2 * ms, seen) : seen()));
  await new Promise<void>((done) => socket.on('connect', done));
  return {
    socket,
    tap(event: string, payload?: unknown, afterMs = 0) {
      sendAfter(afterMs + ms, () => socket.emit(event, payload));
    },
    /** Następny ruch widać już na tym panelu i serwer o tym wie. */
    async sees() {
      await once(socket as never, 'moved');
      await wait(2 * ms + 20);
    },
  };
}
