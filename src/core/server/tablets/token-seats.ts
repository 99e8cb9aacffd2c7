import type { Awaiting } from '../attendance.ts';
import type { GameSocket } from '../core.ts';
import { createTabletTokens, randomHex } from './tablet-tokens.ts';

/** Miejsca w grze (numer gracza, rola). Każde ma jeden żeton od serwera i dowolnie wiele połączeń. */
export interface TokenSeats<Seat extends string> extends Omit<Awaiting<Seat>, 'expect'> {
  /** Sadza połączenie z nowym żetonem; stary żeton tego miejsca przestaje działać. */
  take(socket: GameSocket, seat: Seat): string;
  /** Miejsce połączenia, a gdy go nie ma, miejsce żetonu: obudzony tablet odpowiada, zanim się przywita. */
  find(socket: GameSocket, token?: unknown): Seat | undefined;
  tokenOf(seat: Seat): string | undefined;
  socketsOf(seat: Seat): GameSocket[];
  isOnline(seat: Seat): boolean;
  /** Połączenie odchodzi, a miejsce czeka na powrót żetonu. */
  leave(socket: GameSocket): Seat | undefined;
  /** Zwalnia miejsce i oddaje połączenia, które na nim były. */
  free(seat: Seat): GameSocket[];
  clear(): void;
}

export function createTokenSeats<Seat extends string>(stopWaiting?: () => void): TokenSeats<Seat> {
  const tablets = createTabletTokens(stopWaiting);
  const tokens = new Map<Seat, string>();

  const seatOf = (token: unknown) => [...tokens].find(([, own]) => own === token)?.[0];
  const socketsOf = (seat: Seat) => tablets.socketsOf(tokens.get(seat) ?? '');

  function free(seat: Seat) {
    const token = tokens.get(seat);
    tokens.delete(seat);
    return token === undefined ? [] : tablets.revoke(token);
  }

  return {
    take(socket, seat) {
      free(seat);
      const token = randomHex(12);
      tokens.set(seat, token);
      tablets.bind(socket, token);
      return token;
    },
    find(socket, given) {
      const token = tablets.tokenOf(socket) ?? given;
      const seat = seatOf(token);
      if (seat !== undefined) tablets.bind(socket, String(token));
      return seat;
    },
    tokenOf: (seat) => tokens.get(seat),
    socketsOf,
    isAwaited: (seat) => tablets.isAwaited(tokens.get(seat) ?? ''),
    unseen: tablets.unseen,
    seen: tablets.seen,
    isOnline: (seat) => socketsOf(seat).length > 0,
    leave: (socket) => seatOf(tablets.unbind(socket)),
    free,
    clear() {
      for (const seat of [...tokens.keys()]) free(seat);
    },
  };
}
