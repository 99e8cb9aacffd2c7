/*
 * Wires the quiz's TV page together: it opens the connection, builds the sound desk and the `tv`
 * object that scenes and overlays receive, and redraws when the state changes. A server state
 * passes through `follow`, which ends music that no longer belongs, then `show`, which stores it
 * and lets scenes react, then `draw`, which picks a scene, renders it and calls its hooks. `state`
 * and `shown` hold the current state and scene between these calls.
 */
import { byId } from '../../../../ui/web/dom.ts';
import { isQuestionScene } from '../../common/state.ts';
import './screen.css';
import { nothing, render } from 'lit';
import { connect } from '../../../../ui/web/connection.ts';
import { keepTextsFitted } from '../../../../ui/web/fit-text.ts';
import { markDrawn, onceGone } from '../../../../ui/web/on-tv.ts';
import { registerPageCache } from '../../../../ui/web/service-worker.ts';
import { receiveJoinCodes } from './codes/receiving.ts';
import { questionScene } from './question/scene.ts';
import type { Scene, Tv, TvState } from './scene.ts';
import { overlays, scenes } from './scenes.ts';
import { createTvSound } from './sound.ts';
import { obeySoundCommands } from './sound-commands.ts';
import { fillScreen, inFrame, inTvShell, onFirstTouch, settleInWindow } from './window.ts';

const connection = connect();
const sound = createTvSound(() => connection.send('party_intro_music_auto_stopped'));
const sceneRoot = byId('scene');
const overlayRoot = byId('overlays');
const fitTexts = keepTextsFitted();

let state: TvState | undefined;
let shown: Scene | undefined;

function askForCodes() {
  connection.send('request_qr');
  connection.send('request_qr_wifi');
  connection.send('request_qr_local');
  connection.send('request_qr_admin');
}

function initAudioContext() {
  sound.unlockAudioElements();
  fillScreen();
  askForCodes();
}

const tv: Tv = {
  connection,
  sound,
  codes: receiveJoinCodes(connection, () => draw(state)),
  inTvShell,
  get party() {
    return document.body.classList.contains('party-active');
  },
  initAudioContext,
  // The current state is passed as its own predecessor, so `draw` skips `update`; `leave` and
  // `enter` still run if another scene now fits.
  redraw: () => draw(state),
  get state() {
    return state ?? {};
  },
  // Merged fields go through `show`, so scenes follow them, but not through `follow`, so its music
  // rules do not run here.
  amend: (fields) => show({ ...state, ...fields }),
};

/** `before` to poprzedni stan, a przy rysowaniu od nowa ten sam. */
function draw(before: TvState | undefined) {
  // New join codes can ask for a draw before any state has come; returning here keeps the scene
  // rendered at startup.
  if (!state) return;
  const now = state;
  const last = shown;
  // The order of `scenes` is their priority: the first that fits wins, even when a later one would
  // fit too.
  shown = scenes.find((scene) => scene.fits(now, tv));
  const entered = last !== shown;
  // `leave` runs while the old scene's elements are still on the page; `enter` and `update` wait
  // until the new ones are rendered.
  if (entered) last?.leave?.(tv);
  document.body.dataset.scene = shown?.name ?? '';
  render(
    overlays.map((overlay) => overlay.view(now, tv)),
    overlayRoot,
  );
  render(shown ? shown.view(now, tv) : nothing, sceneRoot);
  fitTexts();
  if (entered) shown?.enter?.(now, tv, before);
  else if (before && before !== now) shown?.update?.(now, tv, before);
  markDrawn();
}

function show(next: TvState) {
  const before = state;
  state = next;
  // Scenes must follow the state before `draw`, because flags they change here can decide what
  // their `fits` answers.
  for (const scene of scenes) scene.follow?.(next, tv);
  draw(before);
}

settleInWindow();
Object.assign(window, { initAudioContext, unlockQuizAudioElements: sound.unlockAudioElements });
// W ramce nikt nie dotyka ekranu, a program wokół pozwala jej grać.
if (inFrame) connection.onConnect(sound.unlockAudioElements);
// In a frame the sound may already be unlocked on connecting, and then the first touch does
// nothing.
onFirstTouch(() => {
  if (!sound.unlocked) initAudioContext();
});

obeySoundCommands(connection, sound);
connection.onConnect(() => {
  // Z Party dzieli tę stronę, a w osobnym oknie jest samym quizem.
  if (!inTvShell) connection.send('set_game_mode', 'quiz');
  askForCodes();
});
for (const part of [...scenes, ...overlays]) part.start?.(tv);
function follow(next: TvState) {
  if (next.type === 'GAME' && next.activeQuestion) sound.fadeIntroMusic();
  if (!isQuestionScene(next.type)) sound.stopShipsBG();
  if (next.type !== 'PODIUM') sound.stopPodiumMusic();
  show(next);
}
connection.on('update_state', (next) => {
  // Gdy Party schodzi z telewizora, sala nie ogląda po drodze przerwanego quizu.
  onceGone(() => follow(next));
});
// Telewizor właśnie tę pamięć usunął.
if (!inTvShell) registerPageCache();
render(questionScene.view({}, tv), sceneRoot);

declare global {
  interface Window {
    initAudioContext?: () => void;
    unlockQuizAudioElements?: () => void;
  }
}
