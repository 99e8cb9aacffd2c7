import '../../../../ui/web/tablet/only-in-hub.ts';
import { html, nothing, render } from 'lit';
import type { TeamEntry } from '../../../../core/common/teams.ts';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { enterScreen } from '../../../../ui/web/fresh-screen.ts';
import { GUEST_NAME, memory } from '../../../../ui/web/memory.ts';
import { createSeatQuestion } from '../../../../ui/web/seat-question.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { greetOnWaking } from '../../../../ui/web/tablet/tablet-screen.ts';
import { offlineBanner, teamCorner, teamForm, teamNameField } from '../../../../ui/web/tablet/team-tablet.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import type { DekadyMePayload } from '../../common/views.ts';
import { questionView, revealView, waitingView } from './views.ts';

const connection = connect({ ...WEBSOCKET_FIRST, reconnectionDelay: 1000, reconnectionDelayMax: 5000 });
let state: DekadyMePayload | undefined;
const serverClock = createServerClock();
/** Po wysłaniu formularz jeszcze stoi, żeby odmowa miała się gdzie pokazać. */
let renaming: 'no' | 'typing' | 'sent' = 'no';
let error = '';

const token = () => memory.read('dek_token');
const tapped = createTap(
  connection,
  'dek_answer',
  (label: string) => ({ label, round: state?.round, token: token() }),
  { question: () => state?.round, redraw: draw },
);
/** Pierwszy zapis drużyny; zmiana nazwy, która przepadła, zostaje w formularzu. */
const joining = createTap(connection, 'dek_join', (team: TeamEntry) => ({ ...team, token: token() }));
const seat = createSeatQuestion({
  connection,
  isTeam: true,
  claim: (name) => joining.tap({ name, isBack: true }),
  redraw: draw,
});

function setRenaming(next: typeof renaming) {
  renaming = next;
  error = '';
  draw();
  if (next === 'typing') teamNameField()?.focus();
}

function join(name: string) {
  error = name ? '' : 'Wpisz nazwę drużyny';
  if (name) {
    for (const key of ['dek_name', GUEST_NAME]) memory.write(key, name);
    if (!state?.me) joining.tap({ name });
    else if (connection.send('dek_join', { name, token: token() })) renaming = 'sent';
  }
  draw();
}

function tap(label: string) {
  tapped.tap(label);
  draw();
}

const joinForm = ({ me }: DekadyMePayload) =>
  teamForm({
    title: me ? 'Zmień nazwę drużyny' : 'Jak nazywa się Wasza drużyna?',
    hint: 'Ta nazwa pojawi się na ekranie przy Waszych punktach.',
    placeholder: 'np. Stolik 5',
    name: me?.name ?? (memory.read('dek_name') || memory.read(GUEST_NAME)),
    button: joining.value ? 'Zapisuję…' : me ? 'Zapisz' : 'Gramy!',
    error,
    send: join,
    back: me ? () => setRenaming('no') : undefined,
  });

function mainView(view: DekadyMePayload) {
  if (seat.stands) return seat.view();
  if (!view.me || renaming !== 'no') return joinForm(view);
  if (view.phase === 'idle') return waitingView(view, () => setRenaming('typing'));
  if (view.phase === 'reveal') return revealView(view);
  return questionView(view, view.me.answer ?? tapped.value, serverClock.now(), tap);
}

function draw() {
  render(
    html`
      <header class="top"><b class="brand">DEKADY</b>${state?.me ? teamCorner(state.me) : nothing}</header>
      <main class="screen">${state ? mainView(state) : html`<div class="state loading"></div>`}</main>
      ${offlineBanner(connection.connected || !state)}`,
    document.body,
  );
  enterScreen(state?.me && renaming === 'no' ? `${state.phase} ${state.round}` : 'nazwa');
}

connection.on('dek_token', (ticket) => memory.write('dek_token', ticket.token));
connection.on('dek_me', (next) => {
  const justJoined = next.me && !state?.me;
  serverClock.sync(next.now);
  state = next;
  tapped.follow();
  joining.follow();
  if (justJoined || renaming === 'sent') setRenaming('no');
  else draw();
});
connection.on('dek_error', (text) => {
  if (renaming === 'sent') renaming = 'typing';
  joining.drop();
  error = text;
  draw();
});
connection.onLost(draw);
greetOnWaking(connection, () => {
  connection.send('dek_hello', { token: token() });
  draw();
});
setInterval(() => state?.phase === 'question' && state.deadline && draw(), 250);
draw();
