import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { getAppRoot } from './app-root.ts';
import { startDesktopBridge } from './bridge.ts';
import { answerDisplayCapture, answerPickerCalls, attachWebContentsContextMenu } from './dialogs.ts';
import { handleFatalErrors, handleRunningErrors, logCrashes } from './errors.ts';
import { setupGoogleInApp } from './google-login.ts';
import { cleanupUpdaterCaches, publishHooks } from './hooks.ts';
import { openLog } from './log.ts';
import { macOutputSinkScript } from './mac-output-sink.ts';
import { createReleaseNotes } from './release-notes/release-notes.ts';
import { createBrowserRuntime } from './runtime/browser/browser-runtime.ts';
import type { Runtime } from './runtime/runtime.ts';
import { resolvePortConflict } from './server-start/port-check.ts';
import { startServer } from './server-start/start-server.ts';
import type { Shell } from './shell.ts';
import { takeSingleInstance, watchDiskVersion } from './single-instance.ts';
import { startUp } from './start-up.ts';
import { setupSiteUpdater } from './update/site-update.ts';
import { userDataFolder } from './user-data.ts';
import { createShellWindows } from './windows/windows.ts';

const ORIGIN = 'http://127.0.0.1:3000';

/** Składa program w kolejności, w jakiej jego części na siebie liczą. */
export async function startProgram(browser: string): Promise<void> {
  const script = fileURLToPath(import.meta.url);
  const scriptDir = dirname(script);
  const mainScript = join(scriptDir, script.endsWith('.ts') ? 'main.ts' : 'main.js');
  for (const line of ['Starting...', scriptDir, mainScript]) console.error(`Tramvela Quiz: ${line}`);

  const log = openLog({ executable: mainScript, scriptDir });
  const { logToFile, logFile } = log;
  let runtime: Runtime | null = null;
  const fatal = handleFatalErrors(log, scriptDir, () => runtime);

  try {
    const appRoot = getAppRoot();
    const pageScriptsDir = join(appRoot, 'build', 'pages', 'desktop');
    const { version } = JSON.parse(readFileSync(join(appRoot, 'package.json'), 'utf8'));
    runtime = createBrowserRuntime({
      browser,
      // Zbudowany program to JavaScript; wprost ze źródeł rusza tylko ktoś, kto nad nim pracuje.
      packaged: script.endsWith('.js'),
      name: 'Tramvela Quiz',
      version,
      mainScript,
      resourcesDir: null,
      userDataDir: userDataFolder(),
      pageScriptsDir,
      ownOrigin: ORIGIN,
      log: logToFile,
    });
    const { program, pages, system, windows: allWindows } = runtime;
    for (const line of [
      '==================== START ====================',
      `Log: ${logFile}`,
      `Okna: ${program.runtimeVersion}`,
      `System: ${process.platform} ${process.arch}, Node ${process.versions.node}`,
      `Skrypt: ${mainScript} (${existsSync(mainScript) ? 'jest' : 'brak'})`,
      `Program: ${process.execPath}`,
      `CWD: ${process.cwd()}`,
      `Zbudowany: ${program.packaged}, zasoby: ${program.resourcesDir ?? '-'}, folder programu: ${appRoot}`,
    ]) {
      logToFile(line);
    }

    const shell: Shell = { runtime, logToFile, logFile, appRoot };
    const windows = createShellWindows(shell, ORIGIN, (window) =>
      attachWebContentsContextMenu(shell, window),
    );
    pages.addScript(macOutputSinkScript(pageScriptsDir));
    allWindows.on('opened', ({ page }) => {
      page.on('console', ({ text }) => {
        if (text.startsWith('[Tramvela] wyjście audio')) logToFile(text);
      });
    });
    pages.answer('tramvela-debug-log', (_window, entry) => logToFile(`[STRONA] ${JSON.stringify(entry)}`));
    answerPickerCalls(runtime);
    answerDisplayCapture(shell, windows);

    startDesktopBridge(shell, windows);
    if (!(await takeSingleInstance(shell, windows))) {
      logToFile('⚠️ Aplikacja już działa, zamykam tę instancję');
      program.quit();
      return;
    }
    watchDiskVersion(shell, windows);
    logCrashes(shell);
    program.on('all-windows-closed', program.quit);
    fatal.setUp();
    handleRunningErrors(shell, windows);

    await program.ready();
    await startUp(shell, windows, ORIGIN, {
      resolvePortConflict: () => resolvePortConflict(shell, windows),
      startServer: () => startServer(shell, windows),
      setupAutoUpdater() {
        cleanupUpdaterCaches(logToFile);
        setupSiteUpdater({ app: program, logToFile, shell: system });
        publishHooks(shell, windows);
        if (process.platform === 'darwin') setupGoogleInApp(shell, system.openAddress);
      },
      maybeShowReleaseNews: createReleaseNotes(shell),
    });
  } catch (error) {
    const { message, stack } = error as Error;
    logToFile(`❌ FATAL ERROR loading modules: ${message}`);
    logToFile(`Stack: ${stack || 'brak'}`);
    fatal.earlyFatalHandler(error);
  }
}
