import { io } from 'socket.io-client';

/** Panel gospodarza, który odpowiada na ruchy jak nasze strony; w każdą stronę ma do serwera `ms`. */
export async function openPanel(url: string, device: string, ms = 0) {
  const socket = io(url, { auth: { device }, forceNew: true, transports: ['websocket'] });
  /** Zegary zajętego komputera budzą się nie po kolei, a na łączu nic niczego nie wyprzedza. */
  const onTheWay: { at: number; send(): void }[] = [];
  function sendAfter(delay: number, send: () => void) {
    return new Promise<void>((sent) => {
      onTheWay.push({ at: performance.now() + delay, send: () => sent(send()) });
      onTheWay.sort((one, other) => one.at - other.at);
      setTimeout(() => onTheWay.shift()?.send(), delay);
    });
  }
  let answered: unknown;
  await new Promise<void>((ready) => {
    let answers = 0;
    socket.on('moved', (seen: () => void) => {
      answered = ms ? sendAfter(2 * ms, seen) : seen();
      // Od drugiej odpowiedzi serwer wie, że ten panel nie wraca z obrazem sprzed przerwy.
      if (++answers === 2) ready();
    });
    if (!device) socket.on('connect', ready);
  });
  await answered;
  return {
    socket,
    /** Kończy się, gdy serwer obsłużył stuknięcie, a panel pokazał wszystko, co zaszło do tej chwili. */
    async tap(event: string, payload: unknown = null, afterMs = 0) {
      let reply: Promise<unknown> | undefined;
      await sendAfter(afterMs + ms, () => {
        reply = socket.emitWithAck(event, payload);
      });
      await reply;
      await answered;
    },
  };
}
