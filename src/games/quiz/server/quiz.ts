/*
 * Builds the classic quiz room from the shared core and a music player. Two games exist side by
 * side, the main one and a party one, each wrapped in its own scene with a question flow; the
 * current game mode decides which scene is on screen. Both scenes, the attendance tracker and the
 * message senders are merged into one engine, which the session, host commands, seats and answers
 * handlers share. The engine has to be complete before those handlers are created. A new
 * connection first receives the state, then has the handlers attached to it.
 */
import { createAttendance } from '../../../core/server/attendance.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import { mediaAddress } from '../../../ui/common/media-address.ts';
import { isSilent } from '../common/answers.ts';
import { withoutAnswers } from '../common/phone-state.ts';
import { createEditorFiles } from './editor-files.ts';
import '../common/events.ts';
import {
  canAnswer,
  change,
  newGame,
  partyBeside,
  progressOf,
  type QuizGame,
  type QuizPlayer,
  seatedPlayers,
} from '../common/game.ts';
import { takesCodes } from '../common/state.ts';
import { answerEvents } from './answer-events.ts';
import { type Engine, QUIZ_PANELS, type Scene } from './engine.ts';
import type { QuizExtension } from './extension.ts';
import { createGamesInQuestions } from './games-in-questions.ts';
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
export function createQuiz(core: Frame, music: Engine['music']): Quiz {
  const { joining, gameModes, firstSteps, volumes } = core;
  const game = newGame(Date.now());
  const partyGame = partyBeside(game);
  // One array is shared by reference with the games, the state message and the engine, so an
  // extension added later through `extend` reaches them too. Replacing the array instead of
  // pushing to it would break that.
  const extensions: QuizExtension[] = [];
  const gamesInQuestions = createGamesInQuestions(extensions);
  const isParty = () => gameModes.gameMode === 'party';
  const gameOnScreen = () => (isParty() ? partyGame : game);
  const message = createStateMessage(core, game, gameOnScreen, extensions, joining, gameModes);
  const smallMessages = createSmallMessages(core, game, gameOnScreen);
  // The callback refers to `quiz`, which is assigned further down. It may only run once this
  // function has got that far; an earlier call would throw.
  const attendance = createAttendance<QuizPlayer>(() => {
    quiz.stopWaiting();
    for (const extension of extensions) extension.stopWaiting?.();
  });
  function awaitedPlayers() {
    const here = seatedPlayers(game).filter(attendance.isAwaited);
    // With 7 awaited and 3 able to answer, 6 < 7 keeps the question open for all 7; with 4 able, 8
    // is not below 7 and only those 4 count. Exactly half is enough.
    const able = here.filter((player) => canAnswer(game, player));
    // Bez drużyny zostają tablety, których nikt nie trzyma; gdy nie ma jej większość, sala dopiero wybiera.
    return 2 * able.length < here.length ? here : able;
  }
  /** Dopóki drużyny nie ma nikt, sala dopiero ją wybiera, a pytanie przepadłoby wszystkim. */
  function thinkingPlayers() {
    // Looser than `awaitedPlayers`: a single player able to answer narrows the list. When one of
    // three has a team, the question still waits for three, but only that one counts as silent.
    const awaited = awaitedPlayers();
    const able = awaited.filter((player) => canAnswer(game, player));
    return able.length > 0 ? able : awaited;
  }
  // The room registers itself as the first extension, so `silentCount` travels in the state like
  // any other extension's field. Without an active question it is 0.
  extensions.push({
    stateFields: ({ scene, activeQuestion: question }) => ({
      silentCount: question
        ? thinkingPlayers().filter((player) => isSilent({ scene }, question, player)).length
        : 0,
    }),
  });
  // Both scenes get the same attendance and the same awaited list, and that list is drawn from the
  // main game's seats.
  const sceneOf = (one: QuizGame): Scene => ({
    game: one,
    ...createQuestionFlow(core, one, gamesInQuestions, message, smallMessages, music, {
      attendance,
      awaitedPlayers,
    }),
  });
  const quiz = sceneOf(game);
  const party = sceneOf(partyGame);
  const onScreen = () => (isParty() ? party : quiz);
  // A socket in the quiz panels' room steers the main quiz even while the party is on screen; any
  // other socket steers whatever is shown.
  const steeredBy = ({ rooms }: GameSocket) => (rooms.has(QUIZ_PANELS) ? quiz : onScreen());
  // Spreading `quiz` makes `engine.game` the main game, so the seats belong to it in party mode
  // too. Later spreads win over earlier ones if names collide.
  const engine: Engine = {
    core,
    music,
    extensions,
    ...message,
    ...smallMessages,
    ...quiz,
    party,
    attendance,
    awaitedPlayers,
    onScreen,
    steeredBy,
  };
  gameModes.onChange(() => {
    const { activeQuestion } = onScreen().game.state;
    if (activeQuestion) gamesInQuestions.reopen(activeQuestion);
  });

  const session = createSession(engine, joining, gameModes);
  const commands = hostCommands(engine, firstSteps, volumes);
  const seats = createSeats(engine);
  const answers = answerEvents(engine);
  const editorFiles = createEditorFiles(core, core.uploads);
  const mediaAlias = (stored: string) => core.audio.aliases.aliasOf(mediaAddress(String(stored)));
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
        unseen: quiz.unseen,
        seen: quiz.seen,
        isUnderWay: () => progressOf(game).underWay,
        isOver() {
          const { type, showPlayersWithQR, showZarazZaczynamy } = game.state;
          // Po „Koniec gry” telewizor nikogo już nie zaprasza.
          const invites = showPlayersWithQR || showZarazZaczynamy;
          // An idle quiz counts as over only when it neither invites players nor has progress.
          // Right after a fresh entry the QR screen is on, so the result is false.
          return type === 'THANKS' || (type === 'IDLE' && !invites && !progressOf(game).underWay);
        },
        takesCodes: () => takesCodes(game.state),
        enter(resume) {
          // A fresh entry opens the QR invitation; a resumed one keeps the flags as they were.
          if (!resume) change(game, { showZarazZaczynamy: false, showPlayersWithQR: true });
        },
        entered: engine.broadcastStateImmediate,
      },
    ],
    forGuests: { update_state: (full) => withoutAnswers(full, mediaAlias), admin_repeat_music: mediaAlias },
    greeting: session.resetOrphanedGameState,
    events(connection) {
      const { on, socket } = connection;
      // Sent at once on connecting and repeated on request, so a page that lost track can ask
      // again. The count covers connected players of the main game only.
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
