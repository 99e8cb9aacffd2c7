/*
 * Draws the admin panel into the page body with lit and keeps it in step with the state arriving
 * over one connection. Handlers write the module variables below and ask for a redraw; draw packs
 * those variables with the actions into a Panel, and the section functions render it and send
 * events back through it. Nothing pressed here changes the phase directly: that waits for the next
 * pnm_state. The last lines mount the helpers and paint the page once, before there is a state to
 * show.
 */
import { html, nothing, render } from 'lit';
import { connect } from '../../../../ui/web/connection.ts';
import { inPhonePanel } from '../../../../ui/web/host-frame.ts';
import { offerTv } from '../../../../ui/web/offer-tv.ts';
import { ignoreDoubleTaps, steadyRedraw } from '../../../../ui/web/steady-redraw.ts';
import { TvQrButtons } from '../../../../ui/web/tv-qr-buttons.ts';
import { isUnderWay, type PnmPhase } from '../../common/game.ts';
import type { PnmFileEntry } from '../../common/set.ts';
import type { PnmAdminState } from '../../common/views.ts';
import { endButtons, flowButtons } from './flow.ts';
import type { Panel } from './panel.ts';
import { categorySection, questionSection, renderHost } from './round.ts';
import { playersSection, settings } from './setup.ts';

const MESSAGE_MS = 4000;
const PHASES: Record<PnmPhase, string> = {
  idle: 'wyłączona',
  lobby: 'zapisy',
  category: 'kategorie',
  question: 'pytanie',
  locked: 'zakłady zamknięte',
  reveal: 'zapadnie otwarte',
  final: 'wyniki',
};

const connection = connect();
/**
 * Hoisting lets draw be passed here, but it reads variables declared below, so a call before those
 * lines have run would throw.
 */
const redraw = steadyRedraw(draw);
const qrButtons = document.createElement('div');
let state: PnmAdminState | undefined;
let files: readonly PnmFileEntry[] = [];
let chosenFile = '';
let hostLocal: number[] | undefined;
let message = { text: '', look: '' };
let messageTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Cancelling the previous timer keeps an old timeout from wiping a newer message. The third
 * setTimeout argument becomes the text, so after 4000 ms this runs as say('') and, the text being
 * empty, arms no further timer.
 */
function say(text: string, look = '') {
  message = { text, look };
  clearTimeout(messageTimer);
  if (text) messageTimer = setTimeout(say, MESSAGE_MS, '');
  redraw();
}

const actions: Pick<Panel, 'send' | 'placeForHost' | 'chooseFile' | 'complain'> = {
  send(event, ...payload) {
    // A fresh action clears the last message, so an old error does not stand beside its result.
    say('');
    return connection.send(event, ...payload);
  },
  placeForHost(bets) {
    // The layout is kept locally only if send reports success; otherwise the previous one stays on
    // screen.
    if (connection.send('pnm_host_bet', { bets })) hostLocal = bets;
    // Od razu: następne stuknięcie ma liczyć już od nowego rozkładu.
    draw();
  },
  chooseFile(file) {
    chosenFile = file;
    redraw();
  },
  complain: (text) => say(text, 'alarm'),
};

const statusBar = () => html`
  <p class="muted small">
    Faza: <b>${state ? PHASES[state.phase] : '—'}</b> · Pytanie: <b>${state?.round ? `${state.round} z ${state.rounds}` : '—'}</b>
    · Gracze: <b>${state?.players.length ?? 0}</b>
  </p>`;

/** Na pierwszym ekranie stoi to, co teraz potrzebne: przed grą ustawienia i kody, w grze pytanie. */
function sections(panel: Panel) {
  const { phase } = panel.state;
  // One DOM node serves two slots, and it can stand in only one place: inside the stage in the
  // lobby, below it in the other phases.
  const codes = html`<h2>📺 Kody QR na TV</h2>${qrButtons}`;
  const inGame = isUnderWay(phase);
  return html`
    <section class="stage" aria-label="🎬 Prowadzenie">
      ${statusBar()}
      ${phase === 'idle' ? settings(panel) : nothing}
      ${phase === 'lobby' ? codes : nothing}
      ${categorySection(panel)}${questionSection(panel)}${renderHost(panel)}
      ${phase === 'lobby' || phase === 'final' ? playersSection(panel) : nothing}
      ${flowButtons(panel)}
    </section>
    ${inGame ? playersSection(panel) : nothing}
    ${endButtons(panel)}
    ${phase === 'lobby' ? nothing : codes}
    ${phase === 'idle' ? nothing : settings(panel)}`;
}

/**
 * The status bar copes with a missing state while sections needs one, so it stands in alone until
 * the first pnm_state.
 */
function draw() {
  render(
    html`
      <p class="banner" ?hidden=${connection.connected}>Brak połączenia z grą — łączę…</p>
      <header class="facts" ?hidden=${inPhonePanel}><h1>💸 Postaw na milion – pilot</h1><a href="/admin-pwa.html">← Admin PWA</a></header>
      ${state ? sections({ ...actions, state, files, chosenFile, hostLocal }) : statusBar()}
      <p class="line ${message.look}" role="status" ?hidden=${!message.text}>${message.text}</p>`,
    document.body,
  );
}

connection.on('pnm_state', (next) => {
  if (!next) return;
  // Layouts are compared as joined text. If two taps made 1,0 and then 2,0, a state still carrying
  // 1,0 differs from the local 2,0, so the newer layout stays until the server shows it too.
  const hostBets = next.players.find(({ host }) => host)?.bets;
  // Serwer ma już ten rozkład, a następny może przyjść z drugiego panelu.
  const isKnown = hostBets?.join() === hostLocal?.join();
  // A new phase or question also drops the local layout, since it belonged to the previous table.
  if (isKnown || next.phase !== state?.phase || next.question?.text !== state.question?.text)
    hostLocal = undefined;
  // Zestaw wczytał drugi panel: złoto nie może proponować poprzedniego.
  if (next.setFile !== state?.setFile) chosenFile = next.setFile;
  // Assigned last, because the comparisons above need the previous state.
  state = next;
  redraw();
});
connection.on('pnm_files_list', (list) => {
  files = list.files;
  actions.chooseFile(list.current);
});
connection.on('pnm_info', (text) => say(text, 'ok'));
// Dropping the local layout returns the controls to the server's bets. The fallback word matters
// because an empty message hides its line.
connection.on('pnm_error', (text) => {
  hostLocal = undefined;
  actions.complain(text || 'Błąd');
});
connection.onConnect(() => connection.send('pnm_register', { role: 'admin' }));
connection.onLost(() => {
  // Nie wiadomo, czy ostatni rozkład doszedł; po powrocie liczy się ten z serwera.
  hostLocal = undefined;
  redraw();
});

TvQrButtons.mount(qrButtons, connection);
offerTv(connection, 'pnm');
ignoreDoubleTaps();
draw();
