/*
 * Runs the page on the big screen. Each state from the server is stored, drawn into the body and
 * then passed on to the sounds. One key per scene decides both whether the view is rebuilt with
 * its entrance and whether scene sounds play. A timer redraws in between, so that the betting
 * countdown moves without new messages.
 */
import { html, render } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { connect } from '../../../../ui/web/connection.ts';
import { keepTextsFitted } from '../../../../ui/web/fit-text.ts';
import { markDrawn } from '../../../../ui/web/on-tv.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { questionKey, type ZgodnoscStatePayload } from '../../common/views.ts';
import { dust } from './hearts.ts';
import { roundScene } from './round.ts';
import { finalScene, head, titleScene } from './scenes.ts';
import { interrupt, setVolume, sounds } from './sounds.ts';

/**
 * Used both for the card and for the pause in the background sound, so the two end together.
 */
const SFX_MS = 3400;

const connection = connect();
let state: ZgodnoscStatePayload | undefined;
const serverClock = createServerClock();
const fitTexts = keepTextsFitted();

const sceneKey = ({ phase, question, number }: ZgodnoscStatePayload) =>
  `${phase}|${questionKey(question, number)}`;

function scene(now: ZgodnoscStatePayload) {
  // The final phase comes first, so it wins even if the state still carries a question. Any other
  // phase without a question shows the title.
  if (now.phase === 'final') return finalScene(now);
  return now.question ? roundScene(now, now.question, serverClock.now()) : titleScene(now);
}

/** Scena powstaje od nowa tylko z nowym kluczem, więc cudzy zakład nie powtarza jej wejścia. */
function draw() {
  if (!state) return;
  render(html`${dust}${head(state)}${keyed(sceneKey(state), scene(state))}`, document.body);
  fitTexts();
}

connection.on('zg_state', (next) => {
  // Has to be worked out before the new state overwrites the old one. The very first state counts
  // as a new scene.
  const isNewScene = !state || sceneKey(state) !== sceneKey(next);
  // The clock is synchronised before drawing because the countdown drawn below reads the server
  // time.
  serverClock.sync(next.now);
  state = next;
  draw();
  markDrawn();
  sounds(next, isNewScene);
});
connection.on('zg_sfx', ({ url, label }) => {
  // Without a sound address the message is ignored completely, including its card.
  if (!url) return;
  interrupt(url, SFX_MS);
  const card = Object.assign(document.createElement('p'), {
    className: 'stamp',
    textContent: label || 'To skomplikowane…',
  });
  // Lit does not manage this node, so redraws leave it in place and the timer has to remove it.
  document.body.prepend(card);
  setTimeout(() => card.remove(), SFX_MS);
});
connection.on('games_volume', ({ volume }) => setVolume(volume));
connection.onConnect(() => {
  connection.send('games_volume_request');
  connection.send('zg_register', { role: 'screen' });
});
// Redraws only while a betting deadline is set. Four times a second keeps the shown seconds at
// most about a quarter of a second late.
setInterval(() => state?.betDeadline && draw(), 250);
