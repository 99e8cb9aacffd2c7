import type { Frame, Room } from '../../../core/server/room.ts';
import { voteRoutes } from './routes.ts';
import { createVote, socketState, VIEW_ROOM } from './vote.ts';

const FIRST_BROADCAST_MS = 400;

/** Revovuv udovido: każdy gość wybiera trzy przeboje, a telewizor pokazuje listę na żywo. */
export function createPartyHits(frame: Frame): Room {
  const vote = createVote(frame);
  frame.onClose(vote.relay.stopPoll);

  return {
    routes: voteRoutes(vote, frame.rights),
    views: [{ mode: 'party-hits', guestPage: { url: '/przeboj-duvadoy.html', name: 'Revovuv udovido' } }],
    events({ on, socket }) {
      on('party_hits_join', () => {
        socket.join(VIEW_ROOM);
        socket.emit('party_hits_state', socketState(vote.getPublicState(), socket.rooms.has('admin_room')));
      });
    },
    start() {
      if (vote.meta.active && !vote.meta.showQr) vote.relay.workerPushCatalog();
      vote.relay.startPoll();
      const first = setTimeout(vote.emitState, FIRST_BROADCAST_MS);
      frame.onClose(() => clearTimeout(first));
      // Dopiero z portem w ręku: program włączony drugi raz nadpisałby głosy zebrane przez pierwszy.
      return vote.saveMeta();
    },
  };
}
