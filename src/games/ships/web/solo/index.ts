/*
 * Shows the start page of the solo game: QR codes for the phone, the facts of the saved board and
 * links to the screen, the admin and the editor. Updates pass through `change`, which merges
 * fields into `page` and renders the whole view again. The codes, the board facts and the tunnel
 * messages arrive independently, so each writes only its own fields. A started tunnel is announced
 * over the connection, and that loads the codes again.
 */
import { html, nothing, render } from 'lit';
import type { LinkQr } from '../../../../core/common/joining.ts';
import { counted, countedShips } from '../../../../core/common/polish.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { getJson } from '../../../../ui/web/requests.ts';
import { CONFIG_ADDRESS, readSoloConfig, totalMasts } from '../../common/solo.ts';

/**
 * Holds only two modes; another one, such as `per_hit`, gets the fallback label in `showBoard`.
 */
const MODE_LABELS: Readonly<Record<string, string>> = { buciki: '🥾 Buciki', per_ship: '⚓ każdy statek' };

const connection = connect();
const page: { local?: LinkQr; tunnel?: LinkQr; tunnelStatus: string; board: string; trouble: boolean } = {
  tunnelStatus: '',
  board: 'Ładowanie konfiguracji planszy…',
  trouble: false,
};

/**
 * `view` is a constant defined further down, so the first call has to wait until the end of the
 * module. An empty object simply draws the page.
 */
function change(fields: Partial<typeof page>) {
  Object.assign(page, fields);
  render(view(), document.body);
}

/**
 * The local code is shown before the tunnel code is requested, so a slow or failed tunnel does not
 * hold it back. Without a tunnel the field is cleared and the start button returns. A failure at
 * any step keeps what is already on the page and is only logged.
 */
async function loadCodes() {
  const code = (mode: string) => getJson<LinkQr>(`/api/statki-solo/phone-qr?mode=${mode}`);
  try {
    const { pinggyAvailable } = await getJson<{ pinggyAvailable: boolean }>(
      '/api/statki-solo/connection-info',
    );
    change({ local: await code('local') });
    change(pinggyAvailable ? { tunnel: await code('pinggy'), tunnelStatus: '' } : { tunnel: undefined });
  } catch (error) {
    console.error('Kody QR:', error);
  }
}

function showBoard(stored: unknown) {
  const { boardSize, ships, rewardMode, soundtrack } = readSoloConfig(stored);
  if (ships.length === 0) {
    change({ board: '⚠️ Brak konfiguracji — otwórz Edytor planszy i zapisz przed grą.', trouble: true });
    return;
  }
  // The number of prizes depends on the mode: two ships with five masts in total give 5 prizes for
  // `per_hit` and 2 in the other modes.
  const facts = [
    `Plansza ${boardSize}×${boardSize}`,
    countedShips(ships.length),
    counted(rewardMode === 'per_hit' ? totalMasts(ships) : ships.length, 'nagroda', 'nagrody', 'nagród'),
    `Tryb: ${MODE_LABELS[rewardMode] ?? '🎯 każdy maszt'}`,
    soundtrack && '🎵 soundtrack',
  ];
  // A missing soundtrack is filtered out before joining, so no separator is left hanging at the
  // end.
  change({ board: facts.filter(Boolean).join(' · ') });
}

/**
 * The result of `send` decides only the first message; the later outcome comes as `tunnel_started`
 * or `tunnel_error`.
 */
function startTunnel() {
  change({ tunnelStatus: connection.send('admin_start_tunnel') ? 'Uruchamianie tunelu…' : 'Błąd tunelu' });
}

/**
 * A page that is its own parent stands alone and can navigate. Inside a frame it asks the
 * embedding page to minimise it, and the message is delivered only to the same origin.
 */
function goBack() {
  if (parent === window) location.href = '/start.html';
  else parent.postMessage({ type: 'tramvea-embed-minimize' }, location.origin);
}

/**
 * Leaves the place empty until a code with an image has arrived.
 */
const qr = (code: LinkQr | undefined) =>
  code?.qrCode ? html`<img src=${code.qrCode} alt="Kod QR"><p class="small muted">${code.url}</p>` : nothing;

const tunnelStart = () => html`
  <button class="button" @click=${startTunnel}>🌐 Sterowanie LTE</button>
  <p role="status">${page.tunnelStatus}</p>`;

const view = () => html`
  <h1>⚓ Statki Solo</h1>
  <p class="muted">Zeskanuj QR – Admin na telefonie. Screen otwórz na TV/projektorze.</p>
  <div class="ways">
    <section class="card">
      <h2>1. Admin – Sieć lokalna (Wi‑Fi)</h2>
      <p>Telefon i komputer w tej samej sieci.</p>
      ${qr(page.local)}
    </section>
    <b>LUB</b>
    <section class="card">
      <h2>2. Admin – LTE (sieć komórkowa)</h2>
      <p>Telefon łączy się przez LTE/4G. Tunel uruchamia przycisk „🌐 Sterowanie LTE”.</p>
      <p class="small muted">⏱️ Tunel ok. 60 min.</p>
      ${page.tunnel ? qr(page.tunnel) : tunnelStart()}
    </section>
  </div>
  <p class="board-facts ${page.trouble ? 'alarm' : ''}">${page.board}</p>
  <nav>
    <a class="button main" href="/statki-solo/screen.html" target="_blank">📺 Otwórz Screen (TV)</a>
    <a class="button" href="/statki-solo/admin.html" target="_blank">🎯 Admin na komputerze</a>
    <a class="button" href="/statki-solo/editor.html">✏️ Edytor planszy</a>
    <button class="button quiet" @click=${goBack}>← Wróć</button>
  </nav>
  <button class="button quiet back" @click=${goBack}>← Cofnij</button>`;

connection.on('tunnel_started', loadCodes);
connection.on('tunnel_error', (error) => change({ tunnelStatus: error?.message || 'Błąd tunelu' }));
change({});
void loadCodes();
// The failure handler is the second argument of `then`, so it answers only for the request and not
// for an error thrown in `showBoard`.
getJson(CONFIG_ADDRESS).then(showBoard, () =>
  change({ board: 'Błąd ładowania konfiguracji.', trouble: true }),
);
