/*
 * Runs a small HTTP server that lets the game server use file dialogs, displays and the TV window.
 * A request has to be a POST without an Origin header; its address is then matched to an action,
 * and the awaited result goes back as JSON. An address with no action gets an empty 404, and an
 * action that throws is logged and answered with 500 and its message.
 */
import { createServer, type Server } from 'node:http';
import { BRIDGE } from '../core/server/program/desktop-bridge.ts';
import { prepareDesktopSharePermission } from './desktop-share.ts';
import { openAudioFile, openDirectory } from './file-dialogs.ts';
import type { Shell } from './shell.ts';
import type { AllWindows } from './windows/windows.ts';

/** Tędy serwer gry, w tym albo w osobnym procesie, prosi o to, co umie tylko program na laptopie. */
export function startDesktopBridge(
  shell: Shell,
  { host, screen, projector, config }: AllWindows,
  port = BRIDGE.port,
): Server {
  const { runtime, logToFile } = shell;

  function displayInfo() {
    const { screenDisplayIndex, autoMoveScreenOnDisplayAdded } = config.loadWindowsConfig();
    const displays = runtime.system.displays().map(({ bounds: { width, height }, primary }, index) => ({
      index,
      width,
      height,
      primary,
    }));
    return { displays, screenDisplayIndex, autoMoveScreenOnDisplayAdded };
  }

  /** Adres w całości, bo zapytania po „?" przyjmują tylko dwie ścieżki. */
  function actionFor(address: string): (() => unknown) | undefined {
    const dialogParent = host.hostWindowForDialogs();
    // Building this table runs nothing; the matching entry is called later, inside the request's
    // try block.
    const exact: Record<string, () => unknown> = {
      '/open-file': async () => ({ filePath: await openAudioFile(runtime, dialogParent) }),
      '/open-directory': async () => ({ dirPath: await openDirectory(runtime, dialogParent) }),
      '/move-screen-to-projector': () => projector.moveScreenToProjector(),
      '/prepare-desktop-share': () => prepareDesktopSharePermission(shell, host),
      '/display-info': displayInfo,
    };
    if (Object.hasOwn(exact, address)) return exact[address];
    // Matches the bare path or the path with a query, so /screen-status?x works and
    // /screen-status-x does not.
    if (/^\/screen-status(\?|$)/.test(address)) return () => screen.getScreenToggleStatus();
    if (!address.startsWith('/screen-set')) return undefined;
    // With no query the parameters are empty and `enabled` becomes an empty string, which means
    // off.
    const enabled = new URLSearchParams(address.split('?')[1]).get('enabled') ?? '';
    return () => screen.setScreenEnabled(['1', 'true'].includes(enabled));
  }

  const server = createServer(async (req, res) => {
    // Przeglądarka dopisuje Origin do próśb obcych stron; serwer gry nigdy.
    if (req.method !== 'POST' || req.headers.origin !== undefined) {
      // The method decides first: a GET gets 405 even when it carries an Origin, and 403 is left
      // for POST.
      res.writeHead(req.method === 'POST' ? 403 : 405).end();
      return;
    }
    const answer = (status: number, body: unknown) =>
      res.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));
    try {
      const action = actionFor(req.url ?? '');
      // Awaiting here, inside the try, also turns a rejected promise into the 500 answer.
      if (action) answer(200, await action());
      else res.writeHead(404).end();
    } catch (error) {
      const { message } = error as Error;
      logToFile(`⚠️ IPC dialog error: ${message}`);
      answer(500, { error: message });
    }
  });
  // Następna kopia programu zastaje port zajęty przez pierwszą.
  server.on('error', (error) => logToFile(`⚠️ Mostek programu nie działa: ${error.message}`));
  // Listening starts after this function returns, so a caller that needs the real port has to wait
  // for the listening event.
  server.listen(port, BRIDGE.host, () => logToFile(`🔌 Mostek programu nasłuchuje na porcie ${port}`));
  return server;
}
