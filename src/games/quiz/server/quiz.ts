import type { Frame, Room } from '../../../core/server/room.ts';
import { mediaAddress } from '../../../ui/common/media-address.ts';
import { withoutAnswers } from '../common/phone-state.ts';
import { createEditorFiles } from './editor-files.ts';
import '../common/events.ts';
import { change, newGame, progressOf } from '../common/game.ts';
import { answerEvents } from './answer-events.ts';
import type { Engine } from './engine.ts';
import type { QuizExtension } from './extension.ts';
import { hostCommands } from './host-commands.ts';
import { createQuestionFlow } from './question-flow.ts';
import { getQuizFiles, loadQuestions, type StoredQuiz } from './quiz-files.ts';
import { createSeats } from './seats.ts';
import { createSession } from './session.ts';
import { createSmallMessages } from './small-messages.ts';
import { createStateMessage } from './state-message.ts';

export interface Quiz extends Engine, Room {
  /** Dokłada rodzaj pytania albo grę innego pokoju. */
  extend(extension: QuizExtension): void;
  files: { list(): string[]; load(name: string): StoredQuiz };
}

/** Klasyczny quiz. Reguły stoją w `common/`; tu zdarzenia zamieniają się w ich wywołania. */
export function createQuiz(core: Frame): Quiz {
  const { joining, gameModes, firstSteps, volumes } = core;
  const game = newGame(Date.now());
  const extensions: QuizExtension[] = [];
  const message = createStateMessage(core, game, extensions, joining, gameModes);
  const smallMessages = createSmallMessages(core, game);
  const flow = createQuestionFlow(core, game, extensions, message, smallMessages);
  const engine: Engine = { core, game, extensions, ...message, ...smallMessages, ...flow };

  const session = createSession(engine, joining, gameModes);
  const commands = hostCommands(engine, firstSteps, volumes);
  const seats = createSeats(engine);
  const answers = answerEvents(engine);
  const editorFiles = createEditorFiles(core, core.uploads);
  const soundAlias = (audio: string) => core.audio.aliases.aliasOf(mediaAddress(String(audio)));
  joining.onChange(() => engine.emitStateToAll());

  return {
    ...engine,
    extend: (extension) => extensions.push(extension),
    files: {
      list: () => getQuizFiles(core.places.quizzesDir),
      load: (name) => loadQuestions(core.places.quizzesDir, name, Date.now()),
    },
    views: [
      {
        mode: 'quiz',
        gameMode: 'quiz',
        guestPage: { url: '/vote.html', name: 'Tramvela Quiz' },
        isUnderWay: () => progressOf(game).underWay,
        enter(resume) {
          if (!resume) change(game, { showZarazZaczynamy: false, showPlayersWithQR: true });
        },
        entered: engine.broadcastStateImmediate,
      },
    ],
    forGuests: { update_state: (full) => withoutAnswers(full, soundAlias), admin_repeat_music: soundAlias },
    greeting: session.resetOrphanedGameState,
    events(connection) {
      const { on, socket } = connection;
      const greet = () => {
        engine.emitStateToSocket(socket);
        socket.emit('users_count', game.players.size);
      };
      on('request_state', greet);
      greet();
      commands(connection);
      session.events(connection);
      editorFiles(connection);
      seats(connection);
      answers(connection);
    },
  };
}
