import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { io } from 'socket.io-client';

/** Panel gospodarza, który odpowiada na ruchy jak nasze strony; w każdą stronę ma do serwera `ms`. */
export async function openPanel(url: string, device: string, ms = 0) {
  const socket = io(url, { auth: { device }, forceNew: true, transports: ['websocket'] });
  socket.on('moved', (seen: () => void) => void (ms ? setTimeout(seen, 2 * ms) : seen()));
  await new Promise<void>((done) => socket.on('connect', done));
  return {
    socket,
    tap(event: string, payload?: unknown, afterMs = 0) {
      setTimeout(() => socket.emit(event, payload), afterMs + ms);
    },
    /** Następny ruch widać już na tym panelu i serwer o tym wie. */
    async sees() {
      await once(socket as never, 'moved');
      await wait(2 * ms + 20);
    },
  };
}
