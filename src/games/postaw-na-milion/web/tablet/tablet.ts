/*
 * Runs the player's tablet: the last personal state from the socket lives in me, and draw rebuilds
 * the page from it. Bets pass through draft, which joins quick taps, and then through sentBets;
 * readiness has a tap of its own. Values still pending in these are shown ahead of the server's
 * state. During the suspense of a reveal the table is drawn as if the doors were still closed.
 */
import '../../../../ui/web/tablet/only-in-hub.ts';
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { createSignUp } from '../../../../ui/web/tablet/sign-up.ts';
import { createSuspense } from '../../../../ui/web/tablet/suspense.ts';
import { greetOnWaking, holdTabletScreen } from '../../../../ui/web/tablet/tablet-screen.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import type { PnmPersonalState } from '../../common/views.ts';
import { bundleBars, doorOpensAfter, PODIUM_MS } from '../pieces.ts';
import { createBetDraft, isBetting } from './bet-draft.ts';
import { tableView } from './table-view.ts';

const ERROR_MS = 2600;

const connection = connect(WEBSOCKET_FIRST);
let me: PnmPersonalState | undefined;
const serverClock = createServerClock();
let error = '';
let errorTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * As a function declaration draw is hoisted and can be passed here, but it reads constants
 * declared further down, so it cannot run until the module has passed them.
 */
const sleepNotice = holdTabletScreen(draw);
const suspense = createSuspense(draw);
const round = () => me?.round;
/**
 * The round and the token are read when a payload is built, not now, which is why signUp may be
 * declared later.
 */
const sentBets = createTap(
  connection,
  'pnm_bet',
  (bets: number[]) => ({ bets, round: me?.round, token: signUp.token }),
  { question: round, redraw: draw, late: 'Ostatni zakład nie dotarł na czas.' },
);
const draft = createBetDraft(sentBets);
const readiness = createTap(
  connection,
  'pnm_ready',
  (on: boolean) => ({ on, round: me?.round, token: signUp.token }),
  { question: round, redraw: draw, late: '' },
);
const signUp = createSignUp({
  connection,
  game: 'pnm',
  texts: {
    button: 'Dołącz',
    open: 'Wpisz imię i dołącz do gry.',
    running: 'Gra już trwa — kliknij, a wejdziesz w następnej grze.',
    idle: 'Wpisz imię i kliknij — wejdziesz, gdy ruszą zapisy.',
    placeholder: 'Imię',
    kicked: 'Gra zakończona. Poczekaj na nowe zapisy.',
  },
  redraw: draw,
});

function followShow({ phase, round, question }: PnmPersonalState) {
  const doors = question?.answers.length ?? 0;
  // A reveal lasts until the last door has opened; with 3 answers that is the door with index 2.
  // Phases other than reveal and final have no suspense.
  const lasts = phase === 'reveal' ? doorOpensAfter(doors - 1) : phase === 'final' ? PODIUM_MS : 0;
  suspense.follow(`${phase}:${round}`, lasts);
}

/** Stół sprzed otwarcia zapadni. */
const stillClosed = (player: PnmPersonalState): PnmPersonalState => ({
  ...player,
  phase: 'locked',
  status: player.result ? 'playing' : player.status,
  bundles: player.bundles + (player.result?.lost ?? 0),
  result: null,
  question: player.question && { ...player.question, correct: null },
});

function secondsLeft() {
  return me && isBetting(me) && me.deadline ? Math.max(0, me.deadline - serverClock.now()) / 1000 : undefined;
}

function place(bets: number[]) {
  draft.place(bets);
  // A readiness still pending was given for the earlier layout, so a new bet withdraws it.
  readiness.drop();
  draw();
}

function gameScreen(current: PnmPersonalState) {
  // With 12 bundles kept and 8 lost, stillClosed shows 20, so the bank does not give the result
  // away early.
  const player = suspense.on && current.phase === 'reveal' ? stillClosed(current) : current;
  // Każdy przyjęty zakład zdejmuje gotowość, więc ten w drodze też.
  const ready = readiness.value ?? (player.ready && !draft.bets);
  function toggleReady() {
    // Gotowość może zamknąć zakłady, więc nie wolno jej wyprzedzić ostatnich plików.
    draft.flush();
    readiness.tap(!ready);
    draw();
  }
  // The lost bundles are added back because the doors still show them. stillClosed has cleared
  // result after adding them itself, so they are not counted twice.
  const table = {
    bets: draft.bets ?? player.bets,
    held: player.bundles + (player.result?.lost ?? 0),
    place: isBetting(player) ? place : undefined,
  };
  const watching = suspense.on;
  return tableView({
    me: { ...player, ready },
    table,
    secondsLeft: secondsLeft(),
    watching,
    error,
    toggleReady,
  });
}

function draw() {
  render(
    html`
      <h1 class=${me ? 'seated' : ''}>Postaw <b>na milion</b></h1>
      <p class="banner" ?hidden=${connection.connected}>Łączę z grą…</p>
      <main class="screen entry" ?hidden=${me !== undefined}><div class="cash">${bundleBars(8)}</div>${signUp.view()}</main>
      ${me ? gameScreen(me) : nothing}${sleepNotice()}`,
    document.body,
  );
}

function showError(text: string) {
  error = text;
  draw();
}

/**
 * Pending bets and readiness go too, so they cannot show up at the next table.
 */
function leaveTable() {
  me = undefined;
  draft.drop();
  readiness.drop();
  draw();
}

connection.on('pnm_me', (next) => {
  // Ostatnie stuknięcia należą do pytania, które właśnie mogło się skończyć.
  draft.flush();
  me = next;
  serverClock.sync(next.now);
  followShow(next);
  // Has to come after me is replaced, because both taps learn the current round through a callback
  // that reads it.
  for (const tap of [sentBets, readiness]) tap.follow();
  draw();
});
connection.on('pnm_lobby', leaveTable);
connection.on('pnm_kicked', leaveTable);
connection.on('pnm_error', (text) => {
  if (!me) return;
  // The timer of the draft may still be running, but its flush then finds nothing waiting and
  // sends nothing.
  draft.drop();
  showError(text);
  // A second error within 2600 ms gets its full time, as the first timer would otherwise wipe it
  // early.
  clearTimeout(errorTimer);
  errorTimer = setTimeout(showError, ERROR_MS, '');
});
connection.onLost(draw);
greetOnWaking(connection, () => {
  connection.send('pnm_hello', { token: signUp.token });
  draw();
});
// Redraws just while a countdown is running; the other changes on the page call draw themselves.
setInterval(() => secondsLeft() !== undefined && draw(), 250);
draw();
