/*
 * Runs a snake game on a small canvas, steered by keys, gamepads or input relayed in messages from
 * the same origin. Key events act on the game at once, while gamepads are polled in each animation
 * frame. The frame then advances the game by the time passed, stores a beaten record and draws.
 * Held keys and the previous pad buttons are shared, so that one long press is not taken for many.
 */
import { html, render } from 'lit';
import { readNumber } from '../../../core/common/read.ts';
import { type Direction, isPressed, type RelayedPad } from '../../../games/arcade/common/kit/pads.ts';
import { keepBestOfDay, readBestOfDay } from '../../../ui/web/best-of-day.ts';
import '../../../ui/web/admin-key.ts';
import { memory } from '../../../ui/web/memory.ts';
import { advance, COLS, newSnakeDemo, press, ROWS, togglePause } from '../../common/snake-demo.ts';

const CELL = 4;
const [LCD_W, LCD_H] = [COLS * CELL, ROWS * CELL];
const [INK, PAPER] = ['#1a2414', '#b7c7a2'];
const DEAD_ZONE = 0.45;
const BEST_KEY = 'snake-demo-best-day';
/**
 * The order matters: up, down, left and right match pad buttons 12 to 15 through the list made
 * from this table.
 */
const ARROWS: Record<string, Direction> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
};
/** Przyciski 12–15. */
const CROSS = Object.values(ARROWS);

const saveBest = (score: number) => keepBestOfDay(BEST_KEY, score);

function loadBest(): number {
  const best = readBestOfDay(BEST_KEY);
  if (best !== undefined) return best;
  // With no record for today, the value under the other key is taken over and saved as today's.
  // Zero is not worth saving and is just returned.
  const undated = readNumber(memory.read('snake-demo-best')) ?? 0;
  if (undated) saveBest(undated);
  return undated;
}

const canvas = Object.assign(document.createElement('canvas'), { width: LCD_W, height: LCD_H });
const game = newSnakeDemo();
const held = new Set<string>();
const padsBefore = new Map<number, { start: boolean; pause: boolean }>();
let relayed: readonly (RelayedPad | null)[] | undefined;
let best = loadBest();
let last: number | undefined;

/** Mówi, czy to klawisz gry. */
function keyDown(key: string, repeat: boolean): boolean {
  // False leaves other keys with their usual browser action.
  if (!ARROWS[key] && key !== 'Enter' && key !== ' ') return false;
  held.add(key);
  // A repeat still counts as a game key, so its default action is blocked, but it must not flip
  // the pause back and forth.
  if (repeat) return true;
  // Enter has no entry in `ARROWS`, so `press` gets undefined, just as it does for the start
  // button on a pad.
  if (key === ' ') togglePause(game);
  else press(game, ARROWS[key]);
  return true;
}

function padDirection(pad: RelayedPad): Direction | undefined {
  const [x = 0, y = 0] = pad.axes ?? [];
  const pressed = CROSS.find((_, place) => isPressed(pad, 12 + place));
  // The cross wins over the stick, and a stick inside the dead zone gives no direction. For axes
  // 0.3 and −0.8 the larger 0.8 passes 0.45, the vertical axis wins and the result is up. A tie
  // also goes to the vertical axis.
  if (pressed || Math.max(Math.abs(x), Math.abs(y)) < DEAD_ZONE) return pressed;
  if (Math.abs(x) > Math.abs(y)) return x < 0 ? 'left' : 'right';
  return y < 0 ? 'up' : 'down';
}

function readPad(pad: RelayedPad, place: number) {
  const before = padsBefore.get(place);
  const now = { start: isPressed(pad, 9) || isPressed(pad, 0), pause: isPressed(pad, 8) };
  const direction = padDirection(pad);
  // Stored for the next frame, so start and pause act only on the step from released to pressed. A
  // held direction is passed on in every frame.
  padsBefore.set(place, now);
  if (direction || (now.start && !before?.start)) press(game, direction);
  if (now.pause && !before?.pause) togglePause(game);
}

function paint(pen: CanvasRenderingContext2D) {
  pen.fillStyle = PAPER;
  pen.fillRect(0, 0, LCD_W, LCD_H);
  for (let row = 0; row < LCD_H; row += 2) {
    // Even pixel rows get a faint line, light and dark in turn: rows 2 and 6 are light, rows 0 and
    // 4 dark.
    pen.fillStyle = row % 4 ? '#ffffff0a' : `${INK}0d`;
    pen.fillRect(0, row, LCD_W, 1);
  }
  pen.fillStyle = INK;
  for (const [place, { x, y }] of game.snake.entries()) {
    pen.fillRect(x * CELL, y * CELL, CELL, CELL);
    // The first segment is the head, and a hole of 2 by 1 pixels cut in it makes the eye.
    if (place === 0) pen.clearRect(x * CELL + 1, y * CELL + 1, 2, 1);
  }
  if (game.food) pen.fillRect(game.food.x * CELL + 1, game.food.y * CELL + 1, 2, 2);
}

function draw(pad: RelayedPad | undefined) {
  const pen = canvas.getContext('2d');
  if (pen) paint(pen);
  const over = game.mode === 'over';
  // Keeps the part of the pad's name before the first bracket; if that is empty, the label is just
  // `pad`.
  const padLabel = pad ? pad.id?.split('(')[0]?.trim() || 'pad' : 'pad: wciśnij przycisk';
  render(
    html`
      <main>
        ${canvas}
        <p class="result" ?hidden=${!over}>Twój wynik<b>${game.score}</b>Najlepszy wynik dzisiaj<b>${best}</b></p>
      </main>
      <p class="hint muted">${over ? '' : `Twój wynik ${game.score} · najlepszy dzisiaj ${best} · ${padLabel}`}</p>`,
    document.body,
  );
}

function frame(now: number) {
  // Relayed pads replace the browser's own list, even when the relayed list is empty. Gamepad
  // lists have null holes, which are dropped, so a pad's place here is its position among those
  // present.
  const pads = [...(relayed ?? navigator.getGamepads?.() ?? [])].filter((pad) => pad != null);
  const padHeld = pads.some((pad) => padDirection(pad) || pad.buttons?.some(({ pressed }) => pressed));
  pads.forEach(readPad);
  // On the first frame `last` is undefined, so the time passed is 0.
  advance(game, now - (last ?? now), held.size > 0 || padHeld);
  last = now;
  // Once saved, the score equals the record and the condition turns false, so later frames of the
  // finished game don't save again.
  if (game.mode === 'over' && game.score > best) {
    best = game.score;
    saveBest(best);
  }
  draw(pads.at(-1));
  requestAnimationFrame(frame);
}

addEventListener('keydown', (event) => keyDown(event.key, event.repeat) && event.preventDefault());
addEventListener('keyup', ({ key }) => held.delete(key));
// A key released while the window has no focus sends no `keyup` here and would stay held.
addEventListener('blur', () => held.clear());
addEventListener('message', ({ origin, data }) => {
  if (origin !== location.origin || data?.type !== 'retro-input') return;
  if (data.kind === 'down') keyDown(data.key, data.repeat);
  if (data.kind === 'up') held.delete(data.key);
  // A message without a list of pads switches back to the browser's own gamepads.
  if (data.kind === 'pads') relayed = Array.isArray(data.pads) ? data.pads : undefined;
});
document.body.classList.toggle('on-tv', new URLSearchParams(location.search).has('tv'));
requestAnimationFrame(frame);
