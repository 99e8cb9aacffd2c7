import { readRecord, readText } from '../../../core/common/read.ts';
import { deviceOf, nameDevice } from '../../../core/server/access/device.ts';
import { ownAddress } from '../../../core/server/access/guest-address.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import { askIfSame, isSameGuest } from '../../../core/server/same-guest.ts';
import { newPlayer, type QuizPlayer, seatedPlayers } from '../common/game.ts';
import { dealLetters } from '../common/letters.ts';
import type { TeamLetter } from '../common/state.ts';
import type { Engine } from './engine.ts';

export const DISCONNECT_GRACE_PERIOD = 60_000;
/** Pełna sala wyszła z punktami; więcej graczy zmyśla tylko skrypt, a zostawaliby do następnego quizu. */
export const KEPT_PLAYERS = { most: 500 };
/** Strona przyjmuje 20 znaków; dłuższy nick wysłał ktoś obok niej, a widzą go wszyscy. */
const LONGEST_NICK = 40;

/** Miejsca graczy: telefon, który zgasł albo stracił sieć, siada z powrotem na swoim. */
export function createSeats(engine: Engine): EventFamily {
  const { core, game, attendance, extensions, broadcastState, emitStateToSocket, updateUsersCount } = engine;
  const { io } = core;
  const { players, pendingDisconnects, disconnectedPlayersWithScore } = game;
  const open = new Set<string>();
  /** Przeglądarka, z której gracz gra albo grał ostatnio. */
  const devices = new WeakMap<QuizPlayer, string>();
  const addresses = new WeakMap<QuizPlayer, string>();

  const isOnline = (player: QuizPlayer) => players.get(player.socketId) === player;
  const isSame = (socket: GameSocket, player: QuizPlayer, claims: boolean) =>
    isSameGuest(socket, { device: devices.get(player), isOnline: isOnline(player) }, claims);

  /** Kilku graczy różni czasem tylko wielkość liter; wtedy gość ma przede wszystkim swoje miejsce. */
  function playerNamed(nick: string, socket: GameSocket): QuizPlayer | undefined {
    const wanted = nick.toLowerCase();
    const named = seatedPlayers(game).filter(
      (player) => player.socketId !== socket.id && player.nick.toLowerCase() === wanted,
    );
    const exact = named.filter((player) => player.nick === nick);
    const own = exact.find((player) => isSame(socket, player, false) === 'yes');
    return own ?? named.find(isOnline) ?? exact[0] ?? named[0];
  }

  /** `asks`: strona, która sama zapyta gościa, zanim zajmie miejsce nieobecnego. */
  function register(socket: GameSocket, nick: string, { asks, unseen }: { asks: boolean; unseen: boolean }) {
    const other = playerNamed(nick, socket);
    if (other) {
      // Zapomniana karta odebrałaby miejsce tej, w której gość gra.
      if (unseen && isOnline(other)) return;
      const same = isSame(socket, other, !asks);
      if (same === 'no') return void socket.emit('nick_taken', { nick });
      // Punkty należą do dokładnego nicka, więc o inną pisownię też trzeba zapytać.
      if (same === 'ask' || (asks && other.nick !== nick)) return void askIfSame(socket, other.nick);
      if (isOnline(other)) {
        // Ten sam telefon wraca, a serwer nie zauważył jeszcze, że go nie było.
        const left = other.socketId;
        leave(left);
        io.sockets.sockets.get(left)?.disconnect();
      }
    }
    const player = takeSeat(socket.id, nick);
    devices.set(player, deviceOf(socket));
    addresses.set(player, ownAddress(socket.handshake.address));
    updateUsersCount();
    if (game.state.showPlayersWithQR) broadcastState();
    engine.sendPlayerScore(player);
    const { teamBattleMode } = game.state;
    // Przeglądarka mogła zapomnieć drużynę albo pamiętać cudzą.
    if (teamBattleMode && player.team) socket.emit('team_selected', player.team);
    const mustChoose = teamBattleMode && !player.team;
    emitStateToSocket(socket, mustChoose ? { type: 'TEAM_SELECTION', teamBattleMode: true } : {});
  }

  function takeSeat(socketId: string, nick: string): QuizPlayer {
    const sitting = players.get(socketId);
    if (sitting?.nick === nick) return sitting;
    // Inny nick to inny gracz: punkty, na które czekał poprzedni, nie są jego.
    if (sitting) {
      dropFromQueue(socketId);
      attendance.forget(sitting);
    }

    const returning = seatedPlayers(game).find((player) => player.nick === nick && !isOnline(player));
    const player = returning ?? newPlayer(socketId, nick);
    const movedFrom = returning ? returning.socketId : null;
    if (movedFrom !== null) {
      pendingDisconnects.delete(movedFrom);
      if (disconnectedPlayersWithScore.get(nick) === player) disconnectedPlayersWithScore.delete(nick);
      player.socketId = socketId;
    }
    players.set(socketId, player);
    attendance.arrived(player);
    if (movedFrom !== null) bringAlong(movedFrom, socketId);
    giveLetters(movedFrom, socketId);
    for (const extension of extensions) extension.playerJoined?.(player, movedFrom);
    return player;
  }

  function dropFromQueue(socketId: string) {
    game.state.speedrunQueue = game.state.speedrunQueue.filter((entry) => entry.socketId !== socketId);
  }

  /** Wszystko, co runda trzyma pod numerem połączenia, idzie za graczem. */
  function bringAlong(from: string, to: string) {
    const { speedrunQueue, playoff } = game.state;
    for (const entry of [...speedrunQueue, ...(playoff?.submitters ?? [])]) {
      if (entry.socketId === from) entry.socketId = to;
    }
    if (playoff) playoff.voted = playoff.voted.map((id) => (id === from ? to : id));
  }

  /**
   * Kogo nie było przy rozdaniu, czekałby na swoją literę do końca pytania. Telefon bez punktów, który zgasł na
   * dłużej, wraca już jako nowy gracz.
   */
  function giveLetters(from: string | null, to: string) {
    const { letterGame } = game.state;
    if (!letterGame?.gameStarted) return;
    const { letterCount, playerLetters } = letterGame;
    const own = playerLetters[from ?? to];
    delete playerLetters[from ?? to];
    playerLetters[to] = own ?? dealLetters([to], letterCount, Math.random)[to] ?? [];
    // Sam gracz dostaje stan zaraz potem; po restarcie routera wraca tak cała sala naraz.
    broadcastState();
  }

  /** Wołane raz na połączenie: przez sieć albo przez przejęcie miejsca, które musi się skończyć od razu. */
  function leave(socketId: string) {
    if (!open.delete(socketId)) return;
    const player = players.get(socketId);
    if (!player) return;
    game.lastLeftAt = Date.now();
    pendingDisconnects.set(socketId, { player, disconnectTime: game.lastLeftAt });
    players.delete(socketId);
    attendance.left(player);
    updateUsersCount();
    giveUpLater(socketId);
  }

  /** Odpowiedź, za którą punkty dopiero będą, trzyma miejsce; bez niej pytanie czekałoby na tego gościa od nowa. */
  const answersNow = ({ answers }: QuizPlayer) =>
    game.state.type === 'GAME' && answers.has(game.state.activeQuestion?.id ?? '');

  function giveUpLater(socketId: string) {
    setTimeout(() => {
      const player = pendingDisconnects.get(socketId)?.player;
      if (!player) return;
      if (attendance.isAwaited(player)) return giveUpLater(socketId);
      pendingDisconnects.delete(socketId);
      if (player.score > 0 || player.correctAnswersCount > 0 || answersNow(player)) keepPoints(player);
    }, DISCONNECT_GRACE_PERIOD).unref();
  }

  /** Z kompletu wypada najsłabszy z tych, których najwięcej przyszło z jednego adresu. */
  function keepPoints(player: QuizPlayer) {
    disconnectedPlayersWithScore.set(player.nick, player);
    if (disconnectedPlayersWithScore.size <= KEPT_PLAYERS.most) return;
    const crowds = new Map<string | undefined, QuizPlayer[]>();
    for (const each of disconnectedPlayersWithScore.values()) {
      const crowd = crowds.get(addresses.get(each));
      if (crowd) crowd.push(each);
      else crowds.set(addresses.get(each), [each]);
    }
    const [biggest = []] = [...crowds.values()].sort((one, other) => other.length - one.length);
    const [weakest = player] = biggest.sort((one, other) => one.score - other.score);
    disconnectedPlayersWithScore.delete(weakest.nick);
  }

  return ({ on, onLeave, id, socket }) => {
    open.add(id);
    onLeave(() => leave(id));
    on('player_device', (mark) => nameDevice(socket, mark));
    on('register_player', (typed) => {
      const request = readRecord(typed);
      const nick = readText(request ? request.nick : typed)
        ?.trim()
        .slice(0, LONGEST_NICK)
        .trim();
      // Zdarzenie z połączenia, które właśnie przejął ten sam telefon.
      if (!nick || !open.has(id)) return;
      register(socket, nick, { asks: request !== undefined, unseen: request?.unseen === true });
    });
    on('player_join_team', (team) => {
      const player = players.get(id);
      if (!player) return;
      player.team = team === 'A' || team === 'B' ? team : null;
      socket.emit('team_selected', team as TeamLetter);
      broadcastState();
    });
  };
}
