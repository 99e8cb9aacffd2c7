/*
 * Runs the game of a single contestant on the server. Page events and host commands are checked
 * here, then handed to pure rule functions that return the next state, or undefined when the move
 * is not allowed. Accepted states replace the old one and go out to the room, together with the
 * contestant, the start time and the set's file name held beside them. The loaded set outlives a
 * single game, and the wrong-answer mode is also written to a preferences file.
 */
import { join } from 'node:path';
import { readRecord, textOf } from '../../../core/common/read.ts';
import { pageRoom } from '../../../core/server/access/who-gets-what.ts';
import type { EventFamily, PageConnection } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import type { GameTime } from '../../../core/server/views/game-time.ts';
import { MILIONERZY_ROLES } from '../common/events.ts';
import { TABLET_PAGE } from '../common/join-code.ts';
import { readWrongMode, type WrongMode } from '../common/ladder.ts';
import { readLifeline } from '../common/lifelines.ts';
import type { PlayedSet } from '../common/multi.ts';
import { readAnswerIndex } from '../common/set.ts';
import * as rules from '../common/solo.ts';
import { getMilionerzyPublicState, momentOf } from '../common/solo-view.ts';
import { type Audience, ROOM } from './audience.ts';
import type { Contestant } from './milionerzy-multi.ts';
import type { Sets } from './sets.ts';

export const NO_SET = 'Najpierw załaduj zestaw 12 pytań';

export interface SoloOptions {
  audience: Audience;
  time: GameTime;
  sets: Sets;
  /** Zamyka pozostałe gry i oddaje zawodnika, jeśli zapisał się z tabletu. */
  onStart(playerName: string): Contestant | undefined;
  onWrongMode(): void;
}

/** Gra na fotelu. Trzyma też zestaw i regułę złej odpowiedzi, z których korzysta gra na tabletach. */
export interface SoloGame {
  getSet(): PlayedSet | null;
  getWrongMode(): WrongMode;
  milionerzyRedrawIfPool(): void;
  close(): void;
  takesCodes(): boolean;
  isPlayed(): boolean;
  events: EventFamily;
}

export function createSoloGame(
  frame: Frame,
  { audience, sets, time, onStart, onWrongMode }: SoloOptions,
): SoloGame {
  const { io } = frame;
  const prefsFile = join(frame.places.dataDir, 'milionerzy-prefs.json');
  let milionerzyState = rules.createMilionerzyDefaultState();
  // Set anew at each start and left undefined when the name given there belongs to nobody who
  // signed up. A reset does not clear it.
  let contestant: Contestant | undefined;
  let startedAt = 0;
  let setFile = '';
  let milionerzyWrongMode =
    readJson(prefsFile, (prefs) => readWrongMode(readRecord(prefs)?.wrongMode)) ?? 'end';
  let prefsWritten = Promise.resolve();
  // Passed as a function so that closing waits for the latest write, not for the resolved promise
  // stored at creation.
  frame.onClose(() => prefsWritten);

  const publicState = () => ({
    ...getMilionerzyPublicState(milionerzyState, milionerzyWrongMode, time.now()),
    contestant: contestant?.id,
    startedAt,
    setFile,
  });
  const broadcastMilionerzyState = () => void io.to(ROOM).emit('milionerzy_state', publicState());

  // Undefined from a rule means the move is refused: the old state stays, nothing is sent and the
  // caller gets false.
  function change(next: rules.SoloState | undefined) {
    if (!next) return false;
    milionerzyState = next;
    broadcastMilionerzyState();
    return true;
  }

  /** Suwak tła wysyła dziesiątki zmian na sekundę, a tablety żadnej z nich nie rysują. */
  function changeScenery(next: rules.SoloState) {
    // The state is stored as usual, so pages skipped here get the new scenery with the next full
    // broadcast.
    milionerzyState = next;
    io.to(ROOM).except(pageRoom(TABLET_PAGE)).emit('milionerzy_state', publicState());
  }

  function getSet() {
    const { title, currencyLabel, questions } = milionerzyState;
    // No questions means no set; the null is what makes a start refuse.
    return questions.length ? { title, currencyLabel, questions } : null;
  }

  // Changes the questions without telling anyone. The caller has to broadcast afterwards, as the
  // start command does through change(). A set without a pool keeps its questions.
  function milionerzyRedrawIfPool() {
    if (milionerzyState.pool)
      milionerzyState = { ...milionerzyState, questions: sets.draw(milionerzyState.pool) };
  }

  function setMilionerzyWrongMode(wrongMode: WrongMode) {
    milionerzyWrongMode = wrongMode;
    // The new mode applies at once and does not wait for the disk. Catching here also keeps
    // prefsWritten from rejecting, so a failed write cannot break closing.
    prefsWritten = writeJson(prefsFile, { wrongMode }).catch((error) =>
      console.warn('⚠️ Nie zapisano ustawień Milionerów:', error.message),
    );
    broadcastMilionerzyState();
    // The tablet game reads the same mode through getWrongMode, so its pages need a fresh state as
    // well.
    onWrongMode();
  }

  function readSet(filename: unknown, data: unknown) {
    // A file name wins over data sent along with it; an empty name falls through to the data.
    if (filename) return sets.read(filename);
    if (data) return sets.normalize(data);
    throw new Error('Brak pliku lub danych');
  }

  // Ties a tap to one question of one game. A tap made for question 3 that arrives when qNo is
  // already 4 no longer matches and is dropped. Pages that send no moment are let through.
  const isNow = (about: unknown) =>
    about === undefined || about === momentOf({ startedAt, qNo: milionerzyState.qNo });

  function pageEvents({ on, socket }: PageConnection) {
    const sendState = () => void socket.emit('milionerzy_state', publicState());
    // The host may play at any time. A player page must show the token of the signed-up
    // contestant; when the game started without one, any player page may answer.
    const mayPlay = (token: unknown) =>
      audience.roleOf(socket) === 'admin' ||
      (audience.roleOf(socket) === 'player' && (!contestant || contestant.token === token));

    on('register_milionerzy', ({ role: claimed }) => {
      // An unknown role becomes undefined: it is registered as such and gets no state in reply.
      const role = MILIONERZY_ROLES.find((known) => known === claimed);
      audience.register(socket, role);
      if (role && role !== 'guest') sendState();
      if (role === 'admin') socket.emit('milionerzy_files_list', sets.getMilionerzyFiles());
    });
    on('milionerzy_set_mode', () => void socket.join(ROOM));
    on('milionerzy_request_state', sendState);
    on('milionerzy_answer', ({ index, player, about, token }) => {
      if (!isNow(about)) return false;
      const picked = readAnswerIndex(index);
      // Compared with undefined because 0 is a valid answer, the first one. These refusals come
      // before the registration below, so a late or malformed answer gives the page no role.
      if (picked === undefined || !rules.isAsking(milionerzyState.phase)) return false;
      // Obudzony tablet potrafi odpowiedzieć, zanim zgłosi się na nowo.
      if (player === true && !audience.roleOf(socket)) audience.register(socket, 'player');
      return mayPlay(token) && change(rules.pickAnswer(milionerzyState, picked));
    });
    on(
      'milionerzy_walk_away',
      ({ token, about }) => isNow(about) && mayPlay(token) && change(rules.walkAway(milionerzyState)),
    );
  }

  function hostEvents(connection: PageConnection) {
    const { socket } = connection;
    const { command, move } = audience.commandsOf(connection);
    // Both confirm and reveal lead here, so either command has the same effect.
    const reveal = () => change(rules.milionerzyDoConfirmReveal(milionerzyState, milionerzyWrongMode));

    command(
      'milionerzy_get_files',
      () => void socket.emit('milionerzy_files_list', sets.getMilionerzyFiles()),
    );
    move('milionerzy_load', ({ filename, data, playerName }) => {
      try {
        const set = readSet(filename, data);
        // Set after reading, so a set that fails to load leaves the old name, and before change(),
        // so the broadcast already carries the new one.
        setFile = textOf(filename).trim();
        change(rules.load(set, textOf(playerName).trim()));
        socket.emit('milionerzy_load_ok', {
          title: set.title,
          count: set.questions.length,
          poolSize: set.pool?.length ?? 0,
        });
      } catch (error) {
        socket.emit('milionerzy_load_error', (error as Error).message || 'Błąd ładowania');
      }
    });
    move('milionerzy_start', ({ playerName }) => {
      // Checked before onStart, because onStart closes the other games; a start without a set must
      // leave them running.
      if (!getSet()) return void socket.emit('milionerzy_load_error', NO_SET);
      const name = textOf(playerName).trim();
      contestant = onStart(name);
      milionerzyRedrawIfPool();
      // The contestant, the drawn questions and this time are all in place before change(), so one
      // broadcast describes the whole new game. The new time also makes moments from the previous
      // game stop matching.
      startedAt = Date.now();
      change(rules.start(milionerzyState, name));
    });
    move('milionerzy_show_question', () => change(rules.showQuestion(milionerzyState)));
    move('milionerzy_show_answers', () => change(rules.showAnswers(milionerzyState)));
    move('milionerzy_confirm', reveal);
    move('milionerzy_reveal', reveal);
    move('milionerzy_next', () => change(rules.nextQuestion(milionerzyState, milionerzyWrongMode)));
    move('milionerzy_reset', () => change(rules.reset(milionerzyState)));
    command('milionerzy_lifeline', ({ type }) => {
      const lifeline = readLifeline(type);
      // The clock and the source of chance are passed in, which keeps the rule itself free of
      // both.
      if (lifeline) change(rules.takeLifeline(milionerzyState, lifeline, time.now(), Math.random));
    });
    command('milionerzy_set_wrong_mode', ({ mode }) => {
      const wrongMode = readWrongMode(mode);
      if (wrongMode) setMilionerzyWrongMode(wrongMode);
    });
    command('milionerzy_set_camera', ({ on }) =>
      changeScenery({ ...milionerzyState, cameraOn: Boolean(on) }),
    );
    command('milionerzy_set_bg_viz', (payload) => {
      const tuning = readRecord(payload);
      if (tuning) changeScenery(rules.tuneBackground(milionerzyState, tuning));
    });
  }

  return {
    getSet,
    getWrongMode: () => milionerzyWrongMode,
    milionerzyRedrawIfPool,
    takesCodes: () => milionerzyState.phase === 'idle' || milionerzyState.phase === 'intro',
    // The intro counts as being played here, although takesCodes still accepts codes during it.
    isPlayed: () => milionerzyState.phase !== 'idle' && !rules.isOver(milionerzyState.phase),
    close() {
      // An idle game has nothing to reset, so closing it again sends no needless state.
      if (milionerzyState.phase !== 'idle') change(rules.reset(milionerzyState));
    },
    events(connection) {
      pageEvents(connection);
      hostEvents(connection);
    },
  };
}
