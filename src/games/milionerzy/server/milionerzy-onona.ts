/*
 * Runs the couple's game, where two tablets hold one role each and the host leads them through a
 * shuffled pool of questions. Seats, names and devices live beside the game object, so a closed
 * game leaves the couple signed in, while reset and kick sign them out. A tablet enters through a
 * hello with its token or through a join, and both end in welcome. After a change, broadcast sends
 * the full state to the screens, a personal one to each role and the list of free roles to the
 * waiting room.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { shuffled } from '../../../core/common/chance.ts';
import { parseJson } from '../../../core/common/json.ts';
import { cleanPlayerName } from '../../../core/common/lobby.ts';
import { deviceOf } from '../../../core/server/access/device.ts';
import type { Awaiting } from '../../../core/server/attendance.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import type { EventFamily, PageConnection } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { isSameGuest } from '../../../core/server/same-guest.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import { createFreedSeats } from '../../../core/server/tablets/freed-seats.ts';
import { createTokenSeats } from '../../../core/server/tablets/token-seats.ts';
import type { GameTime } from '../../../core/server/views/game-time.ts';
import * as rules from '../common/couple.ts';
import { type OnoLobbyInfo, personalState, publicState } from '../common/couple-view.ts';
import type { Audience } from './audience.ts';
import type { JoinCodes } from './join-codes.ts';

/**
 * Room for tablets without a role. They get only the short lobby message, which tells them which
 * roles are still free.
 */
const WAITING = 'ono_waiting';

export interface CoupleOptions {
  audience: Audience;
  time: GameTime;
  codes: JoinCodes;
  onOpen(): void;
}

export interface CoupleGame extends Pick<Awaiting<rules.Role>, 'unseen' | 'seen'> {
  /** Kończy grę; Para Młoda zostaje zapisana do następnej. */
  close(): void;
  /** Nic, gdy ta gra nie ma ekranu. */
  takesCodes(): boolean | undefined;
  events: EventFamily;
}

/** Własna lista gospodarza zastępuje wbudowaną. Tylko ją czytamy, także gdy jest zepsuta. */
function loadQuestions({ dataDir, publicDir }: Places): rules.OnOnaQuestions {
  // The choice depends only on whether the host's file exists. If it is there but cannot be
  // parsed, the result is an empty list, not the built-in one.
  const own = join(dataDir, 'milionerzy', 'on-ona-pytania.json');
  const file = existsSync(own) ? own : join(publicDir, 'milionerzy', 'on-ona', 'pytania.json');
  try {
    return rules.readQuestionList(parseJson(readFileSync(file, 'utf8')));
  } catch (error) {
    console.warn('⚠️ Nie wczytano pytań ON / ONA:', (error as Error).message);
    return rules.readQuestionList(undefined);
  }
}

export function createCoupleGame(
  { io, places }: Frame,
  { audience, codes, time, onOpen }: CoupleOptions,
): CoupleGame {
  const seats = createTokenSeats<rules.Role>();
  const freedSeats = createFreedSeats<rules.Role>();
  const names = new Map<rules.Role, string>();
  const devices = new Map<rules.Role, string>();
  let game = rules.newGame();

  const lobbyInfo = (): OnoLobbyInfo => ({
    open: game.phase === 'lobby',
    active: game.active,
    taken: rules.byRole((role) => names.has(role)),
  });

  function stateMessage() {
    const players = rules.byRole((role) => {
      const name = names.get(role);
      return name ? { name, online: seats.isOnline(role) } : null;
    });
    return publicState(game, players, codes.current, time.now());
  }

  function broadcast() {
    audience.screens().emit('ono_state', stateMessage());
    for (const [role, name] of names) {
      // Names drive the loop, so a role that was signed out gets no personal state.
      for (const socket of seats.socketsOf(role)) socket.emit('ono_me', personalState(game, role, name));
    }
    io.to(WAITING).emit('ono_lobby', lobbyInfo());
  }

  function welcome(socket: GameSocket, role: rules.Role) {
    // Leaving comes before the broadcast, so a tablet that has just been seated does not get the
    // lobby list as well.
    socket.leave(WAITING);
    socket.emit('ono_you', { role, token: seats.tokenOf(role) ?? '' });
    broadcast();
  }

  function signOut(role: rules.Role) {
    for (const socket of seats.free(role)) socket.emit('ono_kicked');
    names.delete(role);
    devices.delete(role);
  }

  function takeRole(socket: GameSocket, role: rules.Role, name: string) {
    // Połączenie, z którego tablet zgłosił się pierwszy raz, mogło umrzeć, zanim doszła odpowiedź. Żeton zostaje,
    // bo to samo zgłoszenie dochodzi czasem jeszcze starym połączeniem i odebrałoby miejsce nowemu.
    const seat = { device: devices.get(role), isOnline: seats.isOnline(role) };
    // Only a definite yes counts as the same guest. The seat is then looked up with its own
    // current token, as if the tablet had sent it, so the repeated join gets the same token back
    // and the stored name stays.
    const isBack = isSameGuest(socket, seat, false) === 'yes';
    if (isBack && seats.find(socket, seats.tokenOf(role)) === role) return welcome(socket, role);
    // Being awaited covers a short loss of connection too: a bride whose tablet dropped a moment
    // ago still keeps her seat from a stranger.
    if (seats.isAwaited(role)) {
      socket.emit('ono_error', `${rules.ROLE_NAME[role]} już gra na innym urządzeniu`);
      return;
    }
    const refusal = freedSeats.refusal(socket, role);
    if (refusal) return void socket.emit('ono_error', refusal);
    // Jeden tablet nie może odpowiadać za oboje.
    const previous = seats.leave(socket);
    // A tablet that joined as groom and now joins as bride gives up the groom's seat, name and
    // device. If another connection still holds the old role, that role stays signed in.
    if (previous && !seats.isOnline(previous)) signOut(previous);
    seats.take(socket, role);
    names.set(role, name || rules.ROLE_NAME[role]);
    devices.set(role, deviceOf(socket));
    welcome(socket, role);
  }

  function answer(role: rules.Role | undefined, pick: rules.CouplePick | null | undefined) {
    // Here null and undefined differ: null is a valid pick that clears the answer, undefined means
    // the input could not be read and is refused.
    if (!role || pick === undefined || game.phase !== 'question') return false;
    game.answers[role] = pick;
    broadcast();
    return true;
  }

  function tabletEvents({ on, onLeave, socket }: PageConnection) {
    on('ono_hello', ({ token }) => {
      // Without an active game even a valid token leads to the waiting room; the lobby message
      // with active set to false tells the page why.
      const role = game.active && seats.find(socket, token);
      if (role) return welcome(socket, role);
      socket.join(WAITING);
      socket.emit('ono_lobby', lobbyInfo());
    });
    on('ono_join', ({ role, name }) => {
      const wanted = rules.readRole(role);
      if (wanted && game.active) takeRole(socket, wanted, cleanPlayerName(name));
    });
    on('ono_answer', ({ pick, token, question }) => {
      // A tap that waited out a network break carries the text of its own question and is dropped
      // if another one is showing. A message without that text is accepted.
      const isNow = question === undefined || question === rules.questionOf(game);
      return isNow && answer(seats.find(socket, token), rules.readPick(pick));
    });
    on('ono_get', async () => {
      audience.watch(socket);
      await codes.refreshQr();
      socket.emit('ono_state', stateMessage());
    });
    onLeave(() => {
      // Only the connection goes. The name and device stay, so the role shows as offline and the
      // tablet can return with its token.
      if (seats.leave(socket)) broadcast();
    });
  }

  async function open() {
    // The list is read again at each opening, so edits to the file count from the next game
    // without a restart.
    const { title, questions } = loadQuestions(places);
    game = rules.newGame({ title, questions: shuffled(questions) });
    // Runs once the new game is in place but before the wait for the code, so the caller's
    // reaction is not held up by the drawing.
    onOpen();
    await codes.refreshQr();
    broadcast();
  }

  function hostEvents(connection: PageConnection) {
    const { command, move } = audience.commandsOf(connection);
    move('ono_open', open);
    move('ono_start', () => {
      if (game.phase !== 'lobby') return;
      if (!game.pool.length) return void connection.socket.emit('ono_error', 'Brak pytań ON / ONA');
      rules.nextQuestion(game);
      broadcast();
    });
    command('ono_set_answer', ({ role, pick }) =>
      answer(rules.readRole(role), pick === null ? null : rules.readPick(pick)),
    );
    move('ono_reveal', () => {
      rules.reveal(game);
      broadcast();
    });
    move('ono_next', () => {
      // A second press while the next question is already showing is ignored and does not skip it.
      if (game.phase !== 'reveal') return;
      rules.nextQuestion(game);
      broadcast();
    });
    move('ono_end', () => {
      if (!game.active) return;
      // The copy keeps the pool and the history for the final screen and removes any lifeline
      // still on display.
      game = { ...game, phase: 'final', lifeline: null };
      broadcast();
    });
    move('ono_reset', () => {
      // Both roles are signed out before the game is replaced, which is what sets this apart from
      // close.
      rules.ROLES.forEach(signOut);
      game = rules.newGame();
      broadcast();
    });
    command('ono_kick', ({ role }) => {
      const kicked = rules.readRole(role);
      if (!kicked) return;
      // Must come before signOut, which frees the seat and would leave no sockets to note down.
      freedSeats.freed(kicked, seats.socketsOf(kicked));
      signOut(kicked);
      broadcast();
    });
    move('ono_lifeline', ({ type }) => {
      if (game.phase !== 'question') return;
      rules.showLifeline(game, type, time.now(), Math.random);
      broadcast();
    });
    move('ono_aud', ({ step }) => {
      if (game.lifeline?.type !== 'aud') return;
      // The step returns a new value, so it has to be stored back before the broadcast.
      game.lifeline.aud = rules.runNoiseStep(game.lifeline.aud, step, time.now());
      broadcast();
    });
  }

  return {
    unseen: seats.unseen,
    seen: seats.seen,
    // False once the questions begin, undefined when no game is active.
    takesCodes: () => (game.active ? game.phase === 'lobby' : undefined),
    close() {
      if (!game.active) return;
      game = rules.newGame();
      broadcast();
    },
    events(connection) {
      tabletEvents(connection);
      hostEvents(connection);
    },
  };
}
