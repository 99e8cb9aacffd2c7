import { type Request, Router } from 'express';
import { readGuestToken } from '../../../core/common/guest-token.ts';
import { readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { createAdminCookie, PANEL_PAGES } from '../../../core/server/access/admin-cookie.ts';
import { ownAddress } from '../../../core/server/access/guest-address.ts';
import type { OperatorRights } from '../../../core/server/access/operator.ts';
import { sendPackedJson } from '../../../core/server/pages/packed-json.ts';
import { withoutSenders } from '../../common/vote/chart.ts';
import { findPack } from '../../common/vote/state.ts';
import type { Vote } from './vote.ts';

const API = '/api/party-hits';

const tokenOf = (req: Request, given: unknown) => readGuestToken(given || req.get('x-guest-token'));

export function voteRoutes(vote: Vote, rights: OperatorRights): Router {
  const { offer, hasAdminCookie, requireAdmin } = createAdminCookie(rights, 'tvl_ph_admin');
  const routes = Router();

  function guestState() {
    const { active, showQr, showMiniQr, ballots, customCount, top, songs } = vote.getPublicState();
    const chart = { top: withoutSenders(top), songs: withoutSenders(songs) };
    return { ok: true, active, showQr, showMiniQr, ballots, customCount, ...chart };
  }

  /** Polecenie gospodarza; udane odpowiada stanem po zmianie. */
  function command(name: string, work: (body: UnknownRecord) => Promise<{ ok: boolean }>) {
    routes.post(`${API}/${name}`, requireAdmin, async (req, res) => {
      const result = await work(readRecord(req.body) ?? {});
      res.json(result.ok ? { ...result, ...vote.getPublicState() } : result);
    });
  }

  routes.get(PANEL_PAGES, offer);
  routes.get(`${API}/catalog`, (req, res) => {
    const token = tokenOf(req, req.query.guestToken);
    const reply = req.query.songs === '0' ? vote.hasVoted(token) : vote.catalogForGuests(token);
    return sendPackedJson(req, res, reply);
  });
  routes.get(`${API}/status`, (req, res) => {
    if (!hasAdminCookie(req)) return sendPackedJson(req, res, guestState());
    const watches = req.query.watch === '1';
    if (watches) vote.relay.watch();
    return sendPackedJson(req, res, watches && req.query.ping === '1' ? { ok: true } : vote.getPublicState());
  });
  routes.get(`${API}/qr`, async (_req, res) => {
    res.set('Cache-Control', 'no-store');
    await vote.buildQrPayload().then(
      (payload) => res.json({ ok: true, ...payload }),
      ({ message }) => res.status(500).json({ ok: false, error: message }),
    );
  });
  routes.post(`${API}/vote`, async (req, res) => {
    const body = readRecord(req.body) ?? {};
    const token = tokenOf(req, body.guestToken);
    if (!token) return void res.status(400).json({ ok: false, error: 'Brak identyfikatora telefonu.' });
    const result = await vote.castBallot(token, body, ownAddress(req.socket.remoteAddress));
    if (!result.ok) res.status(result.voted ? 409 : 400);
    res.json(result);
  });

  command('start', () => vote.setFlags({ active: true }));
  command('stop', () => vote.setFlags({ active: false }));
  command('toggle', async () => {
    const active = !vote.meta.active;
    return { ...(await vote.setFlags({ active })), toggled: active ? 'on' : 'off' };
  });
  command('show-qr', ({ show }) =>
    vote.setFlags(show === false ? { showQr: false } : { showQr: true, active: true }),
  );
  command('mini-qr', ({ show }) => vote.setFlags({ showMiniQr: show !== false }));
  command('hide', ({ id }) => vote.hideSong(id));
  command('block-sender', ({ guestId }) => vote.blockGuest(guestId));
  command('clear', vote.clearAll);
  routes.post(`${API}/catalog`, requireAdmin, async (req, res) => {
    const pack = findPack(textOf(req.body?.id).trim());
    if (pack) res.json({ ...(await vote.applyCatalog(pack)), ...vote.getPublicState() });
    else res.status(400).json({ ok: false, error: 'Nieznana lista przebojów.' });
  });
  return routes;
}
