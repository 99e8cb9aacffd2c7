import { Router } from 'express';
import type { Core } from '../core.ts';
import type { TvView } from '../views/tv-view.ts';
import type { TvViews } from '../views/tv-views.ts';

/** Czy koniec programu coś by komuś zabrał: gościom grę, a sali obraz albo muzykę. */
export function partyStatusRoute(
  { io, rights }: Pick<Core, 'io' | 'rights'>,
  tv: Pick<TvViews, 'screenControllerMode' | 'musicFrames'>,
  views: readonly TvView[],
): Router {
  const routes = Router();
  routes.get('/api/party-status', rights.hostOnly, (_req, res) => {
    const hasGuests = [...io.sockets.sockets.values()].some(({ data }) => !data.isOperator);
    const showsGame = tv.screenControllerMode !== 'prezentacja';
    const on =
      hasGuests || showsGame || tv.musicFrames.isPlaying() || views.some((view) => view.isUnderWay?.());
    res.json({ on });
  });
  return routes;
}
