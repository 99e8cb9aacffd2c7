import type { GameIo, GameSocket } from '../core.ts';
import { openedPageOf } from './device.ts';
import { cutOff } from './waiting.ts';

/**
 * Strona, która połączyła się na nowo, porzuciła poprzednie łącze. Wi‑Fi potrafi jeszcze dowieźć nim to, co na nim
 * utknęło, a wtedy stary zakład albo odpowiedź cofnęłyby nowsze.
 */
export function dropLeftConnections(io: GameIo): void {
  const current = new Map<string, GameSocket>();
  io.on('connection', (socket) => {
    const page = openedPageOf(socket);
    if (!page) return;
    const left = current.get(page);
    current.set(page, socket);
    if (left && left.conn !== socket.conn) cutOff(left.conn);
    socket.on('disconnect', () => {
      if (current.get(page) === socket) current.delete(page);
    });
  });
}
