/*
 * Builds the program step by step: log, error handling, runtime, windows, page services,
 * single-instance check and finally start-up. The log comes first so that later failures have
 * somewhere to go. Most parts receive the same shell object, which carries the runtime, log and
 * paths. A second instance stops before start-up begins.
 */
import { existsSync, readFileSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { startDesktopBridge } from './bridge.ts';
import { answerDisplayCapture } from './desktop-share.ts';
import { handleFatalErrors, handleRunningErrors, logCrashes, logError } from './errors.ts';
import { answerPickerCalls } from './file-dialogs.ts';
import { openLog } from './log.ts';
import { watchDiskVersion } from './mac/disk-version.ts';
import { macOutputSinkScript } from './mac-output-sink.ts';
import { getAppRoot, pageScriptsFolder, userDataFolder } from './places.ts';
import type { CreateRuntime, Runtime } from './runtime/runtime.ts';
import type { Shell } from './shell.ts';
import { takeSingleInstance } from './single-instance.ts';
import { startUp } from './start-up/start-up.ts';
import { type AllWindows, createShellWindows } from './windows/windows.ts';

const ORIGIN = 'http://127.0.0.1:3000';

/** Składa program w kolejności, w jakiej jego części na siebie liczą. */
export async function startProgram(createRuntime: CreateRuntime): Promise<void> {
  const script = fileURLToPath(import.meta.url);
  const scriptDir = dirname(script);
  // Takes the extension of the running script, so the path ends in main.ts from sources and
  // main.js in a build.
  const mainScript = join(scriptDir, `main${extname(script)}`);
  // Goes to the error stream because the log is not open yet.
  for (const line of ['Starting...', scriptDir, mainScript]) console.error(`Tramvela Quiz: ${line}`);

  const log = openLog({ executable: mainScript, scriptDir });
  const { logToFile, logFile } = log;
  let runtime: Runtime | null = null;
  // The handler gets a function rather than the value: runtime is still null here and is filled in
  // below, so a later failure can see it.
  const fatal = handleFatalErrors(log, scriptDir, () => runtime);

  try {
    const appRoot = getAppRoot();
    runtime = createRuntime({
      // Zbudowany program to JavaScript; wprost ze źródeł rusza tylko ktoś, kto nad nim pracuje.
      packaged: script.endsWith('.js'),
      name: 'Tramvela Quiz',
      version: JSON.parse(readFileSync(join(appRoot, 'package.json'), 'utf8')).version,
      mainScript,
      userDataDir: userDataFolder(),
      pageScriptsDir: pageScriptsFolder(appRoot),
      ownOrigin: ORIGIN,
      log: logToFile,
    });
    const { program } = runtime;
    const shell: Shell = { runtime, logToFile, logFile, appRoot, origin: ORIGIN };
    logHeader(shell);

    const windows = createShellWindows(shell);
    servePages(shell, windows);
    startDesktopBridge(shell, windows);
    // Must be awaited before the start-up below; otherwise a second instance would begin starting
    // beside the first.
    if (!(await takeSingleInstance(shell, windows.host))) {
      logToFile('⚠️ Aplikacja już działa, zamykam tę instancję');
      program.quit();
      return;
    }
    watchDiskVersion(shell, windows.host);
    logCrashes(shell);
    program.on('all-windows-closed', program.quit);
    fatal.setUp();
    handleRunningErrors(shell, windows.host);

    // Not awaited, so startProgram returns before start-up ends. The outer catch would miss a
    // later rejection, hence the separate one here.
    program
      .ready()
      .then(() => startUp(shell, windows))
      .catch((error) => logError(logToFile, 'Błąd startu', error));
  } catch (error) {
    // Receives what fails while the parts are put together, including a rejected single-instance
    // check.
    fatal.earlyFatalHandler(logError(logToFile, 'FATAL ERROR loading modules', error));
  }
}

/**
 * Writes the facts needed to read the rest of the log: versions, paths, and whether the main
 * script exists on disk.
 */
function logHeader({ runtime: { program }, logToFile, logFile, appRoot }: Shell) {
  for (const line of [
    '==================== START ====================',
    `Log: ${logFile}`,
    `Okna: ${program.runtimeVersion}`,
    `System: ${process.platform} ${process.arch}, Node ${process.versions.node}`,
    `Skrypt: ${program.executable} (${existsSync(program.executable) ? 'jest' : 'brak'})`,
    `Program: ${process.execPath}`,
    `CWD: ${process.cwd()}`,
    `Zbudowany: ${program.packaged}, zasoby: ${program.resourcesDir ?? '-'}, folder programu: ${appRoot}`,
  ]) {
    logToFile(line);
  }
}

/** Co strony dostają od programu: właściwy głośnik, dziennik, okienka plików i obraz ekranu. */
function servePages(shell: Shell, windows: AllWindows) {
  // The audio script is read from a built file that may be absent. Its own try keeps that from
  // blocking the log, file dialogs and screen capture registered below.
  const { runtime, logToFile, appRoot } = shell;
  try {
    runtime.pages.addScript(macOutputSinkScript(pageScriptsFolder(appRoot)));
  } catch (error) {
    logToFile(`⚠️ Wyjście audio: ${(error as Error).message}`);
  }
  runtime.windows.on('opened', ({ page }) => {
    // Page consoles can be noisy, so only lines starting with the audio output prefix reach the
    // log file.
    page.on('console', ({ text }) => {
      if (text.startsWith('[Tramvela] wyjście audio')) logToFile(text);
    });
  });
  // JSON escapes line breaks inside strings, so one page entry stays on one log line.
  runtime.pages.answer('tramvela-debug-log', (_window, entry) =>
    logToFile(`[STRONA] ${JSON.stringify(entry)}`),
  );
  answerPickerCalls(runtime);
  answerDisplayCapture(shell, windows);
}
