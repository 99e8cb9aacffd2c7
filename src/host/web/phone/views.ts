/*
 * Draws the phone panel as lit templates computed from a Panel state, and passes presses back
 * through Commands without changing that state itself. The top bar, connection banner, tabs and
 * bottom navigation are all drawn in one pass by the frame view. What counts as being on TV comes
 * from markedMode throughout the tabs, so tiles, the panel header and the embedded panels agree
 * with each other. Tabs and game panels are hidden rather than removed, which lets their contents
 * survive a change of tab.
 */
import { html, nothing } from 'lit';
import { classMap } from 'lit/directives/class-map.js';
import { fieldValue } from '../../../ui/web/dom.ts';
import { canGoFullScreen } from '../../../ui/web/full-screen.ts';
import { fullScreenIcon } from '../../../ui/web/full-screen-icon.ts';
import { settles } from '../../../ui/web/settles.ts';
import { markedMode, type Panel, TABS, type Tab } from './panel.ts';
import { type GamePanel, gamePanels, type ScreenTile, screenTiles, TV_NAMES } from './rooms.ts';

/**
 * Everything a press can cause. The views only call these, so a new button needs either an
 * existing command or a new one here.
 */
export interface Commands {
  showTab(tab: Tab): void;
  openAdm(key: string): void;
  tapTile(tile: ScreenTile): void;
  putOnTv(panel: GamePanel): void;
  retry(): void;
  startWifiWalkTest(): void;
  toggleFullScreen(): void;
}

const WALK_HINT = 'Chodź z telefonem po sali i sprawdź zasięg';

/** Kafelek strony startowej otwiera panel w jej oknie: bez paska przeglądarki, a zamknięte kończy program. */
const wayBack =
  document.referrer === `${location.origin}/start.html` && history.length > 1
    ? html`<a class="button quiet" href="/start.html">‹ Start</a>`
    : nothing;

/** Rama panelu. Puste miejsca z `id` wypełniają części, które mają własne dane. */
export const panelView = (panel: Panel, commands: Commands) => html`
  ${topBar(panel, commands)}
  <aside id="admin-https-warn" class="notice" role="status" hidden></aside>
  <main class=${panel.link}>
    ${linkBanner(panel, commands)}
    ${tvTab(panel, commands)}
    <section id="tab-gry" ?hidden=${panel.tab !== 'gry'}></section>
    ${adminTab(panel, commands)}
    ${settingsTab(panel, commands)}
  </main>
  <section id="volumes" aria-label="Głośność"></section>
  ${tabBar(panel, commands)}
  <div id="wifi-walk-overlay" class="veil" role="dialog" aria-modal="true" aria-label="Test sieci na sali" hidden></div>`;

/**
 * The button shows just an icon, so the name serves both as the tooltip and as the label for
 * screen readers.
 */
const screenButton = (name: string, press: () => void, look = '') =>
  html`<button type="button" class="button quiet ${look}" title=${name} aria-label=${name} @click=${press}>${fullScreenIcon}</button>`;

/**
 * At most one of the two screen buttons appears: while uncover is set, the way back to the panel
 * takes the place of the full-screen button. With no known TV mode the pill shows a dash and loses
 * its live look.
 */
const topBar = ({ tvMode, uncover }: Panel, { startWifiWalkTest, toggleFullScreen }: Commands) => html`
  <header>
    ${wayBack}
    <button type="button" class="signal" title=${WALK_HINT} @click=${startWifiWalkTest}>
      <span class="label">Siła sygnału</span>
      <span id="wifi-signal-stars"></span>
      <span>📶 Test</span>
    </button>
    <p class="pill ${tvMode ? 'live' : ''}" title="Co jest teraz na TV">TV: ${tvMode ? TV_NAMES[tvMode] : '—'}</p>
    ${uncover ? screenButton('Wróć do panelu', uncover, 'over-cover') : nothing}
    ${!uncover && canGoFullScreen() ? screenButton('Pełny ekran', toggleFullScreen) : nothing}
  </header>`;

/**
 * Only 'trying' and 'lost' produce a banner, any other link state draws nothing. Trying is a
 * polite status, whereas a lost connection is an alert that screen readers announce at once, and
 * it alone offers a retry.
 */
const linkBanner = ({ link }: Panel, { retry }: Commands) => {
  if (link === 'trying') return html`<p class="banner retry trying" role="status">Łączę z serwerem…</p>`;
  if (link !== 'lost') return nothing;
  return html`
    <div class="banner retry" role="alert">
      <p>Brak połączenia z serwerem.</p>
      <button type="button" class="button" @click=${retry}>Ponów</button>
    </div>`;
};

/**
 * Shared by the TV tab and the panel picker. Without a hint the title attribute is left out
 * altogether. The settles directive sits on the button itself and learns whether the tile is on
 * and whether a second tap would do something of its own; the picker never passes that last flag.
 */
const tile = (
  icon: string,
  label: string,
  on: boolean,
  tap: () => void,
  hint = '',
  hasSecondTap = false,
) => html`
  <button
    type="button" class="button tile" aria-pressed=${on} title=${hint || nothing} ${settles(on, hasSecondTap)} @click=${tap}
  >
    <span aria-hidden="true">${icon}</span>${label}
  </button>`;

/**
 * The last tile argument is true only for shows and tiles with tapAgain. While panel.tapped is
 * undefined the comparison falls back to the tile's own mode and passes for all of those; once
 * tapped is, say, 'camera', it passes for the camera tile alone. The highlight is decided
 * separately, by markedMode.
 */
const tvTab = (panel: Panel, { tapTile }: Commands) => html`
  <section id="tab-tv" ?hidden=${panel.tab !== 'tv'}>
    <h1>Co jest na TV</h1>
    <p class="muted small">Dotknij kafelek — TV od razu przełącza się na ten tryb. Aktywny ma złotą ramkę.</p>
    ${panel.paired ? nothing : unpaired}
    <div class="tiles">
      ${screenTiles.map((entry) =>
        tile(
          entry.icon,
          entry.label,
          markedMode(panel) === entry.mode,
          () => tapTile(entry),
          entry.hint,
          // Kto sam dotknął innego, widział, co robi, i może od razu wrócić.
          Boolean(entry.isShow || entry.tapAgain) && (panel.tapped ?? entry.mode) === entry.mode,
        ),
      )}
    </div>
  </section>`;

/**
 * Appears above the tiles and does not disable them. A tap still goes out as a command, and the
 * switching code is what refuses it and shows the pairing.
 */
const unpaired = html`
  <div class="unpaired">
    <b>🔒 Telefon niesparowany</b>
    <small>Zeskanuj nim kod „Panel na telefonie” z ekranu startowego komputera.</small>
  </div>`;

/**
 * With no panel open the picker is visible; with one open its header replaces the picker. An open
 * panel that has an address but is not yet in framed shows the waiting text, because its iframe is
 * still hidden. Every game panel is rendered on each pass whatever is open, so the sections with
 * panel ids exist before anyone opens them.
 */
const adminTab = (panel: Panel, commands: Commands) => html`
  <section id="tab-admin" class=${panel.open ? 'open' : ''} ?hidden=${panel.tab !== 'admin'}>
    <div class="picker" ?hidden=${panel.open !== undefined}>
      <h1>Panel rozgrywki</h1>
      <p class="muted small">Wybierz, co prowadzisz. W każdym panelu jest przycisk DAJ NA TV.</p>
      <div class="tiles">
        ${gamePanels.map(({ key, icon, name, tv }) =>
          tile(icon, name, markedMode(panel) === tv, () => commands.openAdm(key)),
        )}
      </div>
    </div>
    ${panel.open ? panelHead(panel, panel.open, commands) : nothing}
    ${
      panel.open?.address && !panel.framed.has(panel.open.key)
        ? html`<p class="state loading">Panel otworzy się, gdy telefon połączy się z komputerem.</p>`
        : nothing
    }
    ${gamePanels.map((entry) => gamePanel(entry, panel))}
  </section>`;

/**
 * Moves between panels without going back to the picker. The options bind the selected property
 * and not the attribute, since the attribute only sets the default and would not move a list the
 * user has already changed.
 */
function panelHead(panel: Panel, open: GamePanel, { openAdm, putOnTv }: Commands) {
  // The button stays clickable when the panel is already on TV. The switching code compares the
  // same markedMode with the panel's tv and then does nothing.
  const onTv = markedMode(panel) === open.tv;
  return html`
    <div class="panel-head">
      <button type="button" class="button" title="Wszystkie panele" aria-label="☰ Wszystkie" @click=${() => openAdm('')}>☰</button>
      <select aria-label="Panel" @change=${(event: Event) => openAdm(fieldValue(event))}>
        ${gamePanels.map(
          ({ key, icon, name }) =>
            html`<option value=${key} .selected=${key === open.key}>${icon} ${name}</option>`,
        )}
      </select>
      ${
        open.address
          ? html`<a class="button quiet" href=${open.address} target="_blank" title="Otwórz w osobnej karcie" aria-label="Otwórz w osobnej karcie">↗</a>`
          : nothing
      }
      <button type="button" class="button ${onTv ? 'on-tv' : 'main'}" @click=${() => putOnTv(open)}>${
        onTv ? '✓ JEST NA TV' : '📺 DAJ NA TV'
      }</button>
    </div>`;
}

/**
 * A panel with an address lives in an iframe, the others get a section with an id to be filled.
 * The iframe has no src until its key enters framed, so nothing loads before that. Afterwards the
 * src stays while the key is in framed, and switching to another panel only hides the iframe, so
 * the loaded page is not started again.
 */
function gamePanel({ key, name, tv, address, allow }: GamePanel, panel: Panel) {
  const { open, framed, link } = panel;
  // Follows the TV and not the open panel, so a panel can be open on the phone and still carry the
  // off-tv class.
  const offTv = markedMode(panel) !== tv;
  return address
    ? html`
      <iframe
        class=${classMap({ 'off-tv': offTv, 'no-link': link !== 'online' })} title="Admin ${name}" allow=${allow ?? ''} src=${framed.has(key) ? address : nothing} ?hidden=${open?.key !== key || !framed.has(key)}
      ></iframe>`
    : html`<section id="panel-${key}" class=${classMap({ card: true, 'off-tv': offTv })} ?hidden=${open?.key !== key}></section>`;
}

/**
 * The hidden attribute on dmx-holder is plain markup without a binding, so lit leaves it alone on
 * later renders. Code that reveals the card keeps it revealed. Binding it here would hand that
 * decision back to this template.
 */
const settingsTab = ({ tab }: Panel, { startWifiWalkTest }: Commands) => html`
  <section id="tab-ust" ?hidden=${tab !== 'ust'}>
    <h1>Ustawienia</h1>
    <section id="guest-wifi" class="card"></section>
    <section id="guest-tablets" class="card"></section>
    <section class="card">
      <h2>Wielkość czcionki</h2>
      <p class="muted small">Dotyczy tego panelu i paneli gier w zakładce Admin.</p>
      <div id="pwa-font-slot"></div>
    </section>
    <section class="card">
      <h2>Sieć na sali</h2>
      <p class="muted small">Gwiazdki na górnym pasku pokazują zasięg do komputera z quizem. „Test” — chodzisz z telefonem i sprawdzasz, gdzie jest słabo.</p>
      <button type="button" class="button" @click=${startWifiWalkTest}>📶 Test sieci na sali</button>
    </section>
    <section class="card">
      <h2>Gesty</h2>
      <p class="muted small">Swipe jednym palcem w prawo — Sampler na wierzchu (drugi swipe zamyka). Przesunięcie trzema palcami w bok — kamera na TV i z powrotem do gry, bez pytań.</p>
    </section>
    <section class="card">
      <h2>Poradniki</h2>
      <a class="button" href="/poradniki/sampler-zabawy-muzyczne.html" target="_blank">📖 Sampler i zabawy muzyczne</a>
    </section>
    <div id="dmx-holder" hidden></div>
  </section>`;

/**
 * The aria-current attribute is present only on the chosen tab and dropped from the others, which
 * is how screen readers learn the current one.
 */
const tabBar = ({ tab }: Panel, { showTab }: Commands) => html`
  <nav class="tabs" aria-label="Zakładki">
    ${TABS.map(
      ({ key, icon, label }) => html`
        <button type="button" aria-current=${key === tab ? 'page' : nothing} @click=${() => showTab(key)}>
          <span aria-hidden="true">${icon}</span>${label}
        </button>`,
    )}
  </nav>`;
