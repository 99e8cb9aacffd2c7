/*
 * Recognises two touch gestures on a page and reports them by name. Touching down records a
 * possible start, one for a single finger and one for three. The three-finger swipe is reported
 * while the fingers still move, the single-finger one only on release. Both starts live in the
 * closure, so a changed finger count can cancel a gesture midway.
 */
import './panel-gestures.css';

export type PanelGesture = 'tramvela_pwa_swipe_right' | 'tramvela_pwa_three_swipe';

interface Start {
  x: number;
  y: number;
  at: number;
}

/**
 * Always divides by three, so callers check first that at least three fingers are down.
 */
const middle = (fingers: TouchList) =>
  ([...fingers].slice(0, 3) as Touch[]).reduce((sum, finger) => sum + finger.clientX, 0) / 3;

/**
 * Climbs to the root, so a scrolling ancestor counts too.
 */
const scrollsSideways = (element: Element | null): boolean =>
  element !== null &&
  ((element.scrollWidth - element.clientWidth > 4 &&
    /auto|scroll/.test(getComputedStyle(element).overflowX)) ||
    scrollsSideways(element.parentElement));

/** Pola, przełączniki z klasą `no-swipe` i to, co przewija się w bok, same korzystają z ruchu palca. */
const hasOwnSwipe = (target: EventTarget | null) =>
  target instanceof Element &&
  (target.closest('input, textarea, select, [contenteditable], .no-swipe') !== null ||
    scrollsSideways(target));

/** Przesunięcie jednym palcem w prawo albo trzema w bok; nigdy nie wstrzymuje przewijania. */
export function watchGestures(page: Document, tell: (gesture: PanelGesture) => void): void {
  let one: Start | undefined;
  let three: Start | undefined;
  const quiet = { passive: true };
  page.addEventListener(
    'touchstart',
    ({ touches, target, timeStamp: at }) => {
      const finger = touches[0];
      // A fourth finger clears the start.
      three = touches.length === 3 ? { x: middle(touches), y: 0, at } : undefined;
      one =
        finger && touches.length === 1 && !hasOwnSwipe(target)
          ? { x: finger.clientX, y: finger.clientY, at }
          : undefined;
    },
    quiet,
  );
  page.addEventListener(
    'touchmove',
    ({ touches, timeStamp }) => {
      if (touches.length !== 1) one = undefined;
      if (!three || touches.length < 3 || timeStamp - three.at >= 900) return;
      if (Math.abs(middle(touches) - three.x) <= 70) return;
      // Cleared before the report, so one movement isn't reported twice.
      three = undefined;
      tell('tramvela_pwa_three_swipe');
    },
    quiet,
  );
  page.addEventListener(
    'touchend',
    ({ touches, changedTouches, timeStamp }) => {
      if (touches.length === 0) three = undefined;
      const start = one;
      const finger = changedTouches[0];
      one = undefined;
      if (!start || !finger) return;
      const across = finger.clientX - start.x;
      const along = Math.abs(finger.clientY - start.y);
      // 120 px right and 50 px down passes, since 50 is under 60; 70 px down fails. Leftward
      // movement is negative and fails at once.
      if (across > 90 && along < across / 2 && timeStamp - start.at < 800) tell('tramvela_pwa_swipe_right');
    },
    quiet,
  );
}
