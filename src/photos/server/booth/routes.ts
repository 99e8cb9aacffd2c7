/*
 * Exposes the booth show over HTTP: state and images, pushes from the booth, and the host's
 * commands. Pushes share a first step that checks expiry and picks up relay addresses from the
 * body before the intake runs. Commands do their work through the feed and then answer with the
 * resulting public state.
 */
import { type RequestHandler, Router } from 'express';
import { listOf, readRecord } from '../../../core/common/read.ts';
import type { OperatorRights } from '../../../core/server/access/operator.ts';
import { mediaRoute } from '../send-media.ts';
import type { BoothFeed } from './feed.ts';

const API = '/api/booth-live';

/** Ścieżka zdradza nazwę konta gospodarza na laptopie. */
export const withoutFolder = <State>(state: State): State => ({ ...state, boothLiveDir: '' });

/** Każdy POST przeszedł już bramkę zapisów, więc przychodzi od gospodarza albo z jego fotobudki. */
export function boothRoutes(feed: BoothFeed, { reqIsOperator }: OperatorRights): Router {
  const { store, intake } = feed;
  const routes = Router();

  function command(name: string, work: (body: unknown) => Promise<unknown>) {
    routes.post(`${API}/${name}`, async (req, res) => {
      // The state is read after the awaited work, so the answer shows its effect. Its fields come
      // last and win over equally named ones in the command's own result.
      res.json({ ok: true, ...readRecord(await work(req.body)), ...store.getPublicState() });
    });
  }

  const pushArrives: RequestHandler = (req, res, next) => {
    // Only the request that discovers the expiry is refused. The check has already reset the
    // event, so the next push gets through and opens a new one.
    if (feed.expireEventIfNeeded()) {
      res.status(503).json({ ok: false, error: 'Minęło 24 h — włącz ponownie Tramvela Booth' });
      return;
    }
    feed.link.readWorkerURLFromPayload(req.body);
    next();
  };

  routes.get(`${API}/status`, (req, res) => {
    feed.expireEventIfNeeded();
    const state = store.getPublicState();
    // Only an operator sees the folder path. `no-store` keeps a cache from answering with an old
    // state.
    res.set('Cache-Control', 'no-store').json(reqIsOperator(req) ? state : withoutFolder(state));
  });
  routes.get(
    `${API}/img/:id`,
    mediaRoute(store.folder, (id) => [`${id}.jpg`]),
  );
  routes.post(`${API}/push`, pushArrives, async (req, res) => {
    const result = await intake.ingestPhoto(req.body);
    // Runs after a failed push too: its body may have just supplied the relay address that polling
    // depends on.
    feed.relay.startPoll();
    res.status(result.ok ? 200 : 400).json(result);
  });
  routes.post(`${API}/push-items`, pushArrives, async (req, res) => {
    const results = await intake.ingestPushItems(listOf(req.body?.items));
    const errors = results.flatMap((result) => (result.ok ? [] : [result.error]));
    if (errors.length > 0) console.warn('[booth-live] push-items błędy:', errors.join('; '));
    feed.relay.startPoll();
    // The batch answers `ok: true` even when items failed; the sender has to look at each result,
    // listed in the order sent. A single `push` reports its failure with status 400 instead.
    res.json({ ok: true, results });
  });
  routes.post(`${API}/remove`, async (req, res) => {
    // `keys` is used only when `pairKeys` is absent or null; an empty `pairKeys` list removes
    // nothing.
    const result = await store.removeSlidesByPairKeys(listOf(req.body?.pairKeys ?? req.body?.keys));
    if (result.removed > 0) feed.broadcast();
    res.json({ ok: true, ...result });
  });
  routes.post(`${API}/settings`, async (req, res) => {
    res.json({ ok: true, displaySettings: await feed.updateDisplaySettings(req.body) });
  });
  command('start', feed.startBoothLive);
  command('stop', feed.stopBoothLive);
  command('toggle', feed.toggleBoothLive);
  command('clear', feed.clearBoothLiveCache);
  return routes;
}
