/*
 * Draws a whole page with two big buttons and returns the handles by which a game locks, names and
 * colours them. The local variables of `openBuzzers` hold what the page shows, and `redraw`
 * renders everything from them into the body. A press goes through `press`, which checks the lock
 * and the connection, and then to the `Tap` made by the game. Sides stay left and right all along;
 * colours are worked out only while drawing.
 */
import './buzzers.css';
import { html, nothing, render } from 'lit';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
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
import type { Tap, TapOptions } from '../../../../ui/web/tap.ts';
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
  /**
   * `round` is a function because the tap is created once, while the round changes later; calling
   * it at the moment of a press gives the current one.
   */
  createPress(connection: Connection, round: () => number | undefined, options: TapOptions): Tap<Side>;
}

const PRESSED_MS = 220;
/** O pierwszeństwie rozstrzygają chwile, więc na odpowiedź tablet czeka krócej niż telefon. */
const SILENT_MS = 2500;

/**
 * Meant to be called once per page: it takes over the whole body and adds window listeners that it
 * does not remove.
 */
export function openBuzzers({ httpsTriedKey, createPress }: BuzzerGame): Buzzers {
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
  let first: Side = 'left';
  let warning: unknown;

  const sent = createPress(connection, () => round, {
    question: () => round,
    redraw,
    late: 'Naciśnięcie nie dotarło na czas.',
    silentMs: SILENT_MS,
  });
  // A value held by the tap closes both buttons, not just the pressed one, even while the game
  // still allows pressing.
  const isOpen = () => buttonsEnabled && sent.value === undefined;
  // Without a swap left is blue, as `true !== false`. After a swap left gives `true !== true`, so
  // red, and right gives `false !== true`, so blue.
  const colorOf = (side: Side) => ((side === 'left') !== colorsSwapped ? 'blue' : 'red');

  function press(event: Event, side: Side) {
    // Bez tego jedno dotknięcie przyszłoby drugi raz jako kliknięcie.
    if (event.cancelable) event.preventDefault();
    // `aria-disabled` only describes the button and does not stop events, so the lock has to be
    // checked here.
    if (!isOpen() || !connection.connected) return;
    sent.tap(side);
    pressed = side;
    // Some browsers have no `vibrate`, and calling it there throws; a press must not fail over
    // that.
    attempt(() => navigator.vibrate(30));
    redraw();
    setTimeout(() => {
      pressed = undefined;
      redraw();
    }, PRESSED_MS);
  }

  function connectAgain() {
    // Set before the redraw so that the end screen with its button gives way to the waiting one at
    // once.
    link = 'lost';
    connection.reconnect();
    redraw();
  }

  function buzzer(side: Side) {
    // A passive listener may not call `preventDefault`, so `passive: false` is needed for `press`
    // to hold back the click. The click listener remains for mouse and keyboard.
    const take = { handleEvent: (event: Event) => press(event, side), passive: false };
    return html`
      <div class="side ${colorOf(side)}">
        <button type="button" class="buzzer ${pressed === side ? 'pressed' : ''}" aria-label=${labels[side]}
          aria-disabled=${!isOpen()} @touchstart=${take} @click=${take}></button>
        <p>${tiedWords(labels[side])}</p>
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
  // Runs on every touch, but the warning is looked up once: `warned` is set before the `await`, so
  // a second tap during the wait does not start another lookup.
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
    redraw();
  });
  // Touch events are listened to as well, because a touch on a buzzer suppresses its click.
  for (const event of ['click', 'touchstart', 'touchend']) addEventListener(event, enableKeepAwake);
  onFullScreenChange(redraw);
  redraw();

  return {
    connection,
    // The lock and the round are set before `sent.follow()`, since the tap asks for the round
    // through a callback. Locking returns early and leaves a running flash on the screen.
    setButtonsEnabled(enabled, serial) {
      buttonsEnabled = enabled;
      round = serial;
      sent.follow();
      if (!enabled) return redraw();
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
    // Locks by itself, without waiting for the server, and leaves the round number as it was.
    showFlash(side) {
      buttonsEnabled = false;
      first = side;
      flash.show();
    },
  };
}

/**
 * With no server information there is no text and the paragraph stays hidden. An expired
 * certificate comes before the link, which would lead to that very certificate. If HTTPS is
 * unavailable or has no port, the plain warning remains.
 */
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
