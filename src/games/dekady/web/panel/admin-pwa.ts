/*
 * Runs the host's remote control: socket messages update a few module variables, and a redraw
 * renders the whole page from them. Button presses send commands and don't change the game state
 * here; the new state comes back as dek_state. The chosen game is the one piece of choice kept
 * locally until it is loaded.
 */
import { html, nothing, render } from 'lit';
import { connect } from '../../../../ui/web/connection.ts';
import { offerTv } from '../../../../ui/web/offer-tv.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { ignoreDoubleTaps, steadyRedraw } from '../../../../ui/web/steady-redraw.ts';
import { createMessageLine, panelButton, panelHead } from '../../../../ui/web/team-panel.ts';
import { TvQrButtons } from '../../../../ui/web/tv-qr-buttons.ts';
import { type DekadyGamesList, isFinished, likelyGame, type PanelState } from '../../common/views.ts';
import { deck, isPulsing, nowBox, statusBar } from './flow.ts';
import { gameChoice, settings } from './setup.ts';
import { teamList, teamTools } from './teams.ts';

const connection = connect();
const { send } = connection;
const redraw = steadyRedraw(draw);
const message = createMessageLine(4000, redraw);
/**
 * Created once and placed into whichever section needs it, so the buttons mounted in it survive
 * when the codes move down the page.
 */
const qrButtons = document.createElement('div');
/**
 * Undefined until the first dek_state; until then the page shows the heading and messages without
 * sections.
 */
let state: PanelState | undefined;
let games: DekadyGamesList['games'] = [];
let chosenGame = '';
const serverClock = createServerClock();

const load = {
  key: 'load',
  label: 'Wczytaj grę (zeruje punkty)',
  press() {
    // Confirmation is needed just between the first question and the end, when loading would wipe
    // points in play. An index of -1 means not started.
    const isMidGame = state !== undefined && state.index >= 0 && !isFinished(state);
    if (!chosenGame || (isMidGame && !confirm('Gra trwa. Wczytać wybraną i wyzerować punkty?'))) return;
    send('dek_load', { gameId: chosenGame });
  },
};

function choose(id: string) {
  chosenGame = id;
  redraw();
}

/** Na pierwszym ekranie stoi to, co teraz potrzebne: wybór gry, potem kody, a w grze drużyny. */
function sections(shown: PanelState) {
  const loaded = shown.total > 0;
  // Stays true after the last pair too, as index then equals total, so the QR codes remain at the
  // bottom.
  const playing = loaded && shown.index >= 0;
  const choice = gameChoice(games, chosenGame, choose);
  const codes = html`<section class="part"><h2>📺 Kody QR na TV</h2>${qrButtons}</section>`;
  return html`
    <section class="stage ${isPulsing(shown) ? 'pulsing' : ''}" aria-label="🎬 Prowadzenie">
      ${statusBar(shown)}${nowBox(shown, serverClock.now())}
      ${loaded ? nothing : choice}${playing ? nothing : codes}${loaded ? teamList(shown, send) : nothing}
      ${deck(shown, send, load)}
    </section>
    <section class="part">
      <h2>🏆 Drużyny i punkty</h2>${loaded ? nothing : teamList(shown, send)}${teamTools(shown, send)}
    </section>
    ${playing ? codes : nothing}
    <section class="part">
      <h2>⚙️ Gra i ustawienia</h2>${loaded ? [choice, panelButton(load.label, load.press)] : nothing}${settings(shown, send)}
    </section>`;
}

function draw() {
  const head = panelHead('📻 Dekady – pilot', connection.connected);
  render(html`${head}${state ? sections(state) : nothing}${message.view()}`, document.body);
}

connection.on('dek_state', (next) => {
  // Synced before the redraw, because the countdown is computed from server time.
  serverClock.sync(next.now);
  // Grę wczytał drugi panel.
  if (next.gameId && next.gameId !== state?.gameId) chosenGame = next.gameId;
  state = next;
  redraw();
});
connection.on('dek_games', (list) => {
  games = list.games;
  // A new list resets the selection to the likely game and redraws through choose.
  choose(likelyGame(list));
});
connection.on('dek_error', message.say);
connection.onConnect(() => send('dek_register', { role: 'admin' }));
connection.onLost(redraw);
// Redraws four times a second while a countdown runs. During music or a pause the deadline is 0
// and nothing on the page needs ticking.
setInterval(() => state?.phase === 'question' && state.deadline && redraw(), 250);
TvQrButtons.mount(qrButtons, connection);
offerTv(connection, 'dekady');
ignoreDoubleTaps();
draw();
