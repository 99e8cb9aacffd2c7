import type { GameSocket } from '../core.ts';

/** Wysyłki do tabletów, które zbiegną się w tym czasie, idą jako jedna. */
export const GATHER_MS = 50;

/** Pamięta, co każdy tablet już ma: cudza odpowiedź zwykle niczego na nim nie zmienia. */
export function createTabletNews(): (socket: GameSocket, view: object) => boolean {
  const lastSeen = new WeakMap<GameSocket, string>();
  return function isNews(socket, view) {
    const seen = JSON.stringify({ ...view, now: 0 });
    const known = lastSeen.get(socket) === seen;
    lastSeen.set(socket, seen);
    return !known;
  };
}
