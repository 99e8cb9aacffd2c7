/*
 * Runs the tablet page for a partner, a team or a spectator. The server sends the whole view;
 * beside it the page keeps only local things such as typed digits, taps under way, an error text
 * and open forms. Messages and taps change these values and then draw, which picks one main view
 * in a fixed order of priority. The question key ties taps and typed text to the question they
 * were made for.
 */
import '../../../../ui/web/tablet/only-in-hub.ts';
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { enterScreen } from '../../../../ui/web/fresh-screen.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { askHere, dropQuestion } from '../../../../ui/web/tablet/ask-here.ts';
import { createSuspense } from '../../../../ui/web/tablet/suspense.ts';
import { greetOnWaking } from '../../../../ui/web/tablet/tablet-screen.ts';
import { createTeamEntry } from '../../../../ui/web/tablet/team-entry.ts';
import { linkButton, offlineBanner, teamCorner } from '../../../../ui/web/tablet/team-tablet.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import { keepUnsent } from '../../../../ui/web/unsent.ts';
import { partnerOf, type Role } from '../../common/answers.ts';
import { type Bet, GAME_TITLE } from '../../common/game.ts';
import { questionKey, type TabletView } from '../../common/views.ts';
import { ZgIcon } from '../ikony.ts';
import { answerUI } from './answer-input.ts';
import { bigSign, HEART } from './pieces.ts';
import { type Actions, playerView, rolePick, spectator, teamView } from './views.ts';

/** Tyle telewizor odsłania, czy Para jest zgodna. */
const VERDICT_MS = 1000;

const connection = connect({ ...WEBSOCKET_FIRST, reconnectionDelay: 1000, reconnectionDelayMax: 5000 });
let state: TabletView | undefined;
let error = '';
let typed = '';
let lastQ = '';
// The typed text and its question key are kept together. With the text alone, the first view
// received would see a different key and erase the restored digits.
({ typed, lastQ } = keepUnsent('zg_typed', () => ({ typed, lastQ })) ?? { typed, lastQ });
const suspense = createSuspense(draw);

const token = () => memory.read('zg_token');
/**
 * A function and not a value, since the current key changes with each question.
 */
const question = () => lastQ;
/**
 * The key and token are read when the payload is built, so an answer carries the question known to
 * the tablet at that moment.
 */
const sent = createTap(
  connection,
  'zg_answer',
  (value: string | number) => ({ value, key: lastQ, token: token() }),
  { question, redraw: draw },
);
const sentBet = createTap(connection, 'zg_bet', (value: Bet) => ({ value, key: lastQ, token: token() }), {
  question,
  redraw: draw,
  late: 'Ostatni typ nie dotarł na czas.',
});
const joining = createTap(connection, 'zg_join', (role: Role) => ({ role, token: token() }));
const entry = createTeamEntry({
  title: 'Nazwa drużyny',
  hint: 'np. Rodzina Panny Młodej, Rodzina Pana Młodego, Znajomi',
  memoryKey: 'zg_team',
  createJoin: (options) =>
    createTap(connection, 'zg_team_join', ({ name }) => ({ name, token: token() }), options),
  redraw: draw,
});

// The mark is written to memory, so it still holds when the page is later opened without the
// parameter. The word boundary keeps "tablet=12" from matching.
if (/[?&]tablet=1\b/.test(location.search)) memory.write('tramvela_tablet', '1');
/**
 * Two marks lead to the same result: one set through the page address, the other by the
 * confirmation below. The watch-only action removes just the second, so a tablet marked through
 * the address keeps offering the roles.
 */
const isParaDevice = () => memory.read('tramvela_tablet') === '1' || memory.read('zg_para') === '1';

const actions: Actions = {
  join(role) {
    error = '';
    joining.tap(role);
    draw();
  },
  leave: (question) => askHere(question, () => connection.send('zg_leave', { token: token() })),
  openTeamForm() {
    error = '';
    entry.show(true);
  },
  onlyWatch() {
    memory.remove('zg_para');
    draw();
  },
  bet(value) {
    sentBet.tap(value);
    draw();
  },
};

const becomeGameTablet = askHere('Ten tablet jest dla Pana Młodego albo Pani Młodej?', () => {
  memory.write('zg_para', '1');
  draw();
});

function type(text: string) {
  typed = text;
  draw();
}

/**
 * The tap comes first, so the sent value is already there when clearing the digits redraws the
 * page. The number pad then shows that value instead of falling back to 0.
 */
function answer(value: string | number) {
  sent.tap(value);
  type('');
}

function mainView(view: TabletView) {
  const { me, team, question } = view;
  // An open team form comes before everything, even the suspense screen, so that typing a name is
  // not interrupted by a reveal.
  if (entry.open) return entry.view(view.team, true);
  // Holds back the result for a moment so that the tablet does not give it away before the big
  // screen.
  if (suspense.on) return html`${bigSign(HEART)}<h1>Patrz na ekran!</h1>`;
  // The server's bet wins; until it arrives the team's own tap is shown, and null means no bet.
  if (team) return teamView(view, { ...team, bet: team.bet ?? sentBet.value ?? null }, actions);
  if (me && question && view.phase === 'question')
    return answerUI({
      question,
      me,
      partnerAnswered: view.answered[partnerOf(me.role)],
      typed,
      sent: sent.value,
      type,
      answer,
    });
  if (me) return playerView(view, me, actions);
  if (isParaDevice()) return rolePick(view, error, joining.value, actions);
  return html`${spectator(view)}${linkButton('To tablet do gry (Para / drużyna)', becomeGameTablet)}`;
}

function corner({ me, team }: TabletView) {
  if (!me) return team ? teamCorner(team) : nothing;
  return html`<div class="own ${me.role}">${ZgIcon(me.role)}<p class="corner"><b>${me.name}</b><small>${me.roleName}</small></p></div>`;
}

function draw() {
  // Until the first view arrives the loading sign is enough, so a missing connection is not
  // announced yet.
  render(
    html`
      <header class="top"><b class="brand">${GAME_TITLE}</b>${state ? corner(state) : nothing}</header>
      <main class="screen">${state ? mainView(state) : html`<div class="state loading"></div>`}</main>
      ${offlineBanner(connection.connected || !state)}`,
    document.body,
  );
  // This text identifies the screen: who uses the tablet, whether the form is open, the phase and
  // the question. Typed digits are not part of it, so an open confirmation is dropped when the
  // screen changes but not on each key press.
  if (enterScreen(`${state?.me?.role ?? state?.team?.id} ${entry.open} ${state?.phase} ${lastQ}`))
    dropQuestion();
}

connection.on('zg_token', (ticket) => memory.write('zg_token', ticket.token));
connection.on('zg_me', (next) => {
  const key = questionKey(next.question, next.number);
  // Only the reveal is held back; every other phase passes a delay of 0.
  suspense.follow(next.phase, next.phase === 'reveal' ? VERDICT_MS : 0);
  // Must run before the key is replaced below. Digits are dropped when the question changes or
  // when the server has recorded an answer.
  if (key !== lastQ || next.me?.answered) typed = '';
  lastQ = key;
  // The taps read the question key through the getter above, so they follow only after it has been
  // updated.
  for (const tap of [sent, sentBet, joining, entry]) tap.follow();
  state = next;
  // Zakład ma mało czasu, a nazwa poczeka, chyba że ktoś ją właśnie pisze.
  const isPlaying = next.phase !== 'idle' && next.phase !== 'lobby';
  if (isPlaying && next.team && document.activeElement?.id !== 'team-name') entry.show(false);
  draw();
});
connection.on('zg_error', (text) => {
  // While the team form is open, the refusal belongs to it and is shown there. Otherwise the text
  // goes to the role choice and the pending join is given up.
  if (entry.open) return entry.refuse(text);
  error = text;
  joining.drop();
  draw();
});
connection.on('zg_kicked', () => {
  error = 'Prowadzący zwolnił ten tablet.';
});
connection.onLost(draw);
greetOnWaking(connection, () => {
  connection.send('zg_hello', { token: token() });
  draw();
});
// Draws the loading sign right away, before the first message comes.
draw();
