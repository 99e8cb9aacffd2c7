import { clamp } from '../../../core/common/numbers.ts';

const PIXELS_A_SECOND = 22;
const PAUSE_MS = 2400;
const LEAST_OVERFLOW = 8;
const LONGEST_STEP_S = 0.05;

/** Za długa lista jeździ w dół i w górę. Zwraca funkcję, której po każdym rysowaniu podaje się, o ile wystaje. */
export function createChartScroll(list: () => HTMLElement | null): (overflow: number) => void {
  let range = 0;
  let offset = 0;
  let direction = 1;
  let pauseUntil = 0;
  let lastFrame = 0;
  let moving = false;

  const place = () => list()?.style.setProperty('transform', `translateY(${-offset}px)`);

  function tick(now: number) {
    moving = range > 0;
    if (!moving) return;
    const seconds = Math.min((now - lastFrame) / 1000, LONGEST_STEP_S);
    lastFrame = now;
    requestAnimationFrame(tick);
    if (now < pauseUntil) return;
    offset = clamp(offset + direction * PIXELS_A_SECOND * seconds, 0, range);
    if (offset === (direction > 0 ? range : 0)) {
      direction = -direction;
      pauseUntil = now + PAUSE_MS;
    }
    place();
  }

  return (overflow) => {
    range = overflow < LEAST_OVERFLOW ? 0 : overflow;
    offset = Math.min(offset, range);
    if (range === 0) direction = 1;
    place();
    if (moving || range === 0) return;
    moving = true;
    // Najpierw sala ma zobaczyć, kto prowadzi.
    pauseUntil = performance.now() + PAUSE_MS;
    requestAnimationFrame(tick);
  };
}
