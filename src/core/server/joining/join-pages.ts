/*
 * Serves two HTML pages through which guests reach the game: `/join` for the TV and `/dolacz` for
 * phones coming from outside. Both routes build an HTML fragment and `filledPage` puts it in place
 * of a marker in a template; without a page the request goes on to `next`. Tunnel address, session
 * code and local address are read from `joining` on each request, so the pages follow the tunnel
 * as it comes and goes.
 */
import { join } from 'node:path';
import { Router } from 'express';
import type { Core } from '../core.ts';
import { escapeHtml, filledPage } from '../pages/filled-page.ts';
import type { Joining } from './joining.ts';

const CONTENT = '<!-- treść -->';
const GAME_CODE = { width: 220, margin: 2 };

/**
 * Repeated query parameters arrive as an array and are skipped like missing or empty ones:
 * `?pass=&password=abc` gives `abc`. With no usable value the result is an empty string.
 */
const firstText = (...values: unknown[]) =>
  values.find((value): value is string => typeof value === 'string' && value !== '')?.trim() ?? '';

/**
 * Only `image` is escaped; `alt` and `caption` go into the HTML as they are, so pass fixed texts,
 * not guest input.
 */
const code = (image: string, alt: string, caption = '') => `
  <figure>
    <img src="${escapeHtml(image)}" alt="${alt}">
    ${caption && `<figcaption>${caption}</figcaption>`}
  </figure>`;

const link = (address: string, text: string, kind = 'main') =>
  `<a class="button ${kind}" href="${escapeHtml(address)}">${text}</a>`;

/** `/join` na telewizor, z kodami sieci i gry, oraz `/dolacz`, którym wchodzi się przez tunel. */
export function joinPages({ places, rights }: Core, joining: Joining): Router {
  // Gives `null` without a tunnel, which lets callers fall back with `??` or a condition.
  const tunnelGame = () => joining.currentPinggyUrl && `${joining.currentPinggyUrl}/gra`;

  async function codes(asking: string, ssid: string, password: string): Promise<string> {
    // A failed drawing becomes an empty string, so the page still goes out, just without the game
    // code.
    const game = await joining.draw(tunnelGame() ?? joining.localGameUrl(), GAME_CODE).catch(() => '');
    if (!ssid)
      return game && `<p>Zeskanuj i wejdź do gry:</p><div class="codes">${code(game, 'QR Gra')}</div>`;
    // Kod dla tej jednej strony: nazwa sieci na telefonach zostaje, jaka była.
    const wifi = await joining.drawWifiQr(asking, ssid, password, 'WPA2');
    // Captions are numbered only when both codes exist. If the Wi-Fi drawing fails, the game code
    // stands alone as "Wejdź", and the copy button still carries the network data.
    return `
      <p>Wyświetl tę stronę na ekranie TV – gracze skanują telefonem:</p>
      <div class="codes">
        ${wifi ? code(wifi.qr.qrCode, 'QR WiFi', '1. WiFi') : ''}
        ${game && code(game, 'QR Gra', wifi ? '2. Gra' : 'Wejdź')}
      </div>
      <div class="copy">
        <p>Na telefonie? Skopiuj dane WiFi:</p>
        <button type="button" class="button" id="copy" data-text="${escapeHtml(password ? `${ssid}\n${password}` : ssid)}">
          📋 Skopiuj sieć i hasło
        </button>
      </div>`;
  }

  function phoneLinks(): string {
    const tunnel = tunnelGame();
    const local = joining.localGameUrl();
    return `
      <div class="links">
        <p>Jesteś na telefonie? Kliknij:</p>
        ${
          tunnel
            ? `${link(tunnel, 'Wejdź do gry (LTE) – od razu')}
               ${link(local, 'Wejdź do gry (WiFi)', '')}
               <p class="small muted">LTE = bez WiFi, WiFi = gdy jesteś w sieci</p>`
            : link(local, 'Wejdź do gry')
        }
      </div>`;
  }

  function wayThroughTunnel(): string {
    const target = tunnelGame();
    // The session code is shown only while there is no short address.
    const { currentSessionCode: session, currentShortUrl: shortUrl } = joining;
    return `
      ${
        target
          ? link(target, '▶ Dołącz do gry')
          : '<p class="alarm">Gra nie jest aktywna.<br>Poczekaj na organizatora.</p>'
      }
      ${session && !shortUrl ? `<p class="session">Kod sesji: <b class="figure">${escapeHtml(session)}</b></p>` : ''}`;
  }

  const routes = Router();
  routes.get('/join', async (req, res, next) => {
    const { ssid, pass, password } = req.query;
    // Tunel ma ten sam adres co laptop.
    const asking = rights.reqIsOperator(req) ? 'gospodarz' : (req.socket.remoteAddress ?? '');
    const content = (await codes(asking, firstText(ssid), firstText(pass, password))) + phoneLinks();
    const page = await filledPage(join(places.pagesDir, 'join.html'), { [CONTENT]: content });
    if (page) res.type('html').send(page);
    else next();
  });
  routes.get('/dolacz', async (_req, res, next) => {
    const page = await filledPage(join(places.pagesDir, 'dolacz.html'), { [CONTENT]: wayThroughTunnel() });
    if (page) res.type('html').send(page);
    else next();
  });
  return routes;
}
