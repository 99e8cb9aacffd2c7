/**
 * Turns raw touches on an element into two kinds of gesture, a tap and a sideways swipe.
 * `watchTouches` remembers where a single finger landed and whether it has strayed, and decides on
 * release; `stepOf` then judges the direction from the total shift. Clicks also lead to `tap`,
 * except just after a moving touch.
 */
export type Step = 1 | -1;

/** Ruch w lewo to następny bank, w prawo poprzedni. */
export function stepOf(across: number, along: number, least: number): Step | undefined {
  // With `least` 60, a shift of -80 across and 20 along gives 1. Exactly 60 across, or equal
  // shifts both ways, gives nothing.
  if (Math.abs(across) <= least || Math.abs(across) <= Math.abs(along)) return undefined;
  return across > 0 ? -1 : 1;
}

const TAP_SLACK_PX = 22;
const DEAF_MS = 450;

export interface Gestures {
  /** Najkrótsze przesunięcie, które zmienia bank. */
  least?: number;
  swipe?(step: Step): void;
  tap?(target: Element): void;
}

/** Dotknięcie działa od razu, bez czekania na `click`, ale nigdy na końcu przewijania. */
export function watchTouches(area: HTMLElement, { least = 60, swipe, tap }: Gestures): void {
  let start: { x: number; y: number; moved: boolean } | undefined;
  let deafUntil = 0;
  const quiet = { passive: true };

  function begin({ touches }: TouchEvent) {
    // A second finger clears `start`, so pinching is neither a tap nor a swipe.
    const finger = touches.length === 1 ? touches[0] : undefined;
    start = finger && { x: finger.clientX, y: finger.clientY, moved: false };
  }

  function move({ changedTouches }: TouchEvent) {
    const finger = changedTouches[0];
    // Once set, `moved` stays set, so a finger that returns to its starting point does not count
    // as a tap.
    if (start && finger)
      start.moved ||= Math.hypot(finger.clientX - start.x, finger.clientY - start.y) > TAP_SLACK_PX;
  }

  function end(event: TouchEvent) {
    // The release point is measured too, as it may lie beyond the last `touchmove`.
    move(event);
    const [from, finger] = [start, event.changedTouches[0]];
    start = undefined;
    if (!from || !finger) return;
    if (from.moved) {
      // A touch ending at 10000 ms mutes clicks until 10450.
      deafUntil = event.timeStamp + DEAF_MS;
      const step = stepOf(finger.clientX - from.x, finger.clientY - from.y, least);
      if (step) swipe?.(step);
    } else if (tap && event.cancelable) {
      // This holds back the click the browser would send after the touch, which would run `tap`
      // twice. It is why `touchend` is not registered as passive.
      event.preventDefault();
      tap(event.target as Element);
    }
  }

  area.addEventListener('touchstart', begin, quiet);
  area.addEventListener('touchmove', move, quiet);
  area.addEventListener('touchend', end);
  area.addEventListener('touchcancel', () => {
    start = undefined;
  });
  area.addEventListener('click', (event) => event.timeStamp >= deafUntil && tap?.(event.target as Element));
  area.addEventListener('contextmenu', (event) => event.preventDefault());
}
