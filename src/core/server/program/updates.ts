/*
 * Offers the panel three update operations as POST routes and the download status as a GET route.
 * The work itself is done by functions that a desktop program may place on `globalThis`; the
 * server only looks them up, calls them and turns the outcome into JSON. `offer` gives the three
 * POST routes one shape: operator check, lookup, call, answer. The status route reads the shared
 * status object and starts nothing.
 */
import { Router } from 'express';
import { readRecord, type UnknownRecord } from '../../common/read.ts';
import type { UpdateCheckResult } from '../../common/updates.ts';
import type { Core } from '../core.ts';

interface Installer {
  version: string;
  fileName: string;
  changelog: string;
}

export type UpdateDownloadStatus =
  | { status: 'idle' }
  | ({ status: 'downloading'; percent: number } & Installer)
  | ({ status: 'ready'; filePath: string; manual: true; message: string } & Installer)
  | ({ status: 'error'; error: string } & Installer);

export type UpdateDownloadAnswer = { ok: true; ready?: boolean } | { ok: false; error: string };

declare global {
  /** Program okienkowy, gdy serwer działa w jego wnętrzu. */
  var tramvelaUpdateStatus: UpdateDownloadStatus | undefined;
  var tramvelaCheckForUpdates: (() => Promise<UpdateCheckResult>) | undefined;
  var tramvelaDownloadUpdate: (() => UpdateDownloadAnswer) | undefined;
  var tramvelaQuitAndInstall: (() => { ok: true; manual: true }) | undefined;
  var tramvelaShowDownloadedInstaller: (() => void) | undefined;
  var tramvelaOpenExternal: ((address: string) => void) | undefined;
}

export function updateRoutes({ rights }: Core): Router {
  const routes = Router();

  function offer(
    path: string,
    operation: () => (() => unknown) | undefined,
    withoutProgram: UnknownRecord,
    failed: UnknownRecord & { error: string },
  ) {
    routes.post(path, async (req, res) => {
      if (rights.rejectIfNotOperator(req, res)) return;
      // Looked up on each request, so a function set on `globalThis` after the routes were built
      // is still found.
      const run = operation();
      if (!run) {
        res.json(withoutProgram);
        return;
      }
      try {
        // `await` takes both kinds of operation, the promise of the check and the plain values of
        // the other two. A result that `readRecord` does not accept is answered as a bare `{ ok:
        // true }`.
        res.json(readRecord(await run()) ?? { ok: true });
      } catch (error) {
        // The order matters: `failed` gives the shape, then the thrown message replaces its
        // `error`, and the prepared sentence returns only when that message is empty. The HTTP
        // status stays 200, so the page has to read the body.
        res.json({ ...failed, error: (error as Error).message || failed.error });
      }
    });
  }

  offer(
    '/api/check-updates',
    () => globalThis.tramvelaCheckForUpdates,
    {
      available: false,
      message: 'Sprawdzanie aktualizacji działa tylko w aplikacji desktop (uruchom z launchera).',
    },
    { available: false, error: 'Błąd sprawdzania aktualizacji' },
  );
  offer(
    '/api/download-update',
    () => globalThis.tramvelaDownloadUpdate,
    { ok: false, error: 'Pobieranie działa tylko w aplikacji desktop.' },
    { ok: false, error: 'Nie udało się pobrać.' },
  );
  routes.get('/api/update-status', rights.hostOnly, (_req, res) => {
    res.json(globalThis.tramvelaUpdateStatus ?? { status: 'idle' });
  });
  offer(
    '/api/install-update',
    () => globalThis.tramvelaQuitAndInstall,
    { ok: false, error: 'Dostępne tylko w aplikacji desktop.' },
    { ok: false, error: 'Nie udało się zainstalować.' },
  );
  return routes;
}
