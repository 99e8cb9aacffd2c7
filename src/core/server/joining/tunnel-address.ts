import { QUICK_TUNNEL_DOMAIN, TUNNEL_DOMAINS } from './outside-services.ts';

const NOT_A_TUNNEL = /dashboard|localhost|127\.0\.0\.1/i;
const QUICK_TUNNEL = new RegExp(
  `https://[a-z0-9][a-z0-9.-]*\\.${QUICK_TUNNEL_DOMAIN.replace('.', '\\.')}`,
  'i',
);

/** Adres bez ścieżki; `null`, gdy to nie adres albo prowadzi do panelu usługi lub do tego komputera. */
function publicOrigin(input: unknown): URL | null {
  if (typeof input !== 'string' || !input.trim()) return null;
  const text = input.trim();
  try {
    const { origin } = new URL(/^https?:\/\//i.test(text) ? text : `https://${text}`);
    return NOT_A_TUNNEL.test(origin) ? null : new URL(origin);
  } catch {
    return null;
  }
}

const overHttps = ({ host }: URL) => `https://${host}`;

/** Adres znanej usługi tunelowej, sprowadzony do `https://host`; każdy inny to `null`. */
export function normalizePinggyUrl(input: unknown): string | null {
  const origin = publicOrigin(input);
  const known = TUNNEL_DOMAINS.some((domain) => origin?.host.endsWith(`.${domain}`));
  return origin && known ? overHttps(origin) : null;
}

/** Adres wklejony przez gospodarza: może być z każdej usługi. */
export function pastedTunnelUrl(input: unknown): string | null {
  const origin = publicOrigin(input);
  return origin && overHttps(origin);
}

/** Adres, który klient tunelu wypisał gdzieś między swoimi wiadomościami. */
export const findQuickTunnelUrl = (output: string): string | undefined => output.match(QUICK_TUNNEL)?.[0];
