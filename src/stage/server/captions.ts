/*
 * Keeps the one caption shown on stage and sends it to new connections, to those who ask and to
 * everyone after a change. Both ways of changing it go through sanitizeNapis2 with the current
 * state as its base, so raw input is not stored directly.
 */
import type { Frame, Room } from '../../core/server/room.ts';
import { defaultNapis2 } from '../../ui/common/napis2.ts';
import { napis2StyleOnly, sanitizeNapis2 } from '../common/captions.ts';
import '../common/show/events.ts';

/** Styl napisu podróżuje w pliku prezentacji; treść zostaje ta, która jest na ekranie. */
export interface Captions extends Room {
  style(): object;
  applyNapis2StyleKeepText(style: object): void;
}

export function createCaptions({ io }: Frame): Captions {
  let napis2State = defaultNapis2();
  return {
    greeting: ({ socket }) => void socket.emit('napis2', napis2State),
    events({ on, onHost, socket, id }) {
      on('napis2_get', () => void socket.emit('napis2', napis2State));
      onHost('napis2_update', (patch) => {
        napis2State = sanitizeNapis2(patch, napis2State);
        // The sender's id travels only in this broadcast. It is not part of the stored state, so
        // greetings and `napis2_get` answers go out without it.
        io.emit('napis2', { ...napis2State, originId: id });
      });
    },
    style: () => napis2StyleOnly(napis2State),
    applyNapis2StyleKeepText(style) {
      // The text is put back after the spread, so it wins even if the style brings its own.
      napis2State = { ...sanitizeNapis2(style, napis2State), text: napis2State.text };
      io.emit('napis2', napis2State);
    },
  };
}
