import type { GameIo } from './core.ts';

/** Połączenia w tych pokojach, a bez pokoi wszystkie. Numer połączenia jest też nazwą jego własnego pokoju. */
export const addressed = ({ sockets: { adapter, sockets } }: GameIo, rooms: ReadonlySet<string>): string[] =>
  rooms.size ? [...rooms].flatMap((room) => [...(adapter.rooms.get(room) ?? [])]) : [...sockets.keys()];

/** Smart TV nie różni się od gościa, więc jego meldunek liczy się tylko tam, gdzie nie ma ekranu gospodarza. */
export const hasHost = (io: GameIo, ids: Iterable<string>): boolean =>
  [...ids].some((id) => io.sockets.sockets.get(id)?.data.isOperator);

/** Wysyłka, o którą może prosić wiele zmian naraz. Treść powstaje dopiero przy wysyłaniu. */
export interface Gathered {
  /** Coś się zmieniło. */
  request(): void;
  /** Ktoś wysłał już nowszą treść albo nie ma dokąd wysyłać. */
  cancel(): void;
}

/** Zmiany, które czekają, aż minie przerwa. */
const gathered = new Set<() => void>();

/** Panel ma zobaczyć ruch gospodarza w całości, zanim na niego odpowie. */
export function sendGathered(): void {
  for (const send of [...gathered]) send();
}

/** Pierwsza zmiana idzie od razu, a te, które przyjdą tuż po niej, razem po `gapMs`. */
export function atMostEvery(gapMs: number, send: () => void): Gathered {
  let gap: NodeJS.Timeout | undefined;
  function sendNow() {
    gathered.delete(sendNow);
    clearTimeout(gap);
    gap = setTimeout(() => {
      gap = undefined;
      if (gathered.has(sendNow)) sendNow();
    }, gapMs);
    gap.unref();
    send();
  }
  return {
    request: () => {
      if (gap) gathered.add(sendNow);
      else sendNow();
    },
    cancel: () => {
      gathered.delete(sendNow);
    },
  };
}

/** Inaczej jeden gość, który bez przerwy coś zmienia, wstrzymałby wynik całej sali. */
export const LONGEST_WAIT_MS = 2500;

/** Czeka, aż przez `quietMs` nic się nie zmieni: sieć na sali dostaje jedną wiadomość po fali zmian. */
export function afterQuiet(quietMs: number, send: () => void): Gathered {
  let quiet: NodeJS.Timeout | undefined;
  let latest: NodeJS.Timeout | undefined;
  function cancel() {
    clearTimeout(quiet);
    clearTimeout(latest);
    latest = undefined;
  }
  function sendNow() {
    cancel();
    send();
  }
  return {
    request: () => {
      clearTimeout(quiet);
      quiet = setTimeout(sendNow, quietMs).unref();
      if (quietMs < LONGEST_WAIT_MS) latest ??= setTimeout(sendNow, LONGEST_WAIT_MS).unref();
    },
    cancel,
  };
}
