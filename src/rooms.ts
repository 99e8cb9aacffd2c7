/*
 * Assembles the server's rooms from one shared `frame` and returns them as a list. Rooms that
 * depend on others receive them directly as arguments, so the dependencies can be read from the
 * calls, and a room has to be created before the first one that uses it.
 */
import type { Frame, Room } from './core/server/room.ts';
import { createArcade } from './games/arcade/server/arcade.ts';
import { createDekady } from './games/dekady/server/dekady.ts';
import { createFamiliada } from './games/familiada/server/familiada.ts';
import { createKoloFortuny } from './games/kolo-fortuny/server/kolo-fortuny.ts';
import { createMilionerzy } from './games/milionerzy/server/milionerzy.ts';
import { createPartyQuiz } from './games/party-quiz/server/party-quiz.ts';
import { createPhotoVoting } from './games/photo-voting/server/photo-voting.ts';
import { createPostawNaMilion } from './games/postaw-na-milion/server/postaw-na-milion.ts';
import { createQuiz } from './games/quiz/server/quiz.ts';
import { createRetroShips } from './games/ships/server/retro-ships.ts';
import { createShips } from './games/ships/server/ships.ts';
import { createZgodnosc } from './games/zgodnosc/server/zgodnosc.ts';
import { createMusic } from './music/server/music.ts';
import { createPartyHits } from './music/server/vote/party-hits.ts';
import { createBoothLive } from './photos/server/booth-live.ts';
import { createGuestPhotos } from './photos/server/guest-photos.ts';
import { createCaptions } from './stage/server/captions.ts';
import { createLightCues } from './stage/server/cues/light-cues.ts';
import { createPresentations } from './stage/server/presentations.ts';
import { createDmxShow } from './stage/server/show/dmx-show.ts';
import { createAccount } from './studio/server/account/account.ts';
import { createStudio } from './studio/server/studio.ts';
import { createVenue } from './venue/server/venue.ts';

/** Pokoje serwera. W tej kolejności powstają, witają strony i dostają żądania; sąsiada dostają w argumencie. */
export function createRooms(frame: Frame): Room[] {
  const rooms: Room[] = [];
  // Returns the room with its own type, so neighbours can use its specific members while the list
  // holds it as a plain `Room`.
  const add = <R extends Room>(room: R): R => {
    rooms.push(room);
    return room;
  };

  const account = add(createAccount(frame));
  // The token is passed as a function and read when called, so a change in the account's state
  // after startup is picked up.
  add(createBoothLive(frame, () => account.readState().deviceToken ?? ''));
  add(createGuestPhotos(frame));
  add(createPartyHits(frame));
  add(createVenue(frame));
  const music = add(createMusic(frame));
  // The retro ships are handed only to the arcade and are not added to the list themselves.
  add(createArcade(frame, createRetroShips(frame)));
  const quiz = add(createQuiz(frame, music));
  add(createShips(frame, quiz));
  add(createPhotoVoting(frame, quiz));
  // Only `lights` is needed further on, but the whole room still goes into the list.
  const { lights } = add(createLightCues(frame));
  const familiada = add(createFamiliada(frame, lights, music));
  const party = add(createPartyQuiz(frame, quiz, familiada, lights));
  add(createMilionerzy(frame));
  add(createKoloFortuny(frame));
  add(createDekady(frame, music));
  add(createZgodnosc(frame, music));
  add(createPostawNaMilion(frame));
  const captions = add(createCaptions(frame));
  // Captions, presentations and the DMX show form a chain; moving one above its source would read
  // a `const` before it is initialised and throw.
  const presentations = add(createPresentations(frame, captions));
  add(createDmxShow(frame, presentations));
  // Takes four rooms created above, so it cannot move ahead of `party`, the latest of them.
  add(createStudio(frame, account, { quiz, familiada, party }));
  return rooms;
}
