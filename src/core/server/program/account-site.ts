import type { Env } from '../core.ts';

/** Strona twórcy programu: konto i aktualizacje. Pusta, gdy jej nie podano albo nie jest HTTPS. */
export function accountSite(env: Env): string {
  const address = env.TRAMVELA_ACCOUNT_SITE;
  return address && URL.canParse(address) && address.startsWith('https://') ? new URL(address).origin : '';
}
