import type { PageToServer } from '../../core/common/events.ts';
import type { Connection } from './connection.ts';
import { memory } from './memory.ts';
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
  /** Nazywa grę. Dotknięcie z poprzedniej nigdzie już nie idzie, choćby ta pytała o to samo. */
  game?(): string | number | undefined;
  /** Nazywa to, o co gra teraz pyta. */
  question?(): string | number | undefined;
  /** Po odmowie stan gry się nie zmienia, więc stronę trzeba narysować osobno. */
  redraw?(): void;
  /** Serwer odpowiedział: wybór się policzył albo nie. */
  answered?(counted: boolean, payload: unknown): void;
  /** Odróżnia wybory, które idą tym samym zdarzeniem z jednej strony. */
  name?: string;
  /** Co przeczyta gość, którego wybór się nie policzył; nic, gdy niczego przez to nie traci. */
  late?: string;
  /** Połączenie, które umarło bez słowa, przeglądarka zauważa dopiero po 45 s. */
  silentMs?: number;
}

export type Payload<E extends keyof PageToServer> = Parameters<PageToServer[E]>[0];

interface Sent<T, Payload> {
  value: T;
  game?: string | number | undefined;
  question?: string | number | undefined;
  payload: Payload;
  number: number;
  at: number;
  /** Połączenie, którym poszło ostatnio. */
  by?: string | undefined;
  heard?: true;
  shown?: true;
}

const LATE_MS = 8000;
/** Po tylu minutach trwa już inna zabawa. */
const KEPT_MS = 10 * 60_000;

/** `message` powstaje w chwili dotknięcia, więc powtórzone po przerwie dalej nazywa tamto pytanie. */
export function createTap<T, E extends keyof PageToServer>(
  connection: Connection,
  event: E,
  message: (value: T) => Payload<E>,
  {
    game = () => undefined,
    question = () => undefined,
    redraw = () => {},
    answered = () => {},
    name = event,
    late = 'Ostatnia odpowiedź nie dotarła na czas.',
    silentMs = 6000,
  }: TapOptions = {},
): Tap<T> {
  type Own = Sent<T, Payload<E>>;
  const place = `tap ${location.pathname} ${name}`;
  /** Czego serwer nie potwierdził, także sprzed odświeżenia strony. */
  let waiting = ((memory.readJson(place) as Own[] | undefined) ?? []).filter(
    ({ at }) => Date.now() - at < KEPT_MS,
  );
  let last = waiting[waiting.length - 1];
  let asked: string | number | undefined;
  let greeted: string | undefined;
  let silence: ReturnType<typeof setTimeout> | undefined;
  let notice: HTMLElement | undefined;

  function keep(taps: Own[]) {
    waiting = taps;
    if (taps.length) memory.writeJson(place, taps);
    else memory.remove(place);
    if (!taps.length) clearTimeout(silence);
  }

  function heard(tap: Own, counted: unknown) {
    if (tap.heard) return;
    tap.heard = true;
    keep(waiting.filter((each) => each !== tap));
    const isLast = tap === last;
    // W tym samym pytaniu poprzedni wybór zastąpił nowszy.
    if (!isLast && last?.question === tap.question) return;
    if (isLast && counted === false) last = undefined;
    answered(counted !== false, tap.payload);
    if (counted !== false) return;
    if (late) {
      const again = notice?.isConnected ? ' Poprzednio też nie.' : '';
      notice?.remove();
      notice = toast(late + again, LATE_MS);
    }
    redraw();
  }

  function deliver(tap: Own) {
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
      // Numer rozpoznaje dotknięcie także wtedy, gdy powtórzy je strona wczytana od nowa.
      const number = Math.floor(Math.random() * Number.MAX_SAFE_INTEGER);
      const tap: Own = {
        value,
        game: game(),
        question: question(),
        payload: message(value),
        number,
        at: Date.now(),
      };
      last = tap;
      keep([...waiting.filter((each) => each.question !== tap.question), tap]);
      deliver(tap);
    },
    follow() {
      if (question() !== asked) notice?.remove();
      asked = question();
      greeted = connection.id;
      if (last?.heard && !current()) last = undefined;
      if (last?.heard) last.shown = true;
      keep(waiting.filter((tap) => tap.game === game()));
      for (const tap of waiting) deliver(tap);
    },
    drop() {
      for (const tap of waiting) tap.heard = true;
      last = undefined;
      keep([]);
    },
  };
}
