/*
 * Runs the page shown on the big screen. It keeps the latest game state and the latest access data
 * in module variables, and `draw` renders the whole body from both, whichever message arrived
 * last. Sounds are wired up once at load, and the finale function that comes back is called when
 * the game ends.
 */
import { html, nothing, render } from 'lit';
import type { MilionerzyAccessPayload } from '../../../../core/common/tablet-access.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { markDrawn } from '../../../../ui/web/on-tv.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { type DekadyPublicState, isFinished } from '../../common/views.ts';
import { bars, podium } from './bars.ts';
import { playGameSounds } from './sounds.ts';
import { joinCodes, strip } from './strip.ts';

const connection = connect();
const playFinale = playGameSounds(connection);
let state: DekadyPublicState | undefined;
let access: MilionerzyAccessPayload | undefined;
const serverClock = createServerClock();

function infoLine(game: DekadyPublicState) {
  if (game.total === 0) return nothing;
  if (game.index < 0) return 'Gotowi?';
  return isFinished(game) ? 'Koniec' : html`Utwór <b>${game.index + 1}</b> / ${game.total}`;
}

function draw() {
  // Access data may arrive before any state; it is stored by then, and the first state draws it.
  if (!state) return;
  const finished = isFinished(state);
  document.body.classList.toggle('finished', finished);
  render(
    html`
      <header class="head"><p class="brand"><b>DEKADY</b>ZGADNIJ, Z KTÓRYCH LAT</p><p class="info">${infoLine(state)}</p></header>
      <section class="strip">
        <div class="news">${strip(state, access, serverClock.now())}</div>
        ${state.phase === 'idle' ? nothing : joinCodes(access, 'little')}
      </section>
      ${finished ? podium(state) : bars(state)}`,
    document.body,
  );
}

connection.on('dek_state', (next) => {
  // This must compare with the old state, so it runs before the assignment below. The finale plays
  // on the change to finished, not on later finished states; it also plays if the first state
  // received is already finished.
  if (isFinished(next) && !(state && isFinished(state))) playFinale();
  // The clock is synced before drawing because `draw` reads the server time from it.
  serverClock.sync(next.now);
  state = next;
  draw();
  markDrawn();
});
connection.on('dek_access', (next) => {
  access = next;
  draw();
});
connection.onConnect(() => {
  connection.send('games_volume_request');
  connection.send('dek_register', { role: 'screen' });
  connection.send('dek_request_access');
});
// Between messages only the countdown changes, so the timer redraws only during a question with a
// deadline.
setInterval(() => state?.phase === 'question' && state.deadline && draw(), 200);
