/*
 * Builds the Express router through which guests upload and view gallery photos and the host runs
 * the show. The handlers hold little logic of their own: they decide who may call, shape the reply
 * and pass the work to the gallery object or to its store. Host actions stand behind requireAdmin,
 * and most go through one helper that answers with the state after the change. The status route
 * serves both sides, so it picks between the full state and a reduced one by looking at the
 * cookie.
 */
import { Router } from 'express';
import { listOf, readRecord, type UnknownRecord } from '../../../core/common/read.ts';
import { createAdminCookie, PANEL_PAGES } from '../../../core/server/access/admin-cookie.ts';
import type { OperatorRights } from '../../../core/server/access/operator.ts';
import { mediaRoute } from '../send-media.ts';
import type { Gallery } from './gallery.ts';
import { thumbName } from './store.ts';
import { uploadRoute } from './upload.ts';
import { zipRoute } from './zip.ts';

const API = '/api/guest-photos';
const COOKIE_MS = 7 * 24 * 3600 * 1000;
const DOWNLOAD_PAGES = ['/goscie-galeria', '/goscie-galeria.html', '/guest-photos-download.html'];

export function galleryRoutes(gallery: Gallery, rights: OperatorRights): Router {
  const { store } = gallery;
  const { offer, hasAdminCookie, requireAdmin } = createAdminCookie(rights, 'tvl_gp_admin', COOKIE_MS);
  const routes = Router();

  // Someone without the host cookie still learns the totals and limits, but gets an empty slide
  // list and showQr as false, whatever the real values are.
  function guestSafeState() {
    const { active, displaySettings, total, bytes, bytesMax, bytesWarn } = gallery.getPublicState(false);
    return { active, showQr: false, displaySettings, slides: [], total, bytes, bytesMax, bytesWarn };
  }

  // A listed slide yields its single stored name. For an id that is not listed, the id is tried
  // with five endings, so abc gives abc.jpg, abc.mp4, abc.mov and so on.
  function mediaNames(id: string) {
    const stored = gallery.slideOf(id)?.fileName;
    return stored ? [stored] : ['jpg', 'mp4', 'mov', 'm4v', 'webm'].map((ending) => `${id}.${ending}`);
  }

  /** Polecenie gospodarza; odpowiedź niesie stan po zmianie. */
  function command(name: string, work: (body: UnknownRecord) => Promise<unknown>) {
    routes.post(`${API}/${name}`, requireAdmin, async (req, res) => {
      // The work is awaited before getPublicState runs, and the state is spread last, so on a
      // shared key such as total the fresh state wins over the command's own result.
      const result = readRecord(await work(readRecord(req.body) ?? {}));
      res.json({ ok: true, ...result, ...gallery.getPublicState() });
    });
  }

  routes.get(PANEL_PAGES, offer);
  routes.get(DOWNLOAD_PAGES, (_req, res) => {
    res.status(404).type('text').send('Galeria do pobrania jest tylko u DJ-a.');
  });
  // Sparowany telefon otwiera stronę bez klucza i pokazuje go dopiero w tym pytaniu.
  routes.get(`${API}/status`, offer, (req, res) => {
    res
      .set('Cache-Control', 'no-store')
      .json(hasAdminCookie(req) ? gallery.getPublicState() : guestSafeState());
  });
  routes.get(`${API}/qr`, async (_req, res) => {
    res.set('Cache-Control', 'no-store');
    await gallery.buildQrPayload().then(
      (payload) => res.json({ ok: true, ...payload }),
      ({ message }) => res.status(500).json({ ok: false, error: message }),
    );
  });
  routes.get(`${API}/img/:id`, mediaRoute(store.folder, mediaNames));
  // The full file's names follow the thumbnail's as further candidates for slides that have no
  // thumbnail on disk.
  routes.get(
    `${API}/thumb/:id`,
    mediaRoute(store.folder, (id) => [thumbName(id), ...mediaNames(id)]),
  );
  routes.get(`${API}/zip`, requireAdmin, zipRoute(store));
  routes.post(`${API}/upload`, uploadRoute(store, gallery.ingest));

  command('remove', ({ ids }) => gallery.removeSlides(listOf(ids)));
  command('remove-sender', ({ id }) => gallery.removeBySender(id));
  command('block-sender', ({ id }) => gallery.blockSender(id));
  command('block-address', ({ id }) => gallery.blockAddress(id));
  command('start', gallery.startShow);
  command('stop', gallery.stopShow);
  // Just an explicit false hides the code; a body without show turns it on.
  command('show-qr', ({ show }) => gallery.setShowQr(show !== false));
  command('clear', async () => ({ cleared: true, ...(await gallery.clearGallery()) }));
  command('toggle', async () => {
    await gallery.toggleShow();
    return { toggled: store.meta.active ? 'on' : 'off' };
  });
  routes.post(`${API}/settings`, requireAdmin, async (req, res) => {
    res.json({ ok: true, displaySettings: await gallery.updateDisplaySettings(req.body) });
  });
  routes.post(`${API}/seed-demo`, requireAdmin, async (_req, res) => {
    res.json(await gallery.seedDemoPhotos({ force: true }));
  });
  return routes;
}
