/*
 * Runs the main tablet page, which joins sign-up, the couple view, the multiplayer game and the
 * solo game on one connection. Server events update the two stored states and the pending taps,
 * then `route` picks one view and draws the whole body. The couple view wins, then an active
 * multiplayer game, then the solo game, and sign-up is what remains. Local taps are laid over the
 * state only for display.
 */
import '../../../../ui/web/tablet/only-in-hub.ts';
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { enterScreen } from '../../../../ui/web/fresh-screen.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { dropQuestion } from '../../../../ui/web/tablet/ask-here.ts';
import { createSignUp } from '../../../../ui/web/tablet/sign-up.ts';
import { createSuspense } from '../../../../ui/web/tablet/suspense.ts';
import { greetOnWaking, holdTabletScreen } from '../../../../ui/web/tablet/tablet-screen.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import { type Lifeline, MILIONERZY_LIFELINE_TYPES } from '../../common/lifelines.ts';
import type { MilmPersonalState } from '../../common/multi-view.ts';
import { type MilionerzyPublicState, momentOf } from '../../common/solo-view.ts';
import { WINNER_SHOWN_MS } from '../pieces.ts';
import { createCoupleTablet } from './couple-tablet.ts';
import { renderMulti } from './multi-tablet.ts';
import { createSoloMoves } from './solo-moves.ts';
import { renderSolo } from './solo-tablet.ts';

/**
 * Storage key of the id received in `milm_you`, later compared with the solo `contestant`.
 */
const OWN_ID = 'milm_id';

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
const suspense = createSuspense(route);

/**
 * A function, not a value, because `mine` changes and the taps have to see the current level.
 */
const inLevel = { question: () => mine?.level, redraw: route };
/**
 * Builds the part common to all multiplayer moves: who is moving and on which level.
 */
const here = () => ({ token: signUp.token, level: mine?.level });
const picked = createTap(connection, 'milm_answer', (index: number) => ({ index, ...here() }), inLevel);
/**
 * One tap for each lifeline, so that several can be waiting at once. They share one event, hence
 * the separate `name`.
 */
const lifelines = MILIONERZY_LIFELINE_TYPES.map((name) =>
  createTap(connection, 'milm_lifeline', (type: Lifeline) => ({ type, ...here() }), {
    ...inLevel,
    name,
    late: 'Koło ratunkowe nie dotarło na czas. Masz je dalej.',
  }),
);
const leaving = createTap(connection, 'milm_walk', (_: true) => here(), {
  ...inLevel,
  late: 'Rezygnacja nie dotarła na czas.',
});
const onSeat = createSoloMoves(connection, route, () => ({ player: true, token: signUp.token }));
/**
 * With no `contestant` set, every tablet may play on the seat. Otherwise only the one whose stored
 * id matches; the rest get the spectator view.
 */
const isContestant = ({ contestant }: MilionerzyPublicState) =>
  !contestant || contestant === memory.read(OWN_ID);

/** Bez widoku gry zostaje zapis. */
function gameView() {
  const coupleView = couple.view();
  if (coupleView) return coupleView;
  if (mine?.active) {
    // A copy with pending taps laid over the server state. Lifelines without a tap add nothing to
    // `asked`.
    const shown = {
      ...mine,
      answer: picked.value ?? mine.answer,
      watching: suspense.on,
      asked: lifelines.flatMap(({ value }) => value ?? []),
      leaving: leaving.value === true,
    };
    return renderMulti(shown, {
      pick(index) {
        picked.tap(index);
        route();
      },
      // `lifelines` was built from the same list in the same order, so the index in the list finds
      // the right tap.
      lifeline(type) {
        lifelines[MILIONERZY_LIFELINE_TYPES.indexOf(type)]?.tap(type);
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

/**
 * The welcome screen stays hidden until the first solo state arrives, so sign-up does not flash up
 * before it is known whether a game is on.
 */
function route() {
  const game = gameView();
  render(
    html`
      <main class="screen welcome" ?hidden=${game !== undefined || !solo}><h1>Milionerzy</h1>${signUp.view()}</main>
      ${game ?? nothing}${notice()}
      <p class="banner" ?hidden=${connection.connected}>Łączę z grą…</p>`,
    document.body,
  );
  // The key joins phase, level and solo moment. When any of them makes it a new screen, an open
  // confirmation is dropped, since it asked about the previous one.
  if (enterScreen(`${mine?.phase} ${mine?.level} ${solo && momentOf(solo)}`)) dropQuestion();
}

/**
 * Introduces the tablet to all three modes and redraws. Also used after a kick to start afresh.
 */
function hello() {
  connection.send('milm_hello', { token: signUp.token });
  couple.hello();
  connection.send('register_milionerzy', { role: 'player' });
  route();
}

/**
 * `mine` is set before the taps follow, because they read the level from it. Without a state, as
 * in the lobby, there is no question left to act on, so all taps are dropped.
 */
function showMine(state: MilmPersonalState | undefined) {
  mine = state;
  // Przed odpowiedzią, bo ostatnia zamyka pytanie, a koło miało w niej pomóc, rezygnacja zaś ją zastąpić.
  const taps = [leaving, ...lifelines, picked];
  if (state) {
    const { phase, hidden } = state;
    suspense.follow(phase, phase === 'final' ? WINNER_SHOWN_MS : 0);
    // -1 stands for no choice and matches no answer index. A choice removed by 50:50 is dropped
    // before the taps follow, so it does not stay lit.
    if (hidden.includes(picked.value ?? -1)) picked.drop();
    for (const tap of taps) tap.follow();
  } else {
    for (const tap of taps) tap.drop();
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
// Saved on the device, so the id and the name survive a page reload.
connection.on('milm_you', ({ id, name }) => {
  memory.write(OWN_ID, id);
  memory.write('milm_name', name);
});
// The personal state is cleared first, so the redraw inside `hello` no longer shows the game.
connection.on('milm_kicked', () => {
  mine = undefined;
  hello();
});
connection.onLost(route);
greetOnWaking(connection, hello);
route();
