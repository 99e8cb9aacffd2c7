import { setImmediate as nextTurn } from 'node:timers/promises';
import type { PageToServer, Untrusted } from '../common/events.ts';
import { guardEvents } from './access/event-gate.ts';
import { dropFloodingGuests } from './access/flooding-guests.ts';
import { dropLeftConnections } from './access/left-connections.ts';
import type { OperatorRights } from './access/operator.ts';
import type { PairingLog } from './access/pairing-log.ts';
import { decideWhoGetsWhat, type GuestCopies } from './access/who-gets-what.ts';
import type { GameIo, GameSocket } from './core.ts';
import { type Counted, createHeardTaps } from './heard-taps.ts';
import { createQueue } from './in-turn.ts';
import { createMoves } from './moves.ts';

type Payload<E extends keyof PageToServer> = Parameters<PageToServer[E]>[0];

/** Zgłasza obsługę zdarzenia: `on`, `onHost`, `onMove` albo jedno z nich z warunkiem. */
export type Listen = <E extends keyof PageToServer>(
  event: E,
  handler: (payload: Untrusted<Payload<E>>) => Counted,
) => void;

/** Połączenie jednej strony, tak jak widzą je pokoje. */
export interface PageConnection {
  readonly id: string;
  readonly isOperator: boolean;
  readonly socket: GameSocket;
  /**
   * Zdarzenie, które może wysłać każdy w tym Wi-Fi. Brak treści to pusty zapis,
   * a błąd obsługi nigdy nie kończy imprezy. Dotknięcie gościa obsługa potwierdza: `true`, gdy się policzyło.
   */
  on: Listen;
  /** Polecenie gospodarza; gościowi odmawia bramka. */
  onHost: Listen;
  /**
   * Polecenie, które prowadzi grę dalej, wstecz albo do wyjścia: `moves.ts` pomija to, które dotknięto przed
   * zobaczeniem poprzedniego. Nie jest nim ustawienie ani polecenie, które samo nazywa swój cel.
   */
  onMove: Listen;
  onLeave(handler: (reason: string) => void | Promise<void>): void;
}

/** Zdarzenia, które działają pod warunkiem, na przykład polecenia panelu, który się już zgłosił. */
export const onlyWhen =
  (may: () => boolean, listen: Listen): Listen =>
  (event, handler) =>
    listen(event, (payload) => (may() ? handler(payload) : false));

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
  forGuests: readonly GuestCopies[] = [],
): void {
  // Po awarii Wi-Fi cała sala wraca naraz. Wchodzi po jednym na obrót pętli, żeby gra szła obok dalej.
  const atTheDoor = createQueue(1);
  io.use((socket, next) => {
    socket.data.isOperator = rights.socketIsOperator(socket);
    atTheDoor(nextTurn).then(() => next());
  });
  // Przed pokojami, bo te wysyłają już w chwili połączenia.
  decideWhoGetsWhat(io, forGuests);
  dropFloodingGuests(io);
  dropLeftConnections(io);
  const hear = createHeardTaps();
  const hostEvents = new Set<string>();
  const moves = createMoves(io);
  const rooms = families.map((family) => ({ family, move: moves.inRoom() }));
  io.on('connection', (socket) => {
    guardEvents(socket, log, hostEvents);
    const connection = takeIn(socket, hear, hostEvents);
    for (const { family, move } of rooms) {
      const onMove: Listen = (event, handler) =>
        connection.onHost(event, (payload) => move(socket, () => handler(payload)));
      guarded('połączenia', () => family({ ...connection, onMove }));
    }
    moves.greet(socket);
  });
}

function takeIn(
  socket: GameSocket,
  hear: ReturnType<typeof createHeardTaps>,
  hostEvents: Set<string>,
): Omit<PageConnection, 'onMove'> {
  // Typy umowy są dla pokoi; tutaj zdarzenie to zwykły tekst z dowolną treścią.
  const socketOn = socket.on.bind(socket) as unknown as (
    event: string,
    listener: (payload: unknown, ...extras: unknown[]) => void,
  ) => void;
  const listen: Listen = (event, handler) =>
    socketOn(event, (payload, ...extras) =>
      guarded(event, () =>
        hear(socket, extras, () => handler((payload ?? NOTHING) as Parameters<typeof handler>[0])),
      ),
    );
  const leaving: Parameters<PageConnection['onLeave']>[0][] = [];
  socket.on('disconnect', (reason) => {
    for (const handler of leaving) guarded('rozłączenia', () => handler(reason));
  });
  return {
    id: socket.id,
    isOperator: socket.data.isOperator,
    socket,
    on(event, handler) {
      if (hostEvents.has(event))
        throw new Error(`${event} jest poleceniem gospodarza, więc zgłasza je onHost`);
      listen(event, handler);
    },
    onHost(event, handler) {
      hostEvents.add(event);
      // Telefonów jest wiele, więc obsługi, która do nich nie należy, nawet nie trzymają w pamięci.
      if (socket.data.isOperator) listen(event, handler);
    },
    onLeave(handler) {
      leaving.push(handler);
    },
  };
}

/** Błąd w cudzym pokoju trafia do logu i niczego więcej nie zatrzymuje. */
export function guarded(what: string, work: () => Counted): void {
  const report = (error: unknown) => console.error(`❌ Błąd obsługi ${what}:`, error);
  try {
    const done = work();
    if (done instanceof Promise) done.catch(report);
  } catch (error) {
    report(error);
  }
}
