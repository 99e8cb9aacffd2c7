import type { Frame, Room } from '../../../core/server/room.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import { createShipsQuestion } from './ships-question.ts';
import { createSoloGame } from './solo-game.ts';
import { registerRoutes } from './statki-solo-config.ts';

/** Statki: pytanie w quizie i osobna gra gospodarza o nagrody. */
export function createShips(frame: Frame, quiz: Quiz): Room {
  const question = createShipsQuestion(frame, quiz);
  const solo = createSoloGame(frame, quiz);
  return {
    routes: registerRoutes(frame),
    views: [{ mode: 'statki' }],
    events(connection) {
      question(connection);
      solo(connection);
    },
  };
}
