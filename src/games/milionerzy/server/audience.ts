import type { GameIo, GameSocket } from '../../../core/server/core.ts';
import { type Listen, onlyWhen, type PageConnection } from '../../../core/server/hub.ts';
import type { MilionerzyRole } from '../common/events.ts';

export const ROOM = 'milionerzy';
const PHONES = 'milionerzy_phones';

/** Kto jest kim w pokoju wszystkich trzech gier. */
export interface Audience {
  roleOf(socket: GameSocket): MilionerzyRole | undefined;
  register(socket: GameSocket, role: MilionerzyRole | undefined): void;
  /** Strona poprosiła o pełny stan gry na tabletach albo ON / ONA. */
  watch(socket: GameSocket): void;
  /** Pokój bez telefonów gości: pełny stan ma w sobie kod QR i zatkałby Wi-Fi przy każdym wyborze. */
  screens(): ReturnType<GameIo['to']>;
  /** `onHost` i `onMove`, ale tylko dla strony, która zgłosiła się jako pilot. */
  commandsOf(connection: PageConnection): { command: Listen; move: Listen };
}

export function createAudience(io: GameIo): Audience {
  const roles = new WeakMap<GameSocket, MilionerzyRole | undefined>();
  const watchers = new WeakSet<GameSocket>();

  function seat(socket: GameSocket) {
    socket.join(ROOM);
    if (roles.get(socket) === 'player' && !watchers.has(socket)) socket.join(PHONES);
    else socket.leave(PHONES);
  }

  return {
    roleOf: (socket) => roles.get(socket),
    register(socket, role) {
      roles.set(socket, role);
      seat(socket);
    },
    watch(socket) {
      watchers.add(socket);
      seat(socket);
    },
    screens: () => io.to(ROOM).except(PHONES),
    commandsOf({ onHost, onMove, socket }) {
      const isPanel = () => roles.get(socket) === 'admin';
      return { command: onlyWhen(isPanel, onHost), move: onlyWhen(isPanel, onMove) };
    },
  };
}
