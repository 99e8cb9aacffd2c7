import '../../common/guest-page.ts';
import type { ServerToPage } from '../../common/events.ts';
import { readList, readText } from '../../common/read.ts';
import { addressed } from '../broadcast.ts';
import type { GameIo, GameSocket } from '../core.ts';

const MOST_EVENTS = 200;
const LONGEST_NAME = 80;

type Payload<E extends keyof ServerToPage> = Parameters<ServerToPage[E]>[0];

/** Co dostaje strona bez praw gospodarza w miejsce pełnej treści; `undefined` znaczy: nic. */
export type GuestCopies = { [E in keyof ServerToPage]?: (full: Payload<E>) => Payload<E> | undefined };

export const notForGuests = (): undefined => undefined;

/** Pokój wszystkich otwartych stron gościa o tym adresie: tędy idzie wiadomość skrojona dla nich. */
export const pageRoom = (page: string) => `strona:${page}`;

type Copy = (full: unknown) => unknown;

/**
 * Stoi przed każdą wysyłką, do jednego i do wielu, więc pokoje po prostu rozsyłają, co mają:
 *
 * - Smart TV bez klucza nie różni się od gościa ze skryptem, więc obaj dostają kopię bez ukrytej odpowiedzi.
 * - Wi-Fi na sali nie uniesie wiadomości, których nikt nie czyta. Strona gościa mówi, czego słucha,
 *   i reszta ją omija. Kto nic nie mówi, dostaje wszystko.
 */
export function decideWhoGetsWhat(io: GameIo, ofRooms: readonly GuestCopies[]): void {
  const copies = gatherCopies(ofRooms);
  const { adapter, sockets } = io.sockets;
  const broadcast = adapter.broadcast.bind(adapter);
  adapter.broadcast = (packet, options) => {
    const [event, full] = packet.data;
    const copy = copies.get(event);
    const [getFull, getCopy] = [new Set<string>(), new Set<string>()];
    for (const id of addressed(io, options.rooms)) {
      const { isOperator = false, reads } = sockets.get(id)?.data ?? {};
      if (reads?.has(event) !== false) (isOperator || !copy ? getFull : getCopy).add(id);
    }
    if (getFull.size) broadcast(packet, { ...options, rooms: getFull });
    const shown = copy && getCopy.size ? copy(full) : undefined;
    if (shown !== undefined) broadcast({ ...packet, data: [event, shown] }, { ...options, rooms: getCopy });
  };

  io.on('connection', (socket) => {
    meetGuestPage(socket);
    const { isOperator, reads } = socket.data;
    const emit = socket.emit.bind(socket) as (event: string, ...payload: unknown[]) => boolean;
    socket.emit = (event: string, ...payload: unknown[]) => {
      if (reads?.has(event) === false) return false;
      const copy = isOperator ? undefined : copies.get(event);
      if (!copy) return emit(event, ...payload);
      const shown = copy(payload[0]);
      return shown !== undefined && emit(event, shown);
    };
  });
}

/** Kopie kilku pokoi dla tego samego zdarzenia działają jedna po drugiej. */
function gatherCopies(ofRooms: readonly GuestCopies[]): ReadonlyMap<string, Copy> {
  const copies = new Map<string, Copy>();
  for (const [event, copy] of ofRooms.flatMap((room) => Object.entries(room) as [string, Copy][])) {
    const earlier = copies.get(event);
    copies.set(event, earlier ? (full) => copy(earlier(full)) : copy);
  }
  return copies;
}

function meetGuestPage(socket: GameSocket) {
  const page = readText(socket.handshake.auth.page, LONGEST_NAME);
  const declared = readList(socket.handshake.auth.reads);
  if (!page || !declared) return;
  const reads = new Set<string>();
  function alsoReads(event: unknown) {
    if (typeof event === 'string' && event.length <= LONGEST_NAME && reads.size < MOST_EVENTS)
      reads.add(event);
  }
  declared.slice(0, MOST_EVENTS).forEach(alsoReads);
  Object.assign(socket.data, { page, reads });
  socket.join(pageRoom(page));
  socket.on('page_reads', alsoReads);
}
