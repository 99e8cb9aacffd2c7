/*
 * Puts three games into one room and lets them share one audience and one clock. The solo game
 * also owns the question set and the wrong-answer rule, so it is built first and handed to the
 * tablet game. The games close each other only through the callbacks passed here: a start or an
 * opening calls the callback, and the callback closes the rivals. The finished room offers the set
 * routes, one TV view, the access screen and trimmed states for guests.
 */
import type { Frame, Room } from '../../../core/server/room.ts';
import { createGameTime } from '../../../core/server/views/game-time.ts';
import type { TvView } from '../../../core/server/views/tv-view.ts';
import { mediaAddress } from '../../../ui/common/media-address.ts';
import '../common/events.ts';
import { TABLET_PAGE } from '../common/join-code.ts';
import { createAudience, ROOM } from './audience.ts';
import { createJoinCodes } from './join-codes.ts';
import { createMultiGame, type MultiGame } from './milionerzy-multi.ts';
import { type CoupleGame, createCoupleGame } from './milionerzy-onona.ts';
import { createSets } from './sets.ts';
import { createSoloGame } from './solo-game.ts';

/** Trzy gry na jednym ekranie, pilocie i tablecie. Która rusza, ta zamyka poprzednie. */
export function createMilionerzy(frame: Frame): Room {
  const audience = createAudience(frame.io);
  const codes = createJoinCodes(frame);
  const time = createGameTime();
  const sets = createSets(frame);

  const solo = createSoloGame(frame, {
    audience,
    time,
    sets,
    // Refers to constants declared further down. That works because it runs on a start command,
    // after this function has finished; calling it during construction would throw.
    onStart(playerName) {
      // The lookup comes before close(), while the sign-ups are still in place.
      const contestant = multi.contestantNamed(playerName);
      multi.close();
      couple.close();
      return contestant;
    },
    onWrongMode: () => multi.broadcast(),
  });
  const multi: MultiGame = createMultiGame(frame, {
    audience,
    codes,
    time,
    solo,
    onOpen: () => couple.close(),
  });
  const couple: CoupleGame = createCoupleGame(frame, {
    audience,
    codes,
    time,
    onOpen() {
      multi.close();
      solo.close();
    },
  });

  const view: TvView = {
    mode: 'milionerzy',
    gameMode: 'milionerzy',
    guestPage: { url: TABLET_PAGE, name: 'Milionerzy' },
    isOnStage: solo.isPlayed,
    unseen() {
      for (const part of [time, multi, couple]) part.unseen();
    },
    seen() {
      for (const part of [time, multi, couple]) part.seen();
    },
    // Only null or undefined passes the question on, so a plain false from the couple game already
    // settles it. The solo game answers last and gives a boolean.
    takesCodes: () => couple.takesCodes() ?? multi.takesCodes() ?? solo.takesCodes(),
    entered: () => frame.io.to(ROOM).emit('milionerzy_request_state'),
  };

  /** Nazwa pliku bywa odpowiedzią. */
  const unnamed = (media: string) => media && frame.audio.aliases.aliasOf(mediaAddress(media));

  return {
    routes: sets.routes,
    views: [view],
    accessScreen: { room: ROOM, request: 'milionerzy_request_access', reply: 'milionerzy_access' },
    // Wybory graczy przed odsłonięciem widzi tylko pilot: inaczej można by je ściągnąć.
    forGuests: {
      milm_state: (state) => ({ ...state, picks: null }),
      // Between questions there is nothing to rename, so a null question stays as it is.
      milionerzy_state: ({ question, ...state }) => ({
        ...state,
        question: question && { ...question, media: unnamed(question.media) },
      }),
      ono_state: (state) => ({ ...state, picks: null }),
    },
    events(connection) {
      for (const part of [solo, multi, couple, codes]) part.events(connection);
    },
  };
}
