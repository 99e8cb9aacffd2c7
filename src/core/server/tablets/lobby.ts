import {
  cleanPlayerName,
  isSameName,
  joinRefusal,
  type LobbyGame,
  type LobbyInfo,
  type LobbyPlayer,
  MAX_PLAYERS,
} from '../../common/lobby.ts';
import { deviceOf } from '../access/device.ts';
import { ownAddress } from '../access/guest-address.ts';
import type { GameIo, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import { askIfSame, isSameGuest } from '../same-guest.ts';
import { createFreedSeats } from './freed-seats.ts';
import { randomHex } from './tablet-tokens.ts';
import { createTokenSeats, type TokenSeats } from './token-seats.ts';

/** Graczy trzyma gra; zapisy wiedzą tylko, który tablet jest czyj. */
export interface LobbyOptions<Player extends LobbyPlayer> {
  game: LobbyGame;
  info(): LobbyInfo;
  players(): readonly Player[];
  add(player: LobbyPlayer): void;
  remove(id: string): void;
  /** Ktoś doszedł, wrócił albo stracił połączenie. */
  changed(): void;
  /** Na kogoś, kto wyszedł, gra już nie czeka. */
  stopWaiting?(): void;
}

export interface Lobby<Player extends LobbyPlayer>
  extends Pick<TokenSeats<string>, 'tokenOf' | 'socketsOf' | 'isOnline' | 'isAwaited' | 'unseen' | 'seen'> {
  /** Gracz tego połączenia albo tego żetonu. */
  playerOf(socket: GameSocket, token: unknown): Player | undefined;
  /** Nowa gra albo koniec starej: żetony tracą ważność, a tablety dostają bieżące `info`. */
  restart(): void;
  /** Gra ruszyła: kto się nie zapisał, nie ma dalej czytać, że zapisy trwają. */
  tellLatecomers(): void;
  /** Usuwa gracza z gry i wyprasza jego tablety. */
  kick(id: string): void;
  kickAll(): void;
  /** Powitanie, zapis i rozłączenie tabletu. */
  events: EventFamily;
}

interface Origin {
  address: string;
  device: string;
}

export const newPlayerId = (): string => randomHex(4);

export function createLobby<Player extends LobbyPlayer>(
  io: GameIo,
  { game, info, players, add, remove, changed, stopWaiting }: LobbyOptions<Player>,
): Lobby<Player> {
  const room = `${game}_players`;
  const seats = createTokenSeats<string>(stopWaiting);
  const freedSeats = createFreedSeats<LobbyGame>();
  /** Skąd gracz gra albo grał ostatnio. */
  const origins = new Map<string, Origin>();

  function playerOf(socket: GameSocket, token?: unknown) {
    const id = seats.find(socket, token);
    const player = players().find((each) => each.id === id);
    if (player) socket.join(room);
    return player;
  }

  function welcome(socket: GameSocket, { id, name }: LobbyPlayer) {
    socket.emit(`${game}_you`, { id, token: seats.tokenOf(id) ?? '', name });
    changed();
  }

  function kick(id: string) {
    for (const socket of seats.free(id)) socket.emit(`${game}_kicked`);
    origins.delete(id);
    remove(id);
  }

  const playersFrom = ({ address, device }: Origin) =>
    players().filter(({ id }) => {
      const own = origins.get(id);
      return own?.address === address && own.device === device;
    });

  /**
   * Skrypt z jednego telefonu zająłby wszystkie miejsca, więc komplet oddaje jedno temu, kto przychodzi skądinąd.
   * Za drugim routerem ten sam adres ma cała sala, ale każdy swoją przeglądarkę.
   */
  function makeRoomFor(name: string, origin: Origin) {
    if (!origin.address || players().length < MAX_PLAYERS) return;
    const [crowd = []] = [...origins.values()]
      .filter(({ address }) => address)
      .map(playersFrom)
      .sort((a, b) => b.length - a.length);
    const last = crowd.at(-1);
    if (!last || crowd.length <= playersFrom(origin).length + 1) return;
    // Komu odmówi się i tak, bo imię jest zajęte, ten nikogo nie wyrzuca.
    const others = players().filter((player) => player !== last);
    if (!joinRefusal(name, info().open, others)) kick(last.id);
  }

  function join(socket: GameSocket, typed: unknown, isBack: boolean) {
    // Drugi gracz z tej samej karty nigdy by nie odpowiedział, a gra czekałaby na niego.
    const seated = playerOf(socket);
    if (seated) return welcome(socket, seated);
    const name = cleanPlayerName(typed);
    const origin = { address: ownAddress(socket.handshake.address), device: deviceOf(socket) };
    const named = players().find((player) => isSameName(player.name, name));
    // Drużyna, za którą gra prowadzący, nie ma żetonu, więc żaden tablet nie może do niej wrócić.
    const token = named && seats.tokenOf(named.id);
    const same =
      token &&
      isSameGuest(
        socket,
        { device: origins.get(named.id)?.device, isOnline: seats.isOnline(named.id) },
        isBack,
      );
    if (named && same === 'yes') {
      origins.set(named.id, origin);
      // Bez nowego żetonu: to samo zgłoszenie dochodzi czasem jeszcze starym połączeniem i odebrałoby miejsce nowemu.
      playerOf(socket, token);
      return welcome(socket, named);
    }
    makeRoomFor(name, origin);
    const refusal = joinRefusal(name, info().open, players()) ?? freedSeats.refusal(socket, game);
    if (refusal) {
      socket.emit(`${game}_error`, refusal);
      if (named && same === 'ask') askIfSame(socket, named.name);
      return;
    }
    const player = { id: newPlayerId(), name };
    add(player);
    origins.set(player.id, origin);
    seats.take(socket, player.id);
    socket.join(room);
    welcome(socket, player);
  }

  const events: EventFamily = ({ on, onLeave, socket }) => {
    on(`${game}_hello`, ({ token }) => {
      socket.join(room);
      const player = playerOf(socket, token);
      if (player) welcome(socket, player);
      else socket.emit(`${game}_lobby`, info());
    });
    on(`${game}_join`, ({ name, isBack }) => join(socket, name, isBack === true));
    onLeave(() => {
      if (seats.leave(socket)) changed();
    });
  };

  return {
    ...seats,
    playerOf,
    restart() {
      seats.clear();
      origins.clear();
      io.to(room).emit(`${game}_lobby`, info());
    },
    tellLatecomers() {
      const seated = players().flatMap(({ id }) => seats.socketsOf(id).map((socket) => socket.id));
      io.to(room).except(seated).emit(`${game}_lobby`, info());
    },
    kick(id) {
      // Skrypt, który zmyśla przeglądarki, zająłby miejsce zwolnione w komplecie przed każdym innym.
      if (players().length >= MAX_PLAYERS) freedSeats.freed(game, seats.socketsOf(id));
      kick(id);
    },
    kickAll() {
      seats.clear();
      origins.clear();
      io.to(room).emit(`${game}_kicked`);
    },
    events,
  };
}
