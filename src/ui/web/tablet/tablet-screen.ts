/*
 * Keeps a tablet page awake and full screen, and greets the server again when the page comes back
 * into view. holdTabletScreen attaches window listeners and returns a getter for a notice, which
 * stays empty until the HTTPS check ends and calls redraw. greetOnWaking shares no state with it
 * and works only on the connection.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { Connection } from '../connection.ts';
import { fullScreenElement, goFullScreen } from '../full-screen.ts';
import { reachesHttps } from '../https-trust.ts';
import { createKeepAwake } from '../keep-awake.ts';
import { getJson } from '../requests.ts';

type Notice = TemplateResult | typeof nothing;

const isField = (target: unknown) => target instanceof Element && target.closest('input, textarea') !== null;

async function sleepWarning(): Promise<Notice> {
  const { https } = await getJson<{ https: { available: boolean; port: number } }>('/api/server-info');
  if (!https.available) return html`Ekran może gasnąć — wyłącz automatyczną blokadę w ustawieniach tabletu.`;
  // With HTTPS on but not reachable from this tablet, a link would lead nowhere, so no notice is
  // shown.
  if (!(await reachesHttps(https.port))) return nothing;
  const secure = `https://${location.hostname}:${https.port}${location.pathname}${location.search}`;
  return html`Ekran może gasnąć. <a href=${secure} target="_top">Otwórz przez HTTPS</a>`;
}

/** Tablet leży na stole całą grę: nie gaśnie i zajmuje cały ekran. Oddaje uwagę na dół strony. */
export function holdTabletScreen(redraw: () => void): () => Notice {
  const awake = createKeepAwake();
  let notice: Notice = nothing;
  let triedFullScreen = false;

  // Dotknięcie pola omijamy: i film, i pełny ekran zamknęłyby klawiaturę.
  function keepAwake({ target }: Event) {
    if (!isField(target)) awake.on();
  }
  function goFull({ target }: Event) {
    const onButton = target instanceof Element && target.closest('button');
    // The single attempt is spent only on a button pressed while no text field has focus; other
    // clicks leave it for later.
    if (triedFullScreen || !onButton || isField(document.activeElement)) return;
    triedFullScreen = true;
    if (!fullScreenElement()) void goFullScreen();
  }
  // Capturing on window runs before handlers on the tapped element, so one that stops propagation
  // can't block it.
  for (const event of ['click', 'touchend']) addEventListener(event, keepAwake, true);
  addEventListener('click', goFull);

  if (isSecureContext) {
    awake.on();
  } else {
    sleepWarning().then((warning) => {
      notice = warning === nothing ? nothing : html`<p class="note small">${warning}</p>`;
      redraw();
    }, console.warn);
  }
  return () => notice;
}

/** Wita się po każdym połączeniu i po każdym przebudzeniu; martwe połączenie stawia od nowa. */
export function greetOnWaking(connection: Connection, hello: () => void): void {
  // The reconnect branch sends no greeting itself, because onConnect below does that once the
  // connection is up.
  const wake = () => (connection.connected ? hello() : connection.reconnect());
  connection.onConnect(hello);
  document.addEventListener('visibilitychange', () => document.hidden || wake());
  addEventListener('pageshow', ({ persisted }) => persisted && wake());
}
