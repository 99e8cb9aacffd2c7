import { io } from 'socket.io-client';

/** Panel gospodarza, który odpowiada na ruchy jak nasze strony; w obie strony ma do serwera `ms`. */
export async function openPanel(url: string, device: string, ms = 0) {
  const socket = io(url, { auth: { device }, forceNew: true, transports: ['websocket'] });
  socket.on('moved', (seen: () => void) => void (ms ? setTimeout(seen, 2 * ms) : seen()));
  await new Promise<void>((done) => socket.on('connect', done));
  return {
    socket,
    tap(event: string, payload?: unknown) {
      setTimeout(() => socket.emit(event, payload), ms);
    },
  };
}
