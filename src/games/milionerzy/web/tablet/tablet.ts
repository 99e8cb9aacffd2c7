import '../../../../ui/web/tablet/only-in-hub.ts';
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { enterScreen } from '../../../../ui/web/fresh-screen.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import { createSignUp } from '../../../../ui/web/tablet/sign-up.ts';
import { createSuspense } from '../../../../ui/web/tablet/suspense.ts';
import { greetOnWaking, holdTabletScreen } from '../../../../ui/web/tablet/tablet-screen.ts';
import type { Lifeline } from '../../common/lifelines.ts';
import type { MilmPersonalState } from '../../common/multi-view.ts';
import type { MilionerzyPublicState } from '../../common/solo-view.ts';
import { WINNER_SHOWN_MS } from '../pieces.ts';
import { createCoupleTablet } from './couple-tablet.ts';
import { renderMulti } from './multi-tablet.ts';
import { createSoloMoves } from './solo-moves.ts';
import { renderSolo } from './solo-tablet.ts';

const OWN_ID = 'milm_id';

const connection = connect(WEBSOCKET_FIRST);
let solo: MilionerzyPublicState | undefined;
let mine: MilmPersonalState | undefined;
/** Odpowiedź z przerwy Wi‑Fi nie zdążyła przed końcem pytania. */
let missed = false;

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
const suspense = createSuspense(route);

const picked = createPendingTap<number>(connection, (index) =>
  connection.send('milm_answer', { index, token: signUp.token, level: mine?.level }),
);
const lifelines = createPendingTap<readonly Lifeline[]>(connection, (types) => {
  for (const type of types)
    connection.send('milm_lifeline', { type, token: signUp.token, level: mine?.level });
});
const leaving = createPendingTap<true>(connection, () =>
  connection.send('milm_walk', { token: signUp.token, level: mine?.level }),
);
const onSeat = createSoloMoves(connection, route, () => ({ player: true, token: signUp.token }));
const isContestant = ({ contestant }: MilionerzyPublicState) =>
  !contestant || contestant === memory.read(OWN_ID);

/** Bez widoku gry zostaje zapis. */
function gameView() {
  const coupleView = couple.view();
  if (coupleView) return coupleView;
  if (mine?.active) {
    const asked = lifelines.value ?? [];
    const shown = {
      ...mine,
      answer: picked.value ?? mine.answer,
      watching: suspense.on,
      missed,
      asked,
      leaving: leaving.value === true,
    };
    return renderMulti(shown, {
      pick(index) {
        picked.tap(index);
        route();
      },
      lifeline(type) {
        lifelines.tap([...asked, type]);
        route();
      },
      walk() {
        leaving.tap(true);
        route();
      },
    });
  }
  // Skończona gra na fotelu nie może zasłaniać otwartych zapisów.
  if (!solo || solo.phase === 'idle' || signUp.open) return undefined;
  if (!isContestant(solo)) return renderSolo(solo);
  return renderSolo(onSeat.shown(solo), onSeat);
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
  enterScreen(`${mine?.phase} ${mine?.level}`);
}

function hello() {
  connection.send('milm_hello', { token: signUp.token });
  couple.hello();
  connection.send('register_milionerzy', { role: 'player' });
  route();
}

function showMine(state: MilmPersonalState | undefined) {
  const tapped = picked.value;
  mine = state;
  if (state) {
    const { level, phase, status, answer, hidden, used } = state;
    const inPlay = status === 'playing';
    suspense.follow(phase, phase === 'final' ? WINNER_SHOWN_MS : 0);
    const wanted = picked.value ?? answer;
    const open = phase === 'answers' && inPlay && !hidden.includes(wanted ?? -1);
    const taken = lifelines.value?.every((type) => used.includes(type));
    // Przed odpowiedzią, bo ostatnia zamyka pytanie, a koło miało w niej pomóc, rezygnacja zaś ją zastąpić.
    leaving.follow(level, inPlay && (phase === 'question' || phase === 'answers'));
    lifelines.follow(level, phase === 'answers' && inPlay && !taken);
    picked.follow(level, open && answer !== wanted);
    const timedOut = answer === null && (status === 'out' || phase === 'locked' || phase === 'reveal');
    missed =
      timedOut && phase !== 'final' && (missed || (tapped !== undefined && picked.value === undefined));
  } else {
    for (const tap of [picked, lifelines, leaving]) tap.drop();
  }
  route();
}

connection.on('milionerzy_state', (state) => {
  solo = state;
  onSeat.follow(state);
  route();
});
connection.on('milm_me', showMine);
connection.on('milm_lobby', () => showMine(undefined));
connection.on('milm_you', ({ id, name }) => {
  memory.write(OWN_ID, id);
  memory.write('milm_name', name);
});
connection.on('milm_kicked', () => {
  mine = undefined;
  hello();
});
connection.onLost(route);
greetOnWaking(connection, hello);
route();
