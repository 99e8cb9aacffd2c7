import { Router } from 'express';
import type { ScreenMode } from '../../common/views.ts';
import type { ConnectionData, Core } from '../core.ts';
import type { TvView } from '../views/tv-view.ts';
import type { TvViews } from '../views/tv-views.ts';

/** Zostają połączone także po grze, a tę, która trwa, i tak widać na telewizorze. */
const BUZZERS = ['/familiada/buttons.html', '/party-quiz/buttons.html'];

/** Czy koniec programu coś by komuś zabrał: gościom grę, a sali obraz albo muzykę. */
export function partyStatusRoute(
  { io, rights }: Pick<Core, 'io' | 'rights'>,
  tv: Pick<TvViews, 'screenControllerMode' | 'musicFrames' | 'guestHub'>,
  views: readonly TvView[],
): Router {
  const routes = Router();
  routes.get('/api/party-status', rights.hostOnly, (_req, res) => {
    const { ended, mode: guestsGame } = tv.guestHub.guestAppPayload();
    // „Koniec duvadoy” kończy każdą grę, w którą grali goście.
    const lasting = views.filter(
      ({ isOver, guestPage, isOnStage }) => !isOver?.() && (!ended || !guestPage || isOnStage?.()),
    );
    const lasts = (mode: ScreenMode) => lasting.some((view) => view.mode === mode);
    // `/gra` zostaje połączona także po grze, a przy zdjęciach to jedyny ślad gościa.
    const idlePages = lasts(guestsGame) ? BUZZERS : [...BUZZERS, '/gra.html'];
    const isGuest = ({ isOperator, page = '' }: ConnectionData) => !isOperator && !idlePages.includes(page);
    const hasGuests = !ended && [...io.sockets.sockets.values()].some(({ data }) => isGuest(data));
    const showsGame = tv.screenControllerMode !== 'prezentacja' && lasts(tv.screenControllerMode);
    const on =
      hasGuests ||
      showsGame ||
      tv.musicFrames.isPlaying() ||
      lasting.some((view) => view.isUnderWay?.() || (!ended && view.isOnStage?.()));
    res.json({ on });
  });
  return routes;
}
