import {
  cleanPlayerName,
  isSameName,
  joinRefusal,
  type LobbyGame,
  type LobbyInfo,
  type LobbyPlayer,
  MAX_PLAYERS,
} from '../../common/lobby.ts';
import { textOf } from '../../common/read.ts';
import { ownAddress } from '../access/guest-address.ts';
import type { GameIo, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import { randomHex } from './tablet-tokens.ts';
import { createTokenSeats } from './token-seats.ts';

/** Graczy trzyma gra; zapisy wiedzą tylko, który tablet jest czyj. */
export interface LobbyOptions<Player extends LobbyPlayer> {
  game: LobbyGame;
  info(): LobbyInfo;
  players(): readonly Player[];
  add(player: LobbyPlayer): void;
  remove(id: string): void;
  /** Ktoś doszedł, wrócił albo stracił połączenie. */
  changed(): void;
}

export interface Lobby<Player extends LobbyPlayer> {
  /** Gracz tego połączenia albo tego żetonu. */
  playerOf(socket: GameSocket, token: unknown): Player | undefined;
  tokenOf(id: string): string | undefined;
  socketsOf(id: string): GameSocket[];
  isOnline(id: string): boolean;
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

export const newPlayerId = (): string => randomHex(4);

export function createLobby<Player extends LobbyPlayer>(
  io: GameIo,
  { game, info, players, add, remove, changed }: LobbyOptions<Player>,
): Lobby<Player> {
  const room = `${game}_players`;
  const seats = createTokenSeats<string>();
  /** Zgłoszenie i gracz, który z niego powstał. */
  const entries = new Map<string, string>();
  /** Skąd zapisał się gracz. */
  const addresses = new Map<string, string>();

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

  function seat(socket: GameSocket, player: LobbyPlayer) {
    seats.take(socket, player.id);
    socket.join(room);
    welcome(socket, player);
  }

  function kick(id: string) {
    for (const socket of seats.free(id)) socket.emit(`${game}_kicked`);
    remove(id);
  }

  const playersFrom = (address: string | undefined) =>
    players().filter(({ id }) => address && addresses.get(id) === address);

  /** Gracz, który zamknął kartę i zeskanował kod w innej przeglądarce tego samego telefonu. */
  function playerBack(name: string, address: string) {
    const [player, ...others] = playersFrom(address);
    // Za drugim routerem ten sam adres ma cała sala, więc druga Ala siadłaby na miejscu pierwszej.
    if (!player || others.length > 0 || seats.isOnline(player.id)) return undefined;
    return isSameName(player.name, name) ? player : undefined;
  }

  /** Skrypt z jednego telefonu zająłby wszystkie miejsca, więc komplet oddaje jedno temu, kto przychodzi skądinąd. */
  function makeRoomFor(name: string, address: string) {
    if (!address || players().length < MAX_PLAYERS) return;
    const [crowd = []] = players()
      .map(({ id }) => playersFrom(addresses.get(id)))
      .sort((a, b) => b.length - a.length);
    const last = crowd.at(-1);
    if (!last || crowd.length <= playersFrom(address).length + 1) return;
    // Komu odmówi się i tak, bo imię jest zajęte, ten nikogo nie wyrzuca.
    const others = players().filter((player) => player !== last);
    if (!joinRefusal(name, info().open, others)) kick(last.id);
  }

  function join(socket: GameSocket, typed: unknown, entry: string) {
    // Drugi gracz z tego samego tabletu nigdy by nie odpowiedział, a gra czekałaby na niego.
    const seated = playerOf(socket);
    if (seated) return welcome(socket, seated);
    const name = cleanPlayerName(typed);
    const address = ownAddress(socket.handshake.address);
    const known = players().find(({ id }) => entry && id === entries.get(entry)) ?? playerBack(name, address);
    if (known) {
      // Bez nowego żetonu: to samo zgłoszenie dochodzi czasem jeszcze starym połączeniem i odebrałoby miejsce nowemu.
      playerOf(socket, seats.tokenOf(known.id));
      return welcome(socket, known);
    }
    makeRoomFor(name, address);
    const refusal = joinRefusal(name, info().open, players());
    if (refusal) return void socket.emit(`${game}_error`, refusal);
    const player = { id: newPlayerId(), name };
    add(player);
    addresses.set(player.id, address);
    if (entry) entries.set(entry, player.id);
    seat(socket, player);
  }

  const events: EventFamily = ({ on, onLeave, socket }) => {
    on(`${game}_hello`, ({ token }) => {
      socket.join(room);
      const player = playerOf(socket, token);
      if (player) welcome(socket, player);
      else socket.emit(`${game}_lobby`, info());
    });
    on(`${game}_join`, ({ name, entry }) => join(socket, name, textOf(entry)));
    onLeave(() => {
      if (seats.leave(socket)) changed();
    });
  };

  return {
    playerOf,
    tokenOf: seats.tokenOf,
    socketsOf: seats.socketsOf,
    isOnline: seats.isOnline,
    restart() {
      seats.clear();
      entries.clear();
      addresses.clear();
      io.to(room).emit(`${game}_lobby`, info());
    },
    tellLatecomers() {
      const seated = players().flatMap(({ id }) => seats.socketsOf(id).map((socket) => socket.id));
      io.to(room).except(seated).emit(`${game}_lobby`, info());
    },
    kick,
    kickAll() {
      seats.clear();
      entries.clear();
      addresses.clear();
      io.to(room).emit(`${game}_kicked`);
    },
    events,
  };
}
