import { readText } from '../../../core/common/read.ts';
import { deviceOf, nameDevice } from '../../../core/server/access/device.ts';
import { ownAddress } from '../../../core/server/access/guest-address.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import { haveAllParticipatingPlayersAnswered } from '../common/answers.ts';
import { newPlayer, type QuizPlayer } from '../common/game.ts';
import { dealLetters } from '../common/letters.ts';
import type { TeamLetter } from '../common/state.ts';
import type { Engine } from './engine.ts';

export const DISCONNECT_GRACE_PERIOD = 60_000;
/** Strona przyjmuje 20 znaków; dłuższy nick wysłał ktoś obok niej, a widzą go wszyscy. */
const LONGEST_NICK = 100;

interface GuestPhone {
  tag: string;
  address: string;
}

/** Miejsca graczy: telefon, który zgasł albo stracił sieć, siada z powrotem na swoim. */
export function createSeats(engine: Engine): EventFamily {
  const { core, game, extensions, broadcastState, emitStateToSocket, updateUsersCount } = engine;
  const { io } = core;
  const { players, pendingDisconnects, disconnectedPlayersWithScore } = game;
  /** Każde otwarte połączenie. */
  const phones = new Map<string, GuestPhone>();
  /** Telefon, z którego gracz wyszedł. */
  const leftFrom = new WeakMap<QuizPlayer, GuestPhone>();
  /** Inny telefon, który dowiedział się, że to miejsce na kogoś czeka. */
  const warned = new WeakMap<QuizPlayer, GuestPhone>();

  function register(socket: GameSocket, phone: GuestPhone, nick: string) {
    const twin = playerWithNick(nick, socket.id);
    const awaited = twin ? undefined : awaitedFrom(nick, phone);
    // Punkty należą do dokładnego nicka, więc drugie zgłoszenie musi brzmieć tak jak pierwsze.
    if (awaited) return void socket.emit('nick_taken', { nick: awaited.nick, away: true });
    if (twin) {
      if (!phone.tag || phone.tag !== phones.get(twin.socketId)?.tag)
        return void socket.emit('nick_taken', { nick });
      // Ten sam telefon wraca, a serwer nie zauważył jeszcze, że go nie było.
      const left = twin.socketId;
      leave(left);
      io.sockets.sockets.get(left)?.disconnect();
    }
    const player = takeSeat(socket.id, nick);
    updateUsersCount();
    if (game.state.showPlayersWithQR) broadcastState();
    engine.sendPlayerScore(player);
    const mustChoose = game.state.teamBattleMode && !player.team;
    emitStateToSocket(socket, mustChoose ? { type: 'TEAM_SELECTION', teamBattleMode: true } : {});
  }

  function playerWithNick(nick: string, exceptId: string): QuizPlayer | undefined {
    const wanted = nick.toLowerCase();
    return [...players.values()].find(
      (player) => player.socketId !== exceptId && player.nick.toLowerCase() === wanted,
    );
  }

  /**
   * Druga przeglądarka tego samego telefonu ma inne oznaczenie, ale ten sam adres. W tunelu i za drugim routerem
   * mają go jednak wszyscy.
   */
  function isSamePhone(own: GuestPhone, phone: GuestPhone): boolean {
    if (own.tag === phone.tag) return true;
    const isShared = [...phones.values()].some(
      ({ tag, address }) => tag && tag !== phone.tag && address === phone.address,
    );
    return phone.address !== '' && own.address === phone.address && !isShared;
  }

  /**
   * Druga Kasia nie siada niechcący na miejscu pierwszej, której telefon akurat zgasł. Kto po ostrzeżeniu zgłasza
   * się jeszcze raz, ten wrócił z innym telefonem.
   */
  function awaitedFrom(nick: string, phone: GuestPhone): QuizPlayer | undefined {
    const wanted = nick.toLowerCase();
    const away = [...pendingDisconnects.values()].map(({ player }) => player);
    const player = [...away, ...disconnectedPlayersWithScore.values()].find((one) => {
      const own = leftFrom.get(one);
      return own && one.nick.toLowerCase() === wanted && !isSamePhone(own, phone);
    });
    if (!player) return undefined;
    const before = warned.get(player);
    warned.set(player, phone);
    // Telefon, który nic nie pamięta, ma po odświeżeniu nowe oznaczenie, a w tunelu nie ma i adresu.
    const isAgain = before?.tag === phone.tag || before?.address === phone.address;
    return before !== phone && isAgain ? undefined : player;
  }

  function takeSeat(socketId: string, nick: string): QuizPlayer {
    const sitting = players.get(socketId);
    if (sitting?.nick === nick) return sitting;
    // Inny nick to inny gracz: punkty, na które czekał poprzedni, nie są jego.
    if (sitting) dropFromQueue(socketId);

    const returning =
      [...pendingDisconnects.values()].find(({ player }) => player.nick === nick)?.player ??
      disconnectedPlayersWithScore.get(nick);
    const player = returning ?? newPlayer(socketId, nick);
    const movedFrom = returning ? returning.socketId : null;
    if (movedFrom !== null) {
      pendingDisconnects.delete(movedFrom);
      if (disconnectedPlayersWithScore.get(nick) === player) disconnectedPlayersWithScore.delete(nick);
      player.socketId = socketId;
    }
    players.set(socketId, player);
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
    const phone = phones.get(socketId);
    if (!phone) return;
    phones.delete(socketId);
    for (const extension of extensions) extension.connectionLeft?.(socketId);
    const player = players.get(socketId);
    if (!player) return;
    leftFrom.set(player, phone);
    const seat = { player, disconnectTime: Date.now(), question: game.state.activeQuestion?.id };
    pendingDisconnects.set(socketId, seat);
    game.lastLeftAt = seat.disconnectTime;
    players.delete(socketId);
    updateUsersCount();
    if (player.score > 0 || player.correctAnswersCount > 0) {
      disconnectedPlayersWithScore.set(player.nick, player);
    }
    setTimeout(() => {
      if (pendingDisconnects.delete(socketId)) stopWaiting();
    }, DISCONNECT_GRACE_PERIOD).unref();
  }

  /** Pytanie mogło czekać już tylko na tego, kto nie wrócił. */
  function stopWaiting() {
    if (game.state.type === 'GAME' && haveAllParticipatingPlayersAnswered(game)) {
      engine.endQuestionAndShowStats();
    }
  }

  return ({ on, onLeave, id, socket }) => {
    const phone = { tag: deviceOf(socket), address: ownAddress(socket.handshake.address) };
    phones.set(id, phone);
    onLeave(() => leave(id));
    on('player_device', (tag) => {
      nameDevice(socket, tag);
      phone.tag = deviceOf(socket);
    });
    const signUp = (typed: unknown, unseen = false) => {
      const nick = readText(typed)?.trim().slice(0, LONGEST_NICK).trim();
      // Zdarzenie z połączenia, które właśnie przejął ten sam telefon.
      if (!nick || !phones.has(id)) return;
      // Zapomniana karta odebrałaby miejsce tej, w której gość gra.
      if (!unseen || !playerWithNick(nick, id)) register(socket, phone, nick);
    };
    on('register_player', (typed) => signUp(typed));
    on('register_unseen_player', (typed) => signUp(typed, true));
    on('player_join_team', (team) => {
      const player = players.get(id);
      if (!player) return;
      player.team = team === 'A' || team === 'B' ? team : null;
      socket.emit('team_selected', team as TeamLetter);
      broadcastState();
    });
  };
}
