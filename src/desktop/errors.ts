/*
 * Handles uncaught errors in two phases and logs window crashes. During startup the first fatal
 * error is written down, shown and ends the process; calling the returned setUp removes that
 * handler. From then on handleRunningErrors logs errors and keeps the program alive. setUp has to
 * be called for that to hold, because while both handlers are registered an uncaught exception
 * still ends the process.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isBrokenStdioError } from '../core/server/diagnostics/safe-stdio.ts';
import type { ShellLog } from './log.ts';
import type { Runtime } from './runtime/runtime.ts';
import type { Shell } from './shell.ts';
import type { HostWindows } from './windows/host-windows.ts';

const DIALOG_EVERY_MS = 60_000;

/**
 * JavaScript can throw any value, so strings and the like are wrapped to give later code a message
 * and a stack.
 */
const asError = (thrown: unknown) => (thrown instanceof Error ? thrown : new Error(String(thrown)));
const stackOf = (error: Error) => `Stack: ${error.stack || 'brak'}`;

export function logError(logToFile: Shell['logToFile'], what: string, thrown: unknown): Error {
  const error = asError(thrown);
  logToFile(`❌ ${what}: ${error.message}`);
  logToFile(stackOf(error));
  return error;
}

/** Do końca przygotowań każdy błąd kończy program, ale nie po cichu. */
export function handleFatalErrors(
  { logFile, appendBare }: ShellLog,
  scriptDir: string,
  runtime: () => Runtime | null,
) {
  // Set by the first fatal error, so another one raised while the box is open does not open a
  // second box.
  let ending = false;
  const earlyFatalHandler = (thrown: unknown) => {
    if (isBrokenStdioError(thrown) || ending) return;
    ending = true;
    const error = asError(thrown);
    const text = `FATAL: ${error.message}\n${stackOf(error)}\n`;
    appendBare(text);
    try {
      writeFileSync(join(scriptDir, 'FATAL-ERROR.txt'), text);
    } catch {
      // Ten sam tekst jest już w dzienniku.
    }
    // The runtime is asked for through a function because it may not exist yet; without it no box
    // is shown and the exit follows directly.
    const shown = runtime()?.system.messageBox({
      kind: 'error',
      title: 'Tramvela Quiz nie mogła się uruchomić',
      message: `Błąd: ${error.message}`,
      detail: `Szczegóły są w pliku:\n${logFile}\n\nWyślij ten plik do nas, jeśli błąd się powtarza.`,
    });
    // Waits until the box is closed, and a box that fails still leads to the exit. process.exit is
    // used when there is no runtime, or when program.exit returns nothing.
    void Promise.resolve(shown)
      .catch(() => {})
      .then(() => runtime()?.program.exit(1) ?? process.exit(1));
  };
  process.on('uncaughtException', earlyFatalHandler);
  // With this listener Node does not raise the rejection as an uncaught exception, so it is logged
  // and startup goes on.
  process.on('unhandledRejection', (reason) => appendBare(`UNHANDLED REJECTION: ${reason}\n`));
  return { earlyFatalHandler, setUp: () => void process.off('uncaughtException', earlyFatalHandler) };
}

/** W trakcie imprezy drobny błąd nie może zabrać gościom serwera, który działa w tym samym procesie. */
export function handleRunningErrors(
  { logToFile, logFile, runtime }: Shell,
  { hostWindowForDialogs }: HostWindows,
) {
  let lastUncaughtDialogAt = 0;
  process.on('uncaughtException', (thrown: unknown) => {
    if (isBrokenStdioError(thrown)) return;
    const error = logError(logToFile, 'UNCAUGHT EXCEPTION', thrown);
    const window = hostWindowForDialogs();
    // Every error is logged, but a dialog needs a window and more than a minute since the last
    // one: after a dialog, an error 30 seconds later is only logged.
    if (!window || Date.now() - lastUncaughtDialogAt <= DIALOG_EVERY_MS) return;
    lastUncaughtDialogAt = Date.now();
    runtime.system
      .messageBox({
        kind: 'error',
        title: 'Tramvela Quiz – błąd',
        message: `Wystąpił błąd: ${error.message}`,
        detail: `Program działa dalej. Jeśli coś przestało reagować, uruchom go ponownie.\n\nLogi w: ${logFile}`,
        window,
      })
      .catch((failure: Error) => logToFile(`⚠️ Okienko błędu: ${failure.message}`));
  });
  process.on('unhandledRejection', (reason) => logToFile(`❌ UNHANDLED REJECTION: ${reason}`));
}

/** Awarie i zawieszenia każdego okna, także tych, które otworzyły strony. */
export function logCrashes({ runtime: { windows, program }, logToFile }: Shell) {
  program.on('helper-gone', (details) => logToFile(`[AWARIA-PROCESU] ${JSON.stringify(details)}`));
  // Handlers are attached as each window opens, so this has to be registered before the windows it
  // should cover.
  windows.on('opened', (window) => {
    const { page } = window;
    page.on('gone', (details) => {
      logToFile(`[AWARIA-STRONY] ${page.address || '?'} ${JSON.stringify(details)}`);
    });
    window.on('unresponsive', () => logToFile(`[OKNO-NIE-ODPOWIADA] ${page.address}`));
    window.on('responsive', () => logToFile(`[OKNO-ODWIESZONE] ${page.address}`));
  });
}
