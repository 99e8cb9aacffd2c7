import { setTimeout as wait } from 'node:timers/promises';
import type { Socket } from 'socket.io-client';
import { type Hall, next } from '../hall.ts';

/** Telefon na sali; `socket` należy do strony gry, a połączenie `/gra` stoi obok samo. */
export interface Guest {
  number: number;
  socket: Socket;
}

/** Jedna gra widziana od strony Wi-Fi. Pokój dopisuje swoją do listy w `air.ts`. */
export interface Scenario {
  /** Adres strony gry; czego słucha, pomiar sprawdza w przeglądarce. */
  page: string;
  /** Gospodarz stawia grę na telewizorze. */
  open(hall: Hall): void | Promise<void>;
  /** To, co strona robi od połączenia do chwili, gdy gość jest w grze. */
  join(guest: Guest): Promise<unknown>;
  /** Jedna runda w prawdziwym tempie. Zwraca, po ilu milisekundach jej początek miał ostatni telefon. */
  round(hall: Hall, guests: readonly Guest[]): Promise<number>;
}

/** Milisekundy od teraz do chwili, gdy takie zdarzenie ma ostatni z gości. */
export async function reachesAll<T>(
  guests: readonly Guest[],
  event: string,
  fits: (payload: T) => boolean = () => true,
): Promise<number> {
  const begun = performance.now();
  await Promise.all(guests.map(({ socket }) => next(socket, event, fits)));
  return performance.now() - begun;
}

/** Goście robią to jeden po drugim, równo przez `ms`. */
export const spread = <G, T>(guests: readonly G[], ms: number, act: (guest: G) => T) =>
  Promise.all(guests.map((guest, place) => wait((place * ms) / guests.length).then(() => act(guest))));
