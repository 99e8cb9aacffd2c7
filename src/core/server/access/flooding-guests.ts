import type { GameIo, GameSocket } from '../core.ts';
import { cutOff } from './stalled-guests.ts';

/** Telewizor melduje postęp kilkanaście razy na sekundę, a po przerwie w sieci jego zaległości przychodzą naraz. */
export const GUEST_MESSAGES = { atOnce: 200, aSecond: 30 };
/** Duża wiadomość liczy się za kilka, bo samo jej odczytanie zatrzymuje grę. */
const BYTES_A_MESSAGE = 2000;

/** Gość, który wysyła bez przerwy, zająłby serwer i Wi-Fi odpowiedziami dla siebie. */
export function dropFloodingGuests(io: GameIo): void {
  const watched = new WeakSet<GameSocket['conn']>();
  io.on('connection', ({ conn, data }) => {
    if (data.isOperator || watched.has(conn)) return;
    watched.add(conn);
    let allowance = GUEST_MESSAGES.atOnce;
    let countedAt = performance.now();
    conn.on('packet', (packet: { data?: { length?: number } }) => {
      const now = performance.now();
      allowance = Math.min(
        GUEST_MESSAGES.atOnce,
        allowance + ((now - countedAt) / 1000) * GUEST_MESSAGES.aSecond,
      );
      countedAt = now;
      allowance -= 1 + (packet.data?.length ?? 0) / BYTES_A_MESSAGE;
      if (allowance >= 0) return;
      console.warn(`⚠️ Rozłączam ${conn.remoteAddress}: za dużo wiadomości naraz`);
      cutOff(conn);
    });
  });
}
