import { io, type ManagerOptions, type Socket } from 'socket.io-client';
import type { PageToServer, ServerToPage } from '../../core/common/events.ts';
import { GUEST_PAGE_META, type GuestPageHello } from '../../core/common/guest-page.ts';
import type { ScreenMode } from '../../core/common/views.ts';
import { adminAuth, TramvelaAdminKey } from './admin-key.ts';
import { deviceMark } from './device.ts';
import { createTvStake } from './tv-stake.ts';

/** Połączenie strony z serwerem gry. Strona otwiera jedno i przekazuje je swoim częściom. */
export interface Connection {
  readonly connected: boolean;
  /** Numer połączenia; pod nim serwer wymienia to urządzenie w stanie gry. Po powrocie jest inny. */
  readonly id: string | undefined;
  on<E extends keyof ServerToPage>(event: E, handler: ServerToPage[E]): void;
  /**
   * Wysyła tylko połączona strona, reszta przepada (`false`): polecenie wysłane po minucie ciszy
   * trafiłoby już w inną chwilę gry. `screen_switch` pyta najpierw, gdy inny widok skończyłby grę na telewizorze.
   */
  send<E extends keyof PageToServer>(event: E, ...payload: Parameters<PageToServer[E]>): boolean;
  /** To samo pytanie wcześniej, gdy polecenie robi coś jeszcze przed `screen_switch`. */
  mayTakeTv(mode?: ScreenMode): boolean;
  /** Wysyła i czeka na odpowiedź. To samo `number`, choćby z nowego połączenia, serwer liczy raz; bez niego każde. */
  ask<E extends keyof PageToServer>(
    event: E,
    payload: Parameters<PageToServer[E]>[0],
    number: number | undefined,
    reply: (answer: unknown) => void,
  ): void;
  /** Przy każdym połączeniu, także po przerwie; od razu, gdy już trwa. Tu strona się zgłasza. */
  onConnect(handler: () => void): void;
  onLost(handler: (reason: string) => void): void;
  /** Po każdej nieudanej próbie połączenia; następna rusza sama. */
  onFailed(handler: () => void): void;
  /** Zrywa i łączy od nowa, np. gdy serwer zamknął połączenie i samo nie wróci. */
  reconnect(): void;
  close(): void;
}

declare global {
  interface Window {
    /** `/gra` sprawdza po nim, czy gra w ramce sama wróciła po przerwie. */
    tramvelaConnection?: Pick<Connection, 'connected' | 'id'>;
  }
}

type RetryOption =
  'transports' | 'tryAllTransports' | 'reconnectionDelay' | 'reconnectionDelayMax' | 'timeout';

export interface ConnectionOptions extends Partial<Pick<ManagerOptions, RetryOption>> {
  /** Kim jest ta strona, dla serwera. */
  auth?: Record<string, unknown>;
  /** `false` na telewizorze: bez klucza gra dalej, a prośba o sparowanie zakryłaby sali obraz. */
  asksToPair?: boolean;
}

/** Zapytania HTTP potrafią wisieć na połączeniu, które umarło razem z zasięgiem. */
export const WEBSOCKET_FIRST: ConnectionOptions = {
  transports: ['websocket', 'polling'],
  tryAllTransports: true,
};

export function connect({ auth, asksToPair = true, ...retries }: ConnectionOptions = {}): Connection {
  // Strona gościa dostaje tylko to, czego słucha, więc każde `on` trafia do jej powitania.
  const page = document.querySelector<HTMLMetaElement>(`meta[name="${GUEST_PAGE_META}"]`)?.content;
  /** Panel prowadzącego, który nie pokazał jeszcze stanu gry, zakrywa `host-frame.css`. */
  const markJoining = (joining: boolean) =>
    document.documentElement.classList.toggle('joining', joining && !page);
  const reads = new Set<string>();
  let greeted = false;
  function hello(): GuestPageHello | undefined {
    greeted = true;
    return page ? { page, reads: [...reads] } : undefined;
  }

  /** Po tym serwer poznaje, że strona wróciła, i zamyka jej poprzednie połączenie. Nikt inny tego nie zna. */
  const opened = `${Math.random()}${Math.random()}`;
  const socket: Socket<ServerToPage, PageToServer> = io({
    auth: (send) => send({ ...hello(), device: deviceMark, opened, ...auth, ...adminAuth }),
    reconnectionDelay: 500,
    reconnectionDelayMax: 3000,
    timeout: 8000,
    // Odpowiedź na takie zapytanie przychodzi najpóźniej po 25 s. Zawieszone zajęłyby w końcu wszystkie połączenia.
    requestTimeout: 30_000,
    ...retries,
  });
  // Skoro gniazdo tu działa, jego błąd znaczy już tylko brak sieci. Zapasowe zapytanie HTTP wisiałoby wtedy
  // do końca czasu próby, a udane zostawiłoby telefon bez gniazda na resztę wieczoru.
  socket.on('disconnect', () => {
    if (socket.io.engine.transport.name === 'websocket') socket.io.opts.transports = ['websocket'];
  });
  // Przeglądarka łączy gniazda z jednym adresem po kolei, więc porzucona próba wstrzymałaby następne.
  const dropAttempt = () => void socket.io.engine.transport?.close();
  socket.on('connect_error', () => socket.active && dropAttempt());
  function leave() {
    socket.disconnect();
    dropAttempt();
  }
  // Typy gniazda nie przyjmują zdarzenia, którego nazwa jest zmienną.
  const plain = socket as unknown as {
    on(event: string, handler: unknown): void;
    emit(event: string, ...payload: unknown[]): void;
  };
  const on: Connection['on'] = (event, handler) => {
    plain.on(event, handler);
    if (page && greeted && !reads.has(event)) socket.emit('page_reads', event);
    reads.add(event);
  };
  // Po tej odpowiedzi serwer wie, co ten panel już pokazał: wiadomości nie wyprzedzają się w drodze.
  plain.on('moved', (seen: () => void) => {
    seen();
    if (++greetings === 2) markJoining(false);
  });
  let greetings = 0;
  socket.on('connect', () => {
    greetings = 0;
    markJoining(true);
  });
  for (const lost of ['disconnect', 'connect_error']) plain.on(lost, () => markJoining(false));
  markJoining(true);
  if (asksToPair) on('admin_auth_required', TramvelaAdminKey.showPairing);
  const { heard, mayTakeTv } = createTvStake();
  // Poza spisem, którego strona słucha: gość tego nie dostaje.
  plain.on('tv_stake', heard);
  const connection: Connection = {
    get connected() {
      return socket.connected;
    },
    get id() {
      return socket.id;
    },
    on,
    send(event, ...payload) {
      if (!socket.connected) return false;
      if (event === 'screen_switch' && !mayTakeTv((payload[0] as { mode: ScreenMode }).mode)) return false;
      plain.emit(event, ...payload);
      return true;
    },
    mayTakeTv,
    ask: (event, ...question) => plain.emit(event, ...question),
    onConnect(handler) {
      socket.on('connect', handler);
      if (socket.connected) handler();
    },
    onLost: (handler) => {
      socket.on('disconnect', handler);
    },
    onFailed: (handler) => {
      socket.on('connect_error', handler);
    },
    reconnect() {
      leave();
      socket.connect();
    },
    close: leave,
  };
  window.tramvelaConnection = connection;
  return connection;
}
