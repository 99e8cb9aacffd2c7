/** Zapisy do gry na tabletach, takie same w Milionerach (`milm`) i w Postaw na milion (`pnm`). */
import { textOf } from './read.ts';

export type LobbyGame = 'milm' | 'pnm';

export const MAX_PLAYERS = 24;
export const LONGEST_PLAYER_NAME = 18;

export interface LobbyPlayer {
  id: string;
  name: string;
}

export interface LobbyInfo {
  open: boolean;
  active: boolean;
  title: string;
  phase?: string;
}

export interface LobbyEntry {
  name: string;
  /** Gość powiedział, że to on grał pod tym imieniem. */
  isBack?: boolean;
}

/** Żeton zna tylko tablet gracza. */
export interface LobbyTicket extends LobbyPlayer {
  token: string;
}

export const cleanPlayerName = (typed: unknown): string =>
  textOf(typed).trim().replace(/\s+/g, ' ').slice(0, LONGEST_PLAYER_NAME).trim();

export const isSameName = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/** Czemu ktoś o tym imieniu nie wejdzie do gry; `undefined`, gdy wejdzie. */
export function joinRefusal(
  name: string,
  open: boolean,
  players: readonly LobbyPlayer[],
): string | undefined {
  if (!name) return 'Wpisz imię';
  if (!open) return 'Zapisy są zamknięte — poczekaj na następną grę';
  if (players.length >= MAX_PLAYERS) return 'Komplet graczy';
  const taken = players.some((player) => isSameName(player.name, name));
  return taken ? 'To imię jest zajęte — dodaj inicjał' : undefined;
}

declare module './events.ts' {
  interface PageToServer {
    milm_hello: (tablet: { token: string }) => void;
    milm_join: (guest: LobbyEntry) => void;
    pnm_hello: (tablet: { token: string }) => void;
    pnm_join: (guest: LobbyEntry) => void;
  }
  interface ServerToPage {
    milm_lobby: (lobby: LobbyInfo) => void;
    milm_you: (ticket: LobbyTicket) => void;
    milm_error: (text: string) => void;
    milm_kicked: () => void;
    pnm_lobby: (lobby: LobbyInfo) => void;
    pnm_you: (ticket: LobbyTicket) => void;
    pnm_error: (text: string) => void;
    pnm_kicked: () => void;
  }
}
