/*
 * Replaces the start-up windows with one that explains why the start failed. The error is logged,
 * turned into either a hint to install Node.js or the message with the end of the log, and shown
 * as a page built in memory, which needs no running server.
 */
import { readFileSync } from 'node:fs';
import { escapeHtml } from '../../core/server/pages/filled-page.ts';
import { logError } from '../errors.ts';
import type { Shell } from '../shell.ts';
import type { AllWindows } from '../windows/windows.ts';

const LAST_LINES = 18;

/**
 * Messages and log lines may hold `<` or `&`, so the text is escaped before it enters the page.
 */
const errorPage = (text: string) => `<!doctype html><html lang="pl"><meta charset="utf-8">
<title>Tramvela Quiz – błąd</title><style>
  body { margin: 0; padding: 28px; background: #1c1434; color: #fff7e8; font: 15px/1.5 Lexend, system-ui, sans-serif; }
  h1 { margin: 0 0 16px; color: #ff5a52; font-size: 22px; }
  pre { margin: 0; white-space: pre-wrap; overflow-wrap: anywhere; font: inherit; user-select: text; }
</style><h1>Tramvela Quiz – błąd uruchomienia</h1><pre>${escapeHtml(text)}</pre></html>`;

export function showStartUpError(shell: Shell, { host, screen }: AllWindows, thrown: unknown) {
  const { runtime, logToFile, logFile } = shell;
  const error = logError(logToFile, 'BŁĄD', thrown);
  const window = runtime.windows.open({ title: 'Tramvela Quiz – błąd', width: 640, height: 480 });
  window.page.loadHtml(errorPage(textOf(error, logFile)));
  // The old windows go only after the error window is open, so the program is at no moment without
  // one.
  host.editorWindow()?.destroy();
  screen.forceCloseScreenWindow();
  host.adminWindow()?.destroy();
  host.closeLoadingWindow();
}

function textOf(error: NodeJS.ErrnoException, logFile: string): string {
  // ENOENT is also what spawning a missing executable gives. The pattern wants a whole word:
  // `node: not found` matches, `node_modules` does not.
  if (error.code === 'ENOENT' || /\bnode(\.js)?\b/i.test(error.message)) {
    return 'Serwer gry potrzebuje programu Node.js (20.19 lub nowszy). Zainstaluj go ze strony nodejs.org i uruchom Tramvela Quiz ponownie.';
  }
  const text = `Błąd: ${error.message}\n\nLogi w:\n${logFile}`;
  const lines = lastLines(logFile);
  return lines.length ? `${text}\n\nOstatnie linie z logu:\n${lines.join('\n')}` : text;
}

function lastLines(logFile: string): string[] {
  try {
    // Blank lines are dropped first, so the newline at the end of the file does not use up one of
    // the 18.
    return readFileSync(logFile, 'utf8').split('\n').filter(Boolean).slice(-LAST_LINES);
  } catch {
    return [];
  }
}
