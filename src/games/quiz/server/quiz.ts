import type { Core } from '../../../core/server/core.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import type { Joining } from '../../../core/server/joining/joining.ts';
import type { FirstSteps } from '../../../core/server/program/first-steps.ts';
import type { GameModes } from '../../../core/server/views/game-mode.ts';
import type { Volumes } from '../../../core/server/volumes.ts';
import '../common/events.ts';
import { newGame } from '../common/game.ts';
import { answerEvents } from './answer-events.ts';
import type { Engine } from './engine.ts';
import type { QuizExtension } from './extension.ts';
import { hostCommands } from './host-commands.ts';
import { createNews } from './news.ts';
import { createQuestionFlow } from './question-flow.ts';
import { createSeats } from './seats.ts';
import { createSession } from './session.ts';
import { createStateMessage } from './state-message.ts';

export interface Quiz extends Engine {
  /** Dokłada rodzaj pytania albo grę innego pokoju. */
  extend(extension: QuizExtension): void;
  resetOrphanedGameState: EventFamily;
  /** Stan dla każdej nowej strony i na jej prośbę. */
  stateEvents: EventFamily;
  hostEvents: EventFamily;
  playerEvents: EventFamily;
}

interface Needs {
  joining: Joining;
  gameModes: GameModes;
  firstSteps: FirstSteps;
  volumes: Volumes;
}

/** Klasyczny quiz. Reguły stoją w `common/`; tu zdarzenia zamieniają się w ich wywołania. */
export function createQuiz(core: Core, { joining, gameModes, firstSteps, volumes }: Needs): Quiz {
  const game = newGame(Date.now());
  const extensions: QuizExtension[] = [];
  const message = createStateMessage(core, game, extensions, joining, gameModes);
  const news = createNews(core, game);
  const flow = createQuestionFlow(core, game, extensions, message, news);
  const engine: Engine = { core, game, extensions, ...message, ...news, ...flow };

  const session = createSession(engine, joining, gameModes);
  const commands = hostCommands(engine, firstSteps, volumes);
  const seats = createSeats(engine);
  const answers = answerEvents(engine);
  joining.onChange(() => engine.emitStateToAll());

  return {
    ...engine,
    extend: (extension) => extensions.push(extension),
    resetOrphanedGameState: session.resetOrphanedGameState,
    stateEvents({ on, socket }) {
      const greet = () => {
        engine.emitStateToSocket(socket);
        socket.emit('users_count', game.players.size);
      };
      on('request_state', greet);
      greet();
    },
    hostEvents(connection) {
      commands(connection);
      session.events(connection);
    },
    playerEvents(connection) {
      seats(connection);
      answers(connection);
    },
  };
}
