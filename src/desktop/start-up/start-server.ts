/*
 * Gets the game server running on port 3000, either inside this process or as a child process. A
 * packaged program first tries to import the server script and waits for its ready callback; if
 * that gives no running server, or the program is not packaged, the same script is spawned. Both
 * ways read their folders from `process.env`, so the variables are set before either starts. An
 * error passed to the global listen handler ends in a message box and then in the exit of the
 * program.
 */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Shell } from '../shell.ts';
import type { HostWindows } from '../windows/host-windows.ts';

const NOT_ALLOWED = 'System nie pozwolił otworzyć portu 3000. Sprawdź zaporę / program antywirusowy.';
/**
 * Keyed by the error's `code`; a code without an entry, or no code, falls back to a text with the
 * raw message.
 */
const REASONS: Record<string, string> = {
  EADDRINUSE: 'Port 3000 zajął w międzyczasie inny program (albo druga kopia Rarididu).',
  EACCES: NOT_ALLOWED,
  EPERM: NOT_ALLOWED,
};

/**
 * The module arrives through a dynamic import that checks nothing, so every member is optional and
 * tested before use.
 */
interface ServerScript {
  startServer?(readyCallback: () => void): Promise<void>;
  stopServer?(): Promise<void>;
  showAddress?(): void;
}

/** Spełnia się, gdy serwer w tym procesie słucha albo gdy ruszył osobny proces serwera. */
export async function startServer(shell: Shell, windows: Pick<HostWindows, 'loadingWindow'>): Promise<void> {
  const { runtime, logToFile, appRoot } = shell;
  const { packaged, userDataDir, resourcesDir } = runtime.program;
  const script = join(appRoot, 'build', 'server', 'main.js');
  logToFile(`🚀 Uruchamianie serwera: ${script}`);
  logToFile(`📂 APP_ROOT: ${appRoot}`);
  logToFile(`📂 CWD: ${process.cwd()}`);

  // Must come before the import and the spawn: in-process code shares this environment, and the
  // child gets a copy of it.
  if (userDataDir) process.env.TRAMVELA_DATA_DIR = userDataDir;
  process.env.TRAMVELA_APP_PATH = appRoot;
  if (resourcesDir) process.env.TRAMVELA_RESOURCES_PATH = resourcesDir;
  logToFile(`🔧 TRAMVELA_DATA_DIR: ${process.env.TRAMVELA_DATA_DIR || '(nie ustawiony)'}`);
  logToFile(`🔧 TRAMVELA_APP_PATH: ${appRoot}`);

  // Drugi proces na macOS prosił gospodarza o hasło.
  if (packaged && (await startInProcess(script, shell, windows))) return;
  spawnServer(script, shell);
}

async function startInProcess(
  script: string,
  shell: Shell,
  windows: Pick<HostWindows, 'loadingWindow'>,
): Promise<boolean> {
  process.env.TRAMVELA_IN_SHELL = '1';
  // Set before the import, so the handler already exists when the server's code first runs.
  globalThis.tramvelaServerListenError = (error) => void explainListenError(error, shell, windows);
  try {
    const server: ServerScript = await import(pathToFileURL(script).href);
    const start = server.startServer;
    if (!start) return false;
    shell.logToFile('🔧 Uruchamiam serwer w procesie (in-process, bez spawn)');
    // Only the ready callback fulfils this promise. `startServer` resolving by itself does not,
    // while its rejection leads to the catch below and so to the spawn.
    await new Promise<void>((ready, failed) => {
      start(ready).catch(failed);
    });
    // Gry dopisują ostatnie punkty, a tunel i ffmpeg nie zostają same.
    if (server.stopServer) shell.runtime.program.finishAtQuit(server.stopServer);
    void shell.runtime.system.windowsMissing.then(server.showAddress);
    shell.logToFile('✅ Serwer nasłuchuje (in-process)');
    return true;
  } catch (error) {
    shell.logToFile(`⚠️ In-process start nie powiódł się, używam spawn: ${(error as Error).message}`);
    return false;
  }
}

function spawnServer(script: string, { runtime, logToFile, appRoot }: Shell): void {
  if (!existsSync(script)) {
    const message = `Brak pliku serwera ${script} (folder programu: ${appRoot})`;
    logToFile(`❌ ${message}`);
    throw new Error(message);
  }
  const { scriptHost } = runtime.program;
  logToFile(`🔧 Skrypt serwera uruchamia: ${scriptHost.command}`);
  // A failed in-process attempt has left `TRAMVELA_IN_SHELL` set to 1, and the child must not
  // inherit it, because it runs outside the shell.
  const { TRAMVELA_IN_SHELL: _, ...env } = process.env;
  const server = spawn(scriptHost.command, [script], {
    cwd: appRoot,
    env: { ...env, ...scriptHost.env, TRAMVELA_NO_BROWSER: '1' },
    stdio: ['ignore', 'pipe', 'pipe'],
    windowsHide: true,
  });
  // Serwer, który przeżyłby program, trzymałby port 3000.
  const forget = runtime.program.on('before-quit', () => server.kill('SIGTERM'));
  for (const [stream, mark] of [
    [server.stdout, '[SERVER]'],
    [server.stderr, '[SERVER ERROR]'],
  ] as const) {
    stream.setEncoding('utf8').on('data', (text: string) => logToFile(`${mark} ${text.trim()}`));
  }
  server.on('error', (error) => {
    forget();
    logToFile(`❌ Błąd uruchomienia serwera: ${error.message}`);
  });
  server.on('exit', (code, signal) => {
    forget();
    // `code` is null when a signal ended the child, so the SIGTERM sent at quit logs nothing here,
    // and neither does a clean exit with 0.
    if (code) logToFile(`❌ Serwer zakończył się z kodem: ${code} signal: ${signal}`);
  });
  // Without a pid the spawn failed, and the `error` event above reports it.
  if (server.pid) logToFile(`✅ Proces serwera uruchomiony (PID: ${server.pid})`);
}

/** Serwer w tym procesie nie dostał portu; bez niego program nie ma po co działać. */
async function explainListenError(
  { code, message }: NodeJS.ErrnoException,
  { runtime, logToFile, logFile }: Shell,
  windows: Pick<HostWindows, 'loadingWindow'>,
): Promise<void> {
  logToFile(`❌ Serwer nie wystartował: ${code ? `${code} ` : ''}${message}`);
  try {
    windows.loadingWindow()?.destroy();
    const chosen = await runtime.system.messageBox({
      kind: 'error',
      title: 'Tramvela Quiz nie mogła się uruchomić',
      message: REASONS[code ?? ''] ?? `Serwer gry nie wystartował: ${message}`,
      detail: `Log startu: ${logFile}`,
      buttons: ['Uruchom ponownie', 'Zakończ'],
      defaultButton: 0,
      cancelButton: 1,
    });
    // This only asks for a new start; the exit below follows whatever was chosen, even when the
    // box itself failed.
    if (chosen === 0) runtime.program.relaunchAfterExit();
  } catch (error) {
    logToFile(`⚠️ Okienko z błędem startu: ${(error as Error).message}`);
  }
  runtime.program.exit(1);
}
