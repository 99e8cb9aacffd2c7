import type { Env } from '../core.ts';

/** Domena, w której klient tunelu dostaje losowy adres. */
export const QUICK_TUNNEL_DOMAIN = 'trycloudflare.com';

/** Domeny usług tunelowych, których adresy rozpoznajemy bez pytania. */
export const TUNNEL_DOMAINS = [
  QUICK_TUNNEL_DOMAIN,
  'pinggy.link',
  'pinggy.io',
  'loca.lt',
  'localtunnel.me',
  'ngrok.io',
  'ngrok.app',
  'ngrok-free.app',
];

/**
 * Usługi w internecie, z których korzysta tunel. Inny adres podaje się w środowisku albo w `.env`:
 *
 * - `TRAMVELA_SHORTENER_URL`, `TRAMVELA_SHORTENER_2_URL`: skracacze adresów, pytane po kolei;
 * - `RENDER_EXTERNAL_URL`: strona dołączania do gry w internecie; bez niej nikt nie dostaje kodu sesji.
 */
export interface OutsideServices {
  shorteners: readonly [first: string, second: string];
  joinPage: string | null;
}

export const outsideServices = (env: Env): OutsideServices => ({
  shorteners: [
    env.TRAMVELA_SHORTENER_URL || 'https://is.gd',
    env.TRAMVELA_SHORTENER_2_URL || 'https://tinyurl.com',
  ],
  joinPage: env.RENDER_EXTERNAL_URL?.startsWith('http') ? env.RENDER_EXTERNAL_URL : null,
});
