/*
 * Sends the quiz state to sockets of our phone page. One call works out the shared part and the
 * extension data once, then adds each phone's own fields and records what that phone was shown.
 * The public methods differ in whom they address and in whether an unchanged phone is skipped.
 */
import { pageRoom } from '../../../core/server/access/who-gets-what.ts';
import type { GameIo, GameSocket } from '../../../core/server/core.ts';
import { ownPhoneState, PHONE_PAGE, phonePicture, sharedPhoneState } from '../common/phone-state.ts';
import type { UpdateStatePayload } from '../common/state.ts';
import type { QuizExtension } from './extension.ts';

export const PHONES_ROOM = pageRoom(PHONE_PAGE);

export interface Phones {
  sendTo(phone: GameSocket, full: UpdateStatePayload): void;
  sendToAll(full: UpdateStatePayload): void;
  /** Cudze wejście albo cudza odpowiedź zwykle niczego na telefonie nie zmienia. */
  sendWhereChanged(full: UpdateStatePayload): void;
}

/** Stan dla naszej strony gościa: każdy telefon dostaje własny, mały. */
export function createPhones(io: GameIo, extensions: readonly QuizExtension[]): Phones {
  // Weak keys let an entry go together with its socket; a phone without an entry counts as
  // changed.
  const shown = new WeakMap<GameSocket, { picture: string; own: string }>();

  function send(phones: readonly GameSocket[], full: UpdateStatePayload, skipSame = false) {
    const shared = sharedPhoneState(full);
    for (const extension of extensions) Object.assign(shared, extension.phoneFields?.(shared));
    const extras = extensions.map((extension) => extension.phoneExtras?.(full));
    const picture = phonePicture(shared);
    for (const phone of phones) {
      const fields = ownPhoneState(full, phone.id);
      const own = JSON.stringify(fields);
      const before = shown.get(phone);
      if (skipSame && before?.own === own && before.picture === picture) continue;
      // Recorded on unconditional sends as well, so the next comparison is with the last state
      // really sent.
      shown.set(phone, { picture, own });
      // Later sources win: extension extras override the phone's own fields, and those override
      // the shared ones.
      phone.emit(
        'update_state',
        Object.assign({ ...shared, ...fields }, ...extras.map((extra) => extra?.(phone.id))),
      );
    }
  }

  const all = () => [...io.sockets.sockets.values()].filter(({ data }) => data.page === PHONE_PAGE);

  return {
    sendTo: (phone, full) => send([phone], full),
    sendToAll: (full) => send(all(), full),
    sendWhereChanged: (full) => send(all(), full, true),
  };
}
