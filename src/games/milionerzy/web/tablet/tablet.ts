import '../../../../ui/web/tablet/only-in-hub.ts';
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { createSignUp } from '../../../../ui/web/tablet/sign-up.ts';
import { greetOnWaking, holdTabletScreen } from '../../../../ui/web/tablet/tablet-screen.ts';
import type { MilmPersonalState } from '../../common/multi-view.ts';
import type { MilionerzyPublicState } from '../../common/solo-view.ts';
import { createCoupleTablet } from './couple-tablet.ts';
import { renderMulti } from './multi-tablet.ts';
import { renderSolo } from './solo-tablet.ts';

const connection = connect(WEBSOCKET_FIRST);
let solo: MilionerzyPublicState | undefined;
let mine: MilmPersonalState | undefined;

const signUp = createSignUp({
  connection,
  game: 'milm',
  name: memory.read('milm_name'),
  texts: {
    button: 'Dołączam',
    open: 'Wpisz imię i dołącz do gry',
    running: 'Gra już trwa — dołączysz w następnej rundzie',
    idle: 'Wpisz imię i kliknij — wejdziesz, gdy ruszą zapisy',
  },
  redraw: route,
});
const couple = createCoupleTablet(connection, route);
const notice = holdTabletScreen(route);

// Wybór świeci od razu, a odpowiedź serwera i tak go zastąpi.
function pickMine(index: number) {
  if (mine && connection.send('milm_answer', { index, token: signUp.token })) mine.answer = index;
  route();
}
function pickSolo(index: number) {
  if (solo && connection.send('milionerzy_answer', { index, player: true })) solo.selectedAnswer = index;
  route();
}

/** Bez widoku gry zostaje zapis. */
function gameView() {
  const coupleView = couple.view();
  if (coupleView) return coupleView;
  if (mine?.active) {
    return renderMulti(mine, {
      pick: pickMine,
      lifeline: (type) => connection.send('milm_lifeline', { type, token: signUp.token }),
      walk: () => connection.send('milm_walk', { token: signUp.token }),
    });
  }
  // Skończona gra na fotelu nie może zasłaniać otwartych zapisów.
  if (!solo || solo.phase === 'idle' || signUp.open) return undefined;
  return renderSolo(solo, { pick: pickSolo, walk: () => connection.send('milionerzy_walk_away') });
}

function route() {
  const game = gameView();
  render(
    html`
      <main class="screen welcome" ?hidden=${game !== undefined || !solo}><h1>Milionerzy</h1>${signUp.view()}</main>
      ${game ?? nothing}${notice()}
      <p class="banner" ?hidden=${connection.connected}>Łączę z grą…</p>`,
    document.body,
  );
}

function hello() {
  connection.send('milm_hello', { token: signUp.token });
  couple.hello();
  connection.send('register_milionerzy', { role: 'player' });
  route();
}

function showMine(state: MilmPersonalState | undefined) {
  mine = state;
  route();
}

connection.on('milionerzy_state', (state) => {
  solo = state;
  route();
});
connection.on('milm_me', showMine);
connection.on('milm_lobby', () => showMine(undefined));
connection.on('milm_you', ({ name }) => memory.write('milm_name', name));
connection.on('milm_kicked', () => {
  mine = undefined;
  hello();
});
connection.onLost(route);
greetOnWaking(connection, hello);
route();
