/*
 * Answers `/api/version` with the version fixed when the route is built.
 */
import { type RequestHandler, Router } from 'express';

export function versionRoute(version = '1.0.0'): RequestHandler {
  return Router().get('/api/version', (_req, res) => {
    res.json({ version });
  });
}
