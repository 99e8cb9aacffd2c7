/*
 * Drives the big screen shared by three games. Socket messages store the latest state of each game
 * in module variables; the handlers then pass it to sounds, podium or noise contest and call
 * `arrived`, which syncs the clock and redraws. `draw` builds the whole picture from those
 * variables, so it can be called at any moment by a message, a timer or one of the helpers. Timers
 * cover changes that come without a message, such as a running countdown.
 */
import { nothing, render } from 'lit';
import type { MilionerzyAccessPayload } from '../../../../core/common/tablet-access.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { keepTextsFitted } from '../../../../ui/web/fit-text.ts';
import { markDrawn } from '../../../../ui/web/on-tv.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import type { OnoPublicState } from '../../common/couple-view.ts';
import type { MilmPublicState } from '../../common/multi-view.ts';
import type { MilionerzyPublicState } from '../../common/solo-view.ts';
import { createAudio2 } from './audio.ts';
import { TramvelaMilionerzyBgViz } from './bg-viz.ts';
import { createCamera } from './camera.ts';
import { renderOno } from './couple-scene.ts';
import { createDbMeter } from './db-meter.ts';
import { createConfetti } from './falling-confetti.ts';
import { renderMulti } from './multi-scene.ts';
import { createNoiseContest } from './noise-contest.ts';
import { createPodium } from './podium.ts';
import { drawScene, type Scene } from './scene.ts';
import { renderSolo, waitingScene } from './solo-scene.ts';
import { createSoundSteps } from './sound-steps.ts';

const TICK_MS = 200;
const CAMERA_MS = 300;
const PHONE_CHECK_MS = 500;

/**
 * Undefined means the state has not arrived yet, which is not the same as an inactive game.
 */
let solo: MilionerzyPublicState | undefined;
let multi: MilmPublicState | undefined;
let couple: OnoPublicState | undefined;
let access: MilionerzyAccessPayload | undefined;
const serverClock = createServerClock();

const serverNow = serverClock.now;
// Stan fotela przychodzi pierwszy; po przeładowaniu jego stara fanfara zagrałaby w środku innej gry.
const soloIsOnScreen = () => couple?.active === false && multi?.active === false;

const connection = connect();
const fitTexts = keepTextsFitted();
const Audio2 = createAudio2();
const sounds = createSoundSteps(Audio2, serverNow);
/**
 * `draw` is a hoisted function declaration, so it can be handed over here before its place in the
 * file.
 */
const podium = createPodium(Audio2, draw);
const contest = createNoiseContest(createDbMeter(), serverNow, draw);
const camera = createCamera();
const confetti = createConfetti(['#ffc53d', '#ff9d1e', '#ffffff', '#9fdcff']);
const background = TramvelaMilionerzyBgViz.create({
  shouldRun: ({ bgVizEnabled, phase }) => bgVizEnabled && phase !== 'idle',
});

/**
 * The couple game comes first, then the multiplayer one. The solo game is shown only once both
 * others are known to be inactive; until then the waiting scene is drawn.
 */
function currentScene(): Scene {
  const studio = { access, now: serverNow(), camera: solo?.cameraOn ? camera.box : nothing } as const;
  if (couple?.active) return renderOno(couple, studio, contest);
  if (multi?.active) return renderMulti(multi, studio, podium);
  return solo && soloIsOnScreen() ? renderSolo(solo, studio) : waitingScene(studio);
}

/**
 * Texts are fitted after rendering, because the new content has to be in the DOM first. The flags
 * are turned into real booleans, so a scene without them switches both effects off.
 */
function draw() {
  const scene = currentScene();
  render(drawScene(scene), byId('scene'));
  fitTexts();
  document.body.classList.toggle('tense', Boolean(scene.tense));
  confetti(Boolean(scene.confetti));
}

/** Fotel gra i świeci tylko wtedy, gdy żadna inna gra nie ma ekranu. */
function arrived(now: number) {
  // Synced first, because `soundSolo` and the draw below compare the phone deadline with server
  // time.
  serverClock.sync(now);
  // Runs for messages of the other games too. When one of them ends, the stored solo state is
  // heard at that moment; repeating an unchanged state makes no new sound.
  if (solo && soloIsOnScreen()) {
    sounds.soundSolo(solo);
    background.apply(solo);
  }
  draw();
  camera.camSync();
  // Reports the page as drawn only after a state from all three games has been received.
  if (solo && multi && couple) markDrawn();
}

connection.on('milionerzy_state', (state) => {
  solo = state;
  arrived(state.now);
});
// The podium gets the ranking before `arrived` draws, so the new show is already running in that
// draw.
connection.on('milm_state', (state) => {
  multi = state;
  sounds.soundMulti(state);
  podium.follow(state.ranking);
  arrived(state.now);
});
connection.on('ono_state', (state) => {
  couple = state;
  sounds.soundOno(state);
  contest.follow(state);
  arrived(state.now);
});
// Carries only the access data, so there is no clock to sync and no sound to work out.
connection.on('milionerzy_access', (payload) => {
  access = payload;
  draw();
});
connection.on('milionerzy_request_state', () => connection.send('milionerzy_request_state'));
connection.on('games_volume', (level) => Audio2.setVolume(level?.volume));
connection.onConnect(() => {
  connection.send('register_milionerzy', { role: 'screen' });
  connection.send('milionerzy_request_access');
  connection.send('milionerzy_set_mode');
  connection.send('milm_get');
  connection.send('ono_get');
});

// Seconds on the phone clock and in the `mil` lifeline pass without new messages, so the scene is
// redrawn while either is present.
setInterval(() => {
  if (solo?.phoneUntil || couple?.lifeline?.type === 'mil') draw();
}, TICK_MS);
setInterval(camera.camSync, CAMERA_MS);
// Koniec rozmowy z przyjacielem nie ma własnej wiadomości.
setInterval(() => {
  // The state is unchanged, but the deadline may have passed since the last call. `soundSolo` then
  // sees that the call is over and calms the sound.
  if (solo?.phoneUntil && soloIsOnScreen()) sounds.soundSolo(solo);
}, PHONE_CHECK_MS);
// Draws the waiting scene at once, before a first message arrives.
draw();
