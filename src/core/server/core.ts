import type { Server, Socket } from 'socket.io';
import type { PageToServer, ServerToPage } from '../common/events.ts';
import type { AdminKey } from './access/admin-key.ts';
import type { OperatorRights } from './access/operator.ts';
import type { Network } from './network/network.ts';
import type { DevSync } from './storage/dev-sync.ts';
import type { Places } from './storage/places.ts';

export interface ConnectionData {
  /** Gospodarz: ten komputer albo urządzenie z kluczem. Ustalane raz, przy połączeniu. */
  isOperator: boolean;
  /** Adres strony gościa i zdarzenia, których słucha; brak, gdy połączenie się nie przedstawiło. */
  page?: string;
  reads?: ReadonlySet<string>;
  /** Czyta go `deviceOf`. */
  device?: string;
}

export type GameIo = Server<PageToServer, ServerToPage, Record<string, never>, ConnectionData>;
export type GameSocket = Socket<PageToServer, ServerToPage, Record<string, never>, ConnectionData>;

/** Zmienne środowiska po wczytaniu `.env`; pokój czyta z nich tylko swoje. */
export type Env = Readonly<Record<string, string | undefined>>;

/** Wspólna rama, którą dostaje każdy pokój serwera. */
export interface Core {
  readonly env: Env;
  readonly places: Places;
  readonly io: GameIo;
  readonly network: Network;
  readonly rights: OperatorRights;
  readonly adminKey: AdminKey;
  readonly devSync: DevSync;
  /** To, co pokoje trzymają tylko w pamięci; sprzątanie biblioteki szuka plików także tutaj. */
  liveContent(): unknown;
  /** Praca do zrobienia przy zamykaniu serwera: liczniki czasu, programy pomocnicze. */
  onClose(stop: () => void | Promise<void>): void;
}
