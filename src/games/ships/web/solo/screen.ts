/*
 * Runs the TV screen: messages from the server change `game`, and `draw` paints the whole page
 * from it. Aim updates, shot results and timeouts are ignored until a first state has come, and
 * the waiting screen is shown meanwhile. `setStatus` owns the countdown and `showOverlay` the
 * timed message over the board; both end with a redraw. The state is requested on connecting and
 * again whenever the page becomes visible.
 */
import { html, nothing, render, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import type { Cell } from '../../../../ui/common/ships-board.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { createKeepAwake } from '../../../../ui/web/keep-awake.ts';
import { markDrawn } from '../../../../ui/web/on-tv.ts';
import {
  AIM_WINDOW_SECONDS,
  noAim,
  type ShipsSoloGame,
  type SoloAim,
  type SoloShotResult,
} from '../../common/solo.ts';
import {
  playAimLock,
  playExplosion,
  playSonar,
  playSplash,
  playVictory,
  playWhoosh,
  wakeSoundOnTouch,
} from '../sea/sounds.ts';
import { renderBoard, type Status, shotOverlay, timeoutNotice, waitingScreen } from './screen-views.ts';
import { createSoundtrack } from './soundtrack.ts';

const FLIGHT_MS = 380;
/**
 * The fanfare starts 980 ms after the shot, 600 ms after the sound of the hit.
 */
const FANFARE_MS = FLIGHT_MS + 600;
const SHOWN_MS = { timeout: 2000, miss: 2200, hit: 3700, prize: 6000 };

const connection = connect();
const { startSoundtrack, stopSoundtrack } = createSoundtrack(connection);

let game: ShipsSoloGame | null = null;
let lastShot: Partial<Cell> | undefined;
let status: Status = 'hidden';
let secondsLeft = 0;
let ticker: number | undefined;
let overlay: TemplateResult | undefined;
/**
 * Both the timer of the overlay and its key in `draw`.
 */
let overlayEnds: number | undefined;

/** Koniec czeka, aż zejdzie wiadomość o ostatnim strzale: spod niej zdradziłby całą wygraną. */
const shownGame = () => game && { ...game, gameEnded: game.gameEnded && !overlay };

function draw() {
  const shown = shownGame();
  const picture = shown ? renderBoard(shown, lastShot, status, secondsLeft) : waitingScreen;
  // Each new overlay has a new timer number, so its elements are built afresh even when the same
  // notice repeats. Redraws from the countdown keep the number and leave the overlay in place.
  render(html`${picture}${keyed(overlayEnds, overlay ?? nothing)}`, document.body);
}

/**
 * The old ticker is stopped before another can start, so two countdowns never run at once. Setting
 * 'fire' again starts from the full window.
 */
function setStatus(next: Status) {
  status = next;
  clearInterval(ticker);
  if (next === 'fire') startCountdown();
  draw();
}

function startCountdown() {
  secondsLeft = AIM_WINDOW_SECONDS;
  ticker = window.setInterval(() => {
    // The tick that reaches zero still draws, which removes the figure and the bar from the
    // banner.
    if (--secondsLeft <= 0) clearInterval(ticker);
    draw();
  }, 1000);
}

/**
 * In the 'pad' phase the aim counts only when both coordinates are known. The 'row' phase is the
 * moment to fire; 'col' is still aiming.
 */
function statusOf({ aimRow, aimCol, phase }: SoloAim): Status {
  if (phase === 'pad') return aimRow !== null && aimCol !== null ? 'aiming' : 'hidden';
  if (phase === 'row') return 'fire';
  return phase === 'col' ? 'aiming' : 'hidden';
}

/** Zegar poprzedniej planszy z wynikiem nie może zabrać nowej nagrody. */
function showOverlay(view: TemplateResult | undefined, ms = 0) {
  clearTimeout(overlayEnds);
  overlay = view;
  // An undefined view sets no timer, so clearing ends the chain. Its redraw also lets `shownGame`
  // reveal the end of the game.
  if (view) overlayEnds = window.setTimeout(() => showOverlay(undefined), ms);
  draw();
}

/**
 * The whoosh plays at once and the hit or splash follows after the flight time. A hit with a
 * reward, or one that ends the game, stays for 6000 ms, another hit for 3700 and a miss for 2200.
 */
function showShotOverlay(result: SoloShotResult) {
  const { hit, reward, gameEnded } = result;
  playWhoosh();
  setTimeout(hit ? playExplosion : playSplash, FLIGHT_MS);
  if (gameEnded) setTimeout(playVictory, FANFARE_MS);
  const afterHit = reward || gameEnded ? SHOWN_MS.prize : SHOWN_MS.hit;
  showOverlay(shotOverlay(result), hit ? afterHit : SHOWN_MS.miss);
  const shake = [0, -14, 14, -14, 14, 0].map((x) => ({ transform: `translateX(${x}px)` }));
  if (hit) document.body.animate(shake, 450);
}

connection.on('ships_solo_state', (next) => {
  game = next;
  // A state without a last shot means that no shot is to be marked, so the message over the board
  // goes too.
  if (!game?.lastShot) {
    lastShot = undefined;
    overlay = undefined;
  }
  if (game && !game.gameEnded) startSoundtrack(game);
  else stopSoundtrack();
  setStatus(game && game.aimCol !== null ? statusOf(game) : 'hidden');
  markDrawn();
});
connection.on('ships_solo_aim_update', (aim) => {
  if (!game) return;
  Object.assign(game, aim);
  if (aim.phase === 'row') playAimLock();
  if (aim.phase === 'col') playSonar();
  setStatus(statusOf(aim));
});
connection.on('ships_solo_shot_result', (result) => {
  if (!game) return;
  // `noAim()` comes before the new fields and takes the old target off the board. Ships are kept
  // when the result does not bring them.
  Object.assign(game, noAim(), {
    ships: result.ships ?? game.ships,
    shots: result.shots,
    gameEnded: result.gameEnded,
  });
  // A result without `hit` only updates the board, with no message or sound.
  if (result.hit !== undefined) {
    lastShot = result;
    showShotOverlay(result);
  }
  if (result.gameEnded) stopSoundtrack();
  setStatus('hidden');
});
connection.on('ships_solo_timeout', () => {
  if (!game) return;
  Object.assign(game, noAim());
  setStatus('hidden');
  showOverlay(timeoutNotice, SHOWN_MS.timeout);
});

const askForGame = () => connection.send('ships_solo_get_state');
connection.onConnect(askForGame);
// Messages may have been missed while the page was hidden, so the full state is requested on
// return.
document.addEventListener('visibilitychange', () => document.hidden || askForGame());
wakeSoundOnTouch();
createKeepAwake().on();
draw();
