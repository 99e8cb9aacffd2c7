import { html, nothing, render, type TemplateResult } from 'lit';
import { adminAuth } from './admin-key.ts';
import { reachesHttps } from './https-trust.ts';

/** Przez http telefon nie daje kamery ani nie blokuje wygaszania, więc panel przechodzi na HTTPS. */

interface ServerInfo {
  https?: { available?: boolean; port?: number | null; certExpired?: boolean };
}

const TRIED = 'tramvela_https_redirect_tried';
const LOOPBACK = ['localhost', '127.0.0.1'];

export async function serverInfo(): Promise<ServerInfo> {
  const response = await fetch('/api/server-info', { cache: 'no-store' });
  return response.ok ? response.json() : {};
}

export const secureAddress = (port: number): string =>
  `https://${location.hostname}:${port}${location.pathname}`;

/** Raz na kartę: kto nie ufa certyfikatowi, wraca wstecz i zostaje tutaj. */
export async function maybeRedirectHttps(triedKey = TRIED): Promise<void> {
  if (location.protocol !== 'http:' || LOOPBACK.includes(location.hostname)) return;
  try {
    if (sessionStorage.getItem(triedKey) === '1') return;
    const { available, port, certExpired } = (await serverInfo()).https ?? {};
    if (!available || !port || certExpired) return;
    sessionStorage.setItem(triedKey, '1');
    // Pamięć strony HTTPS jest osobna, więc klucz musi pojechać w adresie.
    const fragment = adminAuth.adminKey ? `#k=${adminAuth.adminKey}` : location.hash;
    location.replace(secureAddress(port) + location.search + fragment);
  } catch {
    // Panel działa dalej przez http.
  }
}

async function warning(): Promise<TemplateResult | string | undefined> {
  let info: ServerInfo;
  try {
    info = await serverInfo();
  } catch {
    return isSecureContext ? undefined : 'Ekran może gasnąć (brak HTTPS).';
  }
  const { available, port, certExpired } = info.https ?? {};
  if (certExpired) {
    return 'Certyfikat HTTPS wygasł — ekran może gasnąć. Wygeneruj nowy cert w folderze certs/ na komputerze z quizem i zrestartuj aplikację.';
  }
  if (available && port && location.protocol === 'http:') {
    return (await reachesHttps(port))
      ? html`Ekran może gasnąć na HTTP. <a href=${secureAddress(port)}>Otwórz przez HTTPS</a> — wtedy blokujemy wygaszanie.`
      : html`Ekran może gasnąć na HTTP. <a href="/certyfikat">Zainstaluj raz certyfikat programu</a> — potem panel otwiera się przez HTTPS bez ostrzeżeń.`;
  }
  return isSecureContext
    ? undefined
    : 'Ekran może gasnąć — brak HTTPS. W ustawieniach telefonu wyłącz auto-blokadę ekranu dla tej aplikacji.';
}

/** Baner o gasnącym ekranie. Zamknięty nie wraca, dopóki strona jest otwarta. */
export function warnAboutScreen(banner: HTMLElement): void {
  if (isSecureContext && 'wakeLock' in navigator) return;
  let closed = false;
  const close = () => {
    closed = true;
    banner.hidden = true;
  };

  async function check() {
    if (closed || document.visibilityState !== 'visible') return;
    const text = await warning();
    banner.hidden = closed || !text;
    render(
      text
        ? html`<p>${text}</p><button type="button" aria-label="Zamknij" @click=${close}>✕</button>`
        : nothing,
      banner,
    );
  }

  void check();
  // Gospodarz wraca tu po zainstalowaniu certyfikatu.
  document.addEventListener('visibilitychange', check);
}
