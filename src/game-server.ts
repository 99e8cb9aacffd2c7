/*
 * Builds the game server and returns the handles that start it, report its ports and shut it down.
 * Construction follows dependencies: storage places, the HTTP and optional HTTPS servers under one
 * Socket.IO instance, the shared core, then the frame from which rooms are made. Rooms contribute
 * optional parts, which ofRooms gathers into the request chain, the event families and the start
 * list. doListen begins listening, and close first runs the stop functions collected along the
 * way, then closes connections and servers.
 */
import { createServer } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import express, { type RequestHandler } from 'express';
import { Server } from 'socket.io';
import { createAdminKey } from './core/server/access/admin-key.ts';
import { adminStatusRoutes } from './core/server/access/admin-status.ts';
import { openDoor } from './core/server/access/door.ts';
import { jsonBody } from './core/server/access/json-body.ts';
import { createOperatorRights } from './core/server/access/operator.ts';
import { onlyOwnFrames } from './core/server/access/page-policy.ts';
import { createPairingLog } from './core/server/access/pairing-log.ts';
import { cutOff } from './core/server/access/waiting.ts';
import { createWriteGate, normalisePath } from './core/server/access/write-gate.ts';
import { certificateRoutes } from './core/server/certificates/certificate-routes.ts';
import { loadHttpsCerts } from './core/server/certificates/https-certs.ts';
import type { Core, Env, GameIo } from './core/server/core.ts';
import { clientDiagnosticsRoute } from './core/server/diagnostics/client-diagnostics.ts';
import { startHangMonitor } from './core/server/diagnostics/hang-monitor.ts';
import { requestLog } from './core/server/diagnostics/request-log.ts';
import { type EventFamily, guarded, openHub } from './core/server/hub.ts';
import { joinPages } from './core/server/joining/join-pages.ts';
import { createJoining } from './core/server/joining/joining.ts';
import { createAudio } from './core/server/media/audio/audio.ts';
import { audioStreamRoutes } from './core/server/media/audio/audio-routes.ts';
import { loudnessRoutes } from './core/server/media/audio/loudness.ts';
import { cleanUpRoutes } from './core/server/media/clean-up-routes.ts';
import { packageRoutes } from './core/server/media/packages/package-routes.ts';
import { uploadRoutes } from './core/server/media/upload-routes.ts';
import { createUploadStore } from './core/server/media/upload-store.ts';
import { listenHttp, listenHttps, logConnections } from './core/server/network/listen.ts';
import { createNetwork } from './core/server/network/network.ts';
import { connectionTestRoutes, serverInfoRoutes } from './core/server/network/reachability.ts';
import { createWifiSignal } from './core/server/network/wifi-signal.ts';
import { pageRoutes, staticFolders } from './core/server/pages/pages.ts';
import { answerErrors, answerMissing } from './core/server/pages/request-errors.ts';
import { readyBanner } from './core/server/program/banner.ts';
import { BRIDGE, createDesktopBridge, desktopRoutes } from './core/server/program/desktop-bridge.ts';
import { createFirstSteps } from './core/server/program/first-steps.ts';
import { partyStatusRoute } from './core/server/program/party-status.ts';
import { updateRoutes } from './core/server/program/updates.ts';
import { versionRoute } from './core/server/program/version.ts';
import type { Frame, Room } from './core/server/room.ts';
import { createDevSync } from './core/server/storage/dev-sync.ts';
import { carryFileMarks } from './core/server/storage/documents.ts';
import { filesWritten } from './core/server/storage/json-file.ts';
import { settlePlaces } from './core/server/storage/places.ts';
import { moveUserPathsToTrash } from './core/server/storage/recycle-bin.ts';
import { createDataFolders, readAppVersion, seedBuiltInContent } from './core/server/storage/seeding.ts';
import { createTabletAccess } from './core/server/tablets/tablet-access.ts';
import { createGameModes } from './core/server/views/game-mode.ts';
import { createTvViews } from './core/server/views/tv-views.ts';
import { createVolumes } from './core/server/volumes.ts';
import { createRooms } from './rooms.ts';

export interface GameServerOptions {
  env: Env;
  port?: number;
  httpsPort?: number;
  /** Gdzie słucha program okienkowy. */
  bridge?: typeof BRIDGE;
}

export interface GameServer {
  /** Zaczyna przyjmować strony; odrzuca, gdy port HTTP jest zajęty. */
  doListen(): Promise<void>;
  /** Czeka także na HTTPS, który rusza obok. */
  listening(): Promise<{ port: number; httpsPort: number | null }>;
  banner(): string;
  readonly url: string;
  close(): Promise<void>;
}

/** Filmy gości płyną przez zatłoczone Wi-Fi dłużej niż 5 minut, po których Node sam zrywa żądanie. */
const PATIENCE = { requestTimeout: 3600 * 1000 };

/** Cały serwer gry. Kolejność wczytywania, tras i zdarzeń to kolejność na tych listach. */
export function createGameServer({
  env,
  port = 3000,
  httpsPort = 3443,
  bridge = BRIDGE,
}: GameServerOptions): GameServer {
  const places = settlePlaces(env);
  // Stop functions gathered during construction and through core.onClose; close runs them in the
  // order they were added.
  const closing: (() => void | Promise<void>)[] = [];

  const app = express();
  const http = createServer(PATIENCE, app);
  const io: GameIo = new Server(http, {
    cors: { origin: '*', methods: ['GET', 'POST'] },
    transports: ['websocket', 'polling'],
    // Klatki z kamery telefonu muszą się zmieścić.
    maxHttpBufferSize: 2_000_000,
    // Telefon, któremu Wi-Fi umarło po cichu, ma to zauważyć, zanim minie pytanie.
    pingInterval: 5000,
    pingTimeout: 10_000,
  });

  const monitor = startHangMonitor({ io, dataDir: env.TRAMVELA_DATA_DIR });
  const certs = loadHttpsCerts(places);
  // Without certificate options this is falsy and the server runs on HTTP alone. Both servers
  // share one express app, so routes are registered once for the two ports.
  const https = certs.options && createHttpsServer({ ...certs.options, ...PATIENCE }, app);
  // Jeden kanał na obu portach; `io.attach` założyłby drugi.
  if (https) io.engine.attach(https, { path: '/socket.io' });
  openDoor(http, https, io);

  const network = createNetwork(env, port);
  if (https) closing.push(certs.startRefresh(https, network));
  const adminKey = createAdminKey(places.dataDir);
  const rights = createOperatorRights(adminKey);
  const pairingLog = createPairingLog(env);
  // The services that later constructors receive as one object. onClose lets them register their
  // own clean-up without knowing about the closing list.
  const core: Core = {
    env,
    places,
    io,
    network,
    rights,
    adminKey,
    devSync: createDevSync(places, moveUserPathsToTrash),
    // ofRooms is a const declared further down, so this may be called only after the rooms exist.
    // Content is read afresh on each call.
    liveContent: () => ofRooms('liveContent').map((read) => read()),
    onClose: (stop) => closing.push(stop),
  };
  console.log('   📂 Katalog danych (quizy, uploady, sampler, vavedor erera):', places.dataDir);

  createDataFolders(places);
  const version = readAppVersion(places);
  seedBuiltInContent(places, version);

  const uploads = createUploadStore(core);
  const audio = createAudio(core);
  const joining = createJoining(core, certs);
  const volumes = createVolumes(core);
  const firstSteps = createFirstSteps(core);
  const gameModes = createGameModes();
  const tv = createTvViews(core, gameModes, firstSteps);
  const callDesktop = createDesktopBridge(bridge);
  const wifiSignal = createWifiSignal(core);

  // Extends the core with the services that rooms build on, so these have to be created before
  // createRooms runs.
  const frame: Frame = {
    ...core,
    uploads,
    audio,
    joining,
    volumes,
    firstSteps,
    gameModes,
    tv,
    callDesktop,
  };
  const rooms = createRooms(frame);
  // Collects one optional part from the rooms, in room order, skipping rooms that don't offer it.
  // The list is a snapshot: a room pushed later is absent from results taken earlier.
  const ofRooms = <K extends keyof Room>(part: K) =>
    rooms.map((room) => room[part]).filter((given) => given !== undefined) as NonNullable<Room[K]>[];
  // The argument is evaluated before the push, so tablet access gets the accessScreen parts of the
  // other rooms and not its own. From here on ofRooms includes it too.
  rooms.push(createTabletAccess(frame, ofRooms('accessScreen')));
  // Views join after the last room has been pushed, otherwise that room's views would be missing.
  tv.addViews(ofRooms('views').flat());

  // Express tries these from top to bottom, and a handler that answers ends the walk. Room parts
  // under 'routes' therefore stand before requestLog and don't reach it once they answer, while
  // 'loggedRoutes' come after it. The write gate covers what is listed below it, so moving a route
  // above it takes that route out of the gate's reach.
  const chain: RequestHandler[] = [
    normalisePath,
    onlyOwnFrames,
    monitor.requests,
    audio.aliases.resolve,
    certificateRoutes(certs, places),
    jsonBody(rights),
    clientDiagnosticsRoute(core),
    createWriteGate(rights, pairingLog),
    carryFileMarks,
    cleanUpRoutes(core, uploads),
    firstSteps.routes,
    joining.routes,
    adminStatusRoutes(core),
    partyStatusRoute(core, tv, ofRooms('views').flat()),
    audio.normalisation.routes,
    audio.conversion,
    desktopRoutes(core, callDesktop),
    ...ofRooms('routes'),
    versionRoute(version),
    updateRoutes(core),
    requestLog,
    connectionTestRoutes(core),
    wifiSignal.routes,
    ...ofRooms('loggedRoutes'),
    pageRoutes(places, tv.guestHub.guestAppPayload),
    audioStreamRoutes(audio.places, rights),
    staticFolders(places, rights.reqIsOperator),
    serverInfoRoutes(core, certs),
    joinPages(core, joining),
    uploadRoutes(core, uploads),
    loudnessRoutes(audio.loudness),
    packageRoutes(core),
  ];
  for (const stage of chain) app.use(stage);
  // These go last: the first gets what no stage has answered, and Express hands an error only to
  // handlers registered after the place where it arose.
  app.use(answerMissing(places), answerErrors);
  logConnections(http);

  const families: EventFamily[] = [
    tv.guestHub.events,
    firstSteps.watchers,
    wifiSignal.events,
    ...ofRooms('greeting'),
    volumes.greeting,
    tv.events,
    volumes.events,
    gameModes.events,
    joining.events,
    ...ofRooms('events'),
  ];
  openHub(io, rights, pairingLog, families, ofRooms('forGuests'));

  // Starts out resolved, so listening() doesn't hang when there is no HTTPS server.
  let httpsSettled: Promise<void> = Promise.resolve();

  // Volumes are loaded before the port opens, so the first visitor already meets the stored
  // values. If the HTTP port can't be taken, the await throws and nothing below it starts.
  async function doListen() {
    volumes.loadVolumes();
    await listenHttp(http, network);
    // Deliberately not awaited: a slow HTTPS start doesn't hold up the rest. The promise is kept
    // for listening().
    if (https) httpsSettled = listenHttps(https, httpsPort, network);
    if (network.ip === 'localhost') {
      console.warn('⚠️ UWAGA: Wykryto tylko localhost - telefon nie będzie mógł się połączyć!');
    }
    uploads.scheduleRefreshFileHashCache();
    for (const start of ofRooms('start')) guarded('startu pokoju', start);
  }

  return {
    doListen,
    listening: async () => {
      // Waiting first matters because httpsPort is read from network only after the HTTPS attempt
      // has settled.
      await httpsSettled;
      return { port: network.port, httpsPort: network.httpsPort };
    },
    banner: () => readyBanner(network, places),
    // A getter, so the address follows the current ip and port of network instead of those known
    // at construction.
    get url() {
      return `http://${network.ip}:${network.port}`;
    },
    close: async () => {
      // One at a time, so a later stop can rely on the earlier ones having finished.
      for (const stop of closing) await stop();
      network.stop();
      monitor.stop();
      // The sockets are copied to an array because a dropped connection removes its entry from the
      // map being walked.
      for (const { conn } of [...io.sockets.sockets.values()]) cutOff(conn);
      // Wszystko naraz: otwarta strona wróciłaby podtrzymanym połączeniem i serwer czekałby na nią bez końca.
      const closed: Promise<unknown>[] = [io.close()];
      for (const server of [http, https]) {
        if (!server) continue;
        // Node passes an error to the callback when the server isn't running. Here that error
        // merely becomes the resolved value, so closing a server that never listened, or that
        // io.close() has already shut, doesn't reject.
        closed.push(new Promise((done) => server.close(done)));
        // close() alone only refuses new connections and waits for open ones, so those are ended
        // explicitly.
        server.closeAllConnections();
      }
      await Promise.all(closed);
      // Last, so that file writes caused by the shutdown itself are also waited for.
      await filesWritten();
    },
  };
}
