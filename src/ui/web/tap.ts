import type { PageToServer } from '../../core/common/events.ts';
import type { Connection } from './connection.ts';
import { toast } from './toast.ts';

/** Jedna rzecz, którą gość wybiera dotknięciem. Widać ją od razu, a liczy się raz, w pytaniu, które widział. */
export interface Tap<T> {
  /** Wybór w bieżącym pytaniu, dopóki nie pokaże go stan gry. */
  readonly value: T | undefined;
  /** Jeszcze nie wyszło z telefonu. */
  readonly waits: boolean;
  tap(value: T): void;
  /** Po każdym stanie gry, bo dopiero z nim serwer na pewno zna tę stronę. `question` nazywa to, o co pyta. */
  follow(question?: string | number): void;
  drop(): void;
}

export interface TapOptions {
  /** Po odmowie stan gry się nie zmienia, więc stronę trzeba narysować osobno. */
  redraw?(): void;
  /** Co przeczyta gość, którego wybór się nie policzył; nic, gdy niczego przez to nie traci. */
  late?: string;
  /** Połączenie, które umarło bez słowa, przeglądarka zauważa dopiero po 45 s. */
  silentMs?: number;
}

type Payload<E extends keyof PageToServer> = Parameters<PageToServer[E]>[0];

interface Sent<T, Payload> {
  value: T;
  question: string | number | undefined;
  payload: Payload;
  number: number;
  /** Połączenie, którym poszło ostatnio. */
  by?: string | undefined;
  heard?: true;
}

const LATE_MS = 8000;
let taps = 0;

/** `message` powstaje w chwili dotknięcia, więc powtórzone po przerwie dalej nazywa tamto pytanie. */
export function createTap<T, E extends keyof PageToServer>(
  connection: Connection,
  event: E,
  message: (value: T) => Payload<E>,
  { redraw = () => {}, late = 'Ostatnia odpowiedź nie dotarła na czas.', silentMs = 6000 }: TapOptions = {},
): Tap<T> {
  let last: Sent<T, Payload<E>> | undefined;
  let question: string | number | undefined;
  let greeted: string | undefined;
  let silence: ReturnType<typeof setTimeout> | undefined;
  let notice: HTMLElement | undefined;

  function heard(tap: Sent<T, Payload<E>>, counted: unknown) {
    if (tap.heard) return;
    tap.heard = true;
    const isLast = tap === last;
    if (isLast) clearTimeout(silence);
    // W tym samym pytaniu poprzedni wybór zastąpił nowszy.
    if (counted !== false || (!isLast && last?.question === tap.question)) return;
    if (isLast) last = undefined;
    notice?.remove();
    notice = late ? toast(late, LATE_MS) : undefined;
    redraw();
  }

  function deliver(tap: Sent<T, Payload<E>>) {
    if (!connection.connected || greeted !== connection.id || tap.by === greeted) return;
    tap.by = greeted;
    connection.ask(event, tap.payload, tap.number, (counted) => heard(tap, counted));
    clearTimeout(silence);
    silence = setTimeout(() => connection.id === tap.by && connection.reconnect(), silentMs);
  }

  return {
    get value() {
      return last?.question === question ? last?.value : undefined;
    },
    get waits() {
      return last !== undefined && !last.heard && last.by !== connection.id;
    },
    tap(value) {
      notice?.remove();
      last = { value, question, payload: message(value), number: ++taps };
      deliver(last);
    },
    follow(next) {
      if (next !== question) notice?.remove();
      question = next;
      greeted = connection.id;
      if (last?.heard) last = undefined;
      if (last) deliver(last);
    },
    drop() {
      if (last) last.heard = true;
      last = undefined;
      clearTimeout(silence);
    },
  };
}
