import '../common/seats.ts';
import { deviceOf } from './access/device.ts';
import type { GameSocket } from './core.ts';

/** Miejsce w grze, którego imię ktoś właśnie podał. */
export interface NamedSeat {
  /** Znak przeglądarki, z której gość grał na nim ostatnio. */
  device: string | undefined;
  isOnline: boolean;
}

/**
 * Czy to znowu ten sam gość. Poznaje się go po przeglądarce, a gdy ją zmienił, po jego własnym słowie (`claims`):
 * adres w sieci dzieli nieraz cała sala, a Kaś bywa na niej kilka. `ask`: trzeba go zapytać.
 */
export function isSameGuest(socket: GameSocket, seat: NamedSeat, claims: boolean): 'yes' | 'no' | 'ask' {
  const device = deviceOf(socket);
  if (device && device === seat.device) return 'yes';
  if (seat.isOnline) return 'no';
  return claims ? 'yes' : 'ask';
}

/** Nasza strona pyta wtedy gościa, czy to on. */
export const askIfSame = (socket: GameSocket, nick: string) =>
  socket.emit('nick_taken', { nick, away: true });
