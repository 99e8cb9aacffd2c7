import { cpSync, existsSync, linkSync, mkdirSync, mkdtempSync, readdirSync, statSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io, type Socket } from 'socket.io-client';
import type { PageToServer, ServerToPage } from '../src/core/common/events.ts';
import type { GuestPageHello } from '../src/core/common/guest-page.ts';
import { isMastered } from '../src/core/common/mastered.ts';
import { writeJsonSync } from '../src/core/server/storage/json-file.ts';
import { createGameServer } from '../src/game-server.ts';
import { PATIENCE } from './patience.ts';

export type TestSocket = Socket<ServerToPage, PageToServer>;
type Listener = Parameters<TestSocket['onAny']>[0];

/** Nazwa, pod którą ten sam komputer jest dla serwera obcy, tak jak telefon gościa. */
export const GUEST_HOST = 'gosc.test';

export interface TestServer {
  port: number;
  httpsPort: number | null;
  /** Adres, spod którego jest się gospodarzem. */
  url: string;
  /** Adres, spod którego jest się gościem; zna go przeglądarka z `test/browser.ts`. */
  guestUrl: string;
  dataDir: string;
  /** `hears` słucha od pierwszej wiadomości: powitanie przychodzi nieraz razem z połączeniem, przed `await`. */
  host(hears?: Listener): Promise<TestSocket>;
  /** Z powitaniem udaje naszą stronę gościa; bez niego dostaje wszystko. `localAddress` to inny telefon, np. `127.0.0.2`. */
  guest(hello?: GuestPageHello, localAddress?: string, hears?: Listener): Promise<TestSocket>;
  /** Zamyka serwer i gniazda; `keepData`, gdy następny ma ruszyć z tym samym folderem. */
  close(options?: { keepData?: boolean }): Promise<void>;
}

/** Setka nagrań kopiowana przy każdym starcie kosztowałaby sekundy; dowiązanie działa tylko na jednym dysku. */
function linkBuiltInMusic(dataDir: string) {
  const [shipped, uploads] = [join('public', 'uploads'), join(dataDir, 'uploads')];
  mkdirSync(uploads, { recursive: true });
  if (statSync(shipped).dev !== statSync(uploads).dev) return;
  for (const name of readdirSync(shipped).filter(isMastered)) {
    if (!existsSync(join(uploads, name))) linkSync(join(shipped, name), join(uploads, name));
  }
}

/** Prawdziwy serwer na wolnym porcie, z własnym folderem danych. */
export async function startTestServer(
  options: { env?: Record<string, string>; dataDir?: string; port?: number; demoPhotos?: boolean } = {},
): Promise<TestServer> {
  const dataDir = options.dataDir ?? mkdtempSync(join(tmpdir(), 'tramvela-test-'));
  const certs = join(dataDir, 'certs');
  const readyCerts = process.env.TRAMVELA_TEST_CERTS;
  if (readyCerts && !existsSync(certs)) cpSync(readyCerts, certs, { recursive: true });
  // Zdjęcia pokazowe kosztowałyby każdy test sekundę procesora.
  const gallery = join(dataDir, 'guest-photos', 'meta.json');
  if (!options.demoPhotos && !existsSync(gallery)) writeJsonSync(gallery, { demoSeeded: true });
  // Port Art-Netu jest jeden, a testowy serwer zabierałby z niego ramki prawdziwemu.
  const lighting = join(dataDir, 'lighting-tv.json');
  if (!existsSync(lighting)) writeJsonSync(lighting, { enabled: false });
  if (!options.env?.TRAMVELA_APP_PATH) linkBuiltInMusic(dataDir);
  const server = createGameServer({
    // Własny `TMPDIR`: tam leży plik, po którym prawdziwa fotobudka znajduje serwer.
    env: {
      TRAMVELA_APP_PATH: process.cwd(),
      TRAMVELA_DATA_DIR: dataDir,
      TMPDIR: dataDir,
      TRAMVELA_ACCOUNT_DIR: join(dataDir, 'konto'),
      ...options.env,
    },
    port: options.port ?? 0,
    httpsPort: 0,
    // Program uruchomiony obok testów przejąłby telewizor i okna wyboru plików.
    bridge: { host: '127.0.0.1', port: 1 },
  });
  await server.doListen();
  const { port, httpsPort } = await server.listening();
  const url = `http://127.0.0.1:${port}`;
  const sockets: TestSocket[] = [];

  function connect(
    extraHeaders: Record<string, string>,
    auth = {},
    localAddress?: string,
    hears: Listener = () => {},
  ): Promise<TestSocket> {
    const options = {
      transports: ['websocket'],
      forceNew: true,
      extraHeaders,
      auth,
      localAddress,
      ...PATIENCE,
    };
    const socket: TestSocket = io(url, options).onAny(hears);
    sockets.push(socket);
    return new Promise((done, failed) => {
      socket.once('connect', () => done(socket));
      socket.once('connect_error', failed);
    });
  }

  return {
    port,
    httpsPort,
    url,
    guestUrl: `http://${GUEST_HOST}:${port}`,
    dataDir,
    host: (hears) => connect({}, {}, undefined, hears),
    guest: (hello, localAddress, hears) => connect({ Host: GUEST_HOST }, hello, localAddress, hears),
    async close({ keepData = false } = {}) {
      for (const socket of sockets) socket.disconnect();
      await server.close();
      // Na dziennik, który dopisuje się w tle, serwer przy zamykaniu nie czeka.
      if (!keepData) await rm(dataDir, { recursive: true, force: true, maxRetries: 10 });
    },
  };
}

/** Wysyła dotknięcie gościa i mówi, czy się policzyło. */
export function counted<E extends keyof PageToServer>(
  socket: TestSocket,
  event: E,
  payload: Parameters<PageToServer[E]>[0],
): Promise<unknown> {
  const plain = socket as unknown as { emitWithAck(event: string, payload: unknown): Promise<unknown> };
  return plain.emitWithAck(event, payload);
}

/** Następne zdarzenie tej nazwy, które spełnia warunek. */
export function next<E extends keyof ServerToPage>(
  socket: TestSocket,
  event: E,
  fits: (payload: Parameters<ServerToPage[E]>[0]) => boolean = () => true,
): Promise<Parameters<ServerToPage[E]>[0]> {
  type Payload = Parameters<ServerToPage[E]>[0];
  type Listen = (event: E, listener: (payload: Payload) => void) => void;
  // Typy gniazda nie pozwalają słuchać zdarzenia, którego nazwa jest zmienną.
  const plain = socket as unknown as { on: Listen; off: Listen };
  return new Promise((done, failed) => {
    const late = setTimeout(() => failed(new Error(`Nie przyszło zdarzenie ${event}`)), PATIENCE.timeout);
    const listen = (payload: Payload) => {
      if (!fits(payload)) return;
      clearTimeout(late);
      plain.off(event, listen);
      done(payload);
    };
    plain.on(event, listen);
  });
}
