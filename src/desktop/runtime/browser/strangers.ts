import { isBlank } from './browser-process.ts';
import type { Link } from './page.ts';
import type { WindowsSetup } from './windows.ts';

/**
 * W oknach programu przeglądarka oddaje obraz ekranu bez pytania, każdej stronie. Obca strona nie dostaje
 * więc okna: jej adres trafia do zwykłej przeglądarki. W ramce może stać, bo ramka o obraz nie poprosi.
 */
export function keepStrangersOut(
  { session, devtools, targetId }: Link,
  { ownOrigin, openOutside }: Pick<WindowsSetup, 'ownOrigin' | 'openOutside'>,
) {
  let empty = true;
  session.on('Page.frameNavigated', ({ frame }) => {
    if (!isBlank(frame.url)) empty = false;
  });

  async function decide(requestId: string, address: string, wholePage: boolean) {
    if (!wholePage || address.startsWith(`${ownOrigin}/`)) {
      await session.send('Fetch.continueRequest', { requestId });
      return;
    }
    openOutside(address);
    await session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    if (empty) await devtools.send('Target.closeTarget', { targetId });
  }

  session.on('Fetch.requestPaused', ({ requestId, request: { url, urlFragment = '' }, frameId }) => {
    // Okno mogło się zamknąć, zanim dostało odpowiedź.
    decide(requestId, url + urlFragment, frameId === targetId).catch(() => {});
  });
  return session.send('Fetch.enable', { patterns: [{ urlPattern: 'http*', resourceType: 'Document' }] });
}
