/*
 * Runs the page on a team's tablet. Messages update `state`, and `draw` renders the body from it
 * together with three helpers that hold local state: the pending tap, the name entry and the seat
 * question. `mainView` decides which of them, or which game view, fills the screen. The stored
 * token goes out with the greeting, with joining and with each answer.
 */
import '../../../../ui/web/tablet/only-in-hub.ts';
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { enterScreen } from '../../../../ui/web/fresh-screen.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { createSeatQuestion } from '../../../../ui/web/seat-question.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { greetOnWaking } from '../../../../ui/web/tablet/tablet-screen.ts';
import { createTeamEntry } from '../../../../ui/web/tablet/team-entry.ts';
import { offlineBanner, teamCorner } from '../../../../ui/web/tablet/team-tablet.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import type { DekadyMePayload } from '../../common/views.ts';
import { questionView, revealView, waitingView } from './views.ts';

const connection = connect({ ...WEBSOCKET_FIRST, reconnectionDelay: 1000, reconnectionDelayMax: 5000 });
let state: DekadyMePayload | undefined;
const serverClock = createServerClock();

/**
 * Read from memory at each use, so a message carries the token most recently saved by the
 * `dek_token` handler.
 */
const token = () => memory.read('dek_token');
/**
 * The round is sent with the label and also identifies the question, so a tap is tied to the round
 * it was made in.
 */
const tapped = createTap(
  connection,
  'dek_answer',
  (label: string) => ({ label, round: state?.round, token: token() }),
  { question: () => state?.round, redraw: draw },
);
const entry = createTeamEntry({
  title: 'Jak nazywa się Wasza drużyna?',
  hint: 'Ta nazwa pojawi się na ekranie przy Waszych punktach.',
  placeholder: 'np. Stolik 5',
  memoryKey: 'dek_name',
  namesGuest: true,
  createJoin: (options) =>
    createTap(connection, 'dek_join', (team) => ({ ...team, token: token() }), options),
  redraw: draw,
});
const seat = createSeatQuestion({ connection, isTeam: true, claim: entry.claim, redraw: draw });

function tap(label: string) {
  tapped.tap(label);
  draw();
}

/**
 * The seat question comes before everything else, then the name entry, which also shows whenever
 * the state has no team for this tablet. The game phases are reached only after both.
 */
function mainView(view: DekadyMePayload) {
  if (seat.stands) return seat.view();
  if (!view.me || entry.open) return entry.view(view.me, view.me !== null);
  if (view.phase === 'idle') return waitingView(view, () => entry.show(true));
  if (view.phase === 'reveal') return revealView(view);
  // The answer held by the server takes precedence; until it arrives, the local tap is shown so
  // that the choice is visible at once.
  return questionView(view, view.me.answer ?? tapped.value, serverClock.now(), tap);
}

function draw() {
  // Before the first state the page shows the loading view, and the second half of the banner
  // condition keeps the offline notice away during that time.
  render(
    html`
      <header class="top"><b class="brand">DEKADY</b>${state?.me ? teamCorner(state.me) : nothing}</header>
      <main class="screen">${state ? mainView(state) : html`<div class="state loading"></div>`}</main>
      ${offlineBanner(connection.connected || !state)}`,
    document.body,
  );
  // The key changes with the phase or the round, so redraws by the countdown timer keep the same
  // key and do not count as entering a new screen.
  enterScreen(state?.me && !entry.open ? `${state.phase} ${state.round}` : 'nazwa');
}

connection.on('dek_token', (ticket) => memory.write('dek_token', ticket.token));
connection.on('dek_me', (next) => {
  serverClock.sync(next.now);
  state = next;
  // Both helpers follow after `state` is replaced, since `tapped` reads the round from it, and
  // before drawing, so the view does not use their old values.
  tapped.follow();
  entry.follow();
  draw();
});
connection.on('dek_error', entry.refuse);
connection.onLost(draw);
greetOnWaking(connection, () => {
  connection.send('dek_hello', { token: token() });
  draw();
});
setInterval(() => state?.phase === 'question' && state.deadline && draw(), 250);
// Draws the loading view without waiting for the connection.
draw();
