import { randomBytes } from 'node:crypto';
import { textOf } from '../../common/read.ts';
import { type Awaiting, createAttendance } from '../attendance.ts';
import type { GameSocket } from '../core.ts';

export const randomHex = (bytes: number): string => randomBytes(bytes).toString('hex');

/** Które połączenie nosi który żeton. Tablet po każdym uśpieniu wraca jako nowe połączenie. */
export interface TabletTokens extends Awaiting<string> {
  /** Tablet przedstawia się własnym żetonem; kto go nie ma, dostaje nowy. Rozłączony oddaje go sam. */
  greet(socket: GameSocket, given: unknown): string;
  bind(socket: GameSocket, token: string): void;
  /** Żeton traci ważność; oddaje połączenia, które go nosiły. */
  revoke(token: string): GameSocket[];
  /** Woła się też przy rozłączeniu. Oddaje żeton, który połączenie nosiło. */
  unbind(socket: GameSocket): string | undefined;
  tokenOf(socket: GameSocket): string | undefined;
  socketsOf(token: string): GameSocket[];
  isOnline(token: string): boolean;
  all(): [GameSocket, string][];
}

export function createTabletTokens(stopWaiting = () => {}): TabletTokens {
  const { arrived, left, forget, ...awaiting } = createAttendance<string>(stopWaiting);
  const tokens = new Map<GameSocket, string>();
  const sockets = new Map<string, Set<GameSocket>>();

  function unbind(socket: GameSocket) {
    const token = tokens.get(socket);
    if (token === undefined) return undefined;
    tokens.delete(socket);
    sockets.get(token)?.delete(socket);
    if (!sockets.get(token)?.size) {
      sockets.delete(token);
      left(token);
    }
    return token;
  }

  function bind(socket: GameSocket, token: string) {
    if (tokens.get(socket) === token) return;
    unbind(socket);
    tokens.set(socket, token);
    sockets.set(token, (sockets.get(token) ?? new Set()).add(socket));
    arrived(token);
  }

  const socketsOf = (token: string) => [...(sockets.get(token) ?? [])];

  return {
    ...awaiting,
    greet(socket, given) {
      const token = textOf(given).trim().slice(0, 40) || randomHex(9);
      if (!tokens.has(socket)) socket.once('disconnect', () => unbind(socket));
      bind(socket, token);
      return token;
    },
    bind,
    unbind,
    revoke(token) {
      const bound = socketsOf(token);
      for (const socket of bound) unbind(socket);
      forget(token);
      return bound;
    },
    tokenOf: (socket) => tokens.get(socket),
    socketsOf,
    isOnline: (token) => sockets.has(token),
    all: () => [...tokens],
  };
}
