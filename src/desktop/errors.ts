import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { escapeHtml } from '../core/server/filled-page.ts';
import { isBrokenStdioError } from '../core/server/safe-stdio.ts';
import type { ShellLog } from './log.ts';
import type { Runtime } from './runtime/runtime.ts';
import type { Shell } from './shell.ts';
import type { AllWindows } from './windows/windows.ts';

const LAST_LINES = 18;
const DIALOG_EVERY_MS = 60_000;

const asError = (thrown: unknown) => (thrown instanceof Error ? thrown : new Error(String(thrown)));
const stackOf = (error: Error) => `Stack: ${error.stack || 'brak'}`;

/** Do końca przygotowań każdy błąd kończy program, ale nie po cichu. */
export function handleFatalErrors(
  { logFile, appendBare }: ShellLog,
  scriptDir: string,
  runtime: () => Runtime | null,
) {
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
    const shown = runtime()?.system.messageBox({
      kind: 'error',
      title: 'Tramvela Quiz nie mogła się uruchomić',
      message: `Błąd: ${error.message}`,
      detail: `Szczegóły są w pliku:\n${logFile}\n\nWyślij ten plik do nas, jeśli błąd się powtarza.`,
    });
    void Promise.resolve(shown)
      .catch(() => {})
      .then(() => runtime()?.program.exit(1) ?? process.exit(1));
  };
  process.on('uncaughtException', earlyFatalHandler);
  process.on('unhandledRejection', (reason) => appendBare(`UNHANDLED REJECTION: ${reason}\n`));
  return { earlyFatalHandler, setUp: () => void process.off('uncaughtException', earlyFatalHandler) };
}

/** W trakcie imprezy drobny błąd nie może zabrać gościom serwera, który działa w tym samym procesie. */
export function handleRunningErrors(
  { logToFile, logFile, runtime }: Shell,
  { hostWindowForDialogs }: AllWindows,
) {
  let lastUncaughtDialogAt = 0;
  process.on('uncaughtException', (thrown: unknown) => {
    if (isBrokenStdioError(thrown)) return;
    const error = asError(thrown);
    logToFile(`❌ UNCAUGHT EXCEPTION: ${error.message}`);
    logToFile(stackOf(error));
    const window = hostWindowForDialogs();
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
  windows.on('opened', (window) => {
    const { page } = window;
    page.on('gone', (details) => {
      logToFile(`[AWARIA-STRONY] ${page.address || '?'} ${JSON.stringify(details)}`);
    });
    window.on('unresponsive', () => logToFile(`[OKNO-NIE-ODPOWIADA] ${page.address}`));
    window.on('responsive', () => logToFile(`[OKNO-ODWIESZONE] ${page.address}`));
  });
}

const errorPage = (text: string) => `<!doctype html><html lang="pl"><meta charset="utf-8">
<title>Tramvela Quiz – błąd</title><style>
  body { margin: 0; padding: 28px; background: #1c1434; color: #fff7e8; font: 15px/1.5 Lexend, system-ui, sans-serif; }
  h1 { margin: 0 0 16px; color: #ff5a52; font-size: 22px; }
  pre { margin: 0; white-space: pre-wrap; overflow-wrap: anywhere; font: inherit; user-select: text; }
</style><h1>Tramvela Quiz – błąd uruchomienia</h1><pre>${escapeHtml(text)}</pre></html>`;

export function showStartUpError(shell: Shell, { host, screen }: AllWindows, thrown: unknown) {
  const { runtime, logToFile, logFile } = shell;
  const error = asError(thrown) as NodeJS.ErrnoException;
  logToFile(`❌ BŁĄD: ${error.message}`);
  logToFile(stackOf(error));
  const window = runtime.windows.open({ title: 'Tramvela Quiz – błąd', width: 640, height: 480 });
  window.page.loadHtml(errorPage(textOf(error, logFile)));
  host.editorWindow()?.destroy();
  screen.forceCloseScreenWindow();
  host.adminWindow()?.destroy();
  host.closeLoadingWindow();
}

function textOf(error: NodeJS.ErrnoException, logFile: string): string {
  if (error.code === 'ENOENT' || /\bnode(\.js)?\b/i.test(error.message)) {
    return 'Serwer gry potrzebuje programu Node.js (20.19 lub nowszy). Zainstaluj go ze strony nodejs.org i uruchom Tramvela Quiz ponownie.';
  }
  const text = `Błąd: ${error.message}\n\nLogi w:\n${logFile}`;
  const lines = lastLines(logFile);
  return lines.length ? `${text}\n\nOstatnie linie z logu:\n${lines.join('\n')}` : text;
}

function lastLines(logFile: string): string[] {
  try {
    return readFileSync(logFile, 'utf8').split('\n').filter(Boolean).slice(-LAST_LINES);
  } catch {
    return [];
  }
}
