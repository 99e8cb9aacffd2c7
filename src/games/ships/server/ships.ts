/*
 * Joins the quiz question and the solo game into one room and decides what guests may see of them.
 * Both parts listen on every connection, while forGuests rewrites outgoing messages so that ship
 * positions are cut down to what the shots, or the host's reveal, have uncovered. A new message
 * that carries ships needs its own entry there.
 */
import type { Frame, Room } from '../../../core/server/room.ts';
import { veiledFleet } from '../../../ui/common/ships-board.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import { veiledSoloGame } from '../common/solo.ts';
import { createShipsQuestion } from './ships-question.ts';
import { createSoloGame } from './solo-game.ts';
import { builtInBoard, registerRoutes } from './statki-solo-config.ts';

/** Statki: pytanie w quizie i osobna gra gospodarza o nagrody. */
export function createShips(frame: Frame, quiz: Quiz): Room {
  const question = createShipsQuestion(frame, quiz);
  const solo = createSoloGame(frame, quiz);
  return {
    routes: registerRoutes(frame),
    views: [{ mode: 'statki' }],
    liveContent: () => builtInBoard(frame.places),
    forGuests: {
      update_state(full) {
        const { activeQuestion, shipsGame, shipsSoloGame } = full;
        // Works on copies, since changing the full state would also take the ships away from those
        // entitled to see them.
        const state = { ...full };
        // The question itself also lists the ships, so veiling shipsGame alone would still give
        // the positions away.
        if (activeQuestion?.ships) state.activeQuestion = { ...activeQuestion, ships: undefined };
        if (shipsGame) state.shipsGame = { ...shipsGame, ships: question.fleetForGuests() ?? [] };
        if (shipsSoloGame) state.shipsSoloGame = veiledSoloGame(shipsSoloGame);
        return state;
      },
      // The fleet is added once at least one shot has hit; an update with nothing but misses
      // passes through as it is.
      ships_game_update: (update) =>
        Object.values(update.shots).some(({ hit }) => hit)
          ? { ...update, ships: question.fleetForGuests() }
          : update,
      // After a reset the game is null, and guests must receive that null too.
      ships_solo_state: (game) => game && veiledSoloGame(game),
      // The result has no fleet of its own, so it is taken from the current game and veiled
      // according to the shots being sent.
      ships_solo_shot_result: (result) => ({
        ...result,
        ships: veiledFleet(solo.current()?.ships ?? [], result.shots),
      }),
    },
    events(connection) {
      question.events(connection);
      solo.events(connection);
    },
  };
}
