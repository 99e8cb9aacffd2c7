/*
 * Connects the engine, the lobby and the question sets to sockets, and gives the result to the
 * frame as a room. Incoming events are split into three families: watching, tablets and the host
 * panel. Most handlers hand their work to the engine or the lobby, which call broadcast when
 * something has changed. broadcast builds one scene and cuts three views from it: a full one for
 * hosts, a public one for other watchers and a personal one for each player. Membership in the
 * HOSTS socket room decides both who sees the answers and who may command.
 */
import '../common/events.ts';
import type { Untrusted } from '../../../core/common/events.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import { type EventFamily, onlyWhen } from '../../../core/server/hub.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import { createLobby } from '../../../core/server/tablets/lobby.ts';
import { createNews } from '../../../core/server/tablets/news.ts';
import { isUnderWay, newPlayer } from '../common/game.ts';
import { GAME_TITLE, withCount } from '../common/set.ts';
import { adminState, personalState, publicState, type Scene } from '../common/views.ts';
import { createEngine, type Refusal } from './engine.ts';
import { createPnmSets, messageOf } from './sets.ts';

const WATCHERS = 'pnm';
/** Ci z `WATCHERS`, którzy widzą dobrą odpowiedź i wszystkie zakłady. Telewizor na laptopie tu nie należy. */
const HOSTS = 'pnm_hosts';

export function createPostawNaMilion(frame: Frame): Room {
  const { io } = frame;
  const sets = createPnmSets(frame);
  // The engine and the lobby need each other. The arrow function reads lobby when it is called,
  // not while the engine is being created, when lobby does not exist yet.
  const engine = createEngine(sets, (id) => lobby.isAwaited(id), broadcast);
  const lobby = createLobby(io, {
    game: 'pnm',
    info: () => ({
      open: engine.game.phase === 'lobby',
      active: engine.game.active,
      title: sets.current?.title ?? GAME_TITLE,
    }),
    players: () => engine.game.players,
    add: (player) => engine.game.players.push(newPlayer(player)),
    remove: engine.remove,
    changed: broadcast,
    stopWaiting: engine.stopWaiting,
  });
  const news = createNews();
  // A restart to idle also stops the timers, so none of them fires after the frame has closed.
  frame.onClose(() => engine.restart('idle'));

  // Built anew for each send, because the deadline, the loaded set and the current time keep
  // changing, and restart replaces the game object.
  const sceneNow = (): Scene => ({
    game: engine.game,
    deadline: engine.deadline,
    clockWaits: engine.clock.isHeld,
    set: sets.current,
    now: Date.now(),
    tablets: lobby,
  });

  function broadcast() {
    const scene = sceneNow();
    io.to(HOSTS).emit('pnm_state', adminState(scene));
    // Hosts are in both rooms. Without the exclusion they would also get the public state, which
    // lacks the answer and would overwrite their own.
    io.to(WATCHERS).except(HOSTS).emit('pnm_state', publicState(scene));
    for (const player of scene.game.players) {
      const me = personalState(scene, player);
      // One player may have more than one socket, or none while the tablet is away.
      for (const socket of lobby.socketsOf(player.id)) {
        // A personal state goes out just when it is news to that socket, so one player's bet does
        // not wake the other tablets.
        if (news.isNews(socket, me)) socket.emit('pnm_me', me);
      }
    }
  }

  const isHost = (socket: GameSocket) => socket.rooms.has(HOSTS);
  const sendState = (socket: GameSocket) =>
    socket.emit('pnm_state', (isHost(socket) ? adminState : publicState)(sceneNow()));
  const sendFiles = (socket: GameSocket) =>
    socket.emit('pnm_files_list', { files: sets.listFiles(), current: sets.current?.file ?? '' });

  function refuse(socket: GameSocket, refusal: Refusal | false) {
    // Neither undefined, for nothing to say, nor false, for too late, produces an error message.
    if (refusal) socket.emit('pnm_error', refusal);
  }

  function load(socket: GameSocket, file: unknown) {
    if (isUnderWay(engine.game.phase)) return refuse(socket, 'Zestaw zmienisz po skończonej grze');
    try {
      const { title, questions } = sets.loadFile(file);
      socket.emit('pnm_info', `Załadowano: ${withCount(title, questions.length, (count) => ` (${count})`)}`);
    } catch (error) {
      refuse(socket, messageOf(error));
    }
    // Sent after a failure too, so the panel shows the set that is still loaded rather than the
    // one that was asked for.
    sendFiles(socket);
    broadcast();
  }

  const watcherEvents: EventFamily = ({ on, socket, isOperator }) => {
    on('pnm_register', ({ role }) => {
      socket.join(WATCHERS);
      // The role must be exactly 'admin' and the connection must belong to an operator. Any other
      // registration takes the socket out of HOSTS, so a panel can turn into a plain screen.
      if (role === 'admin' && isOperator) socket.join(HOSTS);
      else socket.leave(HOSTS);
      sets.ensureSet();
      sendState(socket);
      // Checked against the room, after joining or leaving, so a refused admin gets no file list.
      if (isHost(socket)) sendFiles(socket);
    });
    on('pnm_get', () => void sendState(socket));
  };

  const tabletEvents: EventFamily = (connection) => {
    const { on, socket } = connection;
    // Przed obsługą zapisów: kto się wita, dostaje stan, nawet jeśli taki sam już miał.
    on('pnm_hello', () => news.forget(socket));
    lobby.events(connection);
    function playerNow({ token, round }: Untrusted<{ token: string; round: number }>) {
      // Spóźnione dotknięcie z poprzedniego pytania nie należy do tego.
      if (round !== undefined && round !== engine.game.round) return;
      return lobby.playerOf(socket, token);
    }
    on('pnm_bet', (table) => {
      const refusal = engine.bet(playerNow(table), table.bets);
      refuse(socket, refusal);
      // Reports false just for a bet that came too late. A table that breaks the rules counts as
      // received, and its sentence has already gone out as pnm_error.
      return refusal !== false;
    });
    on('pnm_ready', (table) => engine.ready(playerNow(table), Boolean(table.on)));
  };

  const hostEvents: EventFamily = ({ onHost, onMove, socket }) => {
    const isPanel = () => isHost(socket);
    // The check is passed as a function because a socket can join or leave HOSTS after these
    // handlers have been attached.
    const [command, move] = [onlyWhen(isPanel, onHost), onlyWhen(isPanel, onMove)];
    const hostTeam = () => engine.game.players.find(({ host }) => host);

    command('pnm_files', () => void sendFiles(socket));
    move('pnm_load', ({ file }) => load(socket, file));
    command('pnm_settings', ({ seconds, categories }) => engine.configure(seconds, categories));
    move('pnm_open', () => {
      // The engine's restart sends nothing, so the set and the lobby can be made ready first and
      // clients get one finished state.
      engine.restart('lobby');
      sets.ensureSet();
      lobby.restart();
      broadcast();
    });
    command('pnm_host_play', ({ name }) => refuse(socket, engine.addHostTeam(name)));
    // The host's bet takes the same path as a tablet's, but the team is found by its host flag and
    // needs no token.
    command('pnm_host_bet', ({ bets }) => refuse(socket, engine.bet(hostTeam(), bets)));
    move('pnm_start', () => {
      refuse(socket, engine.start());
      lobby.tellLatecomers();
    });
    move('pnm_pick', ({ index }) => engine.pick(index));
    move('pnm_go', () => {
      // If betting is already open the state is just sent again, and the clock is not started
      // anew. Otherwise reopen acts, and it accepts just the locked phase.
      if (engine.game.phase === 'question') broadcast();
      else engine.reopen();
    });
    move('pnm_lock', engine.lock);
    move('pnm_reveal', engine.reveal);
    move('pnm_next', engine.next);
    move('pnm_end', engine.end);
    command('pnm_kick', ({ id }) => {
      // The id comes from the client, so it is first matched to a player in the current game; an
      // unknown one is ignored.
      const player = engine.game.players.find((each) => each.id === id);
      if (player) lobby.kick(player.id);
    });
    move('pnm_reset', () => {
      engine.restart('idle');
      lobby.kickAll();
      broadcast();
    });
  };

  return {
    routes: sets.routes,
    views: [
      {
        mode: 'pnm',
        guestPage: { url: '/postaw-na-milion/tablet.html', name: GAME_TITLE },
        unseen() {
          lobby.unseen();
          engine.clock.unseen();
          // The lobby and the clock change first, so that the state sent here already shows
          // whether the clock is being held.
          broadcast();
        },
        seen() {
          lobby.seen();
          engine.clock.seen();
        },
        // Codes are accepted while no game is active or while the lobby is open, not during a
        // round.
        takesCodes: () => !engine.game.active || engine.game.phase === 'lobby',
        entered: broadcast,
      },
    ],
    accessScreen: { room: WATCHERS, request: 'pnm_request_access', reply: 'pnm_access' },
    events(connection) {
      for (const family of [watcherEvents, tabletEvents, hostEvents]) family(connection);
    },
  };
}
