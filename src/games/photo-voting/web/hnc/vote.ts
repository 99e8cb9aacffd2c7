/*
 * Runs the tournament's separate voting page, where a tap marks a side and a button sends it.
 * `chosen` holds the marked side; the vote counts as sent once this page has given it or the
 * server has confirmed one. A new match key clears the mark and the confirmation, so the next pair
 * starts fresh.
 */
import { html, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import { type HncSide, type HncState, hncMatchKey, shownMatch } from '../../common/hnc.ts';
import { championNotice, duelButtons, matchHeading, notice } from './phone-views.ts';

const connection = connect(WEBSOCKET_FIRST);
let state: HncState | undefined;
let chosen: HncSide | undefined;
/** Serwer przypomina głos stronie wczytanej od nowa. */
let known = false;
let lost = false;
const matchKey = () => state && hncMatchKey(state);
const vote = createTap(connection, 'hnc_vote', (side: HncSide) => ({ side, about: matchKey() }), {
  question: matchKey,
  redraw: draw,
  late: 'Ostatni głos nie dotarł na czas.',
});

const voted = () => known || vote.given !== undefined;

function choose(side: HncSide) {
  // The mark can move between A and B until the vote goes out or the result is shown.
  if (voted() || state?.phase === 'match_result') return;
  chosen = side;
  draw();
}

function sendVote() {
  if (!chosen || voted()) return;
  vote.tap(chosen);
  draw();
}

function between(now: HncState | undefined) {
  if (now?.phase === 'champion') return championNotice(now);
  if (now?.phase === 'round_complete')
    return notice(`✅ KONIEC ${now.completedRoundName ?? 'RUNDY'}`, `Następna: ${now.matchName}`);
  return notice(now?.phase === 'ready' ? 'Gotowy do startu…' : '⏳', 'Oczekiwanie…');
}

function view() {
  const match = state && shownMatch(state);
  if (!state || !match) {
    return html`<h1 class="duel-question">${state?.questionText}</h1><p class="kicker">HOT OR NOT</p>${between(state)}`;
  }
  return html`
    ${matchHeading(state)} ${duelButtons(state, match, { chosen, sent: voted(), tap: choose })}
    <button class="button main" ?hidden=${!chosen || voted() || state.phase === 'match_result'} @click=${sendVote}>ZAGŁOSUJ</button>`;
}

function draw() {
  render(
    html`<main class="screen">${view()}</main><p class="banner retry" ?hidden=${!lost}>Brak połączenia z serwerem.</p>`,
    document.body,
  );
}

connection.on('hnc_state', (next) => {
  // Compares with the old state, so it has to come before `state` is replaced. Ticks within one
  // match keep the key and with it the marked side.
  if (!state || hncMatchKey(next) !== hncMatchKey(state)) {
    chosen = undefined;
    known = false;
  }
  // Reset turnieju czyści też listę głosujących.
  if (next.phase === 'setup' && state?.phase !== 'setup') connection.send('hnc_join_phone');
  // From here on `matchKey` answers for the new state, which is why `follow` and `draw` come
  // after.
  state = next;
  vote.follow();
  draw();
});
connection.on('hnc_vote_ok', ({ side }) => {
  // A freshly loaded page has no mark of its own, so the side is taken from the message.
  chosen = side;
  known = true;
  draw();
});
connection.onConnect(() => {
  lost = false;
  connection.send('hnc_join_phone');
});
connection.onLost(() => {
  lost = true;
  draw();
});
// The first draw does not wait for the server: with no state yet, the waiting notice appears.
draw();
