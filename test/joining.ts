/*
 * Builds a small server with just the joining module, the hub and a fake network, for tests of how
 * guests and the host get in. `openDoors` starts listening, assembles a `Core` by hand and returns
 * controls to change the network address and to connect pages. Whatever gets opened adds its own
 * cleanup to `closing`, which the `afterEach` hook empties. `folder` and `log` are replaced before
 * each test, and importing this module is what installs the hooks.
 */
import { createServer, type RequestListener } from 'node:http';
import { join } from 'node:path';
import express from 'express';
import { Server } from 'socket.io';
import { io as connect } from 'socket.io-client';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { createAdminKey } from '../src/core/server/access/admin-key.ts';
import { createOperatorRights } from '../src/core/server/access/operator.ts';
import { createPairingLog } from '../src/core/server/access/pairing-log.ts';
import type { Core, Env, GameIo } from '../src/core/server/core.ts';
import { openHub } from '../src/core/server/hub.ts';
import { createJoining } from '../src/core/server/joining/joining.ts';
import type { TunnelTimeouts } from '../src/core/server/joining/tunnel.ts';
import { createDevSync } from '../src/core/server/storage/dev-sync.ts';
import { settlePlaces } from '../src/core/server/storage/places.ts';
import { temporaryFolder } from './folder.ts';
import { listenLocally } from './http.ts';
import { PATIENCE } from './patience.ts';

/** Folder danych bieżącego testu i to, co serwer wypisał. */
export let folder: string;
/**
 * Importers see the current value through the live binding; a copy taken while a module loads
 * would miss the reset in `beforeEach`.
 */
export let log: string;
const closing: (() => unknown)[] = [];

beforeEach(() => {
  folder = temporaryFolder();
  log = '';
  for (const level of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...words) => {
      log += `${words.join(' ')}\n`;
    });
  }
});
afterEach(async () => {
  // Newest first: pages disconnect, then Socket.IO closes, then whatever `core` registered while
  // being set up, and the HTTP server goes last. `splice(0)` also empties the list, so the next
  // test starts without old entries.
  for (const close of closing.splice(0).reverse()) await close();
  vi.restoreAllMocks();
});

/**
 * Retries until `check` stops throwing. Returning `false` counts as success, so conditions have to
 * be written with `expect`.
 */
export const soon = <T>(check: () => T) => vi.waitFor(check, { ...PATIENCE, interval: 10 });

export async function serve(
  answer: RequestListener,
): Promise<{ server: ReturnType<typeof createServer>; port: number }> {
  const server = createServer(answer);
  const port = await listenLocally(server);
  // `close` alone only stops new connections; the open ones, such as keep-alive, have to be
  // dropped separately.
  closing.push(() => server.close().closeAllConnections());
  return { server, port };
}

/** Serwer z samym wejściem do gry, w sieci, którą test może zmienić. */
export async function openDoors(env: Env = {}, silence: Partial<TunnelTimeouts> = {}) {
  const timeouts = { auto: 30_000, http2: 30_000, shortener: 30_000, ...silence };
  const app = express();
  // The server listens before it has any routes, because `network` below needs the real port.
  const { server, port } = await serve(app);
  const io: GameIo = new Server(server);
  const moved: (() => void)[] = [];
  const network = {
    ip: '192.168.1.20',
    port,
    httpsPort: null,
    getAdminHost: () => network.ip,
    onAddressChange: (tell: () => void) => void moved.push(tell),
  };
  const places = {
    ...settlePlaces({ TRAMVELA_DATA_DIR: folder }),
    appDir: join(folder, 'program'),
    projectDir: null,
  };
  const adminKey = createAdminKey(folder);
  const rights = createOperatorRights(adminKey);
  // Both shortener addresses point at this computer, so a test has to name its own in `env` to use
  // another; `env` is spread last and wins.
  const core: Core = {
    env: {
      TRAMVELA_RESOURCES_PATH: folder,
      TRAMVELA_SHORTENER_URL: 'http://127.0.0.1:1',
      TRAMVELA_SHORTENER_2_URL: 'http://127.0.0.1:1',
      ...env,
    },
    places,
    io,
    network,
    rights,
    adminKey,
    devSync: createDevSync(places, async () => {}),
    liveContent: () => [],
    onClose: (stop) => closing.push(stop),
  };
  const joining = createJoining(core, { localCa: null, getHttpsCertMeta: () => null }, timeouts);
  app.use(joining.routes);
  openHub(io, rights, createPairingLog({}), [joining.events]);
  closing.push(() => io.close());
  const origin = `http://localhost:${port}`;

  return {
    joining,
    origin,
    timeouts,
    key: adminKey.getAdminKey(),
    moveTo(ip: string) {
      // The address changes before the listeners are told, so those that call `getAdminHost`
      // already get the new one.
      network.ip = ip;
      for (const tell of moved) tell();
    },
    /** Strona: bez `host` na tym komputerze, z nim po drugiej stronie tunelu. */
    async page({ host, adminKey }: { host?: string; adminKey?: string } = {}) {
      const socket = connect(origin, {
        forceNew: true,
        transports: ['websocket'],
        auth: adminKey ? { adminKey } : {},
        ...(host ? { extraHeaders: { host } } : {}),
      });
      closing.push(() => socket.close());
      const seen: [event: string, payload: unknown][] = [];
      // Attached before the connection is up, so messages sent right on connecting are recorded
      // too. Only the first argument of each event is kept.
      socket.onAny((event, payload) => seen.push([event, payload]));
      const all = (event: string) => seen.filter(([name]) => name === event).map(([, payload]) => payload);
      const page = {
        everything: seen,
        emit: socket.emit.bind(socket),
        all,
        last: (event: string) => all(event).at(-1),
        /** Czeka na wiadomość, która przyjdzie po `act`. */
        async after<T = Record<string, unknown>>(event: string, act: () => void): Promise<T> {
          // Co jest jeszcze w drodze, przyjdzie przed tą odpowiedzią.
          await socket.emitWithAck('request_qr_wifi', null);
          const before = all(event).length;
          act();
          await soon(() => expect(all(event).length, event).toBeGreaterThan(before));
          // Returns the first message after `act`, even if more have followed: with 2 seen before,
          // it waits for a third and takes index 2.
          return all(event)[before] as T;
        },
      };
      // A page is handed over only after its first `qr_admin`, so that message is already in
      // `everything`.
      await soon(() => expect(all('qr_admin')).not.toEqual([]));
      return page;
    },
  };
}
