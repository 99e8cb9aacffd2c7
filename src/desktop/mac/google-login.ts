/*
 * Runs a helper process for Google login and turns its last line of output into one of three
 * results: back to the program, cancelled, or the browser. One variable holds the current process;
 * handlers compare themselves with it, so a replaced or closed login stays silent.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Runtime } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';

const HELPER = ['TramvelaLogin.app', 'Contents', 'MacOS', 'TramvelaLogin'];
const LIMIT_MS = 10 * 60_000;

export function macLoginHelperPath({ packaged, resourcesDir, scriptDir }: Runtime['program']): string {
  const folder = packaged ? join(resourcesDir ?? scriptDir, 'mac-login') : join(scriptDir, 'native-build');
  const path = join(folder, ...HELPER);
  return existsSync(path) ? path : '';
}

/**
 * Google nie wpuszcza logowania do okna programu, więc robi to małe okno systemu. O wyniku serwer dowiaduje
 * się sam; pomocnik mówi tylko, czy wrócić na wierzch, czy otworzyć przeglądarkę.
 */
export function setupGoogleInApp(
  { runtime: { program }, logToFile }: Shell,
  openInBrowser: (address: string) => Promise<void>,
  helperPath = () => macLoginHelperPath(program),
) {
  let googleLoginChild: ChildProcess | null = null;
  // Clearing the variable as well as killing keeps the close handler from opening a browser while
  // the program quits.
  program.on('before-quit', () => {
    googleLoginChild?.kill();
    googleLoginChild = null;
  });

  globalThis.tramvelaGoogleInApp = ({ appUrl, browserUrl, scheme, onCancel }) => {
    const helper = helperPath();
    // Only lowercase letters pass as a scheme, so the helper cannot receive something like --zly
    // that looks like an option. False means no login was started and no callback will follow.
    if (!helper || !appUrl || !/^[a-z]+$/.test(scheme)) return false;
    googleLoginChild?.kill();

    let child: ChildProcess;
    try {
      child = spawn(helper, [appUrl, scheme], { stdio: ['ignore', 'pipe', 'ignore'] });
    } catch (error) {
      logToFile(`Logowanie Google: okno systemowe nie wystartowało: ${(error as Error).message}`);
      return false;
    }
    googleLoginChild = child;
    const limit = setTimeout(() => child.kill(), LIMIT_MS);
    let output = '';
    // A helper that fails to start can report both an error and a close; this flag lets only the
    // first open the browser.
    let fellBack = false;

    function fallBack(reason: string) {
      clearTimeout(limit);
      if (fellBack) return;
      fellBack = true;
      logToFile(`Logowanie Google: przeglądarka zamiast okna (${reason})`);
      if (browserUrl) openInBrowser(browserUrl).catch(() => {});
    }

    child.stdout?.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
    child.on('error', (error) => fallBack(error.message));
    child.on('close', (code) => {
      clearTimeout(limit);
      // Zastąpiony nowym logowaniem albo zamknięty z programem nie otwiera już przeglądarki.
      if (googleLoginChild !== child) return;
      googleLoginChild = null;
      // Earlier lines are ignored: "okno\nCANCEL\n" gives CANCEL. No output gives an empty answer,
      // and the exit code becomes the logged reason.
      const answer = output.trim().split('\n').pop()?.trim() ?? '';
      if (answer === 'CANCEL') onCancel();
      else if (!answer.startsWith('OK ')) return fallBack(answer || `kod ${code}`);
      globalThis.tramvelaFocusApp?.();
    });
    // True says only that the helper was launched; the result comes later through the handlers
    // above.
    return true;
  };
}
