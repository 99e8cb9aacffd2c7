/*
 * Runs the quiz in which all registered tablets answer the same question. The game object holds
 * the phase and the players and is replaced on open, close and reset, so the callbacks read the
 * variable afresh, while the lobby ties sockets and tokens to player ids. Tablet moves and the
 * host's question steps change the game through rules and pass the result to announce. It may lock
 * the question before broadcast sends the full state to the screens and each player's own state to
 * their sockets.
 */
import type { Untrusted } from '../../../core/common/events.ts';
import { readRecord } from '../../../core/common/read.ts';
import type { Awaiting } from '../../../core/server/attendance.ts';
import type { EventFamily, PageConnection } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { createLobby } from '../../../core/server/tablets/lobby.ts';
import { createNews } from '../../../core/server/tablets/news.ts';
import type { GameTime } from '../../../core/server/views/game-time.ts';
import { readLifeline } from '../common/lifelines.ts';
import * as rules from '../common/multi.ts';
import { type MilmSurroundings, personalState, publicState, titleOf } from '../common/multi-view.ts';
import { readAnswerIndex } from '../common/set.ts';
import type { Audience } from './audience.ts';
import type { JoinCodes } from './join-codes.ts';
import { NO_SET, type SoloGame } from './solo-game.ts';

export interface MultiOptions {
  audience: Audience;
  time: GameTime;
  codes: JoinCodes;
  solo: SoloGame;
  onOpen(): void;
}

/** Zapisany gracz i żeton, po którym poznaje się jego tablet. */
export interface Contestant {
  id: string;
  token: string;
}

export interface MultiGame extends Pick<Awaiting<string>, 'unseen' | 'seen'> {
  /** Kto z otwartych zapisów siada sam na fotelu. */
  contestantNamed(name: string): Contestant | undefined;
  /** Kończy grę bez wypraszania tabletów. */
  close(): void;
  broadcast(): void;
  /** Nic, gdy ta gra nie ma ekranu. */
  takesCodes(): boolean | undefined;
  events: EventFamily;
}

export function createMultiGame(
  { io }: Frame,
  { audience, codes, time, solo, onOpen }: MultiOptions,
): MultiGame {
  let game = rules.newGame('idle');
  const news = createNews();

  const lobby = createLobby(io, {
    game: 'milm',
    info: () => ({
      open: game.phase === 'lobby',
      active: game.active,
      phase: game.phase,
      title: titleOf(game, solo.getSet()),
    }),
    players: () => game.players,
    add: (player) => game.players.push(rules.newPlayer(player)),
    remove(id) {
      game.players = game.players.filter((player) => player.id !== id);
    },
    changed() {
      // A tablet that comes back after the question was locked without it may still answer, so the
      // phase can change here before the broadcast.
      rules.reopenFor(game, lobby.isOnline);
      broadcast();
    },
    // When the lobby gives up on a silent tablet nobody has answered anything, yet the question
    // may now be complete. Outside the answers phase there is nothing to lock, so nothing is sent.
    stopWaiting: () => announce(game.phase === 'answers'),
  });

  const around = (): MilmSurroundings => ({
    loaded: solo.getSet(),
    wrongMode: solo.getWrongMode(),
    now: time.now(),
  });
  const stateMessage = () => publicState(game, around(), codes.current, lobby);

  function broadcast() {
    audience.screens().emit('milm_state', stateMessage());
    for (const player of game.players) {
      const own = personalState(game, around(), player);
      for (const socket of lobby.socketsOf(player.id)) {
        // Another player's answer usually leaves this state as it was, so a socket that already
        // has the same content gets nothing.
        if (news.isNews(socket, own)) socket.emit('milm_me', own);
      }
    }
  }

  /** Po każdej zmianie może się okazać, że nie ma już na kogo czekać. */
  function announce(changed: boolean) {
    if (!changed) return;
    rules.lockIfAllPicked(game, lobby.isAwaited);
    broadcast();
  }

  function contestantNamed(name: string) {
    // Outside the lobby phase player is false, and for an unknown name it is undefined; either way
    // token comes out falsy and the result is undefined.
    const player = game.phase === 'lobby' && game.players.find((each) => each.name === name);
    const token = player && lobby.tokenOf(player.id);
    return token ? { id: player.id, token } : undefined;
  }

  function close() {
    if (!game.active) return;
    // The chosen answer time carries over to the empty game. The swap comes before the restart
    // because the lobby's callbacks read the game variable.
    game = rules.newGame('idle', game.answerSeconds);
    lobby.restart();
    broadcast();
  }

  async function open() {
    game = rules.newGame('lobby', game.answerSeconds);
    onOpen();
    // Przed czekaniem na kod: kto zapisze się w tym czasie, ma zostać w grze.
    lobby.restart();
    await codes.refreshQr();
    broadcast();
  }

  /** Oddaje powód odmowy. */
  function start(): string | undefined {
    // Must run before getSet, so that the players and the emptiness check get the set as it stands
    // after any redraw.
    solo.milionerzyRedrawIfPool();
    const set = solo.getSet();
    if (!set) return NO_SET;
    if (!game.players.length) return 'Nikt jeszcze nie dołączył';
    rules.start(game, set);
    lobby.tellLatecomers();
    broadcast();
    return undefined;
  }

  function tabletEvents({ on, socket }: PageConnection) {
    type Move = Untrusted<{ token: string; level?: number }>;
    // Shared gate for tablet moves: it checks the level, finds the player by socket or token, runs
    // the move and announces it only if it counted. A tap sent for level 3 that arrives at level 4
    // returns false, while a move without a level skips that check.
    function play({ token, level }: Move, move: (player: rules.MilmPlayer) => boolean) {
      // Spóźnione dotknięcie z poprzedniego pytania nie należy do tego.
      if (level !== undefined && level !== game.level) return false;
      const player = lobby.playerOf(socket, token);
      if (!player) return false;
      const counted = move(player);
      announce(counted);
      return counted;
    }
    on('milm_answer', (answer) => {
      const picked = readAnswerIndex(answer.index);
      return (
        picked !== undefined && play(answer, (player) => rules.pickAnswer(game, player, picked, time.now()))
      );
    });
    on('milm_walk', (walk) => play(walk, (player) => rules.walkAway(game, player)));
    on('milm_lifeline', (asked) => {
      const lifeline = readLifeline(asked.type);
      return (
        lifeline !== undefined &&
        play(asked, (player) => rules.takeLifeline(game, player, lifeline, Math.random))
      );
    });
    on('milm_get', async () => {
      // Joining the watchers before the wait means the page also gets broadcasts sent while the
      // code is being drawn. From now on even a player's tablet receives the full state.
      audience.watch(socket);
      await codes.refreshQr();
      socket.emit('milm_state', stateMessage());
    });
  }

  function hostEvents(connection: PageConnection) {
    const { command, move } = audience.commandsOf(connection);
    command('milm_settings', ({ answerSeconds }) => {
      // Strict comparison with the allowed list: a string or an unlisted number finds nothing and
      // leaves the setting alone.
      const seconds = rules.ANSWER_SECONDS.find((known) => known === answerSeconds);
      if (seconds === undefined) return;
      game.answerSeconds = seconds;
      broadcast();
    });
    move('milm_open', (panel) => {
      if (readRecord(panel)?.endsSolo === true) solo.close();
      return open();
    });
    move('milm_start', () => {
      // Gives false outside the lobby and undefined after a successful start, so only a real
      // refusal text reaches the panel.
      const refusal = game.phase === 'lobby' && start();
      if (refusal) connection.socket.emit('milm_error', refusal);
    });
    move('milm_show_question', () => announce(rules.showQuestion(game)));
    move('milm_show_answers', () => announce(rules.showAnswers(game, time.now())));
    move('milm_lock_all', () => announce(rules.goLocked(game)));
    move('milm_reveal', () => {
      // Revealing straight from the answers phase locks first, so the locked state is broadcast
      // before the result. Each announce stays silent when its rule reports no change.
      announce(rules.goLocked(game));
      announce(rules.reveal(game, solo.getWrongMode()));
    });
    move('milm_next', () => announce(rules.nextLevel(game)));
    move('milm_end', () => announce(rules.finish(game)));
    command('milm_kick', ({ id }) => {
      const kicked = game.players.find((player) => player.id === id);
      if (!kicked) return;
      lobby.kick(kicked.id);
      // The removed player may have been the last one awaited, so the question can lock at once.
      announce(true);
    });
    move('milm_reset', () => {
      // Unlike close, this also sends the tablets away, and they have to sign up again.
      lobby.kickAll();
      game = rules.newGame('idle', game.answerSeconds);
      broadcast();
    });
  }

  return {
    contestantNamed,
    unseen: lobby.unseen,
    seen: lobby.seen,
    close,
    broadcast,
    // Three answers: true while players may still join or the intro is on, false later in the
    // game, undefined when no game is active.
    takesCodes: () => (game.active ? game.phase === 'lobby' || game.phase === 'intro' : undefined),
    events(connection) {
      // Przed obsługą zapisów: kto się wita, dostaje stan, nawet jeśli taki sam już miał.
      connection.on('milm_hello', () => news.forget(connection.socket));
      lobby.events(connection);
      tabletEvents(connection);
      hostEvents(connection);
    },
  };
}
