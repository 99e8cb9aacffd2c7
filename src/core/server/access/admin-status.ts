/*
 * Serves two routes: one, for operators only, asks the window program to reveal the log, the other
 * tells whether a socket sits in `admin_room`.
 */
import { Router } from 'express';
import type { Core } from '../core.ts';

declare global {
  /** Program okienkowy, gdy serwer działa w jego wnętrzu. */
  var tramvelaRevealLog: (() => unknown) | undefined;
  var tramvelaLogFile: string | undefined;
}

export function adminStatusRoutes({ io, rights }: Core): Router {
  const routes = Router();
  routes.post('/api/app-log/reveal', async (req, res) => {
    if (rights.rejectIfNotOperator(req, res)) return;
    const path = globalThis.tramvelaLogFile ?? '';
    try {
      // Thrown into the catch below, so a missing program and a failed reveal give the same reply.
      if (!globalThis.tramvelaRevealLog) throw new Error('serwer działa bez programu okienkowego');
      await globalThis.tramvelaRevealLog();
      res.json({ ok: true, path });
    } catch (error) {
      console.warn('⚠️ Nie można pokazać logu:', (error as Error).message);
      res.json({ ok: false, path });
    }
  });
  routes.get('/api/admin-status', (_req, res) => {
    // Socket.IO drops empty rooms, hence the fallback to 0.
    res.json({ connected: (io.sockets.adapter.rooms.get('admin_room')?.size ?? 0) > 0 });
  });
  return routes;
}
