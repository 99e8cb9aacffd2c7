/*
 * Keeps the latest game state and access payload in module variables and redraws the whole page
 * from them with lit. Socket messages replace those variables and call draw, a 200 ms interval
 * redraws while a deadline runs, and the door show receives draw as its callback. Sounds come from
 * comparing the previous state with the incoming one.
 */
import '../../../../core/common/volumes.ts';
import { html, nothing, render } from 'lit';
import type { MilionerzyAccessPayload } from '../../../../core/common/tablet-access.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { keepTextsFitted } from '../../../../ui/web/fit-text.ts';
import { markDrawn } from '../../../../ui/web/on-tv.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { isUnderWay } from '../../common/game.ts';
import type { PnmPublicState } from '../../common/views.ts';
import { createDoorShow } from './door-show.ts';
import { playersBar, questionView } from './question-view.ts';
import { setVolume, soundChanges, synth } from './sounds.ts';
import { categoryView, finalView, idleView, lobbyView, logo } from './views.ts';

const connection = connect();
const fitTexts = keepTextsFitted();
const doorShow = createDoorShow(draw);
let state: PnmPublicState | undefined;
let access: MilionerzyAccessPayload | undefined;
const serverClock = createServerClock();
let lastTicked = 0;

function secondsLeft(): number | undefined {
  // No countdown outside the question phase or without a deadline. Otherwise the result is in
  // seconds and stops at 0: a deadline 3500 ms ahead of the server clock gives 3.5.
  if (state?.phase !== 'question' || !state.deadline) return undefined;
  return Math.max(0, state.deadline - serverClock.now()) / 1000;
}

function clock(seconds: number) {
  const left = secondsLeft();
  if (left === undefined) return nothing;
  // The divisor is held at 1 or more, so zero seconds cannot divide by zero. With 7.5 of 30
  // seconds left, --left is 0.25, the figure shows 8 and the hurry class is on.
  return html`<div class="timer figure ${left <= 10 ? 'hurry' : ''}" style="--left: ${left / Math.max(1, seconds)}">${Math.ceil(left)}</div>`;
}

function view() {
  if (!state?.active) return idleView(access);
  if (state.phase === 'lobby') return lobbyView(state, access);
  if (state.phase === 'final') return finalView(state);
  return state.phase === 'category' ? categoryView(state) : questionView(state, doorShow);
}

function draw() {
  const game = state && isUnderWay(state.phase) ? state : undefined;
  document.body.dataset.phase = state?.phase ?? 'idle';
  document.body.classList.toggle('crowded', (state?.players.length ?? 0) > 12);
  render(
    html`
      <header class="top">
        ${logo}
        ${game ? html`<p class="round">Pytanie <b>${game.round}</b> z ${game.rounds}</p>${clock(game.seconds)}` : nothing}
      </header>
      ${view()}${game ? playersBar(game, doorShow) : nothing}`,
    byId('show'),
  );
  fitTexts();
}

setInterval(() => {
  const left = secondsLeft();
  if (left === undefined) return;
  const second = Math.ceil(left);
  // The interval fires several times within one second, so lastTicked limits the sound to one tick
  // per displayed second, from 5 down to 1.
  if (second !== lastTicked && second >= 1 && second <= 5) synth('tick');
  lastTicked = second;
  draw();
}, 200);

connection.on('pnm_state', (next) => {
  serverClock.sync(next.now);
  // Has to run before the assignment below, because afterwards both arguments would be the same
  // object and no change would be heard.
  soundChanges(state, next);
  doorShow.follow(next);
  state = next;
  draw();
  markDrawn();
});
connection.on('pnm_access', (next) => {
  access = next;
  draw();
});
connection.on('games_volume', ({ volume }) => setVolume(volume));
connection.onConnect(() => {
  // Głośność pierwsza, żeby dźwięk pierwszego stanu nie huknął na pełnej.
  connection.send('games_volume_request');
  connection.send('pnm_register', { role: 'screen' });
  connection.send('pnm_request_access');
});
draw();
