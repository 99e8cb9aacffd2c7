import { ownAddress } from '../access/guest-address.ts';
import type { GameSocket } from '../core.ts';

const AGAIN_MS = 60_000;
const AWAY_MS = 30_000;
const COME_BACK_LATER = 'Prowadzący zwolnił to miejsce dla kogoś innego. Spróbuj za pół minuty.';

/**
 * Miejsca, które zwolnił gospodarz. Można na nich usiąść od nowa, ale kogo trzeba było zaraz zwolnić drugi raz, ten
 * czeka: skrypt siadałby zawsze przed tym, na kogo miejsce czeka.
 */
export function createFreedSeats<Seat extends string>() {
  const freedAt = new Map<string, number>();
  const until = new Map<string, number>();
  const keyOf = (socket: GameSocket, seat: Seat) => {
    const address = ownAddress(socket.handshake.address);
    return address && `${seat} ${address}`;
  };
  return {
    freed(seat: Seat, sockets: readonly GameSocket[]): void {
      const now = Date.now();
      for (const key of new Set(sockets.map((socket) => keyOf(socket, seat)))) {
        if (now < (freedAt.get(key) ?? 0) + AGAIN_MS) until.set(key, now + AWAY_MS);
        freedAt.set(key, now);
      }
    },
    /** Powód odmowy; kto dzieli adres z całą salą, zawsze może usiąść. */
    refusal(socket: GameSocket, seat: Seat): string | undefined {
      const key = keyOf(socket, seat);
      return key && Date.now() < (until.get(key) ?? 0) ? COME_BACK_LATER : undefined;
    },
  };
}
