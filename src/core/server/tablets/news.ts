import type { GameSocket } from '../core.ts';

export interface News {
  /** Czy ten widok mówi tabletowi coś nowego. Kto nie przedstawił się jako nasza strona, dostaje każdy. */
  isNews(socket: GameSocket, view: object): boolean;
  /** Tablet pyta o swój widok, więc dostanie go, choćby już taki miał. */
  forget(socket: GameSocket): void;
}

/** Cudza odpowiedź zwykle niczego na naszym tablecie nie zmienia, a przy 24 stołach to setki wiadomości na pytanie. */
export function createNews(): News {
  const lastSeen = new WeakMap<GameSocket, string>();
  return {
    isNews(socket, view) {
      const seen = JSON.stringify({ ...view, now: 0 });
      const known = lastSeen.get(socket) === seen;
      lastSeen.set(socket, seen);
      return !known || !socket.data.page;
    },
    forget: (socket) => void lastSeen.delete(socket),
  };
}
