import type { GameIo, GameSocket } from '../core.ts';

/** Kilka klatek z kamery też tyle waży, więc liczą się oba progi naraz. */
const MOST_UNSENT_BYTES = 2_000_000;
const MOST_UNSENT_PACKETS = 50;

/** Gość, który prosi i nie odbiera, zapełniłby pamięć serwera. Prawdziwy telefon po prostu połączy się znowu. */
export function dropStalledGuests(io: GameIo): void {
  // Jednym łączem można się zgłaszać wiele razy.
  const watched = new WeakSet<GameSocket['conn']>();
  io.on('connection', ({ conn, data }) => {
    if (data.isOperator || watched.has(conn)) return;
    watched.add(conn);
    let bytes = 0;
    let packets = 0;
    conn.on('flush', () => {
      bytes = 0;
      packets = 0;
    });
    conn.on('packetCreate', (packet: { data?: { length?: number } }) => {
      bytes += packet.data?.length ?? 0;
      packets++;
      if (bytes <= MOST_UNSENT_BYTES || packets <= MOST_UNSENT_PACKETS) return;
      console.warn(`⚠️ Rozłączam ${conn.remoteAddress}: nie odbiera wiadomości`);
      cutOff(conn);
    });
  });
}

/** Zwykłe zamknięcie czeka pół minuty na pożegnanie od telefonu, który nie odbiera. */
export function cutOff(conn: GameSocket['conn']): void {
  const { socket } = conn.transport as { socket?: { terminate(): void } };
  conn.close(true);
  socket?.terminate();
}
