/*
 * Runs the host's control page: one panel object gathers the latest server messages together with
 * the host's own input, and draw renders the whole page from it into the document body. Incoming
 * events pass through update, which merges a partial change and asks for a redraw, while presses
 * in the tabs go out through panel.send. The chosen tab and the connection status live outside
 * that object, so a change in either needs its own call to redraw.
 */
import '../../../../ui/web/host-frame.ts';
import { html, render } from 'lit';
import { connect } from '../../../../ui/web/connection.ts';
import { createKeepAwake } from '../../../../ui/web/keep-awake.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { offerTv } from '../../../../ui/web/offer-tv.ts';
import { ignoreDoubleTaps, steadyRedraw } from '../../../../ui/web/steady-redraw.ts';
import { TvQrButtons } from '../../../../ui/web/tv-qr-buttons.ts';
import { coupleTab } from './couple-tab.ts';
import { gameTab } from './game-tab.ts';
import { fold, type Panel, type Tab } from './panel.ts';
import { backgroundSection, cameraSection } from './studio-sections.ts';

const STORED_TAB = 'mil_admin_game';

const connection = connect();
const redraw = steadyRedraw(draw);
const qrButtons = document.createElement('div');
/**
 * Any stored value other than 'ono', or none at all, falls back to the 'mil' tab.
 */
let tab: Tab = memory.read(STORED_TAB) === 'ono' ? 'ono' : 'mil';

const panel: Panel = {
  files: [],
  chosenFile: '',
  playerName: '',
  setError: '',
  gameError: '',
  coupleError: '',
  send(event, ...payload) {
    // Errors are cleared before the command goes out, so a refusal of this very command is set
    // afterwards and stays visible.
    update({ setError: '', gameError: '', coupleError: '' });
    return connection.send(event, ...payload);
  },
  redraw,
};

function update(change: Partial<Panel>) {
  Object.assign(panel, change);
  redraw();
}

function setGame(chosen: Tab) {
  tab = chosen;
  memory.write(STORED_TAB, chosen);
  redraw();
}

const tabButton = (own: Tab, label: string) =>
  html`<button type="button" class="button" aria-pressed=${tab === own} @click=${() => setGame(own)}>${label}</button>`;

function draw() {
  render(
    html`
      <p class="banner" ?hidden=${connection.connected}>Brak połączenia z grą — łączę…</p>
      <header class="facts own-window"><h1>💰 Milionerzy – Pilot</h1><a href="/admin-pwa.html">← Admin PWA</a></header>
      <nav class="tabs">${tabButton('mil', '💰 Milionerzy')}${tabButton('ono', '💍 ON / ONA')}</nav>
      ${tab === 'mil' ? gameTab(panel) : coupleTab(panel)}
      ${fold('📺 Kody QR na TV', qrButtons)}
      ${cameraSection(panel)}
      ${backgroundSection(panel)}`,
    document.body,
  );
}

connection.on('milionerzy_state', (solo) => {
  // Zestaw wczytał drugi panel: złoto nie może zacząć gry innym, niż stoi na liście.
  const isNewSet = solo.setFile && solo.setFile !== panel.solo?.setFile;
  // With 'a' known and 'b' arriving, the list jumps to 'b'. When 'b' arrives again, the host's
  // unloaded pick of 'c' is left alone.
  update(isNewSet ? { solo, chosenFile: solo.setFile } : { solo });
});
connection.on('milionerzy_files_list', (files) =>
  update({ files, chosenFile: files.includes(panel.chosenFile) ? panel.chosenFile : '' }),
);
connection.on('milionerzy_load_error', (setError) => update({ setError }));
connection.on('milionerzy_qr_player', ({ qrCode = '', url }) =>
  update({ code: { qr: qrCode, joinUrl: url } }),
);
// A state without a QR keeps the code already held, which may have come from the player QR event.
connection.on('milm_state', (multi) => update({ multi, code: multi.qr ? multi : panel.code }));
connection.on('tv_shows', (mode) => update({ onTv: mode === 'milionerzy' }));
connection.on('milm_error', (gameError) => update({ gameError }));
connection.on('ono_state', (couple) => {
  if (couple.active) setGame('ono');
  update({ couple });
});
connection.on('ono_error', (coupleError) => update({ coupleError }));
// The closing redraw is needed because the banner reads connection.connected, which update does
// not track.
connection.onConnect(() => {
  connection.send('milionerzy_request_qr_player');
  connection.send('register_milionerzy', { role: 'admin' });
  connection.send('milionerzy_set_mode');
  connection.send('milionerzy_get_files');
  connection.send('milm_get');
  connection.send('ono_get');
  redraw();
});
connection.onLost(redraw);

TvQrButtons.mount(qrButtons, connection);
offerTv(connection, 'milionerzy');
addEventListener('click', createKeepAwake().on, { once: true });
ignoreDoubleTaps();
// The first draw does not wait for the server, so the tabs must cope with solo, multi and couple
// still undefined.
redraw();
