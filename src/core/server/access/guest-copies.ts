import type { ServerToPage } from '../../common/events.ts';
import { addressed } from '../broadcast.ts';
import type { GameIo } from '../core.ts';

type Payload<E extends keyof ServerToPage> = Parameters<ServerToPage[E]>[0];

/** Co dostaje strona bez praw gospodarza w miejsce pełnej treści; `undefined` znaczy: nic. */
export type GuestCopies = { [E in keyof ServerToPage]?: (full: Payload<E>) => Payload<E> | undefined };

export const notForGuests = (): undefined => undefined;

type Copy = (full: unknown) => unknown;

/**
 * Smart TV bez klucza nie różni się od gościa ze skryptem, więc ukrytej odpowiedzi nie dostaje żaden z nich,
 * którędy by szła. Kopie kilku pokoi dla tego samego zdarzenia działają jedna po drugiej.
 */
export function sendGuestCopies(io: GameIo, ofRooms: readonly GuestCopies[]): void {
  const copies = new Map<string, Copy>();
  for (const [event, copy] of ofRooms.flatMap((room) => Object.entries(room) as [string, Copy][])) {
    const earlier = copies.get(event);
    copies.set(event, earlier ? (full) => copy(earlier(full)) : copy);
  }

  const { adapter, sockets } = io.sockets;
  const broadcast = adapter.broadcast.bind(adapter);
  adapter.broadcast = (packet, options) => {
    const [event, full] = packet.data;
    const copy = copies.get(event);
    if (!copy) return broadcast(packet, options);
    const [hosts, guests] = [new Set<string>(), new Set<string>()];
    for (const id of addressed(io, options.rooms))
      (sockets.get(id)?.data.isOperator ? hosts : guests).add(id);
    if (hosts.size) broadcast(packet, { ...options, rooms: hosts });
    const shown = guests.size ? copy(full) : undefined;
    if (shown !== undefined) broadcast({ ...packet, data: [event, shown] }, { ...options, rooms: guests });
  };

  io.on('connection', (socket) => {
    if (socket.data.isOperator) return;
    const emit = socket.emit.bind(socket) as (event: string, ...payload: unknown[]) => boolean;
    socket.emit = (event: string, ...payload: unknown[]) => {
      const copy = copies.get(event);
      if (!copy) return emit(event, ...payload);
      const shown = copy(payload[0]);
      return shown !== undefined && emit(event, shown);
    };
  });
}
