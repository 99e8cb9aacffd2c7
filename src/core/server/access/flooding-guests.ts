import type { GameIo, GameSocket } from '../core.ts';
import { cutOff } from './waiting.ts';

type Connection = GameSocket['conn'];

/** Telewizor melduje postęp kilkanaście razy na sekundę, a po przerwie w sieci jego zaległości przychodzą naraz. */
export const GUEST_MESSAGES = { atOnce: 200, aSecond: 30 };
/** Duża wiadomość liczy się za kilka, bo samo jej odczytanie zatrzymuje grę. */
const BYTES_A_MESSAGE = 2000;
const LONGEST_MESSAGE = 100_000;

/** Zapowiedź załączników. Gra czekałaby na ostatni bez końca, a strony gości nie wysyłają żadnego. */
const ATTACHMENTS_FOLLOW = /^[56]/;

/** Biblioteki mają jeden próg dla wszystkich, a kamera gospodarza potrzebuje dwudziestu razy większego. */
interface Limited {
  opts: { maxHttpBufferSize: number };
  /** Tylko WebSocket. */
  socket?: { _receiver: { _maxPayload: number } };
}

function limitMessages(transport: unknown, bytes: number) {
  const { opts, socket } = transport as Limited;
  opts.maxHttpBufferSize = bytes;
  if (socket) socket._receiver._maxPayload = bytes;
}

/**
 * Gość, który wysyła bez przerwy, zająłby serwer i Wi-Fi odpowiedziami dla siebie. Liczy się od otwarcia łącza:
 * kto nie wejdzie do gry, też może wysyłać.
 */
export function dropFloodingGuests(io: GameIo): void {
  const hosts = new WeakSet<Connection>();
  const { maxHttpBufferSize: longestOfHost = LONGEST_MESSAGE } = io.engine.opts;
  const applyLimit = (conn: Connection, transport: unknown = conn.transport) =>
    limitMessages(transport, hosts.has(conn) ? longestOfHost : LONGEST_MESSAGE);

  io.on('connection', ({ conn, data }) => {
    if (!data.isOperator) return;
    hosts.add(conn);
    applyLimit(conn);
  });

  io.engine.on('connection', (conn: Connection) => {
    applyLimit(conn);
    function refuse(why: string) {
      console.warn(`⚠️ Rozłączam ${conn.remoteAddress}: ${why}`);
      cutOff(conn);
    }
    let left = GUEST_MESSAGES.atOnce;
    let countedAt = performance.now();
    function count(bytes = 0) {
      if (hosts.has(conn)) return;
      const now = performance.now();
      const gained = ((now - countedAt) / 1000) * GUEST_MESSAGES.aSecond;
      left = Math.min(GUEST_MESSAGES.atOnce, left + gained) - 1 - bytes / BYTES_A_MESSAGE;
      countedAt = now;
      if (left < 0) refuse('za dużo wiadomości naraz');
    }
    conn.on('packet', ({ data }: { data?: string | Buffer }) => {
      count(data?.length);
      if (!hosts.has(conn) && ATTACHMENTS_FOLLOW.test(String(data?.slice(0, 1)))) refuse('wysyła załączniki');
    });
    conn.on('upgrading', (transport) => {
      applyLimit(conn, transport);
      count();
    });
    // Gospodarz mógł wejść w trakcie zmiany łącza.
    conn.on('upgrade', (transport) => applyLimit(conn, transport));
  });
}
