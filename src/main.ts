/*
 * Starts the game server in one of two ways, chosen by TRAMVELA_IN_SHELL. On its own it first
 * makes sure port 3000 is free, then creates the server, listens, opens the start page and closes
 * in order on a signal. Inside the windowed program it only creates the server and exports the
 * functions with which that program starts and stops it.
 */
import './core/server/diagnostics/safe-stdio.ts';
import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { explainListenError } from './core/server/network/listen.ts';
import { withEnvFile } from './core/server/program/env-file.ts';
import { ownFolder } from './core/server/storage/places.ts';
import { DataFolderError } from './core/server/storage/seeding.ts';
import { probePort3000 } from './desktop/start-up/port-check.ts';
import { createGameServer, type GameServer } from './game-server.ts';

declare global {
  var tramvelaServerListenError: ((error: Error) => void) | undefined;
}

/**
 * Upper limit for closing; after it the process exits even if something still hangs.
 */
const LONGEST_END_MS = 5000;

const env = withEnvFile(join(ownFolder(), '.env'), process.env);
/** Ustawia ją program okienkowy, gdy wczytuje serwer do siebie. */
const inShell = Boolean(env.TRAMVELA_IN_SHELL);

// Drugi program sprzątałby w folderze danych po tym, który właśnie prowadzi imprezę.
if (!inShell) await endIfPortTaken();
const server = loadServer();

function loadServer(): GameServer {
  try {
    return createGameServer({ env });
  } catch (error) {
    // Only a data folder problem outside the shell becomes a short message. Anything else keeps
    // its stack, and in the shell the loading program receives the error.
    if (inShell || !(error instanceof DataFolderError)) throw error;
    console.error(`❌ ${error.message}`);
    process.exit(1);
  }
}

/**
 * The callback runs only after listening has succeeded. A failure is reported and never reaches
 * it.
 */
async function doListen(readyCallback?: () => void): Promise<void> {
  try {
    await server.doListen();
  } catch (error) {
    await reportListenError(error as NodeJS.ErrnoException);
    return;
  }
  if (!inShell) onServerReady(server.url);
  readyCallback?.();
}

async function reportListenError(error: NodeJS.ErrnoException) {
  // When the hook accepts the error, the process must stay alive, so this returns before any exit.
  // If the hook itself throws, the ordinary path below reports the error and exits.
  if (inShell && globalThis.tramvelaServerListenError) {
    console.error('❌ Serwer nie wystartował:', error.code, error.message);
    try {
      globalThis.tramvelaServerListenError(error);
      return;
    } catch (hookError) {
      console.error('❌ Program okienkowy nie przyjął błędu:', hookError);
    }
  }
  // Someone may have taken the port since the check at start. If it is busy this call ends the
  // process, so the explanation below is reached only when the port is free.
  await endIfPortTaken();
  explainListenError(error, 3000);
  process.exit(1);
}

/**
 * Returns only when the port is free. Finding this same program there opens its page, but the exit
 * code is still 1.
 */
async function endIfPortTaken() {
  const port = await probePort3000();
  if (!port.busy) return;
  if (port.tramvela) {
    const address = 'http://localhost:3000/start.html';
    console.error(`ℹ️ Program już działa: ${address}`);
    if (!env.TRAMVELA_NO_BROWSER) openInBrowser(address);
  } else explainListenError({ code: 'EADDRINUSE' }, 3000);
  process.exit(1);
}

function onServerReady(urlPrefix: string) {
  console.log(server.banner());
  if (!env.TRAMVELA_NO_BROWSER) openInBrowser(`${urlPrefix}/start.html`);
}

function openInBrowser(address: string) {
  const [opener, args]: [string, string[]] =
    process.platform === 'win32'
      ? ['cmd', ['/c', 'start', '', address]]
      : [process.platform === 'darwin' ? 'open' : 'xdg-open', [address]];
  // Bez przeglądarki program działa dalej: adres stoi w terminalu.
  execFile(opener, args, () => {});
}

let ending = false;

function endInOrder() {
  if (ending) return;
  ending = true;
  // Started before close, so a close that never settles cannot hold the process. A close that
  // fails is logged and still exits with 0.
  setTimeout(() => process.exit(1), LONGEST_END_MS);
  void server
    .close()
    .catch((error) => console.error('❌ Błąd przy zamykaniu:', error))
    .then(() => process.exit(0));
}

/**
 * Undefined outside the shell, where the module starts listening by itself and a second start
 * would collide with it.
 */
export const startServer = inShell ? doListen : undefined;
export const stopServer = server.close;
/** Dla programu okienkowego, któremu zabrakło okien. */
export const showAddress = () => onServerReady(server.url);
if (!inShell) {
  // Drugie Ctrl+C kończy od razu.
  process.once('SIGINT', endInOrder);
  // These stay registered, so a repeated signal is swallowed by the ending flag. SIGINT is taken
  // once, which gives the second one its default effect.
  for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, endInOrder);
  void doListen();
}
