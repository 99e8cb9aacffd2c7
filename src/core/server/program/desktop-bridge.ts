/*
 * Carries requests from web pages to the desktop program over HTTP on the local machine and
 * returns its JSON answer. `createDesktopBridge` makes the calling function, and `desktopRoutes`
 * exposes it through `relay`, which replaces a failed call with a prepared refusal. The same
 * routes stand under two prefixes; in each, the screen status is registered before the operator
 * check and the commands after it.
 */
import { request } from 'node:http';
import { type Response, Router } from 'express';
import { parseRecord } from '../../common/json.ts';
import { readRecord, type UnknownRecord } from '../../common/read.ts';
import type { Core } from '../core.ts';

export interface GoogleRequest {
  appUrl: string;
  browserUrl: string;
  scheme: string;
  onCancel(): void;
}

/** Stawia je program okienkowy, gdy serwer działa w jego procesie. */
declare global {
  var tramvelaGoogleInApp: ((request: GoogleRequest) => boolean) | undefined;
  var tramvelaFocusApp: (() => void) | undefined;
}

export const BRIDGE = { host: '127.0.0.1', port: 3099 };
const DESKTOP_ONLY = 'Dostępne tylko w aplikacji Tramvela Quiz (program na komputerze).';

/** Prosi program okienkowy o coś, czego serwer sam nie zrobi. */
export type CallDesktop = (path: string, timeoutMs?: number) => Promise<UnknownRecord>;

/**
 * Each call opens its own request. It rejects on a failed connection, a broken reply or a timeout;
 * an answer that cannot be read as a record becomes `{}`. The HTTP status is not examined.
 */
export function createDesktopBridge({ host, port } = BRIDGE): CallDesktop {
  return (path, timeoutMs = 30_000) =>
    new Promise((done, failed) => {
      const call = request({ host, port, path, method: 'POST', timeout: timeoutMs }, (reply) => {
        const chunks: Buffer[] = [];
        // The pieces are joined before decoding, because a multi-byte character may be split
        // between two of them.
        reply.on('data', (chunk: Buffer) => chunks.push(chunk));
        reply.on('error', failed);
        reply.on('end', () => done(parseRecord(Buffer.concat(chunks).toString('utf8')) ?? {}));
      });
      // Node only announces the timeout and leaves the request open. Destroying it with an error
      // fires the `error` handler, which rejects the promise.
      call.on('timeout', () => call.destroy(new Error('timeout')));
      call.on('error', failed);
      call.end();
    });
}

export function desktopRoutes({ rights }: Core, callDesktop: CallDesktop): Router {
  const routes = Router();
  /** Bez programu okienkowego strony dostają stałą odmowę i radzą sobie w przeglądarce. */
  const relay = async (res: Response, path: string, refusal: UnknownRecord, timeoutMs?: number) => {
    const reply = await callDesktop(path, timeoutMs).catch(() => refusal);
    // Strony pytają o tę samą flagę pod dwiema nazwami.
    const desktop = reply.desktop ?? reply.deskhost;
    // `{ deskhost: true }` goes out with `desktop: true` added, and `false` is copied just the
    // same. A reply with neither flag is left as it was.
    res.json(desktop === undefined ? reply : { ...reply, desktop, deskhost: desktop });
  };
  const refusal = { ok: false, error: DESKTOP_ONLY };
  const noScreen = { ok: false, desktop: false };

  for (const area of ['/api/desktop', '/api/deskhost']) {
    routes.get(`${area}/screen`, (_req, res) =>
      relay(res, '/screen-status', { ...noScreen, enabled: false }),
    );
    // When `rejectIfNotOperator` returns true it has already answered, so `next` must not be
    // called. The POST routes below have no check of their own and rely on being registered after
    // this one.
    routes.use(area, (req, res, next) => {
      if (req.method !== 'POST' || !rights.rejectIfNotOperator(req, res)) next();
    });
    routes.post(`${area}/screen`, (req, res) =>
      relay(res, `/screen-set?enabled=${readRecord(req.body)?.enabled ? 1 : 0}`, {
        ...noScreen,
        error: DESKTOP_ONLY,
      }),
    );
    routes.post(`${area}/move-screen-to-projector`, (_req, res) =>
      relay(res, '/move-screen-to-projector', refusal),
    );
    // Waits up to two minutes instead of the default 30 seconds.
    routes.post(`${area}/prepare-desktop-share`, (_req, res) =>
      relay(res, '/prepare-desktop-share', refusal, 120_000),
    );
  }
  return routes;
}
