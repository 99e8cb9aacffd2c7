/*
 * Runs the simple player page of the solo game: it connects, registers as a player and draws the
 * whole body again after each change. The last server state is kept apart from the player's own
 * taps, and drawing lays the taps over it, so a choice lights up before the server confirms it.
 * Players who signed up from a tablet can only watch here.
 */
import { html, nothing, render } from 'lit';
import { connect } from '../../../../ui/web/connection.ts';
import { askHere, dropQuestion } from '../../../../ui/web/tablet/ask-here.ts';
import { isAsking, isBeforeQuestions, isOver } from '../../common/solo.ts';
import { momentOf, type MilionerzyPublicState as Solo } from '../../common/solo-view.ts';
import { answerTile, messageBox, questionBox, say, walkLabel } from './parts.ts';
import { createSoloMoves } from './solo-moves.ts';

const connection = connect();
/**
 * Always the bare server state. The version with pending taps is made anew in `draw` and never
 * stored.
 */
let received: Solo | undefined;

const onSeat = createSoloMoves(connection, draw);
const walk = askHere('Na pewno rezygnujesz z gry?', onSeat.walk);

/** Kto zapisał się z tabletu, gra tylko na nim. */
const mayPlay = ({ phase, contestant }: Solo) => isAsking(phase) && !contestant;

/** Wyboru nie zmienia się z tej strony, chyba że zabrało go 50:50. */
const canAnswer = (state: Solo) => {
  const { phase, selectedAnswer } = state;
  return mayPlay(state) && (phase !== 'confirm' || selectedAnswer === null);
};

/**
 * The order matters: `canAnswer` comes before the `confirm` text, so a player whose choice was
 * removed in `confirm` is asked to choose again.
 */
function statusOf(state: Solo) {
  if (isBeforeQuestions(state.phase)) return 'Czekamy na pytanie…';
  if (isOver(state.phase)) return 'Koniec rundy — odpowiedź zapisana.';
  if (canAnswer(state)) return `Poziom ${state.currentLevel} — wybierz odpowiedź`;
  return state.phase === 'confirm'
    ? 'Odpowiedź wybrana — czekamy na potwierdzenie prowadzącego…'
    : 'Obserwuj ekran TV…';
}

/**
 * Hidden answers are left out altogether, unlike on the other tablet screens, so tiles are matched
 * by their own `index`, not by position.
 */
function board(state: Solo) {
  if (!state.question || isBeforeQuestions(state.phase)) return nothing;
  const tiles = state.question.answers
    .filter(({ hidden }) => !hidden)
    .map(({ index, text }) =>
      answerTile(index, text, { selected: index === state.selectedAnswer }, canAnswer(state), onSeat.pick),
    );
  return html`${questionBox(state.question.question || '—')}<div class="tiles plain">${tiles}</div>`;
}

/**
 * Before the first state there is no board and the walk button is disabled. After a lost
 * connection the last board stays, only the status line changes.
 */
function draw() {
  const solo = received && onSeat.shown(received);
  render(
    html`
      <main class="screen">
        <h2 class="brand">MILIONERZY</h2>
        ${messageBox(say(solo && connection.connected ? statusOf(solo) : 'Łączenie…'))}
        ${solo ? board(solo) : nothing}
        <button type="button" class="button quiet walk" ?disabled=${!solo || !mayPlay(solo) || onSeat.leaving} @click=${walk}>${walkLabel(onSeat.leaving)}</button>
      </main>`,
    document.body,
  );
}

// The moments are compared before `received` is overwritten; afterwards they would always match,
// and an open confirmation would outlive the moment it asked about.
connection.on('milionerzy_state', (state) => {
  if (received && momentOf(state) !== momentOf(received)) dropQuestion();
  received = state;
  onSeat.follow(state);
  draw();
});
// Registration is sent on each connect, since a new connection has to introduce itself again.
connection.onConnect(() => {
  connection.send('register_milionerzy', { role: 'player' });
  connection.send('milionerzy_set_mode');
});
connection.onLost(draw);
draw();
