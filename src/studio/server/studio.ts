/*
 * Assembles the routes under /api/ai-import: status, import, image generation and the set library.
 * The import and image routes share one job store and one charging function, both resting on the
 * same account that the status is read from. The library gets only the shelves and the rights, so
 * it works without a login.
 */
import { type RequestHandler, Router } from 'express';
import type { Frame, Room } from '../../core/server/room.ts';
import type { AiStatus } from '../../ui/common/ai-import.ts';
import type { Account } from './account/account.ts';
import { createCharging, refuse } from './ai/charge.ts';
import { imageRoute } from './ai/image-route.ts';
import { importRoute } from './ai/import-route.ts';
import { createAiJobs } from './ai/jobs.ts';
import { libraryRoutes } from './library.ts';
import { createShelves, type Games } from './shelves.ts';

/** Studio pytań: AI za tokeny z konta i biblioteka zestawów trzech gier, która konta nie potrzebuje. */
export function createStudio(frame: Frame, account: Account, games: Games): Room {
  const jobs = createAiJobs(account);
  const chargeStudioAi = createCharging(jobs, frame.rights);

  function status(): AiStatus {
    const { loggedIn } = account.view();
    // An empty HOST is passed on as it is, because new URL would throw on it. The page then words
    // its login prompt for an account kept on this computer.
    const site = account.HOST && new URL(account.HOST).host;
    return { configured: loggedIn, fromSite: loggedIn, loggedIn, site, missing: account.missingAi };
  }

  /** Bez modelu logowanie nic by nie dało, więc od razu mówi, co ustawić. */
  const modelFirst: RequestHandler = (req, res, next) => {
    if (!account.missingAi) return next();
    // A true result means that the request has already been answered, so the 503 goes out only
    // when it is false; a second reply would fail.
    if (!frame.rights.rejectIfNotOperator(req, res)) refuse(res, 503, account.missingAi);
  };

  const routes = Router()
    .get('/status', (_req, res) => void res.json(status()))
    .post('/', modelFirst, importRoute(frame.places.publicDir, jobs, chargeStudioAi))
    .post('/image', imageRoute(frame, jobs, chargeStudioAi))
    .use(libraryRoutes(createShelves(frame, games), frame.rights));
  return { loggedRoutes: Router().use('/api/ai-import', routes) };
}
