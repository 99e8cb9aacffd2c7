import {
  cleanPlayerName,
  joinRefusal,
  type LobbyGame,
  type LobbyInfo,
  type LobbyPlayer,
} from '../../common/lobby.ts';
import { textOf } from '../../common/read.ts';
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
  /** Wyprasza tablety gracza; z gry usuwa go wołający. */
  kick(id: string): void;
  kickAll(): void;
  /** Powitanie, zapis i rozłączenie tabletu. */
  events: EventFamily;
}

export const newPlayerId = (): string => randomHex(4);

export function createLobby<Player extends LobbyPlayer>(
  io: GameIo,
  { game, info, players, add, changed }: LobbyOptions<Player>,
): Lobby<Player> {
  const room = `${game}_players`;
  const seats = createTokenSeats<string>();
  /** Zgłoszenie i gracz, który z niego powstał. */
  const entries = new Map<string, string>();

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

  function join(socket: GameSocket, typed: unknown, entry: string) {
    // Drugi gracz z tego samego tabletu nigdy by nie odpowiedział, a gra czekałaby na niego.
    const seated = playerOf(socket);
    if (seated) return welcome(socket, seated);
    const repeated = players().find(({ id }) => entry && id === entries.get(entry));
    if (repeated) return seat(socket, repeated);
    const name = cleanPlayerName(typed);
    const refusal = joinRefusal(name, info().open, players());
    if (refusal) return void socket.emit(`${game}_error`, refusal);
    const player = { id: newPlayerId(), name };
    add(player);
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
      io.to(room).emit(`${game}_lobby`, info());
    },
    tellLatecomers() {
      const seated = players().flatMap(({ id }) => seats.socketsOf(id).map((socket) => socket.id));
      io.to(room).except(seated).emit(`${game}_lobby`, info());
    },
    kick(id) {
      for (const socket of seats.free(id)) socket.emit(`${game}_kicked`);
    },
    kickAll() {
      seats.clear();
      entries.clear();
      io.to(room).emit(`${game}_kicked`);
    },
    events,
  };
}
