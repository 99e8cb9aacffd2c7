import { setImmediate as nextTurn } from 'node:timers/promises';
import type { PageToServer, Untrusted } from '../common/events.ts';
import { guardEvents, isHostOnlyEvent } from './access/event-gate.ts';
import { dropFloodingGuests } from './access/flooding-guests.ts';
import type { OperatorRights } from './access/operator.ts';
import type { PairingLog } from './access/pairing-log.ts';
import { dropStalledGuests } from './access/stalled-guests.ts';
import type { GameIo, GameSocket } from './core.ts';
import { spareGuestPages } from './guest-pages.ts';
import { createQueue } from './in-turn.ts';

type Payload<E extends keyof PageToServer> = Parameters<PageToServer[E]>[0];

/** Połączenie jednej strony, tak jak widzą je pokoje. */
export interface PageConnection {
  readonly id: string;
  readonly isOperator: boolean;
  readonly socket: GameSocket;
  /** Przyjmuje zdarzenie; brak treści to pusty zapis, a błąd obsługi nigdy nie kończy imprezy. */
  on<E extends keyof PageToServer>(
    event: E,
    handler: (payload: Untrusted<Payload<E>>) => void | Promise<void>,
  ): void;
  /**
   * Polecenie gospodarza: od gościa nigdy nie dojdzie do `handler`, choćby bramka je przepuściła.
   * `refuse` to odpowiedź dla gościa; bez niej polecenie przepada po cichu.
   */
  onHost<E extends keyof PageToServer>(
    event: E,
    handler: (payload: Untrusted<Payload<E>>) => void | Promise<void>,
    refuse?: () => void,
  ): void;
  onLeave(handler: (reason: string) => void | Promise<void>): void;
}

/**
 * Rodzina zdarzeń jednego pokoju. Wszystkie `on` stoją przed pierwszym `await`,
 * bo strona wysyła swoje zgłoszenia od razu po połączeniu.
 */
export type EventFamily = (connection: PageConnection) => void;

const NOTHING = Object.freeze({});

export function openHub(
  io: GameIo,
  rights: OperatorRights,
  log: PairingLog,
  families: readonly EventFamily[],
): void {
  // Po awarii Wi-Fi cała sala wraca naraz. Wchodzi po jednym na obrót pętli, żeby gra szła obok dalej.
  const atTheDoor = createQueue(1);
  io.use((socket, next) => {
    socket.data.isOperator = rights.socketIsOperator(socket);
    atTheDoor(nextTurn).then(() => next());
  });
  spareGuestPages(io);
  dropStalledGuests(io);
  dropFloodingGuests(io);
  io.on('connection', (socket) => {
    guardEvents(socket, log);
    const connection = takeIn(socket);
    for (const family of families) {
      guarded('połączenia', () => family(connection));
    }
  });
}

function takeIn(socket: GameSocket): PageConnection {
  // Typy umowy są dla pokoi; tutaj zdarzenie to zwykły tekst z dowolną treścią.
  const listen = socket.on.bind(socket) as unknown as (
    event: string,
    listener: (payload: unknown) => void,
  ) => void;
  const leaving: Parameters<PageConnection['onLeave']>[0][] = [];
  socket.on('disconnect', (reason) => {
    for (const handler of leaving) guarded('rozłączenia', () => handler(reason));
  });
  const refusals = new Map<string, () => void>();
  socket.use(([event], next) => {
    const refuse = refusals.get(event);
    if (refuse) guarded(event, refuse);
    else next();
  });
  const connection: PageConnection = {
    id: socket.id,
    isOperator: socket.data.isOperator,
    socket,
    on(event, handler) {
      // Od gościa i tak nie przejdą, a ich obsługi to większość pamięci, którą zajmuje telefon.
      if (!socket.data.isOperator && isHostOnlyEvent(event)) return;
      listen(event, (payload) =>
        guarded(event, () => handler((payload ?? NOTHING) as Parameters<typeof handler>[0])),
      );
    },
    onHost(event, handler, refuse) {
      if (socket.data.isOperator) connection.on(event, handler);
      else if (refuse) refusals.set(event, refuse);
    },
    onLeave(handler) {
      leaving.push(handler);
    },
  };
  return connection;
}

/** Błąd w cudzym pokoju trafia do logu i niczego więcej nie zatrzymuje. */
export function guarded(what: string, work: () => void | Promise<void>): void {
  const report = (error: unknown) => console.error(`❌ Błąd obsługi ${what}:`, error);
  try {
    work()?.catch(report);
  } catch (error) {
    report(error);
  }
}
