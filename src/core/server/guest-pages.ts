import { addressed } from './broadcast.ts';
import '../common/guest-page.ts';
import { readList, readText } from '../common/read.ts';
import type { GameIo, GameSocket } from './core.ts';

const MOST_EVENTS = 200;
const LONGEST_NAME = 80;

/** Pokój wszystkich otwartych stron gościa o tym adresie: tędy idzie wiadomość skrojona dla nich. */
export const pageRoom = (page: string) => `strona:${page}`;

/**
 * Wi-Fi na sali nie uniesie wiadomości, których nikt nie czyta. Strona gościa mówi więc, czego słucha,
 * i reszta ją omija, którędy by szła. Kto nic nie mówi, dostaje wszystko.
 */
export function spareGuestPages(io: GameIo): void {
  const { adapter, sockets } = io.sockets;
  const broadcast = adapter.broadcast.bind(adapter);
  adapter.broadcast = (packet, options) => {
    const [event] = packet.data;
    const rooms = new Set(
      addressed(io, options.rooms).filter((id) => sockets.get(id)?.data.reads?.has(event) !== false),
    );
    if (rooms.size) broadcast(packet, { ...options, rooms });
  };
  io.on('connection', meetGuestPage);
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

  const emit = socket.emit.bind(socket);
  socket.emit = (event, ...payload) => reads.has(event) && emit(event, ...payload);
}
