import type { PageToServer } from '../../core/common/events.ts';
import type { Connection } from './connection.ts';
import { toast } from './toast.ts';

/** Jedna rzecz, którą gość wybiera dotknięciem. Widać ją od razu, a liczy się raz, w pytaniu, które widział. */
export interface Tap<T> {
  /** Wybór w bieżącym pytaniu, dopóki nie pokaże go stan gry. */
  readonly value: T | undefined;
  /** Ten sam wybór aż do następnego pytania, dla gier, których stan go nie powtarza. */
  readonly given: T | undefined;
  /** Jeszcze nie wyszło z telefonu. */
  readonly waits: boolean;
  tap(value: T): void;
  /** Po każdym stanie gry, bo dopiero z nim serwer na pewno zna tę stronę. */
  follow(): void;
  drop(): void;
}

export interface TapOptions {
  /** Nazywa to, o co gra teraz pyta. */
  question?(): string | number | undefined;
  /** Po odmowie stan gry się nie zmienia, więc stronę trzeba narysować osobno. */
  redraw?(): void;
  /** Co przeczyta gość, którego wybór się nie policzył; nic, gdy niczego przez to nie traci. */
  late?: string;
  /** Połączenie, które umarło bez słowa, przeglądarka zauważa dopiero po 45 s. */
  silentMs?: number;
}

export type Payload<E extends keyof PageToServer> = Parameters<PageToServer[E]>[0];

interface Sent<T, Payload> {
  value: T;
  question: string | number | undefined;
  payload: Payload;
  number: number;
  /** Połączenie, którym poszło ostatnio. */
  by?: string | undefined;
  heard?: true;
  shown?: true;
}

const LATE_MS = 8000;
let taps = 0;

/** `message` powstaje w chwili dotknięcia, więc powtórzone po przerwie dalej nazywa tamto pytanie. */
export function createTap<T, E extends keyof PageToServer>(
  connection: Connection,
  event: E,
  message: (value: T) => Payload<E>,
  {
    question = () => undefined,
    redraw = () => {},
    late = 'Ostatnia odpowiedź nie dotarła na czas.',
    silentMs = 6000,
  }: TapOptions = {},
): Tap<T> {
  let last: Sent<T, Payload<E>> | undefined;
  let asked: string | number | undefined;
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

  const current = () => (last?.question === question() ? last : undefined);

  return {
    get value() {
      return current()?.shown ? undefined : current()?.value;
    },
    get given() {
      return current()?.value;
    },
    get waits() {
      const tap = current();
      return tap !== undefined && !tap.heard && tap.by !== connection.id;
    },
    tap(value) {
      notice?.remove();
      last = { value, question: question(), payload: message(value), number: ++taps };
      deliver(last);
    },
    follow() {
      if (question() !== asked) notice?.remove();
      asked = question();
      greeted = connection.id;
      if (last?.heard && !current()) last = undefined;
      if (last?.heard) last.shown = true;
      else if (last) deliver(last);
    },
    drop() {
      if (last) last.heard = true;
      last = undefined;
      clearTimeout(silence);
    },
  };
}
