/*
 * Answers two requests about the address of a game's phone page: one returns it with a QR image,
 * the other says whether a tunnel is up and gives the local address. Network and tunnel data are
 * read on each request, so the answers follow a change without rebuilding the routes.
 */
import { Router } from 'express';
import { createQrImages } from '../../core/server/joining/qr-images.ts';
import { Refusal } from '../../core/server/refusal.ts';
import type { Frame } from '../../core/server/room.ts';
import { type MusicGameInfo, phonePageOf } from '../common/games.ts';
import { answer, asked } from './answers.ts';

const NO_TUNNEL = 'Tunel Pinggy nie jest uruchomiony.';
const HOW_TO_START = 'Uruchom tunel w panelu admina (Tramvela Quiz → Admin → Tunel Pinggy).';

/** Adres pulpitu gry i jego kod, w sieci sali albo przez tunel. */
export function phoneLinkRoutes({ network, joining }: Frame, game: MusicGameInfo): Router {
  const draw = createQrImages();
  const page = phonePageOf(game);
  const localUrl = () =>
    network.httpsPort
      ? `https://${network.ip}:${network.httpsPort}${page}`
      : `http://${network.ip}:${network.port}${page}`;

  const routes = Router();
  routes.get(
    '/phone-qr',
    answer(async (req) => {
      const tunnel = joining.currentPinggyUrl;
      // Without a `mode` the tunnel wins whenever there is one. An unknown mode is not refused: it
      // takes the tunnel address if there is one and the local address otherwise, and comes back
      // in the reply as it was sent, in lower case.
      const mode = asked(req, 'mode').toLowerCase() || (tunnel ? 'pinggy' : 'local');
      if (mode === 'pinggy' && !tunnel) {
        throw new Refusal(400, game.mode === 'sampler' ? `${NO_TUNNEL} ${HOW_TO_START}` : NO_TUNNEL);
      }
      const url = tunnel && mode !== 'local' ? new URL(page, tunnel).href : localUrl();
      return { url, qrCode: await draw(url, { width: 280, margin: 2 }), mode };
    }),
  );
  routes.get(
    '/connection-info',
    answer(() => ({ pinggyAvailable: Boolean(joining.currentPinggyUrl), localUrl: localUrl() })),
  );
  return routes;
}
