import './buzzers.css';
import { html, nothing, render } from 'lit';
import { attempt } from '../../../../ui/web/attempt.ts';
import { type Connection, connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import {
  canGoFullScreen,
  fullScreenElement,
  goFullScreen,
  leaveFullScreen,
  onFullScreenChange,
} from '../../../../ui/web/full-screen.ts';
import { createKeepAwake } from '../../../../ui/web/keep-awake.ts';
import { maybeRedirectHttps, secureAddress, serverInfo } from '../../../../ui/web/move-to-https.ts';
import { passingLayer } from '../passing-layer.ts';

export type Side = 'left' | 'right';

/** Tablet z dwoma przyciskami. Co znaczy naciśnięcie i kiedy wolno naciskać, mówi gra. */
export interface Buzzers {
  readonly connection: Connection;
  /** `serial` nazywa rundę, której dotyczy naciśnięcie; bez niego liczy się w każdej. */
  setButtonsEnabled(enabled: boolean, serial?: number): void;
  setTeamLabels(left: string, right: string): void;
  applyColorSwap(swapped: boolean): void;
  /** Blokuje oba i zalewa ekran kolorem tej strony. */
  showFlash(side: Side): void;
}

export interface BuzzerGame {
  /** Pod tą nazwą karta pamięta, że próbowała już przejść na HTTPS. */
  httpsTriedKey?: string;
  sendPress(connection: Connection, side: Side, about: number | undefined): void;
}

const PRESSED_MS = 220;
/** Połączenie, które umarło bez słowa, przeglądarka zauważa dopiero po kilkunastu sekundach. */
const UNHEARD_MS = 2500;

export function openBuzzers({ httpsTriedKey, sendPress }: BuzzerGame): Buzzers {
  void maybeRedirectHttps(httpsTriedKey);
  const connection = connect({ ...WEBSOCKET_FIRST, reconnectionDelayMax: 4000 });
  const keepAwake = createKeepAwake();
  const flash = passingLayer(5000, 3000, redraw);
  let link: 'lost' | 'online' | 'ended' = 'lost';
  let labels = { left: 'Niebiescy', right: 'Czerwoni' };
  let buttonsEnabled = false;
  let round: number | undefined;
  let colorsSwapped = false;
  let pressed: Side | undefined;
  /** Naciśnięcie, na które serwer jeszcze nie odpowiedział. */
  let unheard: { side: Side; about: number | undefined; lost?: true } | undefined;
  let silence: ReturnType<typeof setTimeout> | undefined;
  let first: Side = 'left';
  let warning: unknown;

  const colorOf = (side: Side) => ((side === 'left') !== colorsSwapped ? 'blue' : 'red');

  function press(event: Event, side: Side) {
    // Bez tego jedno dotknięcie przyszłoby drugi raz jako kliknięcie.
    if (event.cancelable) event.preventDefault();
    if (!buttonsEnabled || !connection.connected) return;
    unheard = { side, about: round };
    send(side);
    pressed = side;
    attempt(() => navigator.vibrate(30));
    redraw();
    setTimeout(() => {
      pressed = undefined;
      redraw();
    }, PRESSED_MS);
  }

  function send(side: Side) {
    sendPress(connection, side, round);
    clearTimeout(silence);
    silence = setTimeout(() => connection.connected && connectAgain(), UNHEARD_MS);
    buttonsEnabled = false;
  }

  function connectAgain() {
    link = 'lost';
    connection.reconnect();
    redraw();
  }

  function buzzer(side: Side) {
    const take = { handleEvent: (event: Event) => press(event, side), passive: false };
    return html`
      <div class="side ${colorOf(side)}">
        <button type="button" class="buzzer ${pressed === side ? 'pressed' : ''}" aria-label=${labels[side]}
          aria-disabled=${!buttonsEnabled} @touchstart=${take} @click=${take}></button>
        <p>${labels[side]}</p>
      </div>`;
  }

  const noLink = () =>
    link === 'ended'
      ? html`
        <section class="no-link state offline" role="status">
          <h1>Gra zakończona</h1>
          <button type="button" class="button main" @click=${connectAgain}>Połącz ponownie</button>
        </section>`
      : html`
        <section class="no-link state loading" role="status">
          <h1>Łączenie z serwerem…</h1>
          <p class="muted">Trzymaj tablet w zasięgu sieci Wi-Fi.<br>Po odzyskaniu połączenia przyciski wrócą automatycznie.</p>
        </section>`;

  function redraw() {
    const online = link === 'online';
    const full = fullScreenElement() !== undefined;
    render(
      html`
        <main>${buzzer('left')}${buzzer('right')}</main>
        <p class="link status ${online ? 'ok' : 'alarm'}">${online ? 'OK' : 'Łączę…'}</p>
        <p class="https-warning" ?hidden=${!warning}>${warning}</p>
        <button type="button" class="button quiet full-screen" ?hidden=${!canGoFullScreen()}
          @click=${() => (full ? leaveFullScreen() : goFullScreen())}>
          ${full ? '✕ Wyjdź' : '⛶ Pełny ekran'}
        </button>
        <div class="flash ${colorOf(first)} ${flash.phase}"><b>${labels[first]}</b></div>
        ${online ? nothing : noLink()}`,
      document.body,
    );
  }

  let warned = false;
  async function enableKeepAwake() {
    keepAwake.on();
    if (isSecureContext || warned) return;
    warned = true;
    warning = await httpsWarning();
    redraw();
  }

  connection.onConnect(() => {
    link = 'online';
    redraw();
  });
  connection.onLost((reason) => {
    // Połączenie zamknięte przez serwer samo nie wróci.
    link = reason === 'io server disconnect' ? 'ended' : 'lost';
    if (unheard) unheard.lost = true;
    redraw();
  });
  for (const event of ['click', 'touchstart', 'touchend']) addEventListener(event, enableKeepAwake);
  onFullScreenChange(redraw);
  redraw();

  return {
    connection,
    setButtonsEnabled(enabled, serial) {
      buttonsEnabled = enabled;
      round = serial;
      // Party odpowiada tabletowi Familiady samym stanem, bez błysku.
      clearTimeout(silence);
      if (!enabled) return redraw();
      // Zginęło razem z połączeniem, a pytanie wciąż na nie czeka: ta drużyna była pierwsza.
      const missed = unheard?.lost && unheard.about === serial ? unheard : undefined;
      unheard = undefined;
      if (missed) send(missed.side);
      // Odblokowane przyciski muszą być widać.
      flash.hide();
    },
    setTeamLabels(left, right) {
      labels = { left: left.trim() || 'Niebiescy', right: right.trim() || 'Czerwoni' };
      redraw();
    },
    applyColorSwap(swapped) {
      colorsSwapped = swapped;
      redraw();
    },
    showFlash(side) {
      clearTimeout(silence);
      unheard = undefined;
      buttonsEnabled = false;
      first = side;
      flash.show();
    },
  };
}

async function httpsWarning(): Promise<unknown> {
  const info = await serverInfo().catch(() => undefined);
  if (!info) return undefined;
  const { available, port, certExpired } = info.https ?? {};
  if (certExpired) {
    return 'Certyfikat HTTPS wygasł — ekran może gasnąć. Odśwież cert na komputerze z quizem (folder certs/).';
  }
  return available && port
    ? html`Ekran może gasnąć. <a href=${secureAddress(port)}>Otwórz przez HTTPS</a> – wtedy zablokujemy wygaszanie.`
    : 'Uwaga: ekran może gasnąć (brak HTTPS). Nie blokuj wygaszacza telefonu.';
}
