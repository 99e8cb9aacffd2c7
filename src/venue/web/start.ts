/*
 * Runs the laptop's start page: it keeps the page state in module variables and draws the whole
 * body from them with lit. The TV controls, updates, first steps, Wi-Fi badge and gear menu each
 * keep their own state and call redraw when it changes. Connection events refresh the version and
 * the network check, and a timer polls the admin panel's status. When the connection stays lost,
 * the header status and the main part give way to a notice until it returns.
 */
import { WEBSOCKET_FIRST } from '../../ui/web/connection.ts';
import '../../ui/web/client-diagnostics.ts';
import { html, nothing, render, type TemplateResult } from 'lit';
import { connect } from '../../ui/web/connection.ts';
import { getJson } from '../../ui/web/requests.ts';
import { accountWindow } from './start/account-window.ts';
import { contactWindow } from './start/contact.ts';
import { createFirstSteps } from './start/first-steps.ts';
import { createGearMenu } from './start/gear-menu.ts';
import { tiles } from './start/tiles.ts';
import { createTvControls } from './start/tv-controls.ts';
import { createUpdates } from './start/updates.ts';
import { phoneWifiOnStart } from './start/wifi-badge.ts';

const PHONE_CODE = '/admin-pwa-qr.html';
const PANEL = '/admin-pwa.html';
const ADMIN_MS = 2500;
/** Program, który się uruchamia od nowa, wraca prędzej: strona nie musi wtedy gasnąć. */
const LOST_MS = 2000;

let version = '';
/**
 * Assumed true until the first answer, so the network warning does not flash while the page loads.
 */
let inNetwork = true;
let phonePanelOpen = false;
let lost = false;
let goingDark = 0;
/**
 * Declared before the parts below are created, because redraw reads it and they are handed redraw
 * at once.
 */
let waitingToDraw = false;

const connection = connect(WEBSOCKET_FIRST);

const tv = createTvControls(redraw);
const updates = createUpdates(redraw);
const wifiBadge = phoneWifiOnStart(connection, redraw);
const steps = createFirstSteps(redraw, {
  // Decided again at each draw: the desktop program can move the TV window, while a plain browser
  // can only open one.
  tv: () =>
    tv.inDesktopProgram
      ? html`<button type="button" @click=${tv.moveTvToProjector}>Przenieś na projektor</button>`
      : html`<button type="button" @click=${tv.openScreen}>Otwórz ekran gości</button>`,
  admin: () => newWindow(PHONE_CODE, 'Pokaż kod QR'),
  game: () => newWindow(PANEL, 'Otwórz panel tutaj'),
});
const gearMenu = createGearMenu(redraw, {
  showFirstSteps: steps.showAgain,
  moveTvToProjector: tv.moveTvToProjector,
});

/** Części strony zmieniają się niezależnie, często kilka naraz. */
function redraw() {
  // Several changes in one turn end in a single draw. It runs as a microtask, so even a redraw
  // asked for while this module is still loading finds everything below ready.
  if (waitingToDraw) return;
  waitingToDraw = true;
  queueMicrotask(() => {
    // Cleared before drawing, so a change reported during the draw still gets a draw of its own.
    waitingToDraw = false;
    draw();
  });
}

/** Okno ma swoją nazwę, więc drugie stuknięcie wraca do niego, zamiast otwierać następne. */
function newWindow(address: string, label: string, className = ''): TemplateResult {
  return html`<a class=${className} href=${address} target=${address}>${label}</a>`;
}

async function readVersion() {
  version = (await getJson<{ version: string }>('/api/version')).version;
  redraw();
}

/** Bez sieci telefony nie trafią do laptopa, choć na nim samym wszystko działa. */
async function checkNetwork() {
  const { ip } = await getJson<{ ip: string }>('/api/server-info');
  inNetwork = navigator.onLine && !/^(localhost|127\.)/.test(ip);
  redraw();
}

async function pollAdminStatus() {
  // A failed request counts as not connected, so the old status is not kept when the program stops
  // answering.
  const status = await getJson<{ connected: boolean }>('/api/admin-status').catch(() => undefined);
  phonePanelOpen = status?.connected === true;
  redraw();
}

const trouble = () => html`
  <section class="trouble">
    <p class="status alarm">Program nie odpowiada</p>
    <h1>Światła zgasły.</h1>
    <p class="muted">Uruchom program jeszcze raz na tym laptopie. Ta strona sama się z nim połączy.</p>
  </section>`;

const greeting = () => html`
  <h1>Ten laptop prowadzi imprezę.</h1>
  <p class="muted">Telefony gości łączą się z nim przez Wi‑Fi. Internet nie jest potrzebny.</p>`;

const noNetwork = () => html`
  <p class="notice" role="status">
    <b>Laptop nie jest w żadnej sieci.</b>
    Połącz go z Wi‑Fi albo routerem, żeby telefony gości mogły dołączyć. Internet nie jest potrzebny.
  </p>`;

const news = () => (inNetwork ? greeting() : noNetwork());

/**
 * lit updates only what changed in the body, so frequent redraws do not rebuild the dialogs or
 * lose text typed in them. The footer and the windows stay in place even when the connection is
 * lost.
 */
function draw() {
  document.body.classList.toggle('dark', lost);
  render(
    html`
      <header>
        <div class="brand">
          <img src="/img/logo_tramvela.png" alt="Tramvela Quiz" width="1200" height="274">
          <p>Sekcja edytorów</p>
        </div>
        ${
          lost
            ? nothing
            : html`
              <p class="status ${phonePanelOpen ? 'ok' : 'alarm'}">${phonePanelOpen ? 'Admin połączony' : 'Admin rozłączony'}</p>
              ${wifiBadge()}`
        }
        ${gearMenu()}
      </header>
      <main>
        ${lost ? trouble() : html`<div>${news()}${tiles()}</div>${steps.box()}`}
      </main>
      <footer>
        ${tv.screenButton()}
        ${newWindow(PHONE_CODE, '📱 Panel na telefonie', 'button')}
        ${newWindow(PANEL, '💻 Panel na komputerze', 'button')}
        ${updates.controls()}
        <p class="version small muted">${version ? `Tramvela Quiz v${version}` : 'v...'}</p>
      </footer>
      ${contactWindow()}
      ${accountWindow()}
      ${updates.windows()}`,
    document.body,
  );
}

// A return within the grace period cancels the timer, so after a 1500 ms gap the page never goes
// dark. The reads below also request the redraw that brings the tiles back.
connection.onConnect(() => {
  clearTimeout(goingDark);
  lost = false;
  void readVersion().catch(console.warn);
  void checkNetwork().catch(console.warn);
});
connection.onLost(() => {
  // Drops an earlier countdown, so repeated loss events leave one timer that onConnect can cancel.
  clearTimeout(goingDark);
  goingDark = window.setTimeout(() => {
    lost = true;
    redraw();
  }, LOST_MS);
});
for (const change of ['online', 'offline']) {
  addEventListener(change, () => void checkNetwork().catch(console.warn));
}
// Nowy adres program poznaje dopiero parę sekund po przeglądarce i mówi o tym razem ze stanem kodów.
connection.on('tv_qr_state', () => void checkNetwork().catch(console.warn));
// The first tick comes only after 2500 ms, so the status is also asked for right away.
setInterval(pollAdminStatus, ADMIN_MS);
void pollAdminStatus();
// Draws at once with the starting values instead of leaving the page empty until the first reply.
draw();
