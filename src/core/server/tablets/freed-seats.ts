import { ownAddress } from '../access/guest-address.ts';
import type { GameSocket } from '../core.ts';

const AWAY_MS = 30_000;
const COME_BACK_LATER = 'Prowadzący zwolnił to miejsce dla kogoś innego. Spróbuj za pół minuty.';

/** Miejsca, które zwolnił gospodarz: skrypt siadłby z powrotem, zanim zdąży ten, na kogo one czekają. */
export function createFreedSeats<Seat extends string>() {
  const until = new Map<string, number>();
  const keyOf = (socket: GameSocket, seat: Seat) => {
    const address = ownAddress(socket.handshake.address);
    return address && `${seat} ${address}`;
  };
  return {
    freed(seat: Seat, sockets: readonly GameSocket[]): void {
      for (const socket of sockets) until.set(keyOf(socket, seat), Date.now() + AWAY_MS);
    },
    /** Powód odmowy; kto dzieli adres z całą salą, zawsze może usiąść. */
    refusal(socket: GameSocket, seat: Seat): string | undefined {
      const key = keyOf(socket, seat);
      return key && Date.now() < (until.get(key) ?? 0) ? COME_BACK_LATER : undefined;
    },
  };
}
