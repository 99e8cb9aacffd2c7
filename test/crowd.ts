/*
 * Fills a test server with socket guests and lets them act in step. Each guest keeps the latest
 * state the server sent, and actions wait until the whole crowd is seated and its states satisfy
 * the caller's condition. It has to be called inside a running test, because it registers the
 * disconnecting of the sockets there.
 */
import { io } from 'socket.io-client';
import { onTestFinished, vi } from 'vitest';
import type { SendAnswerPayload } from '../src/games/quiz/common/events.ts';
import type { UpdateStatePayload } from '../src/games/quiz/common/state.ts';
import { PATIENCE } from './patience.ts';
import { GUEST_HOST, type TestSocket } from './server.ts';

type State = Partial<UpdateStatePayload>;

interface Guest {
  number: number;
  socket: TestSocket;
  state: State;
}

/** Sala pełna gości bez przeglądarek; po każdej przerwie sami wracają na swoje miejsca. */
export function gatherCrowd(port: number, size: number) {
  const guests = Array.from({ length: size }, (_, number) => {
    const socket: TestSocket = io(`http://127.0.0.1:${port}`, {
      transports: ['websocket'],
      forceNew: true,
      extraHeaders: { Host: GUEST_HOST },
      reconnectionDelay: 300,
      reconnectionDelayMax: 1000,
    });
    const guest: Guest = { number, socket, state: {} };
    // Runs again after every reconnection, which is how a returning guest identifies its device
    // and registers anew.
    socket.on('connect', () => {
      socket.emit('player_device', `telefon-${number}`);
      socket.emit('register_player', `Gość ${number}`);
    });
    socket.on('update_state', (state) => {
      guest.state = state;
    });
    return guest;
  });
  onTestFinished(() => {
    for (const { socket } of guests) socket.disconnect();
  });

  // The socket id changes on reconnection, so a state from before the break has no entry for the
  // new id. Comparing with `false` keeps such a guest, like an eliminated one, from counting as
  // seated.
  const seated = ({ socket, state }: Guest) =>
    socket.connected && state.eliminatedMap?.[socket.id ?? ''] === false;

  /** Każdy robi to dopiero wtedy, gdy wszyscy siedzą i widzą to, na co czekali. */
  async function when(fits: (state: State) => boolean, act: (guest: Guest) => void) {
    await vi.waitUntil(() => guests.every((guest) => seated(guest) && fits(guest.state)), PATIENCE);
    guests.forEach(act);
  }

  return {
    when,
    answer: (fits: (state: State) => boolean, given: (guest: Guest) => SendAnswerPayload) =>
      when(fits, (guest) => guest.socket.emit('send_answer', given(guest))),
  };
}
